/*
 * Pins the holiday arithmetic in centavos and the calendar rules around it. One full-month request
 * of R$ 3.000 serves as the base, and each case overrides only what it is about. Amounts are
 * checked on `calcularFerias` and `descontosQueCabem`, the split by month on the whole receipt,
 * and the rest on the date helpers. Dates are fixed, so weekends and holidays matter to the
 * expected values.
 */
import { describe, expect, test } from 'vitest'
import {
  diasPorCompetencia,
  feriasAgoraESaindo,
  feriasVencidas,
  periodoAquisitivo,
  periodoDasFerias,
  prazoLegalDePagamentoDasFerias,
} from '@/cadastro/prazos/periodosDasFerias'
import { fonteDaBase } from '@/data/base/fonte'
import {
  calcularFerias,
  descontosQueCabem,
  memoriaDosValoresCongelados,
  type PedidoDeRecibo,
  reciboDeFerias,
  valoresCongeladosDasFerias,
} from './recibo'

const TRES_MIL: PedidoDeRecibo = {
  remuneracaoBaseCentavos: 300_000,
  mediaVariaveisCentavos: 0,
  diasGozados: 30,
  diasAbono: 0,
  adiantar13: false,
  inicioISO: '2026-06-01',
  dependentesIrrf: 0,
  descontos: [],
}

describe('verbas de quem ganha R$ 3.000', () => {
  // Columns are the overrides, the gross and the taxable base. Selling 10 days keeps the gross at
  // 400_000, but the sold 100_000 and its third of 33_333 leave the base. Five late days add
  // 50_000 plus a third of 16_667.
  test.each([
    ['30 dias', {}, 400_000, 400_000],
    ['20 dias e 10 vendidos', { diasGozados: 20, diasAbono: 10 }, 400_000, 266_667],
    ['5 dias fora do prazo', { diasEmDobro: 5 }, 466_667, 466_667],
    ['zero dia em dobro vence a marca', { diasEmDobro: 0, emDobro: true }, 400_000, 400_000],
    ['com o 13º, sem a média', { adiantar13: true, mediaVariaveisCentavos: 3000 }, 554_000, 404_000],
  ])('%s', (_, mais, brutoCentavos, baseTributavelCentavos) =>
    expect(calcularFerias({ ...TRES_MIL, ...mais })).toMatchObject({ brutoCentavos, baseTributavelCentavos }),
  )
})

test('o INSS segue os meses do descanso e o IRRF, o do pagamento', () => {
  // From 20 January, 30 days fall as 12 in January and 18 in February, so 400_000 splits into
  // 160_000 and 240_000. Two days before the start is a Sunday, hence the deadline on Friday the
  // 16th.
  const recibo = reciboDeFerias({ ...TRES_MIL, inicioISO: '2026-01-20', pagamentoISO: '2026-02-03' }, fonteDaBase())
  expect(recibo).toMatchObject({ fimISO: '2026-02-18', retornoISO: '2026-02-19', pagarAteISO: '2026-01-16' })
  expect(recibo.competenciaIrrf).toBe('2026-02')
  expect(recibo.porCompetencia.map(({ dias, baseInssCentavos }) => [dias, baseInssCentavos])).toEqual([
    [12, 160_000],
    [18, 240_000],
  ])
})

test('os descontos entram em ordem e nunca passam do líquido', () => {
  // With 400 available, the first takes 300, the second gets 100 of its 200, and the third finds
  // nothing left.
  const [a, b, c] = [300, 200, 50].map((valorCentavos, i) => ({ descricao: `d${i}`, valorCentavos }))
  expect(descontosQueCabem(400, [a!, b!, c!])).toEqual({
    coube: [a, { ...b, valorCentavos: 100 }],
    naoCoube: [{ ...b, valorCentavos: 100 }, c],
    total: 400,
  })
})

