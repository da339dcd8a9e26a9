/*
 * Runs provasDePresenca over a table of cases for one turno at posto p, and compares the proofs
 * found, in order, as a single string. Small builders make the records, with person, day and posto
 * already filled in; a row may end with its own horario in place of 08:00–17:00.
 */
import { expect, test } from 'vitest'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Lotacao } from '../tipos'
import { provasDePresenca, type RegistrosDePresenca } from './presenca'

const DIA = '2026-11-10'
const bateu = (horas: string, postoId = 'p', dia = DIA) =>
  batidasDoTexto(horas, dia).map(batida => ({ ...batida, funcionarioId: 'ana', postoId }))
const ronda = (hora: string, autenticacao = 'facial', postoId = 'p') => ({
  rondas: [{ funcionarioId: 'ana', iniciadaEm: `${DIA}T${hora}:00-03:00`, autenticacao, postoId }],
})
const dp = (status: string) => ({
  ajustes: [{ id: 'a', funcionarioId: 'ana', data: DIA, status } as AjusteDeFrequencia],
})
const LOTE = { lotacoes: [{ registroExterno: [{ inicio: DIA, fim: DIA }] } as Lotacao] }
const DE_NOITE = '18:00–06:00'

// An empty expected string means no proof at all. With only '18:00' known, the exit window runs 12
// + 4 hours, to 10:00, so 06:10 counts. After the previous night's turno, 06:04 falls inside the
// new window but belongs to a group opened by an entrada, so it proves nothing.
test.each<[string, RegistrosDePresenca, string, string?]>([
  ['a entrada', { batidas: bateu('E08:03 S17:00') }, 'entrada 08:03'],
  ['a entrada de tarde', { batidas: bateu('E16:01') }, ''],
  ['a entrada noutro posto, e a saída neste', { batidas: [...bateu('E08:00', 'q'), ...bateu('S17:00')] }, ''],
  ['só a saída', { batidas: bateu('S17:00') }, 'outra-batida 17:00'],
  ['só a saída, noutro posto', { batidas: bateu('S17:00', 'q') }, ''],
  ['só a saída, na manhã a seguir', { batidas: bateu('+S06:10') }, 'outra-batida 06:10', DE_NOITE],
  ['só a saída, de um turno sem hora de acabar', { batidas: bateu('+S06:10') }, 'outra-batida 06:10', '18:00'],
  ['a saída do turno da noite anterior', { batidas: bateu('E18:00 +S06:04', 'p', '2026-11-09') }, '', '06:00–18:00'],
  ['uma ronda com o rosto', ronda('08:05'), 'ronda 08:05'],
  ['uma ronda assinada', ronda('08:05', 'rubrica'), ''],
  ['uma ronda noutro posto', ronda('08:05', 'facial', 'q'), ''],
  ['presente, para o DP', dp('presente'), 'dp'],
  ['um lote', LOTE, 'lote'],
  ['um lote, mas o DP disse que faltou', { ...LOTE, ...dp('falta') }, ''],
  ['a entrada, num turno sem horas', { batidas: bateu('E21:00') }, 'entrada 21:00', ''],
])('%s', (_, registros, esperadas, horario = '08:00–17:00') => {
  const provas = provasDePresenca({ postoId: 'p', data: DIA, horario }, registros)
  // Taking off three hours makes the UTC text read as -03:00 time: 11:03Z prints 08:03. Proofs
  // without an instant print only their kind.
  const hora = (ms: number | null) =>
    ms === null ? '' : ` ${new Date(ms - 3 * 3_600_000).toISOString().slice(11, 16)}`
  expect(provas.map(({ prova, ms }) => prova + hora(ms)).join()).toBe(esperadas)
})
