/*
 * Follows a call from the central to a phone by two roads: a push message handled by the service
 * worker, and an alarm written to the database while the page is open. A push service opened by
 * the test stands in for the browser's, and the subscription it issues is planted in the page. The
 * device must be registered before anything is sent, because the token for sending comes from that
 * record.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { expect, type Page } from '@playwright/test'
import type { Aparelho } from '@/shell/aparelho/aparelho'

// entregarPush works through the page's service worker, so workers have to be allowed here.
percurso.use({ serviceWorkers: 'allow', variaveis: { SAIDA_LIBERADA: '127.0.0.1' } })

/** O navegador dos percursos recusa avisos e assinaturas: responde por ele o serviço de push desta máquina. */
function deixarAssinar(assinatura: string): void {
  // This function runs inside the page, not in the test, so it can use nothing from this module;
  // the subscription therefore arrives as text.
  let permissao = 'default'
  // A getter, so that code asking again after the request sees "granted" and not the first value.
  Object.defineProperty(Notification, 'permission', { get: () => permissao })
  Notification.requestPermission = async () => {
    permissao = 'granted'
    return 'granted'
  }
  PushManager.prototype.subscribe = async () => JSON.parse(assinatura)
}

/** Entrega ao trabalhador da página o que o serviço de push recebeu, e diz que aviso ele mostrou. */
async function entregarPush(pagina: Page, dados: object): Promise<unknown> {
  const depurador = await pagina.context().newCDPSession(pagina)
  // Listens before ServiceWorker.enable is sent, so the first report of registrations is not
  // missed. An update with an empty list is passed over.
  const registro = new Promise<string>(achou =>
    depurador.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [primeiro] }) => {
      if (primeiro) achou(primeiro.registrationId)
    }),
  )
  await depurador.send('ServiceWorker.enable')
  const [trabalhador] = pagina.context().serviceWorkers()
  await trabalhador!.evaluate(() => {
    const global = globalThis as unknown as { registration: ServiceWorkerRegistration; mostrado: unknown }
    // Runs in the worker and replaces the real notification with a record in its global scope,
    // where the later reads find it.
    global.registration.showNotification = async (titulo, { body, data } = {}) => {
      global.mostrado = { titulo, texto: body, tela: data }
    }
  })
  await depurador.send('ServiceWorker.deliverPushMessage', {
    origin: new URL(pagina.url()).origin,
    registrationId: await registro,
    data: JSON.stringify(dados),
  })
  const mostrado = () => trabalhador!.evaluate(() => (globalThis as { mostrado?: unknown }).mostrado)
  // The worker handles the push in its own time, so the record is polled for.
  await expect.poll(mostrado).toBeTruthy()
  return mostrado()
}

percurso('a central chama quem está na rua, com o sistema aberto e com ele fechado', async ({ abrir, servidor }) => {
  const { banco, push } = servidor.meios
  const servico = await abrirPushDeTeste()
  const navegador = servico.novoNavegador()
  const celular = await abrir('supervisor', '/app/despesa-campo', CELULAR)
  await celular.addInitScript(deixarAssinar, navegador.assinatura)
  // An init script takes effect from the next load on, hence the reload.
  await celular.reload()
  const meusAparelhos = () => banco.buscar<Aparelho>(`${RAIZ}/aparelhos`, { filtros: [['fcmToken', '!=', null]] })
  // Taps again at each poll, until exactly one device with a token is in the database.
  const tocarEVer = async () => {
    await celular.getByLabel('Valor').tap()
    return meusAparelhos()
  }
  await expect.poll(tocarEVer).toHaveLength(1)
  const [{ usuarioUid, fcmToken }] = (await meusAparelhos()) as [Aparelho]

  const aviso = { titulo: 'Nova visita', texto: 'Posto Centro, às 15h', tela: 'minha-rota' }
  expect(await push.mandar(fcmToken!, aviso)).toBe('saiu')
  // Goes through both ends: what the server sent is what the worker receives, and title, text and
  // screen must come out unchanged.
  expect(await entregarPush(celular, navegador.avisos[0]!)).toEqual(aviso)

  const caminho = `${RAIZ}/equipe_avisos/${usuarioUid}`
  const criadoEm = new Date(servidor.agora()).toISOString()
  await banco.gravar(caminho, { texto: 'Volte à base agora', de: 'Central', criadoEm, lidoEm: null, alarme: true })
  const alarme = celular.getByRole('alertdialog', { name: 'ALARME DA CENTRAL' })
  await expect(alarme.getByText('Volte à base agora')).toBeVisible()
  expect(await alarme.boundingBox()).toMatchObject({ x: 0, y: 0, ...CELULAR.viewport })
  await alarme.getByRole('button', { name: 'Entendi' }).tap()
  await expect(alarme).toBeHidden()
  // The reading time is written after the alarm closes on screen, so it is waited for.
  await expect.poll(async () => (await banco.ler<{ lidoEm: string }>(caminho))?.lidoEm).toBeTruthy()
  servico.fechar()
})
