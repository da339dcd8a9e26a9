/*
 * Tests reading a record as it stood on a given day from its list of former values, where ate is
 * the last day a value held. Besides the values, it pins down object identity, which callers can
 * rely on for caching.
 */
import { expect, test } from 'vitest'
import { type ComPassado, desdeQuandoMudou, naData, todosNaData } from './passado'

/**
 * Entries run in ascending order of ate, as the lookup takes the first one that reaches the day. A
 * null valor means the field was absent.
 */
const ANA = {
  id: 'ana',
  nome: 'Ana',
  vinculo: 'PJ / Terceirizado',
  usaVR: true,
  esocial: { categoria: '701', matricula: '7' },
  anteriores: [
    { campo: 'vinculo', ate: '2026-10-31', valor: 'Jovem Aprendiz' },
    { campo: 'esocial.categoria', ate: '2026-10-31', valor: '103' },
    { campo: 'usaVR', ate: '2026-11-30', valor: null },
    { campo: 'vinculo', ate: '2026-12-01', valor: 'CLT - Prazo Indeterminado' },
  ],
}

// On 2026-11-01 the first vinculo entry has expired, so the one ending 2026-12-01 answers, while
// categoria already has its current value.
test.each([
  ['2026-10-31', 'Jovem Aprendiz', '103', undefined],
  ['2026-11-01', 'CLT - Prazo Indeterminado', '701', undefined],
  ['2026-12-01', 'CLT - Prazo Indeterminado', '701', true],
  ['2026-12-02', 'PJ / Terceirizado', '701', true],
])('em %s', (dia, vinculo, categoria, usaVR) => {
  const semOPassado = ({ anteriores, ...ana }: Partial<typeof ANA>) => ana
  const esperada = { id: 'ana', nome: 'Ana', vinculo, usaVR, esocial: { categoria, matricula: '7' } }
  expect(semOPassado(naData(ANA, dia))).toEqual(esperada)
  // A ficha de um mês ainda se pergunta por um dia de antes ou de depois dele.
  for (const outro of ['2026-10-01', '2026-11-15', '2027-01-31'])
    expect(semOPassado(naData(naData(ANA, outro), dia))).toEqual(esperada)
})

test('o que não mudou continua a ser o mesmo objeto, e a mesma lista', () => {
  const lista = [ANA, { id: 'bia', nome: 'Bia' }]
  expect(todosNaData(lista, '2026-12-02')).toBe(lista)
  const [ana, bia] = todosNaData(lista, '2026-11-10')
  expect([ana, bia]).toEqual([naData(ANA, '2026-11-20'), lista[1]])
  // The 10th and the 20th both fall in the stretch that ends on 2026-11-30, so they share one
  // object.
  expect(ana).toBe(naData(ANA, '2026-11-20'))
  expect(bia).toBe(lista[1])
})

test('desde quando o campo já não vale o que valia; em branco é sempre o mesmo, escrito como for', () => {
  type Posto = { clienteId?: string | null } & ComPassado
  const passou = (ate: string): Posto => ({ clienteId: 'c2', anteriores: [{ campo: 'clienteId', ate, valor: 'c1' }] })
  const desde = (era: Posto, agora: Posto) => desdeQuandoMudou(era, agora, 'clienteId')
  // In the second pair both versions agree up to 2026-11-09 and again from 2026-12-01; the first
  // differing day is 2026-11-10.
  expect([desde({ clienteId: 'c1' }, passou('2026-11-30')), desde(passou('2026-11-30'), passou('2026-11-09'))]).toEqual(
    ['2026-12-01', '2026-11-10'],
  )
  expect([desde({}, { clienteId: '' }), desde({ clienteId: '' }, { clienteId: null })]).toEqual([null, null])
})
