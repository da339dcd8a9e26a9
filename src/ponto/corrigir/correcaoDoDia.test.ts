/*
 * Checks how typed times become corrections to a day's batidas. Most cases are rows of short text:
 * corrigir builds the batidas, runs correcoesDoDia and turns the result back into text to compare.
 * The last tests cover double shifts and a shift that starts just before midnight.
 */
import { expect, test } from 'vitest'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { batidasDoTexto } from '../frequencia/paraTestes'
import type { MetodoDaBatida } from '../tipos'
import { batidasDoDia, type Correcao, correcoesDoDia, recusaDaDobra } from './correcaoDoDia'

const DIA = '2026-03-10'
const PLANTAO_DE_24 = { tipoJornada: '24x48' }

/**
 * Writes a correction as action, id and time, leaving out what that kind lacks. A '+' marks a time
 * on a day after DIA, so 'criar +06:00' is an exit the next morning.
 */
const descrever = (correcao: Correcao): string =>
  [
    correcao.acao,
    'id' in correcao && correcao.id,
    'data' in correcao && `${diaNoFuso(correcao.data) > DIA ? '+' : ''}${horaDoInstante(correcao.data)}`,
  ]
    .filter(Boolean)
    .join(' ')

function corrigir(batidas: string, digitados: string, metodo: MetodoDaBatida = 'facial', escala = {}) {
  // Positions are entry, lunch exit, lunch return and exit. Missing ones become empty: '08:00'
  // alone also asks for the exit to be removed.
  const [entrada = '', saidaAlmoco = '', retornoAlmoco = '', saida = ''] = digitados.split(',')
  // All batidas in a case share one method, which decides whether they are moved or deleted, or
  // else disregarded and created anew.
  const dela = batidasDoTexto(batidas).map(batida => ({ ...batida, metodo }))
  const correcoes = correcoesDoDia(dela, DIA, { entrada, saidaAlmoco, retornoAlmoco, saida }, escala)
  return typeof correcoes === 'string' ? correcoes : correcoes.map(descrever).join('; ')
}

// In the 24-hour case, 07:00 to 07:05 is 5 minutes, under the 60-minute minimum, so the exit goes
// to the next day. From 07:00 to 09:00 is not short; there the exit already recorded at 09:00 the
// next day keeps it there.
test.each<[string, Parameters<typeof corrigir>, string]>([
  ['a saída que faltava não mexe na entrada', ['E22:00:37', '22:00,,,06:00'], 'criar +06:00'],
  ['a do relógio não se move', ['E08:20 S17:00', '08:00,,,17:00'], 'desconsiderar E08:20; criar 08:00'],
  ['a importada, sim', ['E08:20 S17:00', '08:00,,,17:00', 'importado'], 'mover E08:20 08:00'],
  ['limpar a do relógio', ['E22:00 +S06:00', ''], 'desconsiderar E22:00; desconsiderar +S06:00'],
  ['limpar a digitada', ['E08:00 S17:00', '08:00', 'manual'], 'apagar S17:00'],
  [
    'o toque repetido sai junto',
    ['E08:00 S17:00 S17:03', '08:00,,,18:00'],
    'desconsiderar S17:00; desconsiderar S17:03; criar 18:00',
  ],
  ['a saída da véspera não é deste dia', ['S06:00 E22:00', '22:00,,,06:00'], 'criar +06:00'],
  ['a entrada que faltava acha a sua saída', ['+S06:00:12', '22:00,,,06:00'], 'criar 22:00'],
  ['o plantão de 24 horas acaba amanhã', ['E07:00', '07:00,,,07:05', 'facial', PLANTAO_DE_24], 'criar +07:05'],
  ['e os dois plantões de quem não foi rendido também', ['E07:00', '07:00,,,07:00'], 'criar +07:00'],
  ['e continua acabando', ['E07:10 +S09:00', '07:00,,,09:00', 'manual', PLANTAO_DE_24], 'mover E07:10 07:00'],
  ['nada mudou', ['E08:00:37 S17:00:59', '08:00,,,17:00'], ''],
  ['uma hora torta segura as outras', ['', '08:00,,,25:00'], expect.stringContaining('10/03/2026 às 25:00')],
  ['nada digitado', ['', ''], expect.stringContaining('Nenhum horário preenchido')],
])('%s', (_, caso, correcoes) => expect(corrigir(...caso)).toEqual(correcoes))

// Two entries, at 06:00 and 22:00, are enough for the refusal.
test('uma dobra não cabe nos quatro campos', () =>
  expect(recusaDaDobra(batidasDoDia(batidasDoTexto('E06:00 S14:00 E22:00'), DIA, {}))).toMatch('dois turnos'))

test('quem entra às 23:57 para a jornada da meia-noite corrige o dia em que trabalhou', () => {
  const escala = { horaEntrada: '00:00' }
  const batidas = batidasDoTexto('E23:57 +S08:00').map(batida => ({ ...batida, metodo: 'manual' as const }))
  // The entry at 23:57 on the 10th belongs to the shift of the 11th, so the 10th has nothing to
  // correct.
  expect(batidasDoDia(batidas, DIA, escala)).toEqual([])
  const horarios = { entrada: '23:57', saidaAlmoco: '', retornoAlmoco: '', saida: '08:30' }
  // The entry is unchanged and yields no correction. The exit typed as 08:30 local time is stored
  // in UTC, as 11:30.
  expect(correcoesDoDia(batidas, '2026-03-11', horarios, escala)).toEqual([
    { acao: 'mover', id: '+S08:00', data: '2026-03-11T11:30:00.000Z' },
  ])
})
