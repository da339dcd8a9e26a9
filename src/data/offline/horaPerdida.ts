import { colecaoDoDocumento, lugarDaColecao } from '@nuvem/comum/caminhos'
import type { Escrita } from '@nuvem/comum/escrita'
import { type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import type { Dia } from '../calendario/dias'
import { diaNoFuso, paraISO } from '../calendario/fuso'
import { MAIOR_DEMORA_MS } from './horaDoAparelho'

/** Abaixo disto, a diferença é de quem acertou o relógio à mão, e não muda o que se diz de ninguém. */
export const MAIOR_DIFERENCA_MS = 5 * 60_000
/** De quanto em quanto tempo se segue a hora; o que se fez depois da última vez ainda teve a certa. */
export const SEGUIR_A_HORA_MS = 30_000

/** As horas que um aparelho deu sem saber que horas eram. */
interface HorasSemHora {
  de: number
  ate: number
  /** O que lhes falta para a certa; nulo quando já ninguém o pode saber. */
  faltamMs: number | null
  /** As contas que já acertaram o que tinham neste aparelho. */
  acertadasPor?: string[]
}

/**
 * Um aparelho que fica sem bateria, ou que alguém atrasa, volta no tempo. Até achar o servidor, as horas dele seguem da última que
 * se sabe: ficam na ordem em que as coisas se fizeram, e nunca depois da certa.
 */
export interface HoraDoAparelho {
  /** O que se soma ao relógio. */
  desvioMs: number
  ultima: number
  perdidaDesde?: number
  porAcertar: HorasSemHora[]
}

export const HORA_POR_CONFERIR: HoraDoAparelho = { desvioMs: 0, ultima: 0, porAcertar: [] }

/** As horas que este aparelho deu sem saber que horas eram, e o que falta às que dá agora. */
export const semHora = (
  { ultima, perdidaDesde: de, porAcertar }: HoraDoAparelho,
  faltamMs: number | null = null,
): HorasSemHora[] => {
  // Se a certa é anterior, é dela o que se fizer daí em diante.
  const ate = ultima + Math.min(0, faltamMs ?? 0)
  return de === undefined ? porAcertar : [...porAcertar, { de, ate, faltamMs }]
}

/** `piso`: uma hora por que se passou de certeza. */
export function seguirAHora(antes: HoraDoAparelho, relogio: number, piso: number): HoraDoAparelho {
  const { desvioMs, ultima, perdidaDesde } = antes
  const naoVoltou = (desvio: number, hora: number) => relogio + desvio >= hora - MAIOR_DIFERENCA_MS
  const jaPassou = Math.max(piso, ultima)
  // Apagado pela segunda vez, volta a andar do mesmo dia de que andou da primeira, e o desvio de então daria a hora de então.
  const comDesvio = perdidaDesde === undefined && naoVoltou(desvioMs, desvioMs ? jaPassou : piso)
  // Quem acerta um relógio que estava errado, ou que se tinha apagado, deixa-o sem desvio nenhum.
  const semDesvio = naoVoltou(0, perdidaDesde === undefined ? piso : jaPassou)
  const certo = comDesvio ? desvioMs : semDesvio ? 0 : undefined
  if (certo !== undefined) {
    const agora = relogio + certo
    // Acertado sem o servidor, não se sabe quanto tempo esteve desligado antes, nem parado depois.
    const faltamMs = agora - ultima > MAIOR_DIFERENCA_MS ? null : agora - ultima
    return { desvioMs: certo, ultima: agora, porAcertar: semHora(antes, faltamMs) }
  }
  const aproximada = relogio + desvioMs
  if (perdidaDesde !== undefined && aproximada >= ultima - SEGUIR_A_HORA_MS)
    return { ...antes, ultima: Math.max(ultima, aproximada) }
  // Apagou-se outra vez: do que fez desde a primeira, já não se sabe quanto falta.
  const desde = jaPassou + SEGUIR_A_HORA_MS
  return { desvioMs: desde - relogio, ultima: desde, perdidaDesde: desde, porAcertar: semHora(antes) }
}

/** O servidor disse que horas são. */
export function acharAHora(antes: HoraDoAparelho, relogio: number, desvioMs: number): HoraDoAparelho {
  const ate = { ...antes, ultima: relogio + antes.desvioMs }
  return { desvioMs, ultima: relogio + desvioMs, porAcertar: semHora(ate, desvioMs - antes.desvioMs) }
}

/**
 * O que falta acertar no que esta conta tem à espera, e como fica o aparelho: quem saiu dela sem sinal deixou nele o que fez, e só o
 * manda quando voltar a entrar.
 */
export function acertarAConta(hora: HoraDoAparelho, uid: string): [porAcertar: HorasSemHora[], hora: HoraDoAparelho] {
  const jaAcertou = ({ acertadasPor = [] }: HorasSemHora) => acertadasPor.includes(uid)
  const porAcertar = hora.porAcertar
    .filter(({ ate }) => ate > hora.ultima - MAIOR_DEMORA_MS)
    .map(horas => (jaAcertou(horas) ? horas : { ...horas, acertadasPor: [...(horas.acertadasPor ?? []), uid] }))
  return [semHora(hora).filter(horas => !jaAcertou(horas)), { ...hora, porAcertar }]
}

/** Onde alguém lê o que há para conferir num registro feito na rua. */
const COM_PARA_CONFERIR: ReadonlySet<string> = new Set([
  'rondas_execucoes',
  'checklists_execucoes',
  'visitas_execucoes',
])
const APROXIMADAS = 'O celular tinha perdido a hora, e algumas das que estão aqui são aproximadas.'

const INSTANTE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d+)?Z$/

