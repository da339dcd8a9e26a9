/*
 * Holds the disk half open during a connection, changes the token meanwhile, and checks that the
 * single greeting sent carries the new one.
 */
import { expect, test } from 'vitest'
import { Canal, type Soquete } from './canal'

test('quem ganha outro acesso enquanto o disco abre entra com o token novo', async () => {
  const mandado: string[] = []
  const soquete = { send: (texto: string) => mandado.push(texto), close() {} } as unknown as Soquete
  let disco = (_: undefined) => {}
  let token = 'de antes'
  const canal = new Canal({
    url: 'ws://servidor',
    criarSoquete: () => soquete,
    token: async () => token,
    ambiente: () => undefined,
    historia: () => new Promise<undefined>(pronto => (disco = pronto)),
    aoEntrar() {},
    aoReceber() {},
    aoCair() {},
    aoMudarAcesso() {},
  })
  canal.ligar()
  soquete.onopen!({} as never)
  token = 'pareado'
  // Returns without touching the socket, which has not introduced itself yet: `entrar` asks for
  // the token only once the history resolves.
  canal.recomecar()
  disco(undefined)
  await expect.poll(() => mandado.map(texto => JSON.parse(texto).token)).toEqual(['pareado'])
  canal.desligar()
})
