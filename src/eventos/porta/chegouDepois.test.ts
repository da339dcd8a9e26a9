/*
 * Checks what is said about a swap or check-in that reached the server late, after the roster may
 * have changed. The fixtures keep the record active, the authoriser valid and the times inside the
 * event, so each expected sentence comes from the roster or the history alone.
 */
import { expect, test } from 'vitest'
import { temLugarParaATroca } from '../escalar/trocaNaPorta'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento, TrocaNaPorta } from '../tiposDaNoite'
import { conferirEntrada, conferirTroca } from './chegouDepois'

const membro = (prestadorId: string, mais: Partial<Escalado> = {}): Escalado => ({
  prestadorId,
  nome: prestadorId,
  funcao: 'Copa',
  confirmacao: 'confirmado',
  ...mais,
})
const em = '2026-10-21T01:00:00.000Z'
const autorizacao = { nome: 'Ana', em } as TrocaNaPorta['autorizacao']
const troca = {
  prestadorId: 'dani',
  prestadorNome: 'Dani',
  substituidoId: 'caio',
  substituidoNome: 'Caio',
  funcao: 'Copa',
  autorizacao,
  em,
} as TrocaNaPorta

// Columns: the case, the roster found on arrival, whether a place is still free for the swap, and
// the sentences expected. There is a single Copa place, so one other person in it is enough to
// fill it.
test.each<[string, Escalado[], boolean, string[]]>([
  ['ninguém mexeu na equipe', [membro('caio')], true, []],
  ['o escritório só tirou quem faltou', [], true, []],
  ['o escritório já fez a mesma troca', [membro('dani')], true, ['Dani já estava na equipe.']],
  ['o escritório pôs outra pessoa', [membro('edu')], false, ['As vagas de Copa já estavam preenchidas.']],
  [
    'outro tablet pôs outra pessoa',
    [membro('caio', { substituidoPorNome: 'Edu' }), membro('edu', { autorizacao })],
    false,
    ['Edu já estava no lugar de Caio.'],
  ],
  [
    'outro tablet já a tinha posto no lugar de alguém',
    [membro('caio'), membro('dani', { autorizacao })],
    false,
    ['Dani já estava na equipe.'],
  ],
])('a substituição que chega depois: %s', (_, escalados, temLugar, pontos) => {
  const evento = {
    data: '2026-10-20',
    horaInicio: '22:00',
    horaFim: '04:00',
    vagas: [{ funcao: 'Copa', quantidade: 1 }],
    escalados,
  } as unknown as Evento
  // Checked first because the same temLugar is then fed to conferirTroca, which takes it as given
  // and does not work it out.
  expect(temLugarParaATroca(evento, troca)).toBe(temLugar)
  const como = { ficha: { status: 'Ativo' }, autoriza: true, temLugar, faltouVeio: false }
  expect(conferirTroca(evento, troca, como)).toEqual(pontos)
})

test('o check-in que chega depois de a central anular a presença da pessoa diz-se antes de se pagar', () => {
  const evento = {
    data: '2026-10-20',
    horaInicio: '22:00',
    horaFim: '04:00',
    escalados: [membro('caio')],
    campoHistorico: [{ acao: 'anularCheckin', prestadorId: 'caio', em: '2026-10-21T02:00:00.000Z' }],
  } as unknown as Evento
  // The presence was annulled at 02:00Z. A check-in from 01:00Z is older than that and gets the
  // warning; one from 02:30Z is a new arrival the annulment does not touch.
  const chegou = (entradaEm: string) =>
    conferirEntrada(evento, { prestadorId: 'caio', prestadorNome: 'Caio', entradaEm } as PresencaDeEvento, {
      status: 'Ativo',
    }).paraConferir
  expect(chegou(em)).toEqual(['A presença de Caio neste evento já tinha sido anulada.'])
  expect(chegou('2026-10-21T02:30:00.000Z')).toEqual([])
})
