/*
 * Checks how a day's punches become shifts, worked minutes, the next buttons to offer and lunch
 * figures. Each case writes its punches as short text that `ler` turns into records: E is an
 * entry, A and R leave for lunch and return, S is an exit, and a leading + puts the punch on the
 * following day. The expected values then pin the limits that `agruparTurnos`, `resumirDias` and
 * their neighbours work with.
 */
import { expect, test } from 'vitest'
import { NOMES_PADRAO_DOS_BOTOES } from '@/ponto/aparencia/nomesDosBotoes'
import { almocoTipico, desvioDoAlmocoFixo } from '@/ponto/frequencia/almoco'
import { nomesDasBatidas } from '@/ponto/frequencia/nomesDasBatidas'
import { batidasDoTexto as ler } from '@/ponto/frequencia/paraTestes'
import { turnoAberto } from '@/ponto/frequencia/turnoAberto'
import type { TipoDeBatida } from '@/ponto/tipos'
import { agruparTurnos, type ResumoDoDia, resumirDias } from './turnosDeBatidas'

// The numbers are punches per shift, in order. With the break only at night, 23:30 comes 990
// minutes after entry, past the 960 ceiling, yet stays in the shift because the next exit falls
// exactly 1440 minutes after it.
test.each([
  ['entrada apertada duas vezes', 'E08:00 E08:01 S17:00', [3]],
  ['turno que passa da meia-noite', 'E22:00 +S06:00', [2]],
  ['troca de turno no mesmo minuto', 'E06:00 E14:00 S14:00 S22:00', [2, 2]],
  ['saída repetida', 'E08:00 S17:00 S17:03', [3]],
  ['saída sem entrada', 'S17:00', [1]],
  ['dois plantões de 12 horas, sem se bater a troca', 'E07:00 +S06:50 +E07:40 +S19:00', [2, 2]],
  ['dois plantões, com o intervalo só na noite', 'E07:00 A23:30 +R00:30 +S07:00', [4]],
  ['saída esquecida, e no dia seguinte só o intervalo', 'E07:00 +A12:00 +R13:00 +S17:00', [1, 1, 1, 1]],
  ['saída e entrada esquecidas', 'E07:00 +S17:00', [1, 1]],
  ['entrada esquecida aberta na véspera', 'E07:00 +E07:00 +S16:00', [1, 2]],
])('turnos: %s', (_, texto, tamanhos) =>
  expect(agruparTurnos(ler(texto)).map(({ marks }) => marks.length)).toEqual(tamanhos),
)

// Expected are worked minutes, break minutes and the missing punch. A typed 07:50 and a clocked
// 08:02 are under 60 minutes apart, so they count as one and the clock wins; likewise 17:00 beats
// 17:40. That gives 538 minus 60 of lunch, 478.
test.each([
  ['dia inteiro', 'E08:00 A12:00 R13:00 S17:00', {}, [480, 60, undefined]],
  ['sem a volta do almoço', 'E08:00 A12:00 S17:00', {}, [540, 0, undefined]],
  ['o mesmo, com almoço automático', 'E08:00 A12:00 S17:00', { almocoAutomatico: true }, [480, 60, undefined]],
  ['a entrada batida em dois relógios', 'E07:50 E08:02 A12:00 R13:00 S17:00', {}, [490, 60, undefined]],
  ['a digitada e a do relógio, que vale', 'E07:50m E08:02 A12:00 R13:00 S17:00 S17:40m', {}, [478, 60, undefined]],
  ['o almoço repetido', 'E08:00 A12:00 A12:01 R13:00 R13:02 S17:00', {}, [480, 60, undefined]],
  ['duas saídas para o almoço, sem a volta', 'E08:00 A12:00 A12:01 S17:00', {}, [540, 0, undefined]],
  ['só até o almoço', 'E08:00 A12:00', {}, [240, 0, 'saida']],
  ['só a saída', 'S17:00', {}, [0, 0, 'entrada']],
])('resumo: %s', (_, texto, opcoes, [trabalhado, intervalo, faltando]) => {
  const [resumo] = resumirDias(ler(texto), opcoes) as [ResumoDoDia]
  expect([resumo.trabalhadoMin, resumo.intervaloMin, resumo.batidaFaltando]).toEqual([trabalhado, intervalo, faltando])
})

