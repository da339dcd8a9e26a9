/*
 * Drives the forgotten-password function through a client page and reads the code from the letter
 * caught by the test SMTP. The first test follows one code from request to use, so its steps
 * depend on their order; the second fills the company's count of recipients and sees who still
 * gets a letter. Both share the server and `smtp.cartas`.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { contarQuemRecebeCodigo } from '@/comunicacao/avisar/servidor/cartasDoDia'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { contas } = servidor
const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
afterAll(() => pagina.fechar())
const senhaEsquecida = noServidor<typeof import('./senhaEsquecida.funcao')>('senhaEsquecida', { nuvem: pagina.nuvem })

test('o código que chega no e-mail cria outra senha, e quem não tem conta ouve o mesmo', async () => {
  const email = servidor.emailDe('RH')
  // The upper-case address must find the same account, since the function lowers it before
  // looking.
  expect(await senhaEsquecida({ acao: 'pedir', email: 'ninguem@alfa.example' })).toEqual(
    await senhaEsquecida({ acao: 'pedir', email: email.toUpperCase() }),
  )
  // The function answers before the letter is sent, so the test has to wait for it. One letter
  // also means the address without an account got none.
  await vi.waitFor(() => expect(smtp.cartas).toHaveLength(1))
  const [carta] = smtp.cartas
  expect(carta!.para).toEqual([email])
  const codigo = /\b\d{6}\b/.exec(carta!.texto)![0]

  // The next code, kept at six digits: 004211 gives 004212, and 999999 wraps to 000000.
  const errado = String((Number(codigo) + 1) % 1_000_000).padStart(6, '0')
  // Right address with a wrong code, then right code with another address: both get the same
  // refusal.
  for (const tentativa of [
    { email, codigo: errado },
    { email: 'ninguem@alfa.example', codigo },
  ])
    await expect(senhaEsquecida({ acao: 'trocar', ...tentativa, senha: 'senha-nova' })).rejects.toMatchObject({
      code: 'permission-denied',
    })
  // Uma senha curta não gasta o código.
  await expect(senhaEsquecida({ acao: 'trocar', email, codigo, senha: '123' })).rejects.toMatchObject({
    code: 'auth/weak-password',
  })
  // The failed attempts above must have left the old password working.
  await contas.entrar(email, SENHA_DE_TESTE, 'teste')
  // Quem esqueceu a senha errou muitas vezes antes de pedir outra.
  for (let vez = 0; vez <= 10; vez++) await pagina.nuvem.autenticacao.entrar(email, 'não lembro').catch(() => {})
  // Still accepted after the two refusals, the short password and the eleven failed logins.
  await senhaEsquecida({ acao: 'trocar', email, codigo, senha: 'senha-nova' })
  await pagina.nuvem.autenticacao.entrar(email, 'senha-nova')
  await expect(contas.entrar(email, SENHA_DE_TESTE, 'teste')).rejects.toThrow()
  // The code works once: a second change with it is refused.
  await expect(senhaEsquecida({ acao: 'trocar', email, codigo, senha: 'outra-senha' })).rejects.toThrow()
})

test('a empresa que já mandou códigos a gente demais só os manda a quem hoje já recebeu um, e ninguém ouve a diferença', async () => {
  const [jaRecebeu, novo] = [servidor.emailDe('Admin'), servidor.emailDe('Operacional')]
  const outros = Array.from({ length: 498 }, (_, i) => `p${i}@inventado.example`)
  // Counts 499 addresses in one call, `jaRecebeu` among them, and they must still fit. After that
  // `novo` is one too many, while `jaRecebeu` is already counted.
  expect(await contarQuemRecebeCodigo(servidor, 'alfa', [jaRecebeu, ...outros])).toBe(true)
  smtp.cartas = []
  const ouvido = await senhaEsquecida({ acao: 'pedir', email: novo })
  expect(await senhaEsquecida({ acao: 'pedir', email: jaRecebeu })).toEqual(ouvido)
  await vi.waitFor(() => expect(smtp.cartas).not.toEqual([]))
  // `para` is itself a list, hence the nested array.
  expect(smtp.cartas.map(({ para }) => para)).toEqual([[jaRecebeu]])
})
