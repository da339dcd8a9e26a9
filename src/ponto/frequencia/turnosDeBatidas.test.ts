/*
 * Pins down how punches are grouped into shifts and how a day is summed up in worked minutes,
 * break and missing punch. A short text notation is turned into punches on two consecutive days,
 * which then go through the real functions.
 */
import { expect, test } from 'vitest'
import type { Batida, TipoDeBatida } from '../tipos'
import { agruparTurnos, resumirDia, resumirDias } from './turnosDeBatidas'

const SIGLAS: Record<string, TipoDeBatida> = { E: 'Entrada', A: 'Saída Almoço', R: 'Retorno Almoço', S: 'Saída' }
/** "E08:00 S17:00"; depois de "+", é no dia seguinte. */
const ler = (texto: string): Batida[] =>
  texto.split(' ').map((marca, i) => {
    // The fixed offset in the date below keeps the instants the same in any machine's time zone.
    const amanha = marca.startsWith('+')
    const [sigla, ...hora] = marca.replace('+', '')
    const data = new Date(`2026-03-${amanha ? 11 : 10}T${hora.join('')}:00-03:00`).toISOString()
    return { id: String(i), funcionarioId: 'ana', tipo: SIGLAS[sigla!]!, data }
  })

// The numbers are punches per shift, in order. At 14:00 the new entry is listed before the old
// exit, yet each shift must end up with two; a forgotten entry stays alone instead of absorbing
// the next day.
test.each([
  ['entrada apertada duas vezes', 'E08:00 E08:01 S17:00', [3]],
  ['turno que passa da meia-noite', 'E22:00 +S06:00', [2]],
  ['troca de turno no mesmo minuto', 'E06:00 E14:00 S14:00 S22:00', [2, 2]],
  ['saída repetida', 'E08:00 S17:00 S17:03', [3]],
  ['saída sem entrada', 'S17:00', [1]],
  ['entrada esquecida aberta na véspera', 'E07:00 +E07:00 +S16:00', [1, 2]],
])('turnos: %s', (_, texto, tamanhos) =>
  expect(agruparTurnos(ler(texto)).map(({ marks }) => marks.length)).toEqual(tamanhos),
)

// Expected values are worked minutes, break minutes and the missing punch. Without the return,
// 08:00 to 17:00 counts in full as 540; automatic lunch takes 60 and leaves 480.
test.each([
  ['dia inteiro', 'E08:00 A12:00 R13:00 S17:00', {}, [480, 60, undefined]],
  ['sem a volta do almoço', 'E08:00 A12:00 S17:00', {}, [540, 0, undefined]],
  ['o mesmo, com almoço automático', 'E08:00 A12:00 S17:00', { almocoAutomatico: true }, [480, 60, undefined]],
  ['só até o almoço', 'E08:00 A12:00', {}, [240, 0, 'saida']],
  ['só a saída', 'S17:00', {}, [0, 0, 'entrada']],
])('resumo: %s', (_, texto, opcoes, [trabalhado, intervalo, faltando]) => {
  const resumo = resumirDia('2026-03-10', ler(texto), opcoes)
  expect([resumo.trabalhadoMin, resumo.intervaloMin, resumo.batidaFaltando]).toEqual([trabalhado, intervalo, faltando])
})

// Two shifts of 240 minutes give 480: the free hour between them prevents the automatic deduction
// and isn't reported as a break.
test('a pausa entre dois turnos do dia já é o almoço', () => {
  const [dia] = resumirDias(ler('E06:00 S10:00 E11:00 S15:00'), { almocoAutomatico: true })
  expect(dia).toMatchObject({ trabalhadoMin: 480, intervaloMin: 0, marcacoes: 4 })
})
