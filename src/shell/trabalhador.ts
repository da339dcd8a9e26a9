import { esperar } from '@nuvem/cliente/tarefas'
import { COPIA_DOS_MODELOS, copiaDaVersao, ehDeUmaVersao, ehPagina } from '@/data/aparelho/copias'
import type { TelasDeUmaConta } from './sessao/guardarTelas'

/** Montado na construção. */
declare const ARQUIVOS_DA_VERSAO: {
  versao: string
  /** O programa que a página inicial desta versão chama. */
  entrada: string
  /** Ele, e o que toda página traz antes de qualquer tela. */
  abertura: readonly string[]
  arquivos: readonly string[]
  /** O que reconhece um rosto. */
  modelos: readonly string[]
  /** Os de cada tela, pelo lugar em `arquivos`. */
  telas: Readonly<Record<string, readonly number[]>>
}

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

const nomeDaCopia = () => copiaDaVersao(ARQUIVOS_DA_VERSAO.versao)
const abrirCopia = () => caches.open(nomeDaCopia())

function conferir(resposta: Response): Response {
  if (!resposta.ok) throw new Error(`O servidor respondeu ${resposta.status}.`)
  return resposta
}
/** Com endereço novo: um proxy pode ter guardado a página de uma versão que já saiu do ar. */
const buscarPagina = async () => conferir(await fetch(`${PAGINA}?v=${Date.now()}`, { cache: 'no-store' }))

/** O aparelho cheio às vezes nem deixa ler o que guardou: quem tem rede abre a página assim mesmo. */
const procurarEmTodas = (endereco: string, opcoes?: MultiCacheQueryOptions) =>
  caches.match(endereco, opcoes).catch(() => undefined)

/** Entre uma tentativa e a seguinte: a queda de quem anda com o telefone é de instantes. */
const PAUSAS_MS = [200, 1_000, 3_000]

/** Inteiro, ou nada: a página a que um pedaço chega cortado já não o volta a pedir. */
async function trazerInteiro(pedido: string | Request, [pausa, ...seguintes] = PAUSAS_MS): Promise<Response> {
  try {
    const resposta = await fetch(pedido)
    // Uma versão que se publica também derruba o servidor por um instante, e quem responde por ele é o proxy.
    if (resposta.status >= 500 && pausa !== undefined) throw new Error(`O servidor respondeu ${resposta.status}.`)
    return new Response(await resposta.blob(), resposta)
  } catch (erro) {
    if (pausa === undefined || navigator.onLine === false) throw erro
    await esperar(pausa)
    return trazerInteiro(pedido, seguintes)
  }
}

const naoCabe = (erro: unknown): boolean => (erro as Error | undefined)?.name === 'QuotaExceededError'

const ehPedaco = (resposta: Response): boolean => resposta.status === 200 && !ehPagina(resposta)

/** O nome de um pedaço muda com o conteúdo: o que a versão anterior já tinha não é baixado de novo. */
async function guardar(copia: Cache, caminho: string, pausas = PAUSAS_MS): Promise<void> {
  const guardado = await caches.match(caminho)
  const pedaco = guardado && ehPedaco(guardado) ? guardado : await trazerInteiro(caminho, pausas)
  if (!ehPedaco(pedaco)) throw new Error(`${caminho} não veio: o servidor respondeu ${pedaco.status}.`)
  await copia.put(caminho, pedaco)
}

/** Fica a anterior: noutra aba, alguém pode estar a meio de um formulário dela, que ainda pede pedaços. */
async function apagarVersoesAntigas(): Promise<void> {
  const versoes = (await caches.keys()).filter(ehDeUmaVersao)
  // Vêm pela ordem em que se fizeram, e a seguinte já pode estar a chegar.
  const antigas = versoes.slice(0, Math.max(0, versoes.indexOf(nomeDaCopia()) - 1))
  await Promise.all(antigas.map(nome => caches.delete(nome)))
}

/** Atravessa as versões: a nova já entra com as telas deste aparelho. */
const TELAS_DO_APARELHO = 'telas-do-aparelho'
const LISTA = '/telas-do-aparelho.json'
/** A conta que por aqui passou uma vez não pesa para sempre em cada versão. */
const ESQUECER_A_CONTA_MS = 30 * 24 * 3_600_000

type TelasDoAparelho = Record<string, { telas: readonly string[]; pedidasEm: number }>

async function lerTelasDoAparelho(): Promise<TelasDoAparelho> {
  const lista = await (await caches.open(TELAS_DO_APARELHO)).match(LISTA)
  const contas: TelasDoAparelho = (await lista?.json()) ?? {}
  return Object.fromEntries(
    Object.entries(contas).filter(([, { pedidasEm }]) => Date.now() - pedidasEm < ESQUECER_A_CONTA_MS),
  )
}

