/*
 * Checks night premium, overtime and the averages of both against amounts in cents worked out by
 * hand. Punches written as text become shifts through the same grouping code the payroll uses, and
 * the shifts go to the calculators with a shared salary and the default parameters. A table row
 * changes only the options or company parameters it names, so a failing row points at one rule.
 * The dates matter as much as the times: they decide Sundays, the length of the month and which
 * hourly divisor applies.
 */
import { expect, test } from 'vitest'
import { agruparTurnos } from '@/escalas/batidas/turnosDeBatidas'
import { turnosDasBatidas } from '@/ponto/frequencia/diasTrabalhados'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { calcularAdicionalNoturno, normalizarParametrosNoturno } from './adicionalNoturno'
import {
  calcularHoraExtra,
  normalizarParametrosHoraExtra,
  type OpcoesDaHoraExtra,
  type ParametrosHoraExtra,
} from './horaExtra'
import { competenciasDoPeriodo, mediaDeVariaveisDoAquisitivo } from './mediaDeVariaveis'

/**
 * With the divisor of 220 an hour is worth exactly 1000 cents, so the expected values read
 * directly: 200 for a night hour at 20%, 1500 for an overtime hour at 50%, 2000 at 100%.
 */
const SALARIO = 220_000
const NOTURNO = normalizarParametrosNoturno()
const EXTRA = normalizarParametrosHoraExtra()
const OITO_HORAS = { minutos: 480, origem: 'horario-da-escala' } as const
const TERCA = '2026-03-10'
const DOMINGO = '2026-03-08'

/**
 * The same text is repeated for each day given, so two dates mean two identical shifts.
 */
const batidas = (texto: string, dias: string[]) => dias.flatMap(dia => batidasDoTexto(texto, dia))
const turnos = (texto: string, ...dias: string[]) => turnosDasBatidas(agruparTurnos(batidas(texto, dias), 28 * 60))

// Values below the floor are raised instead of rejected. A Sunday rate of 60 under a common rate
// of 70 becomes 70, because Sunday may not pay less than an ordinary day.
test('os parâmetros nunca pagam menos que a lei', () => {
  expect(normalizarParametrosNoturno({ percentual: 15, divisorHoras: 0 })).toEqual(NOTURNO)
  expect(normalizarParametrosHoraExtra({ percentualComum: 40 })).toEqual(EXTRA)
  expect(normalizarParametrosHoraExtra({ percentualComum: 70, percentualDomingoFeriado: 60 })).toMatchObject({
    percentualDomingoFeriado: 70,
  })
})

// Seven clock hours are 420 minutes, and 420 / 52.5 gives 8 reduced hours, so 8 × 200 = 1600. One
// hour gives 60 / 52.5 = 1.142857, or 229 cents after rounding; the text shows 1.14, but the money
// does not come from that rounded figure. On 17 December the divisor is already 210, so the same
// night pays 220000 / 210 × 20% × 8 = 1676.
test.each([
  ['E22:00 +S06:00', [TERCA], {}, 420, 1600, '7h00 de relógio na faixa 22h às 05h valem 8 horas'],
  ['E19:00 S23:00:59', [TERCA], {}, 60, 229, 'valem 1,14 horas'],
  ['E23:30 +S23:30', [TERCA], {}, 420, 1600, ''],
  ['E22:00 +S06:00', [TERCA], { horaReduzida: false }, 420, 1400, 'hora noturna de 60 minutos'],
  ['E22:00 +S06:00', ['2026-12-15', '2026-12-17'], {}, 840, 1600 + 1676, ''],
  ['E22:00', [TERCA], {}, 0, 0, 'Nenhuma hora trabalhada'],
])('noturno de %s em %j %j', (texto, dias, ajuste, minutosRelogio, valorCentavos, frase) =>
  expect(calcularAdicionalNoturno(turnos(texto, ...dias), SALARIO, { ...NOTURNO, ...ajuste })).toMatchObject({
    minutosRelogio,
    valorCentavos,
    explicacao: expect.stringContaining(frase),
  }),
)

/**
 * Nine hours worked once the break is taken out, one more than the expected eight.
 */
const UMA_HORA = 'E08:00 A12:00 R13:00 S18:00'

