/*
 * Two browser journeys through field messaging. One writes on a phone with the network cut and
 * follows that message until the central reads and answers it; the other starts from an alarm
 * written straight to the database and ends in the supervisor's own conversation. Both type
 * through `escrever` and judge progress by the last item of the message list.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

percurso.use({ agora: '2026-11-30 18:00' })

async function escrever(pagina: Page, texto: string) {
  await pagina.getByLabel('Escreva a mensagem').fill(texto)
  await pagina.keyboard.press('Enter')
}
/**
 * A locator is resolved again at each use, so this follows whichever message is last at that
 * moment.
 */
const ultima = (pagina: Page) => pagina.getByRole('list', { name: 'Mensagens' }).getByRole('listitem').last()

percurso('o que se escreve na rua sem sinal chega à central, que responde', async ({ abrir }) => {
  const rua = await abrir('colaborador', '/app/mensagens', CELULAR)
  await expect(ultima(rua)).toContainText('Já pedi um novo ao almoxarifado')
  await rua.context().setOffline(true)
  await escrever(rua, 'O cadeado novo não serve')
  await expect(ultima(rua).getByRole('img', { name: 'saindo' })).toBeVisible()
  // The network returns only after 'saindo' was seen, as the mark may vanish quickly once sending
  // can proceed.
  await rua.context().setOffline(false)
  await ultima(rua).getByRole('img', { name: 'enviada' }).waitFor({ timeout: 30_000 })

  const central = await abrir('operacoes', '/app/mensagens')
  // Found by the text just sent, so the list must already show the new message.
  const conversa = central.getByRole('navigation', { name: 'Conversas' }).getByText('O cadeado novo não serve')
  await conversa.click()
  await expect(ultima(rua).getByRole('img', { name: 'lida' })).toBeVisible()
  await escrever(central, 'Levo outro hoje à noite')
  await expect(ultima(rua)).toContainText('Levo outro hoje à noite')
  await expect(ultima(central).getByRole('img', { name: 'lida' })).toBeVisible()
})

percurso('do alarme, quem também atende na central chega à conversa dele', async ({ abrir, servidor }) => {
  const supervisor = await abrir('supervisor', '/app/despesa-campo', CELULAR)
  const criadoEm = new Date(servidor.agora()).toISOString()
  const alarme = { texto: 'Ligue já', de: 'Marcelo', criadoEm, lidoEm: null, alarme: true }
  await servidor.meios.banco.gravar(`${RAIZ}/equipe_avisos/${QUEM_ENTRA.supervisor.uid}`, alarme)
  await supervisor.getByRole('button', { name: 'Responder' }).tap()
  await expect(supervisor.getByRole('heading', { name: 'Central (com você)' })).toBeVisible()
  await escrever(supervisor, 'Ligando')
  await expect(ultima(supervisor)).toContainText('Ligando')
  await expect(ultima(supervisor).getByRole('img', { name: 'enviada' })).toBeVisible()
})