async function anotarTelas({ conta, telas }: TelasDeUmaConta): Promise<void> {
  const contas = { ...(await lerTelasDoAparelho()), [conta]: { telas, pedidasEm: Date.now() } }
  await (await caches.open(TELAS_DO_APARELHO)).put(LISTA, new Response(JSON.stringify(contas)))
}

/** O que as páginas abertas ainda esperam do servidor: um pedaço da tela, ou os modelos sem os quais ninguém bate o ponto. */
const esperados = new Set<Promise<unknown>>()
/** Quem espera por um arquivo pede logo o seguinte. */
const ATE_PEDIREM_OUTRO_MS = 1_000

function contarCom(evento: Pedido, chegada: Promise<unknown> | undefined): void {
  const acabou = Promise.allSettled([chegada])
  esperados.add(acabou)
  evento.waitUntil(acabou.then(() => esperados.delete(acabou)))
}

async function esperarPelasPaginas(): Promise<void> {
  while (esperados.size) {
    await Promise.all(esperados)
    await esperar(ATE_PEDIREM_OUTRO_MS)
  }
}

async function arquivosDasTelas(): Promise<string[]> {
  const { arquivos, telas } = ARQUIVOS_DA_VERSAO
  const contas = Object.values(await lerTelasDoAparelho())
  const lugares = new Set(contas.flatMap(conta => conta.telas.flatMap(nome => telas[nome] ?? [])))
  return [...lugares].map(lugar => arquivos[lugar]!)
}

/** O que vem agora: quem abre a câmera espera por ele, em vez de o trazer outra vez pela mesma rede. */
const aCaminho = new Map<string, Promise<void>>()

/** Um de cada vez, para não disputar a rede com quem está usando. São muitos: cada pergunta a mais gasta a bateria. */
async function guardarAosPoucos(copia: Cache, caminhos: readonly string[]): Promise<void> {
  const guardados = new Set((await copia.keys()).map(({ url }) => new URL(url).pathname))
  for (const caminho of caminhos) {
    if (guardados.has(caminho)) continue
    await esperarPelasPaginas()
    // Sem sinal, insistir em cada um levaria a bateria.
    const chegada = guardar(copia, caminho, PAUSAS_MS.slice(0, 1))
    aCaminho.set(caminho, chegada)
    await chegada
      .catch(erro => {
        if (naoCabe(erro)) throw erro
      })
      .finally(() => aCaminho.delete(caminho))
  }
}

const guardarTelas = async () => guardarAosPoucos(await abrirCopia(), await arquivosDasTelas())

async function guardarTelasDe(pedido: TelasDeUmaConta): Promise<void> {
  await anotarTelas(pedido)
  await guardarTelas()
}

const guardarModelos = async () => guardarAosPoucos(await caches.open(COPIA_DOS_MODELOS), ARQUIVOS_DA_VERSAO.modelos)

/** Os pedidos, um depois do outro: as telas de duas contas são quase as mesmas, e os modelos vêm depois delas. */
let aGuardar = Promise.resolve()
function guardarNaVez(guardar: () => Promise<void>): Promise<void> {
  aGuardar = aGuardar.then(guardar).catch(erro => console.warn('[trabalhador] Nem tudo ficou guardado.', erro))
  return aGuardar
}

/**
 * A versão nova só toma o lugar da outra com tudo o que este aparelho abre sem rede. A página inicial vem no fim, e
 * sempre do servidor: se a rede caiu entretanto, fica a versão de antes, e da próxima vez só falta o resto.
 */
async function instalar(): Promise<void> {
  const { abertura, entrada } = ARQUIVOS_DA_VERSAO
  await guardarTelas()
  await guardarTelas()
  const copia = await abrirCopia()
  await Promise.all(abertura.map(caminho => guardar(copia, caminho)))
  const pagina = await buscarPagina()
  if (!(await pagina.clone().text()).includes(entrada)) throw new Error('Saiu outra versão enquanto esta chegava.')
  await copia.put(PAGINA, pagina)
}

/** Apagada inteira, só daria o lugar dela minutos depois, quando a página aberta a largasse. */
async function esvaziar(nome: string): Promise<void> {
  const copia = await caches.open(nome)
  for (const pedido of await copia.keys()) await copia.delete(pedido)
}