/** O mesmo, com as horas certas em lugar das que o aparelho deu sem hora; `aoAcertar` ouve cada uma. */
export function acertarHoras<T>(
  valor: T,
  porAcertar: readonly HorasSemHora[],
  aoAcertar?: (errada: string, certa: string, aproximada: boolean) => void,
): T {
  const acertar = (dentro: unknown): unknown => {
    if (Array.isArray(dentro)) return dentro.map(acertar)
    if (ehMapa(dentro)) return Object.fromEntries(Object.entries(dentro).map(([campo, v]) => [campo, acertar(v)]))
    if (typeof dentro !== 'string' || !INSTANTE.test(dentro)) return dentro
    const ms = Date.parse(dentro)
    const trecho = porAcertar.find(({ de, ate }) => ms >= de && ms <= ate)
    if (!trecho) return dentro
    const certa = paraISO(ms + (trecho.faltamMs ?? 0))
    aoAcertar?.(dentro, certa, trecho.faltamMs === null)
    return certa
  }
  return acertar(valor) as T
}

/** O que um aparelho escreveu sem hora, com a certa; o que já ninguém pode saber fica dito. O dia do registro vai com ela. */
export function comAHoraCerta(escrita: Escrita, porAcertar: readonly HorasSemHora[]): Escrita {
  if (escrita.op === 'apagar') return escrita
  const dias = new Map<unknown, Dia>()
  let aproximadas = false
  const dados: DadosCrus = acertarHoras(escrita.dados, porAcertar, (errada, certa, aproximada) => {
    aproximadas ||= aproximada
    const dia = diaNoFuso(errada)
    if (!dias.has(dia)) dias.set(dia, diaNoFuso(certa))
  })
  if (dias.has(dados.data)) dados.data = dias.get(dados.data)
  if (aproximadas && COM_PARA_CONFERIR.has(lugarDaColecao(colecaoDoDocumento(escrita.caminho)).colecao))
    dados.paraConferir = { $m: 'unir', v: [APROXIMADAS] }
  return { ...escrita, dados }
}
