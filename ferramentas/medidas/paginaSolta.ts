import { setTimeout as esperar } from 'node:timers/promises'
import type { Browser, CDPSession } from '@playwright/test'
import { guardadosDe, type Quem } from '../base/entradas'
import { abrirNavegador } from '../base/navegador'
import type { ServidorProprio } from '../base/servidorProprio'

const ENTRE_PERGUNTAS_MS = 10
const LIMITE_MS = 5 * 60_000

/** Só a hora: o relógio de mentira do executor troca também os temporizadores, e cada data fica várias vezes mais cara. */
const comORelogio = (deslocamento: number) => `{
  const DataNativa = Date
  const agora = DataNativa.now.bind(DataNativa)
  DataNativa.now = () => agora() + ${deslocamento}
  globalThis.Date = class extends DataNativa {
    constructor(...partes) {
      if (partes.length) super(...partes)
      else super(DataNativa.now())
    }
    static [Symbol.hasInstance](valor) {
      return valor instanceof DataNativa
    }
  }
}`

/** Os comandos de uma página que o executor não acompanha. */
async function comandosDaPagina(sessao: CDPSession) {
  const { targetId } = await sessao.send('Target.createTarget', { url: 'about:blank', width: 1440, height: 900 })
  const { sessionId } = await sessao.send('Target.attachToTarget', { targetId, flatten: false })
  const esperando = new Map<number, (resposta: { result?: object }) => void>()
  sessao.on('Target.receivedMessageFromTarget', ({ message }) => {
    const resposta = JSON.parse(message)
    esperando.get(resposta.id)?.(resposta)
  })
  return async <R = unknown>(method: string, params: object = {}): Promise<R> => {
    const id = esperando.size + 1
    const resposta = new Promise<{ result?: object }>(chegou => esperando.set(id, chegou))
    await sessao.send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify({ id, method, params }) })
    return (await resposta).result as R
  }
}

async function paginaSolta(navegador: Browser, servidor: ServidorProprio, quem: Quem) {
  const sessao = await navegador.newBrowserCDPSession()
  const mandar = await comandosDaPagina(sessao)
  async function perguntar(expression: string): Promise<unknown> {
    const resposta = await mandar<{ result?: { value?: unknown } } | undefined>('Runtime.evaluate', { expression })
    return resposta?.result?.value
  }
  async function ate(condicao: () => boolean): Promise<void> {
    for (const fim = Date.now() + LIMITE_MS; !(await perguntar(`(${condicao})()`)); await esperar(ENTRE_PERGUNTAS_MS))
      if (Date.now() > fim) throw new Error(`A página não chegou a ${condicao}.`)
  }
  /** Acaba quando a página anterior, com o que ela mostrava, já lá não está. A mesma outra vez é recarregá-la. */
  async function abrir(endereco: string): Promise<void> {
    await perguntar('window.deAntes = true')
    await mandar('Page.navigate', { url: servidor.endereco + endereco })
    await ate(() => !('deAntes' in window))
  }
  /** Como quem clica no menu: a página continua a mesma. */
  const irPara = (endereco: string) =>
    perguntar(`history.pushState({}, '', '${endereco}'); dispatchEvent(new PopStateEvent('popstate'))`)

  await mandar('Page.enable')
  await mandar('Page.addScriptToEvaluateOnNewDocument', { source: comORelogio(servidor.agora() - Date.now()) })
  await abrir('/manifest.webmanifest')
  await ate(() => location.pathname === '/manifest.webmanifest' && document.readyState === 'complete')
  for (const { name, value } of await guardadosDe(servidor, quem))
    await perguntar(`localStorage.setItem(${JSON.stringify(name)}, ${JSON.stringify(value)})`)
  return { abrir, irPara, ate }
}

export type PaginaSolta = Awaited<ReturnType<typeof paginaSolta>>

/**
 * Mede numa página em que a pessoa já entrou, sem ninguém a observar: nas outras, o executor recebe uma cópia de tudo o
 * que o servidor manda, e uma lista de 50 MB demora o dobro.
 */
export async function naPaginaSolta<R>(
  servidor: ServidorProprio,
  quem: Quem,
  medir: (pagina: PaginaSolta) => Promise<R>,
): Promise<R> {
  const navegador = await abrirNavegador()
  try {
    return await medir(await paginaSolta(navegador, servidor, quem))
  } finally {
    await navegador.close()
  }
}