// Ten extra minutes pay nothing, but eleven pay all eleven: 1500 × 11 / 60 = 275. The weekly rest
// share is the overtime times rest days over the remaining days: 1500 × 4 / 26 = 231 on a 30-day
// basis, and 1500 × 4 / 27 = 222 in December with its real 31 days. Manual minutes add to the
// punched hour: 1500 + 750 + 2000 = 4250.
test.each<[string, string, string[], OpcoesDaHoraExtra, object, Partial<ParametrosHoraExtra>?]>([
  ['dez minutos', 'E08:00 S16:10', [TERCA], {}, { totalCentavos: 0, explicacao: 'Nenhuma hora extra no mês.' }],
  ['onze minutos', 'E08:00 S16:11', [TERCA], {}, { minutosComuns: 11, totalCentavos: 275 }],
  ['mais de duas horas', 'E08:00 S18:10', [TERCA], {}, { diasAcimaDoLimite: [TERCA] }],
  ['de quem sai e entra de novo no almoço', 'E08:00 S12:00 E13:00 S18:00', [TERCA], {}, { minutosComuns: 60 }],
  ['de quem dobra o turno', 'E08:00 S16:00 E16:00 +S00:00', [TERCA], {}, { minutosComuns: 480, totalCentavos: 12_000 }],
  ['num dia mais longo', UMA_HORA, [TERCA], { previstoDoDia: () => 540 }, { totalCentavos: 0 }],
  ['no domingo', UMA_HORA, [DOMINGO], {}, { valorDomingoFeriadoCentavos: 2000, valorComumCentavos: 0 }],
  ['no feriado', UMA_HORA, [TERCA], { feriados: new Set([TERCA]) }, { totalCentavos: 2000 }],
  ['no domingo do 12x36', UMA_HORA, [DOMINGO], { jornada12x36: true }, { minutosComuns: 60, totalCentavos: 1500 }],
  ['com DSR por 30 dias', UMA_HORA, [TERCA], { diasDeRepouso: 4 }, { dsrCentavos: 231, totalCentavos: 1731 }],
  [
    'sem DSR, numa empresa que não o paga',
    UMA_HORA,
    [TERCA],
    { diasDeRepouso: 4 },
    { dsrCentavos: 0, totalCentavos: 1500 },
    { pagarDsr: false },
  ],
  ['com DSR pelos dias reais', UMA_HORA, ['2026-12-01'], { diasDeRepouso: 4 }, { dsrCentavos: 222 }],
  ['dos dois lados da queda do divisor', UMA_HORA, ['2026-12-15', '2026-12-16'], {}, { totalCentavos: 1500 + 1571 }],
  [
    'lançada à mão',
    UMA_HORA,
    [TERCA],
    { manuais: { comunsMin: 30, domFerMin: 60, dia: TERCA } },
    { totalCentavos: 4250 },
  ],
])('hora extra: %s', (_, texto, dias, opcoes, conta, daEmpresa) => {
  const parametros = normalizarParametrosHoraExtra(daEmpresa)
  expect(calcularHoraExtra(turnos(texto, ...dias), OITO_HORAS, SALARIO, parametros, opcoes)).toMatchObject(conta)
})

test('a jornada da meia-noite de domingo é de domingo, ainda que se entre às 23:57 de sábado', () => {
  // The shift starts on Saturday the 7th; the day is overwritten to Sunday, as the schedule would
  // assign it. Overtime must follow that day, not the date of the entry punch.
  const daEscala = turnos('E23:57 +S08:57', '2026-03-07').map(turno => ({ ...turno, dia: DOMINGO }))
  expect(calcularHoraExtra(daEscala, OITO_HORAS, SALARIO, EXTRA)).toMatchObject({ minutosDomingoFeriado: 60 })
})

test('o 12x36 compara com os tetos do mês, sem mudar o que se paga', () => {
  const conta = (dia: string, limiteMensalHorasDaCct: number) =>
    calcularHoraExtra(turnos(UMA_HORA, dia), OITO_HORAS, SALARIO, EXTRA, { jornada12x36: true, limiteMensalHorasDaCct })
  // With a ceiling of 800 hours the result carries no comparison key at all, not even an empty
  // one.
  expect(Object.keys(conta(TERCA, 800)).filter(chave => chave.startsWith('comparacao'))).toEqual([])
  // Nine hours against a ceiling of 7 leave 120 minutes, worth 3000; the comparison reports the
  // 1500 above what was paid, and the total stays at 1500.
  expect(conta(TERCA, 7)).toMatchObject({
    totalCentavos: 1500,
    comparacaoMensal: { minutosExtras: 120, diferencaCentavos: 1500 },
  })
  expect(conta('2027-01-05', 0).comparacaoMediaDoDecreto?.explicacao).toContain(
    '(42 h por semana em 31 dias = 186 h no mês): 9h00 trabalhadas → nenhuma hora extra. O holerite paga por turno (R$ 15,71); esta regra pagaria R$ 15,71 a menos.',
  )
})

test('a média divide pelos meses do período, e a noite da virada fica no mês em que começou', () => {
  expect(competenciasDoPeriodo('2024-03-15', '2025-03-14')).toHaveLength(13)
  // The range spans 61 months, but the list stops at 24.
  expect(competenciasDoPeriodo('2020-01', '2025-01')).toHaveLength(24)
  const noites = batidas('E22:00 +S07:00', ['2025-12-31', '2026-06-10', '2026-11-30'])
  const media = (modo: 'valores' | 'quantidades') =>
    mediaDeVariaveisDoAquisitivo({
      batidas: noites,
      inicio: '2026-01-01',
      fim: '2026-12-31',
      salarioCentavos: SALARIO,
      noturno: NOTURNO,
      modo,
      extra: { jornada: OITO_HORAS, params: EXTRA },
    })
  // The night of 31 December 2025 stays out although it ends in 2026, so two nights count: 3200 /
  // 12 = 267 and 3000 / 12 = 250.
  expect(media('valores')).toMatchObject({ mediaNoturnoCentavos: 267, mediaExtraCentavos: 250, mediaCentavos: 517 })
  // By quantities, the 16 reduced hours are priced again with the divisor of 210: 16 × 209.52 / 12
  // = 279.
  expect(media('quantidades')).toMatchObject({ mediaNoturnoCentavos: 279, mesesComNoturno: 2, minutosTotais: 840 })
})

test('quem entra ora às 23:57, ora às 00:04, para a jornada da meia-noite não dobra o dia na média', () => {
  const media = mediaDeVariaveisDoAquisitivo({
    batidas: batidas('E00:04 S08:00', [TERCA]).concat(batidas('E23:57 +S08:00', [TERCA])),
    inicio: TERCA,
    fim: TERCA,
    salarioCentavos: SALARIO,
    noturno: NOTURNO,
    extra: { jornada: OITO_HORAS, params: EXTRA },
    escala: { horaEntrada: '00:00' },
  })
  // Counted on one Tuesday, the two shifts would total 15h59 and leave 479 extra minutes. Kept on
  // separate days they are 7h56 and 8h03, and 3 minutes fall within the tolerance.
  expect(media.minutosExtraTotais).toBe(0)
})
