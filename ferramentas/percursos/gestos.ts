import type { Locator, Page, Route } from '@playwright/test'
import { assentar } from './assentar'

/** No campo da janela aberta, e não no filtro de mesmo nome da tela de trás. */
export async function escolher(pagina: Page, campo: string, opcao: string): Promise<void> {
  await pagina.getByRole('combobox', { name: campo }).last().click()
  await pagina.getByRole('option', { name: opcao, exact: true }).click()
}

/** Um traço, como o de quem assina ou risca uma foto. */
export async function riscar(quadro: Locator): Promise<void> {
  const { x, y, width, height } = (await quadro.boundingBox())!
  const { mouse } = quadro.page()
  await mouse.move(x + width * 0.2, y + height * 0.6)
  await mouse.down()
  await mouse.move(x + width * 0.7, y + height * 0.3, { steps: 5 })
  await mouse.up()
}

/** Os pedidos seguintes passam, e a interceção fica: tirada com um a meio, ele podia ficar sem resposta. */
export async function noPrimeiroPedido(
  pagina: Page,
  endereco: string | RegExp,
  responder: (rota: Route) => unknown,
): Promise<void> {
  let veio = false
  await pagina.route(endereco, rota => {
    if (veio) return rota.continue()
    veio = true
    return responder(rota)
  })
}

/** O servidor faz o que se pediu, e a resposta perde-se no caminho. */
export async function perderAResposta(rota: Route): Promise<void> {
  await rota.fetch()
  await rota.abort()
}

/** Como quem clica no menu: um `goto` recarrega a página, e custa segundos. */
export const navegar = (pagina: Page, endereco: string) =>
  pagina.evaluate(async para => {
    const tela = (caminho: string) => /^\/app\/[^/]+/.exec(caminho)?.[0]
    const destino = new URL(para, location.href)
    const muda = tela(location.pathname) !== tela(destino.pathname)
    const deAntes = document.querySelector(muda ? 'main' : '[data-painel-lateral]')
    history.pushState({ idx: (history.state?.idx ?? 0) + 1 }, '', para)
    // Uma janela acabada de fechar sai antes do histórico, e o endereço espera por ela.
    while (location.href !== destino.href) await new Promise(pronto => setTimeout(pronto, 5))
    // Com o estado, como o do navegador: a janela que ainda se fecha tomaria o outro pela volta dela.
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
    // A tela ou o painel de antes fica à vista enquanto o novo se prepara, e pode ter um botão com o mesmo nome.
    for (let vez = 0; vez < 100 && deAntes?.isConnected; vez++) await new Promise(pronto => setTimeout(pronto, 20))
  }, endereco)

/** O trabalhador guarda os pedaços aos poucos; os que passam por ele, na hora. */
async function guardarOsPedacosAbertos(): Promise<void> {
  const { serviceWorker } = navigator
  await serviceWorker.ready
  if (!serviceWorker.controller) await new Promise(pronto => serviceWorker.addEventListener('controllerchange', pronto))
  const pedacos = document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload], link[rel=stylesheet]')
  await Promise.all([...pedacos].map(async ({ href }) => (await fetch(href)).blob()))
}

/** Numa máquina ocupada a página adia a cópia por até meio minuto; ao sair de vista, guarda-a logo. */
function sairDeVistaPorUmInstante(): void {
  Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  Reflect.deleteProperty(document, 'visibilityState')
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
}

/** O que o aparelho já guardou do servidor. */
export async function copiasGuardadas(): Promise<string> {
  const pronto = <T>(pedido: IDBRequest<T>) =>
    new Promise<T>((certo, errado) => {
      pedido.onsuccess = () => certo(pedido.result)
      pedido.onerror = () => errado(pedido.error)
    })
  const guardadas: string[] = []
  for (const { name } of await indexedDB.databases()) {
    const banco = await pronto(indexedDB.open(name!))
    if (banco.objectStoreNames.contains('copias'))
      for (const { chave, seq } of await pronto(banco.transaction('copias').objectStore('copias').getAll()))
        guardadas.push(`${chave} ${seq}`)
    banco.close()
  }
  return guardadas.join('\n')
}

/** Os arquivos das telas, que o trabalhador traz um a um. */
async function arquivosGuardados(): Promise<number> {
  const copias = await Promise.all((await caches.keys()).map(nome => caches.open(nome)))
  return (await Promise.all(copias.map(copia => copia.keys()))).flat().length
}

const SEGUNDOS_SEM_GUARDAR = 3
const SEGUNDOS_NO_MAXIMO = 30

/** Numa máquina ocupada, guardar uma lista grande, ou as telas todas, leva mais do que um instante. */
async function esperarAsCopias(pagina: Page): Promise<void> {
  const guardado = async () => `${await pagina.evaluate(arquivosGuardados)} ${await pagina.evaluate(copiasGuardadas)}`
  let antes = await guardado()
  for (let quieta = 0, passou = 0; quieta < SEGUNDOS_SEM_GUARDAR && passou < SEGUNDOS_NO_MAXIMO; passou++) {
    await pagina.waitForTimeout(1_000)
    const agora = await guardado()
    quieta = agora === antes ? quieta + 1 : 0
    antes = agora
  }
}

/** Sem rede, depois de o aparelho guardar a página e o que ela mostra. Pede um aparelho que `ABRE_SEM_REDE`. */
export async function cortarRede(pagina: Page): Promise<void> {
  await assentar(pagina)
  await pagina.evaluate(async () => void (await navigator.serviceWorker.ready))
  // A página que se abriu enquanto o trabalhador começava ficou fora dele, e esperaria para sempre.
  for (const trabalhador of pagina.context().serviceWorkers())
    await trabalhador.evaluate(() => (globalThis as unknown as { clients: { claim(): Promise<void> } }).clients.claim())
  await pagina.evaluate(guardarOsPedacosAbertos)
  await pagina.evaluate(sairDeVistaPorUmInstante)
  await esperarAsCopias(pagina)
  await pagina.context().setOffline(true)
}