/** Num aparelho cheio não cabem duas: sem dar lugar à nova, ficaria na de antes para sempre. */
async function instalarOndeCaiba(): Promise<void> {
  try {
    await instalar()
  } catch (erro) {
    if (!naoCabe(erro)) throw erro
    const antigas = (await caches.keys()).filter(nome => ehDeUmaVersao(nome) && nome !== nomeDaCopia())
    if (!antigas.length) throw erro
    // O que chega o navegador também guarda, à parte: se a rede cai antes de estar tudo, ainda há a versão de antes.
    for (const caminho of [...ARQUIVOS_DA_VERSAO.abertura, ...(await arquivosDasTelas())]) await trazerInteiro(caminho)
    await Promise.all(antigas.map(esvaziar))
    await instalar()
  }
}

async function refazerCopia(publicada: Response): Promise<void> {
  if ((await publicada.text()).includes(ARQUIVOS_DA_VERSAO.entrada)) await instalar()
}

/** Onde vivem as telas que este aparelho guarda. */
const DE_QUEM_ENTRA =
  /^\/(?:(?:app|login|parear|relogio|evento-relogio|meu-espelho|tv|console|contador(?!\/convite)|portal)(?:\/|$)|$)/
const ESPERAR_A_PAGINA_MS = 4_000

async function paginaInicial(evento: Pedido): Promise<Response> {
  const guardada = await abrirCopia()
    .then(copia => copia.match(PAGINA))
    .catch(() => undefined)
  evento.waitUntil(apagarVersoesAntigas().catch(() => {}))
  if (!guardada) {
    // Quem pediu para carregar tudo de novo apagou a cópia, e o trabalhador que outra aba ainda usa não se instala outra vez.
    const publicada = await fetch(evento.request)
    evento.waitUntil(refazerCopia(publicada.clone()).catch(() => {}))
    return publicada
  }
  if (DE_QUEM_ENTRA.test(new URL(evento.request.url).pathname)) return guardada
  // A tela de um link não está guardada, e a página de uma versão que saiu do ar pediria pedaços que já não há.
  return (await Promise.race([buscarPagina().catch(() => null), esperar(ESPERAR_A_PAGINA_MS)])) ?? guardada
}

async function pedaco(evento: Pedido): Promise<Response> {
  const guardado = await procurarEmTodas(evento.request.url)
  if (guardado && ehPedaco(guardado)) return guardado
  const chegada = trazerInteiro(evento.request)
  contarCom(evento, chegada)
  const resposta = await chegada
  if (ehPedaco(resposta)) {
    const aGuardar = resposta.clone()
    const porNaCopia = async () => (await abrirCopia()).put(evento.request.url, aGuardar)
    // Sem lugar no aparelho, só não abre sem rede.
    evento.waitUntil(porNaCopia().catch(() => {}))
  }
  return resposta
}

/** Quem usa um modelo o guarda numa cópia à parte, que atravessa as versões. */
async function modelo(evento: Pedido): Promise<Response> {
  const { url } = evento.request
  const chegada = Promise.resolve(aCaminho.get(new URL(url).pathname)).catch(() => {})
  const procura = chegada.then(() => procurarEmTodas(url, { ignoreSearch: true, ignoreVary: true }))
  contarCom(evento, procura)
  const guardado = await procura
  if (guardado) return guardado
  const resposta = await fetch(evento.request)
  contarCom(evento, resposta.clone().body?.pipeTo(new WritableStream()))
  return resposta
}

function responder(evento: Pedido): void {
  const { method, mode, url } = evento.request
  const { origin, pathname, search } = new URL(url)
  if (method !== 'GET' || origin !== location.origin) return
  if (mode === 'navigate') {
    if (!vaiParaARede(pathname + search)) evento.respondWith(paginaInicial(evento))
  } else if (pathname.startsWith(PEDACO)) evento.respondWith(pedaco(evento))
  else if (MODELO.test(pathname)) evento.respondWith(modelo(evento))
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
    evento.waitUntil(instalarOndeCaiba())
  })
  trabalhador.addEventListener('activate', evento => evento.waitUntil(trabalhador.clients.claim()))
  trabalhador.addEventListener('message', evento => {
    const pedido = evento.data as TelasDeUmaConta | typeof COPIA_DOS_MODELOS | undefined
    if (pedido === COPIA_DOS_MODELOS) evento.waitUntil(guardarNaVez(guardarModelos))
    else if (Array.isArray(pedido?.telas)) evento.waitUntil(guardarNaVez(() => guardarTelasDe(pedido)))
  })
  trabalhador.addEventListener('fetch', responder)
  trabalhador.addEventListener('push', evento => evento.waitUntil(mostrarAviso(trabalhador, evento)))
  trabalhador.addEventListener('notificationclick', evento => {
    evento.notification.close()
    evento.waitUntil(abrirTela(trabalhador, evento.notification.data))
  })
}

if ('ServiceWorkerGlobalScope' in globalThis) trabalhar(globalThis as unknown as Trabalhador)
