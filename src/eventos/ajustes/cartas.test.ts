/*
 * Checks which letters leave by themselves when people and signatures are written to the database.
 * The tests send nothing for those events: they write records, wait for the triggers to finish and
 * then read what reached the test mail server. Server, database and inbox are shared by both
 * tests, so the second one empties the inbox after its own preparation.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'

/**
 * The mail server has to be open first, because its variables are what point the application
 * server at it.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco } = servidor
const RAIZ = 'orgs/alfa'

test('quem se cadastra pelo link, e a casa que assina, recebem cada um a sua carta, uma vez', async () => {
  for (const id of ['a', 'b'])
    await banco.gravar(`${RAIZ}/empresas/${id}`, { nome: id, emailContato: `${id}@alfa.com` })
  await banco.gravar(`${RAIZ}/config/eventos`, { empresaEmissoraId: 'b' })
  const ana = { nome: 'Ana Lima', email: 'ana@x.com', status: 'Ativo' }
  // Of these three people only the first should get a letter: the second did not come through the
  // link and the third has no address.
  await banco.gravar(`${RAIZ}/prestadores/link`, { ...ana, origemCadastro: 'link' })
  await banco.gravar(`${RAIZ}/prestadores/escritorio`, { ...ana, email: 'outra@x.com' })
  await banco.gravar(`${RAIZ}/prestadores/sem`, { ...ana, email: '', origemCadastro: 'link' })
  await banco.gravar(`${RAIZ}/eventos_clientes/c`, { nome: 'Clube', email: 'casa@x.com' })
  const noite = { nome: 'Baile', localNome: 'Clube', clienteId: 'c', data: '2026-12-28', vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, noite)
  const em = '2026-12-29T03:00:00Z'
  await banco.atualizar(`${RAIZ}/eventos/n`, { assinaturaLocal: { nome: 'Rita', totalConferido: 4, em } })
  // Touching an unrelated field fires the triggers again. The exact list of two letters below
  // would fail if either were repeated.
  for (const onde of ['prestadores/link', 'eventos/n']) await banco.atualizar(`${RAIZ}/${onde}`, { observacoes: 'x' })
  await servidor.gatilhos.esperar()
  expect(smtp.cartas.map(({ para, assunto, responderPara }) => [para[0], assunto, responderPara]).sort()).toEqual([
    ['ana@x.com', expect.stringContaining('Cadastro concluído'), 'b@alfa.com'],
    ['casa@x.com', expect.stringContaining('Termo assinado — Baile (28/12/2026)'), 'b@alfa.com'],
  ])
  const { texto } = smtp.cartas.find(({ para }) => para[0] === 'casa@x.com')!
  expect(texto).toContain('assinado por Rita e conferindo 4 profissional(is)')
})

test('quem já fez sair hoje os e-mails que lhe cabem não faz sair outros com fichas e assinaturas; o que se fez pelo link sai', async () => {
  // These 300 recipients use up what rui may send in a day, so his later writes find no allowance
  // left.
  await enviarAviso(servidor, {
    ambiente: 'alfa',
    aviso: 'eventos.convite',
    causadaPor: 'rui',
    para: Array.from({ length: 300 }, (_, i) => `p${i}@x.com`),
    carta: { assunto: 'Convite', texto: 'Venha.' },
  })
  // Clears the invitations, leaving only letters caused by the writes that follow.
  smtp.cartas = []
  await banco.gravar(`${RAIZ}/eventos_clientes/d`, { nome: 'Clube', email: 'clube@x.com' })
  await banco.gravar(`${RAIZ}/eventos/m`, { localNome: 'Clube', clienteId: 'd', data: '2026-12-28' })
  const ficha = { nome: 'Lia Reis', status: 'Ativo', origemCadastro: 'link' }
  const gravacoes = [
    { onde: banco.emNomeDe({ uid: 'rui', nome: 'Rui' }), quem: 'rui', em: '2026-12-29T03:00:00Z' },
    { onde: banco, quem: 'link', em: '2026-12-29T04:00:00Z' },
  ]
  for (const { onde, quem, em } of gravacoes) {
    await onde.gravar(`${RAIZ}/prestadores/de-${quem}`, { ...ficha, email: `${quem}@x.com` })
    await onde.atualizar(`${RAIZ}/eventos/m`, { assinaturaLocal: { nome: quem, totalConferido: 4, em } })
  }
  await servidor.gatilhos.esperar()
  expect(smtp.cartas.map(({ para }) => para[0]).sort()).toEqual(['clube@x.com', 'link@x.com'])
})