test('o recibo guardado se imprime igual, mude o que mudar na ficha', () => {
  const recibo = reciboDeFerias({ ...TRES_MIL, diasGozados: 20, diasAbono: 10 }, fonteDaBase())
  const valores = valoresCongeladosDasFerias(recibo, 300_000, 0)
  expect(memoriaDosValoresCongelados(valores, 20, 10)).toEqual(recibo.calculo.memoria)
  expect(reciboDeFerias({ ...TRES_MIL, diasGozados: 0 }, fonteDaBase())).toMatchObject({
    valido: false,
    motivo: 'férias sem dias de gozo',
  })
})

test('quem entrou em 29 de fevereiro completa o ano em 28', () => {
  expect(periodoAquisitivo('2024-02-29', 0)).toEqual({
    inicioISO: '2024-02-29',
    fimISO: '2025-02-28',
    concessivoAteISO: '2026-02-28',
  })
  // The second period starts the day after the first one ends, not on the 28th again.
  expect(periodoAquisitivo('2024-02-29', 1)?.inicioISO).toBe('2025-03-01')
  expect(periodoAquisitivo('2027-03-01', 0)).toMatchObject({ fimISO: '2028-02-29', concessivoAteISO: '2029-02-28' })
})

test('vencidas são as que ninguém marcou; em dobro, as que passaram do prazo', () => {
  const marcadas = [
    { aquisitivoDe: '2022-01-10', status: 'Paga' as const },
    { aquisitivoDe: '2023-01-10', status: 'Cancelada' as const },
  ]
  // The cancelled record does not count as taken, so 2023 and 2024 are both pending. Only 2023 is
  // past its granting year, which ended on 2025-01-09.
  expect(feriasVencidas('2022-01-10', '2025-06-01', marcadas)).toMatchObject({
    vencidos: 2,
    emDobro: 1,
    aquisitivoEmCursoDe: '2025-01-10',
  })
})

test('férias com datas erradas valem o primeiro dia e avisam', () => {
  const ferias = { inicio: '2026-03-10', status: 'Programada' as const }
  expect(periodoDasFerias({ ...ferias, fim: '2026-03-01' })).toMatchObject({
    fim: '2026-03-10',
    aviso: expect.any(String),
  })
  expect(periodoDasFerias({ ...ferias, diasGozados: 10 })).toEqual({ inicio: '2026-03-10', fim: '2026-03-19' })
  expect(diasPorCompetencia('2026-03-10', '2026-03-01')).toEqual([])
})

test('o prazo de pagar recua até um dia em que o banco abre', () => {
  // The 17th and 16th are Carnival and the two days before are a weekend, so the deadline goes
  // back to Friday the 13th.
  expect(prazoLegalDePagamentoDasFerias('2026-02-19')).toBe('2026-02-13')
  expect(prazoLegalDePagamentoDasFerias('2026-06-11', { feriadosExtras: ['2026-06-09'] })).toBe('2026-06-08')
  // The count lands on a Saturday, then passes over 1 January and 31 December.
  expect(prazoLegalDePagamentoDasFerias('2027-01-04')).toBe('2026-12-30')
})

test('quem está de férias hoje e quem sai em até sete dias', () => {
  const de = (funcionarioId: string, inicio: string, status: 'Paga' | 'Cancelada' = 'Paga') => ({
    funcionarioId,
    inicio,
    status,
    diasGozados: 10,
  })
  // Ten days from 28 February end on 9 March, one day before the reference date; from 1 March they
  // end exactly on it.
  const registros = [
    de('voltou', '2026-02-28'),
    de('último dia', '2026-03-01'),
    de('cancelou', '2026-03-05', 'Cancelada'),
    de('em 7', '2026-03-17'),
    de('em 8', '2026-03-18'),
  ]
  const { agora, saindo } = feriasAgoraESaindo(registros, '2026-03-10')
  expect([agora, saindo].map(lista => lista.map(({ funcionarioId }) => funcionarioId))).toEqual([
    ['último dia'],
    ['em 7'],
  ])
})
