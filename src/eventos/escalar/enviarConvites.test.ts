/*
 * Runs the invitation function end to end against a test server and a test SMTP, checking both the
 * counts returned to the client and the letter that was delivered.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'

/**
 * Opened first because its variables configure the server, which in turn must exist before the
 * page.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis, enderecoPublico: 'https://sistema.example' })
const { nuvem } = await abrirPagina(servidor, 'Operacional')
afterAll(() => smtp.fechar())

test('o convite por e-mail leva o endereço público do servidor, e diz-se de quem o e-mail está escrito errado', async () => {
  const RAIZ = 'orgs/alfa'
  await servidor.banco.gravar(`${RAIZ}/prestadores/ana`, { nome: 'Ana Lima', email: 'ana@x.example' })
  // Has an address, but with no dot in its domain: expected under falhas, not semEmail.
  await servidor.banco.gravar(`${RAIZ}/prestadores/rui`, { nome: 'Rui Reis', email: 'rui@gmail' })
  await servidor.banco.gravar(`${RAIZ}/eventos/n`, {
    localId: 'l',
    localNome: 'Clube',
    data: '2030-10-20',
    status: 'Planejado',
    vagas: [],
    escalados: [
      { prestadorId: 'ana', nome: 'Ana Lima', funcao: 'Copa' },
      { prestadorId: 'rui', nome: 'Rui Reis', funcao: 'Copa' },
    ],
    conviteToken: 'tok',
  })
  const enviar = noServidor<typeof import('./servidor/enviarConvites.funcao')>('enviarConvites', { nuvem })
  expect(await enviar({ eventoId: 'n', chave: 'um' })).toEqual({
    enviados: 1,
    semEmail: 0,
    falhas: ['Rui Reis: não há um endereço que receba'],
  })
  // The path joins organisation, event and token from the records above, after the enderecoPublico
  // given to the server.
  expect(smtp.cartas[0]!.texto).toContain('https://sistema.example/confirmar/alfa/n/tok')
})
