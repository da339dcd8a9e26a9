/*
 * Checks how fuelings are assigned to uses and how the summaries read on paper and in the
 * spreadsheet. The fixtures are one car, its checkout and its return, turned into a use by
 * montarUsos. Each test adds fuelings around those times and follows them through resumosDosUsos
 * to the texts. Several cases exist to keep unknown apart from zero.
 */
import { expect, it } from 'vitest'
import { montarPapel } from '@/data/papel/documentoLayout'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { lerVistoria } from '../regras/vistoria'
import { blocoDoUsoNoPapel, linhasDaComparacaoDoUso } from './blocosDoUso'
import { linhasDaPlanilhaDeUsos, papelDeUsosDosVeiculos } from './papelDosUsos'
import { resumoDosAbastecimentos, resumosDosUsos, totaisDosUsos } from './resumo'
import { montarUsos } from './usos'

/**
 * A fixed present, 19 hours after the return, keeps the results independent of the clock.
 */
const AGORA = Date.parse('2026-06-10T15:00:00Z')
const amassada = { situacao: 'avaria', avarias: ['amassado'] }
/**
 * The bold tags in the model are deliberate: the escaping test looks for them in the final page.
 */
const doCarro = { veiculoId: 'c1', placa: 'ABC1D23', modelo: '<b>Sedan</b>', motoristaUid: 'ana', motoristaNome: 'Ana' }
/**
 * Leaves at 10:00 with 1000 km. The roof is missing from its own parts and appears, already
 * dented, in the earlier inspection, which is what comoSaiu has to merge in.
 */
const saida = lerVistoria(
  {
    ...doCarro,
    tipo: 'Retirada',
    em: '2026-06-09T10:00:00Z',
    km: 1000,
    combustivelPct: 100,
    status: 'Aprovada',
    aprovadorNome: 'Marcelo',
    partes: { capo: { situacao: 'ok' } },
    // O teto não se conferiu na saída, mas já se sabia amassado.
    comparadaCom: { id: 'antes', partes: { teto: amassada } },
  },
  'r1',
)
/**
 * Returns ten hours and 200 km later with hood and roof dented. It has no status, so its
 * confirmation is expected to read 'aguardando'.
 */
const volta = lerVistoria(
  {
    ...doCarro,
    tipo: 'Devolução',
    em: '2026-06-09T20:00:00Z',
    km: 1200,
    combustivelPct: 50,
    partes: { capo: amassada, teto: amassada },
  },
  'd1',
)
const usos = montarUsos([saida, volta], [])
/**
 * Takes day and time as '09T12:00' and completes the date. The id joins time and km, so two calls
 * equal in both would share an id and be mistaken for the same fueling.
 */
const abastecer = (em: string, km: number | null, dados: object = {}) =>
  lerAbastecimento(
    { ...doCarro, em: `2026-06-${em}:00Z`, km, litros: 10, valorCentavos: 60_00, ...dados },
    `${em}-${km}`,
  )

it('um abastecimento é do uso em que se fez, também lançado pouco depois da volta', () => {
  const resumo = (...feitos: ReturnType<typeof abastecer>[]) => resumosDosUsos(usos, feitos, AGORA)[0]!
  const contam = (...feitos: ReturnType<typeof abastecer>[]) => resumo(...feitos).abastecimentos.length
  // The second one falls exactly at the return time, which shows that the upper limit is
  // inclusive.
  expect(contam(abastecer('09T12:00', null), abastecer('09T20:00', 1199))).toBe(2)
  expect(contam(abastecer('09T12:00', 1100, { veiculoId: 'c2' }))).toBe(0)
  // An hour after the return, but 1190 km lies between 1000 and 1200, so it still belongs to the
  // use.
  expect(contam(abastecer('09T21:00', 1190))).toBe(1)
  // One is 1 km beyond the return reading and the other is by another driver, so neither counts.
  expect(contam(abastecer('09T21:00', 1201), abastecer('09T21:00', 1190, { motoristaUid: 'bia' }))).toBe(0)
  // The km fits, but 18 hours after the return is past the 12-hour window.
  expect(contam(abastecer('10T14:00', 1190))).toBe(0)
  // No telefone do posto, a conta é a mesma para todos.
  const noPosto = (motoristaNome: string) => ({ motoristaUid: 'portaria', motoristaNome, funcionarioId: '' })
  // Both fuelings share one uid, so the driver's name has to tell the two people apart.
  expect(['Ana', 'Bia'].map(quem => contam(abastecer('09T21:00', 1190, noPosto(quem))))).toEqual([1, 0])
  const semValor = abastecer('09T13:00', 1100, { valorCentavos: null })
  expect(resumoDosAbastecimentos(resumo(abastecer('09T12:00', 1050), semValor))).toBe(
    'Abasteceu 2 vezes · 20 L · ao menos R$ 60,00',
  )
  expect(resumoDosAbastecimentos(resumo(semValor))).toBe('Abasteceu 1 vez · 10 L · valor não informado')
  expect(resumoDosAbastecimentos(resumo())).toBe('Não abasteceu')
})

