import { ErroDaNuvem } from '../comum/erros'

export interface Bateria {
  /** De 0 a 1. */
  nivel: number
  carregando: boolean
}

export interface Posicao {
  lat: number
  lng: number
  precisaoM: number
  /** Milissegundos, no relógio do aparelho. */
  lidaEm: number
}

export interface Etiqueta {
  /** O número de fábrica da etiqueta. */
  identificador: string
  lidaEm: number
}

export interface VersaoDoAplicativo {
  versao: string
  compilacao: string
}

/** O aviso que fica no alto do telefone enquanto a posição é acompanhada com a tela apagada. */
export interface EmSegundoPlano {
  titulo: string
  mensagem: string
  /** Só conta de novo depois de andar isto. */
  distanciaM?: number
}

type Parar = () => void

/** Como o telefone trata os avisos que chegam por push. */
export interface CanalDeAvisos {
  id: string
  nome: string
  descricao: string
  /** De 1 a 5: com 5, o aviso aparece por cima do que estiver aberto. */
  importancia: number
  /** 1: o texto aparece também com a tela bloqueada. */
  visibilidade: number
  vibra: boolean
  acende: boolean
}

type DadosDoPush = Readonly<Record<string, unknown>>

export interface OuvintesDoPush {
  aoRegistrar: (endereco: string) => void
  aoReceber: (dados: DadosDoPush) => void
  aoTocar: (dados: DadosDoPush) => void
}

export interface PushDoAplicativo {
  permitido(): Promise<boolean>
  pedirPermissao(): Promise<boolean>
  criarCanal(canal: CanalDeAvisos): Promise<void>
  ouvir(ouvintes: OuvintesDoPush): Parar
  /** O endereço deste telefone chega depois, a quem ouve. */
  registrar(): Promise<void>
}

/** Manda a posição da pessoa sem precisar da página, e guarda as leituras enquanto não há rede. */
export interface RastreadorDoAplicativo {
  ligar(uid: string): void
  desligar(): void
  estado(): Promise<unknown>
}

/** O que o aplicativo instalado põe na página que ele mostra. O navegador comum não tem nada disto. */
export interface PonteDoAplicativo {
  /** Grava na pasta temporária do aplicativo e devolve o endereço do arquivo. */
  gravarTemporario(nome: string, base64: string): Promise<string>
  compartilhar(pedido: { titulo: string; arquivo: string }): Promise<void>
  /** Enquanto alguém ouve, o botão voltar do aparelho não faz mais nada. Devolve como parar. */
  ouvirBotaoVoltar?(ouvinte: () => void): Parar
  versao?(): Promise<VersaoDoAplicativo>
  bateria?(): Promise<Bateria>
  avisar?(aviso: { titulo: string; texto: string }): Promise<void>
  push?: PushDoAplicativo
  vigiarPosicao?(pedido: EmSegundoPlano, aoLer: (posicao: Posicao) => void, aoFalhar: (erro: Error) => void): Parar
  lerEtiquetas?(aoLer: (etiqueta: Etiqueta) => void, aoFalhar: (erro: Error) => void): Parar
  abrirAjustes?(): Promise<void>
  rastreador?: RastreadorDoAplicativo
}

declare global {
  var ponteDoAplicativo: PonteDoAplicativo | undefined
}

/** O que só alguns navegadores têm, e o compilador não conhece. */
interface NavegadorComMais {
  getBattery?: () => Promise<EventTarget & { level: number; charging: boolean }>
}
interface LeitorDeEtiquetas {
  scan(opcoes: { signal: AbortSignal }): Promise<void>
  onreading: ((evento: { serialNumber: string }) => void) | null
  onreadingerror: (() => void) | null
}

const ponte = (): PonteDoAplicativo | undefined => globalThis.ponteDoAplicativo

const naoDisponivel = (oQue: string): ErroDaNuvem =>
  new ErroDaNuvem('failed-precondition', `${oQue}: não disponível neste aparelho.`)

/** Dentro do aplicativo instalado, que se apresenta assim à página. */
export const ehAplicativoNativo = (): boolean => /\bTarvoApp\b/.test(globalThis.navigator?.userAgent ?? '')

/** Falha no navegador e nos aplicativos antigos, que não sabem a própria versão. */
export async function versaoDoAplicativo(): Promise<VersaoDoAplicativo> {
  const versao = await ponte()?.versao?.()
  if (!versao) throw naoDisponivel('Versão do aplicativo')
  return versao
}

/** Abre a folha de compartilhar do aparelho com o arquivo. */
export async function compartilharNoAparelho(nome: string, base64: string): Promise<void> {
  const aplicativo = ponte()
  if (!aplicativo) throw new Error('Compartilhar não está disponível neste aparelho. Atualize o aplicativo.')
  await aplicativo.compartilhar({ titulo: nome, arquivo: await aplicativo.gravarTemporario(nome, base64) })
}

