/*
 * Races a password reset against someone using the old password, and checks that the reset wins
 * whichever commits first.
 */
import { setTimeout as esperar } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { abrirServidorDosTestes } from '../paraTestes'
import type { ConteudoDoToken } from './tokens'

const { contas, emailDe, uids } = await abrirServidorDosTestes()
const [email, uid] = [emailDe('RH'), uids.RH]

test.each([
  ['entrava com a antiga', () => contas.entrar(email, 'antiga', 'teste')],
  ['trocava a antiga por outra', (quem: ConteudoDoToken) => contas.trocarSenha(quem, 'do-intruso')],
])('a senha nova fica, e não fica dentro quem no mesmo instante %s', async (_, intruso) => {
  // Uma volta para cada ponto em que um pode apanhar o outro.
  for (let atraso = 0; atraso < 50; atraso += 5) {
    // Undoes the previous round, which left the new password in place.
    await contas.definirSenha(uid, 'antiga')
    const quem = await contas.conferirToken((await contas.entrar(email, 'antiga', 'teste')).token)
    // Refusal is a valid outcome, so it becomes null instead of failing the round.
    const [aberta] = await Promise.all([
      intruso(quem).catch(() => null),
      esperar(atraso).then(() => contas.definirSenha(uid, 'nova-senha')),
    ])
    // A session opened before the reset committed was deleted by it, so renewal must fail.
    if (aberta)
      await expect(contas.renovar(aberta.renovacao)).rejects.toMatchObject({ code: 'auth/user-token-expired' })
    // Throws if the intruder's own change had overwritten the reset.
    await contas.entrar(email, 'nova-senha', 'teste')
  }
})