it('um abastecimento entre duas viagens conta numa só, e o de antes do período não se dá por não feito', () => {
  const saiuOutraVez = lerVistoria({ ...doCarro, tipo: 'Retirada', em: '2026-06-09T20:30:00Z', km: 1200 }, 'r2')
  // The second checkout, at 20:30, stays in use and comes first in the list.
  const dois = montarUsos([saida, volta, saiuOutraVez], ['r2'])
  // At 21:00 with 1200 km this fits both uses: inside the second, and within the late-entry rule
  // of the first.
  const naEstrada = [abastecer('09T21:00', 1200)]
  const resumos = resumosDosUsos(dois, naEstrada, AGORA)
  expect(resumos.map(({ uso, litros }) => [uso.id, litros])).toEqual([
    ['r2', 10],
    ['r1', 0],
  ])
  // Reading starts at 12:00, after the first checkout at 10:00, so that use is reported as unread
  // and not as having no fuelings.
  const lidos = resumosDosUsos(dois, naEstrada, AGORA, '2026-06-09T12:00:00.000Z')
  expect(lidos.map(resumoDosAbastecimentos)).toEqual([
    'Abasteceu 1 vez · 10 L · R$ 60,00',
    'Abastecimentos ainda não lidos',
  ])
})

it('a avaria que o carro já tinha não é de quem o devolveu', () => {
  const [resumo] = resumosDosUsos(usos, null, AGORA)
  // The roof was known to be dented before the checkout, so the hood alone is new.
  expect(resumo!.comparacao?.novas.map(({ parte }) => parte)).toEqual(['capo'])
  expect(totaisDosUsos([resumo!])).toMatchObject({
    usos: 1,
    km: 200,
    minutos: 600,
    avariasNovas: 1,
    aguardandoBaixa: 1,
  })
  expect(linhasDaPlanilhaDeUsos([resumo!])[0]).toMatchObject({
    Abastecimentos: 'não lidos',
    'Saída confirmada por': 'Marcelo',
    'Baixa por': 'aguardando',
    'Combustível saída': '100%',
    'Combustível volta': '50%',
    'Avarias novas': 1,
    Litros: '',
  })
  expect(blocoDoUsoNoPapel(resumo!)).toContain('1 avaria nova no uso')
  expect(blocoDoUsoNoPapel(resumo!)).toContain('Combustível: Cheio → 1/2')
})

it('os papéis escapam o que veio do cadastro', () => {
  const html = montarPapel(
    papelDeUsosDosVeiculos({
      resumos: resumosDosUsos(usos, [], AGORA),
      filtros: 'Em uso',
      marca: { empresa: 'Casa' },
      periodo: '01/06/2026 a 10/06/2026',
      soOsSeusAbastecimentos: true,
      emitidoEm: '2026-06-10T15:00:00Z',
    }),
  )
  expect(html).toContain('&lt;b&gt;Sedan&lt;/b&gt;')
  expect(html).not.toContain('<b>Sedan')
  expect(html).toContain('só os que você lançou ou fez')
  // Picks the first and the eighth row by position, so a row inserted between them breaks this
  // line.
  const [quando, , , , , , , confirmacao] = linhasDaComparacaoDoUso(saida, null)
  expect(quando!.devolucao).toContain('não registrada')
  expect(confirmacao!.retirada).toBe('Confirmada por Marcelo')
})

it('o que não se sabe dos abastecimentos não passa por nenhum', () => {
  const papel = (resumos: ReturnType<typeof resumosDosUsos>) =>
    papelDeUsosDosVeiculos({
      resumos,
      filtros: '',
      marca: { empresa: 'Casa' },
      periodo: '',
      soOsSeusAbastecimentos: false,
      emitidoEm: '',
    }).corpo
  // Without a return the use has no end, so even a fueling at noon is not assigned to it.
  const semVolta = resumosDosUsos(montarUsos([saida], []), [abastecer('09T12:00', 1100)], AGORA)
  expect(resumoDosAbastecimentos(semVolta[0]!)).toBe('Não se sabe se abasteceu')
  expect(linhasDaPlanilhaDeUsos(semVolta)[0]!.Abastecimentos).toBe('')
  expect(papel(resumosDosUsos(usos, null, AGORA))).toMatch(/Abastecimentos<\/span><b[^>]*>—</)
  const semValor = abastecer('09T12:00', 1100, { valorCentavos: null })
  expect(papel(resumosDosUsos(usos, [semValor], AGORA))).not.toContain('R$ 0,00')
  // The two fuelings give 20 L but one price, and the use without a return turns the count into a
  // minimum. The non-digit after the 2 stops a longer number from matching, and the s flag lets
  // the dot cross line breaks.
  expect(papel([...resumosDosUsos(usos, [semValor, abastecer('09T13:00', 1100)], AGORA), ...semVolta])).toMatch(
    /ao menos 2[^\d].*20 L · ao menos R\$\s60,00/s,
  )
})
