/*
 * Walks through the WhatsApp inbox from end to end, against a test platform that stands where the
 * real service would be. An administrator connects the number, a contact writes and picks an
 * option, and the conversation leaves one team's list while another team answers it. Then the
 * clock moves to the next day, when free text is refused and only a template gets through. The
 * steps depend on each other: each one uses the conversation state and the count of sent messages
 * left by those before it.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { ConversaWhatsApp } from '../tipos'
import { abrirPlataformaDeTeste, CREDENCIAIS } from './servidor/paraTestes'

/**
 * Kept outside the test because the fixture below creates it and the test body also needs it, to
 * send messages and inspect what was sent.
 */
let plataforma: Awaited<ReturnType<typeof abrirPlataformaDeTeste>>

percurso.use({
  agora: '2026-11-30 10:00',
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  variaveis: async ({}, usar) => {
    plataforma = await abrirPlataformaDeTeste()
    await usar({ ...plataforma.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' })
    // Runs after the test has finished with the variables, so the platform outlives every step
    // that calls it.
    await plataforma.fechar()
  },
})

const CLIENTE = '5521977776666'
const tocar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).click()

percurso('do número conectado à resposta lida, e no dia seguinte só um modelo', async ({ abrir, servidor, irPara }) => {
  // The server's address is known only once the test is running, so it is handed over before
  // anything is written to the platform.
  plataforma.servidor = servidor.endereco
  // Messages are stamped with the server's simulated clock, which keeps the 24-hour window
  // consistent with the later jump in time.
  const escrever = (texto: string) => plataforma.escrever(CLIENTE, texto, undefined, servidor.agora())

  const admin = await abrir('admin', '/app/conexao-whatsapp')
  await admin.getByText('Trocar o número ou as credenciais').click()
  const digitar = (rotulo: string, valor: string) => admin.getByLabel(rotulo).fill(valor)
  await digitar('ID do número de telefone', CREDENCIAIS.phoneNumberId)
  await digitar('ID da conta do WhatsApp Business', CREDENCIAIS.wabaId)
  await digitar('Token de acesso', CREDENCIAIS.token)
  await digitar('Chave secreta do aplicativo', CREDENCIAIS.appSecret)
  await digitar('Token de verificação', CREDENCIAIS.verifyToken)
  await tocar(admin, 'Conectar')
  await expect(admin.getByText('Conectado ✔ Alfa Serviços +55 21 98765-4321')).toBeVisible()
  await tocar(admin, 'Criar os que faltam')
  await expect(admin.getByText('enviado(s) para a análise da Meta')).toBeVisible()
  for (const modelo of plataforma.modelos) modelo.status = 'APPROVED'

  const rh = await abrir('rh', '/app/whatsapp')
  const operacoes = await abrir('operacoes', '/app/whatsapp')
  const naLista = (pagina: Page) =>
    pagina.getByRole('navigation', { name: 'Conversas' }).getByText('Cliente', { exact: true })
  await escrever('Boa tarde')
  await expect(naLista(operacoes)).toBeVisible()
  // Polled because the sends happen on the server, apart from what the page shows. Waiting for
  // both here also fixes the base for the later count of four.
  await expect.poll(() => plataforma.mandadas.length).toBe(2)
  await escrever('1')
  // Operations saw the conversation while it was unsorted; after the contact answers "1" it must
  // vanish from their list, and HR picks it up next.
  await expect(naLista(operacoes)).toBeHidden()

  await naLista(rh).click()
  await tocar(rh, 'Assumir')
  await rh.getByLabel('Escreva a mensagem').fill('Olá! Em que posso ajudar?')
  await tocar(rh, 'Enviar')
  const mensagens = rh.getByRole('list', { name: 'Mensagens' })
  await expect(mensagens.getByText('Olá! Em que posso ajudar?')).toBeVisible()
  await expect.poll(() => plataforma.mandadas.length).toBe(4)
  await plataforma.contar(3, 'read')
  await expect(mensagens.getByRole('listitem').last().getByRole('img', { name: 'lida' })).toBeVisible()
  // The conversation key has no 9 after the area code: 5521977776666 is stored under 552177776666.
  // The check reads the database to confirm that it was both read and assigned.
  await expect
    .poll(() => servidor.meios.banco.ler<ConversaWhatsApp>(`${RAIZ}/wa_conversas/552177776666`))
    .toMatchObject({ naoLidas: 0, atribuidoA: { nome: 'Rosana Teixeira' } })

  // Operations no longer sees this contact, yet typing the same number must not open a second
  // conversation. A number nobody has used does open, but with the window closed, because that
  // contact never wrote.
  await tocar(operacoes, 'Nova conversa')
  const nova = operacoes.getByRole('dialog')
  await nova.getByLabel('Ou um número avulso').fill('(21) 97777-6666')
  await nova.getByRole('button', { name: 'Abrir', exact: true }).click()
  await expect(operacoes.getByText('Este número já conversa com outro setor')).toBeVisible()
  await nova.getByLabel('Ou um número avulso').fill('(21) 97777-5555')
  await nova.getByRole('button', { name: 'Abrir', exact: true }).click()
  await expect(operacoes.getByRole('heading', { name: '(21) 97777-5555' })).toBeVisible()
  await expect(operacoes.getByText('Janela de 24h fechada: só modelo')).toBeVisible()

  // Thirty hours after the 10:00 start, so the contact's last message is more than 24 hours old.
  await irPara('2026-12-01 16:00')
  await rh.getByLabel('Escreva a mensagem').fill('Conseguiu resolver?')
  await tocar(rh, 'Enviar')
  await expect(rh.getByText('Janela de 24h fechada — use "Enviar modelo"')).toBeVisible()
  // The refused text must remain in the box, so the person does not lose what was typed.
  await expect(rh.getByLabel('Escreva a mensagem')).toHaveValue('Conseguiu resolver?')
  await tocar(rh, 'Enviar modelo')
  const janela = rh.getByRole('dialog')
  await janela.getByLabel('Modelo').click()
  await rh.getByRole('option', { name: /retomar_conversa/ }).click()
  await janela.getByLabel('Variável {{1}}').fill('Marta')
  await janela.getByRole('button', { name: 'Enviar modelo' }).click()
  // Sending with only the first variable filled has to stop in the dialog and name the missing
  // one.
  await expect(janela.getByText('Falta preencher a variável {{2}} deste modelo.')).toBeVisible()
  await janela.getByLabel('Variável {{2}}').fill('Alfa')
  await janela.getByRole('button', { name: 'Enviar modelo' }).click()
  await expect(mensagens.getByText('Olá, Marta! Aqui é da Alfa.')).toBeVisible()
  await expect.poll(() => plataforma.mandadas.at(-1)?.template?.name).toBe('retomar_conversa')
})