/** No navegador comum não há esse botão: quem volta é o histórico. */
export const ouvirBotaoVoltar = (ouvinte: () => void): Parar => ponte()?.ouvirBotaoVoltar?.(ouvinte) ?? (() => {})

export async function lerBateria(): Promise<Bateria> {
  const doAplicativo = await ponte()?.bateria?.()
  if (doAplicativo) return doAplicativo
  const doNavegador = await (navigator as NavegadorComMais).getBattery?.()
  if (!doNavegador) throw naoDisponivel('Bateria')
  return { nivel: doNavegador.level, carregando: doNavegador.charging }
}

/** Diz a carga já e a cada mudança; onde o navegador não a conhece, nunca. */
export function ouvirBateriaDoNavegador(ouvinte: (bateria: Bateria) => void): Parar {
  const parada = new AbortController()
  const { signal } = parada
  ;(navigator as NavegadorComMais).getBattery?.().then(
    bateria => {
      const avisar = () => ouvinte({ nivel: bateria.level, carregando: bateria.charging })
      for (const evento of ['levelchange', 'chargingchange']) bateria.addEventListener(evento, avisar, { signal })
      if (!signal.aborted) avisar()
    },
    () => {},
  )
  return () => parada.abort()
}

/** Um aviso do próprio aparelho, que aparece mesmo com a página escondida. Pede a permissão na primeira vez. */
export async function avisarNoAparelho(titulo: string, texto: string): Promise<void> {
  const avisar = ponte()?.avisar
  if (avisar) return avisar({ titulo, texto })
  if (typeof Notification === 'undefined') throw naoDisponivel('Avisos')
  if ((await Notification.requestPermission()) !== 'granted')
    throw new ErroDaNuvem('permission-denied', 'Os avisos estão bloqueados neste aparelho. Libere nas configurações.')
  // Nos telefones só o trabalhador da página pode avisar.
  const trabalhador = await navigator.serviceWorker?.getRegistration()
  if (trabalhador) await trabalhador.showNotification(titulo, { body: texto })
  else new Notification(titulo, { body: texto })
}

/** Se um aviso sairia agora, sem perguntar nada a ninguém. */
export const podeAvisarNoAparelho = (): boolean =>
  !!ponte()?.avisar || globalThis.Notification?.permission === 'granted'

/** Só existe dentro do aplicativo instalado. */
export const pushDoAplicativo = (): PushDoAplicativo | undefined => ponte()?.push

/** O navegador só deixa perguntar em resposta a um gesto; com o mouse ninguém espera a pergunta. */
function permissaoNoPrimeiroToque(): Promise<NotificationPermission> {
  if (Notification.permission !== 'default' || !matchMedia('(pointer: coarse)').matches)
    return Promise.resolve(Notification.permission)
  return new Promise((pronto, falhou) =>
    document.addEventListener('click', () => void Notification.requestPermission().then(pronto, falhou), {
      capture: true,
      once: true,
    }),
  )
}

/**
 * A assinatura com que o servidor manda avisos a este navegador, também com a página fechada. Espera o primeiro toque
 * para pedir a permissão; sem ela, ou onde não há push, é nula.
 */
export async function assinarPush(lerChave: () => Promise<string>): Promise<string | null> {
  if (!globalThis.Notification || !globalThis.PushManager || !navigator.serviceWorker) return null
  if ((await permissaoNoPrimeiroToque()) !== 'granted') return null
  const { pushManager } = await navigator.serviceWorker.ready
  const chave = await lerChave()
  const pedido = { userVisibleOnly: true, applicationServerKey: chave }
  const assinatura = await pushManager.subscribe(pedido).catch(async () => {
    // O navegador não troca a chave de uma assinatura: a que outro servidor deixou tem de sair antes.
    await (await pushManager.getSubscription())?.unsubscribe()
    return pushManager.subscribe(pedido)
  })
  return JSON.stringify(assinatura)
}

/** Um apito curto e forte. Calado onde o navegador não deixa a página tocar. */
export function apitar(): void {
  if (!globalThis.AudioContext) return
  const som = new AudioContext()
  const volume = new GainNode(som, { gain: 0.25 })
  const apito = new OscillatorNode(som, { type: 'square', frequency: 880 })
  volume.gain.setValueAtTime(0.25, som.currentTime)
  volume.gain.exponentialRampToValueAtTime(0.001, som.currentTime + 0.9)
  apito.connect(volume).connect(som.destination)
  apito.start()
  apito.stop(som.currentTime + 0.9)
  // Pelo relógio da página: o do som não anda enquanto o navegador o mantém mudo.
  setTimeout(() => void som.close(), 1_200)
}