test('a pausa entre dois turnos do dia já é o almoço, e mede-se sem os segundos', () => {
  const almocou = (texto: string) => resumirDias(ler(texto), { almocoAutomatico: true })[0]
  // The pause lies between shifts, so it is neither worked time nor `intervaloMin`: 240 and 240
  // make 480.
  expect(almocou('E06:00 S10:00 E11:00 S15:00')).toMatchObject({ trabalhadoMin: 480, intervaloMin: 0, marcacoes: 4 })
  // The real pause is 14 minutes 20 seconds, but by clock minutes 08:00 to 08:15 is 15, just
  // enough to be lunch. Otherwise the second shift, 420 minutes long, would lose another 60.
  expect(almocou('E06:00 S08:00:50 E08:15:10 S15:15')).toMatchObject({ trabalhadoMin: 540, intervaloMin: 0 })
})

test('a desconsiderada não conta, e a que não diz o tipo é uma entrada', () => {
  const [errada, certa, saida] = ler('E07:00 E08:00 S12:00')
  const batidas = [
    { ...errada!, desconsiderada: { por: 'Marta', em: '' } },
    { ...certa!, tipo: '' as TipoDeBatida },
    saida!,
  ]
  // Only 08:00 to 12:00 remains, 240 minutes, and the disregarded punch is left out of `marcacoes`
  // too.
  expect(resumirDias(batidas)).toMatchObject([{ trabalhadoMin: 240, marcacoes: 2 }])
})

// The pairs sit on either side of a limit: 359 minutes after entry suggests lunch and 360 suggests
// the exit; five minutes after an exit nothing is enabled, at ten an entry is.
test.each([
  ['sem nenhuma batida', '', 'E07:00', undefined, ['Entrada'], 'Entrada'],
  ['antes das seis horas', 'E07:00 E07:00:05', 'E12:59', undefined, ['Saída Almoço', 'Saída'], 'Saída Almoço'],
  ['seis horas sem almoço', 'E07:00', 'E13:00', undefined, ['Saída Almoço', 'Saída'], 'Saída'],
  ['no almoço', 'E07:00 A13:30', 'E14:00', undefined, ['Retorno Almoço'], 'Retorno Almoço'],
  ['de volta', 'E07:00 A12:00 R13:00', 'E14:00', undefined, ['Saída'], 'Saída'],
  ['logo depois da saída', 'E07:00 S18:00', 'E18:05', undefined, [], null],
  ['dez minutos depois', 'E07:00 S18:00', 'E18:10', undefined, ['Entrada'], 'Entrada'],
  ['com a entrada de ontem aberta', 'E07:00', '+E07:00', undefined, ['Entrada'], 'Entrada'],
  ['no fim de um plantão de 24 horas', 'E07:00', '+E07:00', 28 * 60, ['Saída Almoço', 'Saída'], 'Saída'],
  ['depois de uma saída solta', 'S07:00', 'E07:01', undefined, ['Entrada'], 'Entrada'],
])('o que se pode bater %s', (_, texto, agora, teto, habilitados, proximo) => {
  // The current time is written as a punch too, so it shares the date and time zone of the others.
  const estado = turnoAberto(ler(texto), Date.parse(ler(agora)[0]!.data), teto)
  expect([[...estado.habilitados], estado.proximo]).toEqual([habilitados, proximo])
})

// Takes the second name in the map, so the names must come out in punch order.
test.each([
  ['A12:00 R13:00', 'Retorno Almoço'],
  ['+A04:40 +R05:40', 'Retorno Jantar'],
  ['A23:00 +R08:00', 'Retorno Almoço'],
])('em %s, a volta se chama %s', (texto, nome) =>
  expect([...nomesDasBatidas(ler(texto), NOMES_PADRAO_DOS_BOTOES).values()][1]).toBe(nome),
)

// Ten minutes late gives null, while 15 early gives -15. From 23:50 to 00:15 is 25 minutes across
// midnight, not almost a day early.
test.each([
  ['12:00', 'A12:10', null],
  ['12:00', 'A11:45', -15],
  ['23:50', '+A00:15', 25],
])('almoço marcado para as %s e batido em %s', (almocoSaida, marca, desvio) =>
  expect(desvioDoAlmocoFixo({ almocoFixo: true, almocoSaida }, 'Saída Almoço', ler(marca)[0]!.data)).toBe(desvio),
)

test('o almoço típico é a mediana dos completos', () => {
  const batidas = [...ler('A12:00 R13:00 +A12:00 +R12:45'), ...ler('A12:00', '2026-03-12')]
  // The complete lunches last 60 and 45 minutes, whose median of 52.5 rounds to 53; the day
  // without a return is not counted.
  expect(almocoTipico(batidas)).toEqual({ medianaMin: 53, diasComAlmoco: 2, confiavel: false })
})
