/*
 * Feeds short punch texts through excecoesJornada and compares only the oQue sentences, so wording
 * and order are both fixed here. excecoesDe turns a list of day texts into dated punches for one
 * person, ana, with outra spread over her to vary the schedule or the kind of contract. The table
 * holds the cases, many of them in pairs on either side of a limit. The last test moves hoje
 * instead, which decides whether an open day is reported yet.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { excecoesJornada, type PessoaDasExcecoes } from './excecoes'
import { batidasDoTexto } from './paraTestes'

/**
 * Eight hours worked, 08:00 to 17:00 less the break from 12:00 to 13:00: exactly ana's load, so
 * one such day raises nothing.
 */
const CERTO = 'E08:00 A12:00 R13:00 S17:00'
const ana = { id: 'ana', nome: 'Ana', tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }

/** Um texto por dia, a partir da segunda-feira, 2 de março. */
function excecoesDe(dias: string[], outra: Partial<PessoaDasExcecoes> = {}, hoje = '2026-03-31') {
  // The position in the list is the date: index 0 is 2026-03-02 and index 6 is Sunday, 2026-03-08.
  // An empty text leaves its day without punches, which is how a day off is written.
  const pontos = dias.flatMap((texto, i) => batidasDoTexto(texto, somarDias('2026-03-02', i)))
  return excecoesJornada({ pontos, pessoas: [{ ...ana, ...outra }], de: '2026-03-01', ate: '2026-03-31', hoje })
}
const vezes = (n: number): string[] => Array(n).fill(CERTO)
/**
 * Keys present with undefined still overwrite ana's own hours in the spread, so the load has to
 * come from horarioPrevisto.
 */
const SO_AS_DO_POSTO = {
  horaEntrada: undefined,
  horaSaida: undefined,
  horarioPrevisto: { horaEntrada: '08:00', horaSaida: '17:00', rotulo: 'horário do posto (contrato)' },
}
const SEM_SAIDA = 'Entrou às 08:00 e não registrou a saída — o dia fechou com zero hora.'
const DE_QUATRO_HORAS = { horaEntrada: '11:00', horaSaida: '15:00', intervaloMin: 0 }
/**
 * Six hours of work: 6h15 on site less the 15-minute break.
 */
const DE_SEIS_HORAS = { horaEntrada: '08:00', horaSaida: '14:15', intervaloMin: 15 }
const PLANTAO = {
  tipoJornada: '24x48',
  diaBase: '2026-03-02',
  horaEntrada: '07:00',
  horaSaida: '07:00',
  intervaloMin: 0,
}

// Some limits traced: 08:00 to 19:00 less 1h is 10h00, 120 minutes over the load, and passes,
// while 19:01 makes 121 and is reported. From 22:00 to 09:00 is exactly 11h and passes too.
// Fourteen days in a row give a single finding, at the seventh.
test.each<[string, string[], Partial<PessoaDasExcecoes>, string[]]>([
  ['catorze dias seguidos', vezes(14), {}, ['Trabalhou 7 dias seguidos, de 02/03/2026 a 08/03/2026, sem folga.']],
  ['seis, uma folga e seis', [...vezes(6), '', ...vezes(6)], {}, []],
  ['sem saída', ['E08:00 A12:00'], {}, [SEM_SAIDA]],
  ['voltou do almoço, e não bateu a saída', ['E08:00 S12:00 E13:00'], {}, [SEM_SAIDA]],
  ['sem saída antes de usar o relógio', ['E08:00'], { pontoDesde: '2026-03-03' }, []],
  [
    'meio intervalo',
    ['E08:00 A12:00 S17:00'],
    {},
    ['Marcou só metade do intervalo (saiu e não voltou, ou voltou sem ter saído).'],
  ],
  ['6h01', ['E08:00 A12:00 R12:30 S14:31'], {}, ['Trabalhou 6h01 com intervalo de 0h30 — a lei pede 1h.']],
  ['6h00', ['E08:00 A12:00 R12:10 S14:10'], {}, ['Trabalhou 6h00 com intervalo de 0h10 — a lei pede 15 min.']],
  ['almoço de 55 minutos', ['E08:00 A12:00 R12:55 S17:00'], {}, []],
  ['de 54', ['E08:00 A12:00 R12:54 S17:00'], {}, ['Trabalhou 8h06 com intervalo de 0h54 — a lei pede 1h.']],
  ['quatro horas que duram 4h05', ['E10:58 S15:03'], DE_QUATRO_HORAS, []],
  ['e 4h11', ['E10:58 S15:09'], DE_QUATRO_HORAS, ['Trabalhou 4h11 sem nenhum intervalo registrado.']],
  ['seis horas que duram 6h06', ['E08:00 A12:00 R12:15 S14:21'], DE_SEIS_HORAS, []],
  ['doze horas pagas por diária', ['E08:00 S20:00', 'E04:00 S18:00'], { vinculo: 'Freelancer' }, []],
  ['o almoço batido como saída e entrada', ['E08:00 S12:00 E13:00 S17:00'], {}, []],
  ['4h00 corridas', ['E08:00 S12:00'], {}, []],
  ['almoço automático', ['E08:00 S14:00', 'E08:00 S19:00'], { almocoAutomatico: true }, []],
  ['plantão corrido de 24 horas', ['E07:00 +S07:05'], PLANTAO, []],
  ['dez horas', ['E08:00 A12:00 R13:00 S19:00'], {}, []],
  ['1h30 a mais, pelas horas do posto', ['E08:00 A12:00 R13:00 S18:30'], SO_AS_DO_POSTO, []],
  [
    'plantão no domingo',
    [...Array(6).fill(''), 'E08:00 A12:00 R13:00 S19:01'],
    {},
    ['Plantão extra de 10h01 num dia de folga — 2h01 além da jornada contratada (8h00).'],
  ],
  [
    'volta cedo: a grave vem antes',
    ['E12:00 A16:00 R17:00 S23:00', 'E06:00 A12:00 R13:00 S17:01'],
    {},
    [
      'Saiu às 23:00 de 02/03/2026 e voltou às 06:00 — 7h00 de descanso, menos que as 11h da lei.',
      '2h01 além da jornada do dia (8h00).',
    ],
  ],
  [
    'jornada da meia-noite, a que se chega ora depois, ora antes',
    ['E00:04 S05:50 E23:57', 'S05:50'],
    { horaEntrada: '00:00', horaSaida: '06:00', intervaloMin: 0, almocoAutomatico: true },
    [],
  ],
  ['onze horas certas', ['E18:00 S22:00', 'E09:00 S12:00'], {}, []],
])('%s', (_, dias, outra, achados) => expect(excecoesDe(dias, outra).map(({ oQue }) => oQue)).toEqual(achados))

// With hoje at 2026-03-03 the open punch is yesterday's, so nothing is said. The 'sem saída' row
// leaves hoje at 2026-03-31 and does get the finding.
test('o dia de ontem ainda pode fechar', () => expect(excecoesDe(['E08:00'], {}, '2026-03-03')).toEqual([]))