/** Falso onde o aparelho não vibra. */
export const vibrar = (padrao: number | number[]): boolean => globalThis.navigator?.vibrate?.(padrao) ?? false

const MOTIVOS_DA_POSICAO: Record<number, string> = {
  1: 'Permita a localização neste aparelho.',
  2: 'Sem sinal de GPS no momento.',
  3: 'O GPS demorou demais para responder.',
}
const erroDaPosicao = ({ code }: GeolocationPositionError): ErroDaNuvem =>
  new ErroDaNuvem(code === 1 ? 'permission-denied' : 'unavailable', MOTIVOS_DA_POSICAO[code] ?? MOTIVOS_DA_POSICAO[2]!)

const lerPosicao = ({ coords, timestamp }: GeolocationPosition): Posicao => ({
  lat: coords.latitude,
  lng: coords.longitude,
  precisaoM: Math.round(coords.accuracy),
  lidaEm: timestamp,
})

const AJUSTES_DO_GPS: PositionOptions = { enableHighAccuracy: true, maximumAge: 5_000, timeout: 15_000 }

/** Acompanha a posição; com `segundoPlano`, o aplicativo continua com a tela apagada. */
export function vigiarPosicao(
  aoLer: (posicao: Posicao) => void,
  aoFalhar: (erro: Error) => void,
  segundoPlano?: EmSegundoPlano,
): Parar {
  const doAplicativo = segundoPlano && ponte()?.vigiarPosicao?.(segundoPlano, aoLer, aoFalhar)
  if (doAplicativo) return doAplicativo
  const gps = globalThis.navigator?.geolocation
  if (!gps) {
    aoFalhar(naoDisponivel('GPS'))
    return () => {}
  }
  const vigia = gps.watchPosition(
    lida => aoLer(lerPosicao(lida)),
    erro => aoFalhar(erroDaPosicao(erro)),
    AJUSTES_DO_GPS,
  )
  return () => gps.clearWatch(vigia)
}

export const rastreadorNativo = (): RastreadorDoAplicativo | undefined => ponte()?.rastreador

/** As permissões deste aplicativo, onde o aparelho as deixa mudar. No navegador comum não há como abri-las. */
export const abrirAjustesDoAplicativo = async (): Promise<void> => ponte()?.abrirAjustes?.()

export const temLeitorDeEtiquetas = (): boolean => !!ponte()?.lerEtiquetas || 'NDEFReader' in globalThis

/** Lê as etiquetas NFC encostadas no aparelho até parar. */
export function lerEtiquetas(aoLer: (etiqueta: Etiqueta) => void, aoFalhar: (erro: Error) => void): Parar {
  const doAplicativo = ponte()?.lerEtiquetas?.(aoLer, aoFalhar)
  if (doAplicativo) return doAplicativo
  const { NDEFReader } = globalThis as { NDEFReader?: new () => LeitorDeEtiquetas }
  if (!NDEFReader) {
    aoFalhar(naoDisponivel('Leitura de etiquetas'))
    return () => {}
  }
  const parada = new AbortController()
  const leitor = new NDEFReader()
  leitor.onreading = ({ serialNumber }) => aoLer({ identificador: serialNumber, lidaEm: Date.now() })
  leitor.onreadingerror = () =>
    aoFalhar(new ErroDaNuvem('unavailable', 'Não consegui ler a etiqueta. Encoste de novo.'))
  leitor.scan({ signal: parada.signal }).catch((erro: Error) => {
    if (!parada.signal.aborted) aoFalhar(erro)
  })
  return () => parada.abort()
}

/** A tela não apaga até parar. O navegador solta a trava quando a página se esconde: ao voltar, ela é pedida de novo. */
export function manterTelaAcesa(): Parar {
  let trava: WakeLockSentinel | undefined
  let parou = false
  const pedir = async () => {
    if (document.visibilityState !== 'visible') return
    try {
      trava = await navigator.wakeLock?.request('screen')
      if (parou) await trava?.release()
    } catch {
      // Com pouca bateria o aparelho recusa: a tela apaga como sempre.
    }
  }
  document.addEventListener('visibilitychange', pedir)
  void pedir()
  return () => {
    parou = true
    document.removeEventListener('visibilitychange', pedir)
    void trava?.release()
  }
}

/** O que o aparelho sabe da rede. Ligado a ela não quer dizer que o servidor responde. */
export const temRede = (): boolean => globalThis.navigator?.onLine !== false

export function ouvirRede(ouvinte: (temRede: boolean) => void): Parar {
  const avisar = () => ouvinte(temRede())
  globalThis.addEventListener?.('online', avisar)
  globalThis.addEventListener?.('offline', avisar)
  return () => {
    globalThis.removeEventListener?.('online', avisar)
    globalThis.removeEventListener?.('offline', avisar)
  }
}
