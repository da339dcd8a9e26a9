/*
 * Tests the pieces around event assembly: the Id, the context check, the conversion of write
 * errors into pendencies and the frozen termination statement. The context cases start from
 * contextoDeEnsaio and change a few fields, so the keys collected come from those changes alone.
 */
import { expect, test } from 'vitest'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { termoDeRescisaoCongelado } from '../eventos/termoDeRescisaoCongelado'
import { valorDoCampo } from './campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, contextoDeEnsaio, type EspecieDoEvento } from './contexto'
import { idDoEvento } from './idDoEvento'
import { montarComPendencias } from './resultado'

/**
 * Fits FORMA_DO_RECIBO: "1.2." followed by 19 digits.
 */
const RECIBO = { nrRecibo: `1.2.${'7'.repeat(19)}` }

test('o Id leva a raiz do CNPJ, a hora de Brasília e a sequência', () => {
  // 02:30 UTC on 1 January is 23:30 on 31 December in Brasília, so both the day and the year go
  // back. The root 12ABC345 is filled with zeros up to 14 positions, and 42 becomes 00042.
  expect(idDoEvento(1, '12.abc.345/01DE-35', new Date('2026-01-01T02:30:00Z'), 42)).toBe(
    'ID112ABC3450000002025123123300000042',
  )
})

// Each row holds the changed fields, the kind of event and the expected keys. The keys are
// compared in order, so the last row also fixes the sequence in which the checks run.
test.each<[Partial<ContextoDaMontagem>, EspecieDoEvento, string[]]>([
  [{ retificacao: RECIBO }, 'trab', []],
  [{ retificacao: RECIBO }, 'evtTab', ['contexto.retificacao']],
  [{ retificacao: { nrRecibo: '' } }, 'trab', ['contexto.recibo']],
  [
    { idEvento: 'ID1', tpAmb: '3', empregador: { tpInsc: 1, nrInsc: '123' } },
    'trab',
    ['contexto.id', 'contexto.tpAmb', 'contexto.empregador'],
  ],
])('o contexto com %j, num evento %s', (mudanca, especie, chaves) => {
  const coletor = new ColetorDePendencias()
  // The assertion on the context holds because this CNPJ has all 14 digits; otherwise
  // contextoDeEnsaio would return null.
  conferirContextoDaMontagem({ ...contextoDeEnsaio({ cnpj: '11222333000181' })!, ...mudanca }, coletor, especie)
  expect(coletor.lista.map(({ chave }) => chave)).toEqual(chaves)
})

test('o valor que não se escreve vira pendência, e não erro', () => {
  // The field name has to survive from the failed write to the key montagem.vrRubr, which is how
  // the pendency tells what to correct.
  expect(montarComPendencias(new ColetorDePendencias(), () => valorDoCampo(10.5, 'vrRubr'))).toMatchObject({
    ok: false,
    pendencias: [{ chave: 'montagem.vrRubr', gravidade: 'impede' }],
  })
})

test('o termo congelado guarda o provisionado, e não aceita pagamento antes da saída', () => {
  // Only the first entry is expected in the result: half a cent is not a whole amount, and null is
  // not an entry.
  const verbas = [{ id: 'ferias', centavos: 900, provisionadoCentavos: 600 }, { id: 'torta', centavos: 0.5 }, null]
  const congelar = (pagamentoEm: string) =>
    termoDeRescisaoCongelado(
      { verbas, proventosCentavos: 900, descontosCentavos: 0, liquidoCentavos: 900 },
      { desligamento: '2026-05-10', motivo: 'pedido' },
      '2026-05-11T12:00:00Z',
      { pagamentoEm },
    )
  expect(congelar('2026-05-15')?.verbas).toEqual([
    { id: 'ferias', rotulo: '', centavos: 900, tipo: 'provento', provisionadoCentavos: 600 },
  ])
  // The exit is on 2026-05-10, so a payment one day earlier yields no statement at all.
  expect(congelar('2026-05-09')).toBeNull()
})
