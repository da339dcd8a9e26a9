import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco } = servidor
const RAIZ = 'orgs/alfa'

test('quem se cadastra pelo link, e a casa que assina, recebem cada um a sua carta, uma vez', async () => {
  const ana = { nome: 'Ana Lima', email: 'ana@x.com', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/prestadores/link`, { ...ana, origemCadastro: 'link' })
  await banco.gravar(`${RAIZ}/prestadores/escritorio`, { ...ana, email: 'outra@x.com' })
  await banco.gravar(`${RAIZ}/prestadores/sem`, { ...ana, email: '', origemCadastro: 'link' })
  await banco.gravar(`${RAIZ}/eventos_clientes/c`, { nome: 'Clube', email: 'casa@x.com' })
  const noite = { nome: 'Baile', localNome: 'Clube', clienteId: 'c', data: '2026-12-28', vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, noite)
  const em = '2026-12-29T03:00:00Z'
  await banco.atualizar(`${RAIZ}/eventos/n`, { assinaturaLocal: { nome: 'Rita', totalConferido: 4, em } })
  for (const onde of ['prestadores/link', 'eventos/n']) await banco.atualizar(`${RAIZ}/${onde}`, { observacoes: 'x' })
  await servidor.gatilhos.esperar()
  expect(smtp.cartas.map(({ para, assunto }) => [para[0], assunto]).sort()).toEqual([
    ['ana@x.com', expect.stringContaining('Cadastro concluído')],
    ['casa@x.com', expect.stringContaining('Termo assinado — Baile (28/12/2026)')],
  ])
  const { texto } = smtp.cartas.find(({ para }) => para[0] === 'casa@x.com')!
  expect(texto).toContain('assinado por Rita e conferindo 4 profissional(is)')
})
