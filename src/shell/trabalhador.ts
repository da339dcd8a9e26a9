/** Montado na construção: o que a página precisa para abrir, e o resto das telas. */
declare const ARQUIVOS_DA_VERSAO: { versao: string; essenciais: readonly string[]; demais: readonly string[] }

interface EventoDoTrabalhador extends Event {
  waitUntil(trabalho: Promise<unknown>): void
}
interface Pedido extends EventoDoTrabalhador {
  readonly request: Request
  respondWith(resposta: Promise<Response>): void
}
interface PushRecebido extends EventoDoTrabalhador {
  readonly data: { json(): unknown } | null
}
interface ToqueNoAviso extends EventoDoTrabalhador {
  readonly notification: { close(): void; readonly data: unknown }
}
interface Eventos {
  install: EventoDoTrabalhador
  activate: EventoDoTrabalhador
  message: EventoDoTrabalhador & { readonly data: unknown }
  fetch: Pedido
  push: PushRecebido
  notificationclick: ToqueNoAviso
}
interface Janela {
  readonly url: string
  focus(): Promise<Janela>
  navigate(endereco: string): Promise<unknown>
}
interface Trabalhador {
  addEventListener<T extends keyof Eventos>(tipo: T, ouvinte: (evento: Eventos[T]) => void): void
  skipWaiting(): Promise<void>
  readonly registration: Pick<ServiceWorkerRegistration, 'showNotification'>
  readonly clients: {
    claim(): Promise<void>
    matchAll(quais: { type: 'window' }): Promise<readonly Janela[]>
    openWindow(endereco: string): Promise<unknown>
  }
}

const PAGINA = '/index.html'
const PEDACO = '/assets/'
const ICONE = '/icones/icone-192.png'
const CHAVE_DE_TELA = /^[a-z0-9-]{1,60}$/
const MODELO = /^\/models(?:-v2)?\//

/** Endereços que são arquivos, respostas do servidor ou páginas públicas que ele pode servir de outro modo. */
const DA_REDE = [
  /^\/(?:api|aulas|pa|c|assinatura|cracha)\//,
  /^\/politica-privacidade/,
  /^\/v(?:[/?#]|$)/,
  /\.apk(?:$|\?)/i,
]

export const vaiParaARede = (caminhoComBusca: string): boolean => DA_REDE.some(padrao => padrao.test(caminhoComBusca))

const abrirCopia = () => caches.open(`tarvo-${ARQUIVOS_DA_VERSAO.versao}`)

async function buscar(caminho: string): Promise<Response> {
  const resposta = await fetch(caminho, { cache: caminho === PAGINA ? 'no-store' : 'default' })
  if (!resposta.ok) throw new Error(`${caminho} respondeu ${resposta.status}`)
  return resposta
}

/** O nome de um pedaço muda com o conteúdo: o que a versão anterior já tinha não é baixado de novo. */
async function guardar(caminho: string): Promise<void> {
  const copia = await abrirCopia()
  if (await copia.match(caminho)) return
  const deAntes = caminho === PAGINA ? undefined : await caches.match(caminho)
  await copia.put(caminho, deAntes ?? (await buscar(caminho)))
}

async function apagarVersoesAntigas(): Promise<void> {
  const atual = `tarvo-${ARQUIVOS_DA_VERSAO.versao}`
  const nomes = await caches.keys()
  await Promise.all(nomes.filter(nome => nome.startsWith('tarvo-') && nome !== atual).map(nome => caches.delete(nome)))
}

/** Um de cada vez, para não disputar a rede com quem está usando. São centenas: cada pergunta a mais gasta a bateria. */
async function guardarDemais(): Promise<void> {
  const copia = await abrirCopia()
  const guardados = new Set((await copia.keys()).map(({ url }) => new URL(url).pathname))
  for (const caminho of ARQUIVOS_DA_VERSAO.demais) if (!guardados.has(caminho)) await copia.add(caminho).catch(() => {})
}

async function paginaInicial(pedido: Request): Promise<Response> {
  return (await (await abrirCopia()).match(PAGINA)) ?? fetch(pedido)
}

async function pedaco(evento: Pedido): Promise<Response> {
  const copia = await abrirCopia()
  const guardado = await copia.match(evento.request.url)
  if (guardado) return guardado
  const resposta = await fetch(evento.request)
  if (resposta.status === 200) evento.waitUntil(copia.put(evento.request.url, resposta.clone()))
  return resposta
}

/** Quem usa um modelo o guarda numa cópia à parte, que atravessa as versões. */
async function modelo(pedido: Request): Promise<Response> {
  return (await caches.match(pedido.url, { ignoreSearch: true, ignoreVary: true })) ?? fetch(pedido)
}

function responder(evento: Pedido): void {
  const { method, mode, url } = evento.request
  const { origin, pathname, search } = new URL(url)
  if (method !== 'GET' || origin !== location.origin) return
  if (mode === 'navigate') {
    if (!vaiParaARede(pathname + search)) evento.respondWith(paginaInicial(evento.request))
  } else if (pathname.startsWith(PEDACO)) evento.respondWith(pedaco(evento))
  else if (MODELO.test(pathname)) evento.respondWith(modelo(evento.request))
}

interface Aviso {
  titulo?: string
  texto?: string
  tela?: string
}

function lerAviso({ data }: PushRecebido): Aviso {
  try {
    return (data?.json() as Aviso | null) ?? {}
  } catch {
    return {}
  }
}

/** O navegador exige que todo push mostre alguma coisa, também o que não se entende. */
function mostrarAviso({ registration }: Trabalhador, evento: PushRecebido): Promise<void> {
  const { titulo, texto, tela } = lerAviso(evento)
  return registration.showNotification(titulo || 'Aviso da central', {
    body: texto || 'Abra o sistema para ver.',
    icon: ICONE,
    lang: 'pt-BR',
    data: tela,
  })
}

/** Numa janela que já está aberta, ou noutra. O aviso que a própria página deu não diz a tela: só a traz para a frente. */
async function abrirTela({ clients }: Trabalhador, tela: unknown): Promise<void> {
  const endereco = typeof tela === 'string' && CHAVE_DE_TELA.test(tela) ? `/app/${tela}` : null
  const janelas = await clients.matchAll({ type: 'window' })
  const [janela] = janelas.filter(({ url }) => new URL(url).pathname.startsWith('/app/'))
  await janela?.focus()
  if (!endereco) return
  if (!janela) await clients.openWindow(endereco)
  else if (new URL(janela.url).pathname !== endereco) await janela.navigate(endereco)
}

export function trabalhar(trabalhador: Trabalhador): void {
  trabalhador.addEventListener('install', evento => {
    void trabalhador.skipWaiting()
    evento.waitUntil(Promise.all(ARQUIVOS_DA_VERSAO.essenciais.map(guardar)))
  })
  trabalhador.addEventListener('activate', evento =>
    evento.waitUntil(apagarVersoesAntigas().then(() => trabalhador.clients.claim())),
  )
  trabalhador.addEventListener('message', evento => {
    if (evento.data === 'guardar-demais') evento.waitUntil(guardarDemais())
  })
  trabalhador.addEventListener('fetch', responder)
  trabalhador.addEventListener('push', evento => evento.waitUntil(mostrarAviso(trabalhador, evento)))
  trabalhador.addEventListener('notificationclick', evento => {
    evento.notification.close()
    evento.waitUntil(abrirTela(trabalhador, evento.notification.data))
  })
}

if ('ServiceWorkerGlobalScope' in globalThis) trabalhar(globalThis as unknown as Trabalhador)
