/*
 * Turns the tracker's state and the device's past events into Portuguese text for the screen. Two
 * functions word the present: one from the phone's queue alone, the other for a silence in
 * positions, with wording that depends on who reads it. Both test causes in a fixed order and
 * return at the first match, so the order of the tests decides which cause is told. A third
 * function cleans, limits and sorts recorded events for a list. Nothing here keeps state or reads
 * the clock; the current time comes in as an argument.
 */
import type { EstadoDoRastreador } from '@/comunicacao/posicao/estadoDoRastreador'
import { horaDoInstante } from '@/data/calendario/fuso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import type { EventoNoAparelho } from '../tipos'

export type TomDaNoticia = 'erro' | 'atencao' | 'info'

/**
 * The Record type demands an entry per tone, so a new tone does not compile until it has a
 * gravity.
 */
export const GRAVIDADE_DA_NOTICIA: Record<TomDaNoticia, Gravidade> = {
  erro: 'impede',
  atencao: 'atencao',
  info: 'info',
}

type Fila = Partial<EstadoDoRastreador> | null | undefined

const MINUTO_MS = 60_000

const quantasPosicoes = (n: number): string => (n === 1 ? '1 posição' : `${n.toLocaleString('pt-BR')} posições`)
const guardadas = (n: number): string => `${quantasPosicoes(n)} guardada${n === 1 ? '' : 's'}`
/**
 * Missing, non-numeric or negative counts become 0 and fractions are cut: 2.7 gives 2, -3 gives 0.
 * Callers can therefore test the result as a boolean.
 */
const quePendem = (fila: Fila): number => Math.max(0, Math.floor(Number(fila?.pendentes) || 0))

/** O que o telefone tem a dizer sobre as posições que não estão a chegar à central. */
export function textoDaFilaDoCelular(fila: Fila, agoraMs: number): { tom: TomDaNoticia; texto: string } | null {
  if (!fila) return null
  // A cause counts only after a full minute, so short drops stay silent: 59,999 ms is false,
  // 60,000 ms is true. Zero, a missing value or an instant in the future is false too. The type
  // predicate lets the branches below pass the value on as a number.
  const conta = (desde: number | undefined): desde is number => !!desde && desde > 0 && agoraMs - desde >= MINUTO_MS
  const { semGpsDesde, semInternetDesde, gpsDesligado } = fila
  const pendentes = quePendem(fila)
  // Comes first because it is the one cause the reader can undo. With the location off for less
  // than a minute, control falls through to the internet test.
  if (gpsDesligado && conta(semGpsDesde))
    return {
      tom: 'erro',
      texto: `A localização do celular está DESLIGADA desde ${horaDoInstante(semGpsDesde)}. Ligue a localização para a ronda contar — sem ela a central não vê onde você está.`,
    }
  // Tested before the GPS signal, so when both have lasted a minute only the internet is
  // mentioned.
  if (conta(semInternetDesde)) {
    const oQue = pendentes ? `${guardadas(pendentes)} no celular` : 'Suas posições ficam guardadas no celular'
    return {
      tom: 'atencao',
      texto: `Sem internet desde ${horaDoInstante(semInternetDesde)}. ${oQue} — vão sozinhas para a central quando a internet voltar. Não precisa fazer nada.`,
    }
  }
  // Location switched off has already returned above under this same condition, so what remains
  // here is a GPS that is on but cannot be read.
  if (conta(semGpsDesde))
    return {
      tom: 'atencao',
      texto: `O celular não consegue ler o GPS desde ${horaDoInstante(semGpsDesde)} (teto, subsolo ou prédio alto atrapalham). Se puder, fique num lugar aberto por um instante.`,
    }
  // A single pending position gives null, while 2 gives "Enviando 2 posições…". That is why the
  // plural "guardadas" can be fixed in the text.
  return pendentes > 1 ? { tom: 'info', texto: `Enviando ${quantasPosicoes(pendentes)} guardadas sem internet…` } : null
}

export const POSICAO_IMPRECISA = 'Posição imprecisa'

interface SemNoticia {
  minutosSemPosicao?: number | null
  /** As posições chegam, e nenhuma diz onde o celular está. */
  imprecisa?: boolean
  fila?: Fila
  /**
   * Chooses the reader: true addresses the person at the post, false or absent addresses whoever
   * follows them.
   */
  falaComOVigilante?: boolean
}

/** Por que as posições pararam, dito a quem está no ponto ou a quem o acompanha. */
export function avisoSemNoticia({ minutosSemPosicao, imprecisa, fila, falaComOVigilante }: SemNoticia): {
  tom: TomDaNoticia
  titulo: string
  texto: string
} {
  // Only null and undefined become "?"; a real 0 is kept.
  const minutos = minutosSemPosicao ?? '?'
  if (!falaComOVigilante && imprecisa)
    return {
      tom: 'atencao',
      titulo: POSICAO_IMPRECISA,
      texto:
        'As posições chegam, mas com um erro grande demais para dizer onde o celular está (teto, subsolo ou prédio alto atrapalham). Enquanto isso, esses minutos não contam.',
    }
  // For this reader the queue is never consulted, so the text names both possible causes instead
  // of picking one.
  if (!falaComOVigilante)
    return {
      tom: 'erro',
      titulo: 'SEM NOTÍCIA DO CELULAR',
      texto: `Última posição há ${minutos} min. Pode ser falta de internet ou de GPS: se o celular guardou as posições, elas chegam quando a internet voltar e o baseamento é recontado. Enquanto isso, esses minutos não contam.`,
    }
  // From here on the guard is addressed and the queue explains the silence. Unlike in
  // textoDaFilaDoCelular, no minimum minute applies: any non-zero start is enough.
  if (fila?.gpsDesligado)
    return {
      tom: 'erro',
      titulo: 'LOCALIZAÇÃO DESLIGADA',
      texto: 'A localização do celular está desligada. Ligue a localização — sem ela o baseamento não conta.',
    }
  if (fila?.semInternetDesde) {
    const pendentes = quePendem(fila)
    return {
      tom: 'atencao',
      titulo: 'SEM INTERNET',
      texto: `O GPS está funcionando: ${pendentes ? guardadas(pendentes) : 'suas posições ficam guardadas'} no celular desde ${horaDoInstante(fila.semInternetDesde)}. Quando a internet voltar, elas vão sozinhas e o baseamento é recontado. Não precisa fazer nada — continue no ponto.`,
    }
  }
  if (fila?.semGpsDesde)
    return {
      tom: 'erro',
      titulo: 'SEM SINAL DE GPS',
      texto: `O celular não consegue ler a localização desde ${horaDoInstante(fila.semGpsDesde)} (teto, subsolo ou prédio alto atrapalham). Se puder, fique num lugar aberto por um instante.`,
    }
  // Reached only when the queue gave no cause, so a known lack of internet or GPS wins over
  // imprecision.
  if (imprecisa)
    return {
      tom: 'atencao',
      titulo: POSICAO_IMPRECISA,
      texto:
        'O celular não está conseguindo dizer ao certo onde você está (teto, subsolo ou prédio alto atrapalham). Se puder, fique num lugar aberto por um instante.',
    }
  return {
    tom: 'erro',
    titulo: 'SEM NOTÍCIA DO CELULAR',
    texto: `A central não recebe a sua posição há ${minutos} min. Confira se a internet e a localização do celular estão ligadas.`,
  }
}

/**
 * Serves as both the texts and the list of accepted types: listarEventosDoAparelho drops an event
 * whose type has no key here.
 */
const EVENTOS: Record<EventoNoAparelho['tipo'], { rotulo: string; explicacao: string; dependeDoVigilante: boolean }> = {
  'sem-internet': {
    rotulo: 'Sem internet',
    explicacao: 'as posições ficaram guardadas no celular e chegaram depois',
    dependeDoVigilante: false,
  },
  'sem-gps': {
    rotulo: 'Sem sinal de GPS',
    explicacao: 'o celular estava ligado mas não conseguia ler o GPS (teto, subsolo, prédio alto)',
    dependeDoVigilante: false,
  },
  'gps-desligado': {
    rotulo: 'Localização desligada no celular',
    explicacao: 'alguém desligou a localização do aparelho',
    dependeDoVigilante: true,
  },
  desligado: {
    rotulo: 'Celular desligado',
    explicacao: 'o celular foi desligado e religado',
    dependeDoVigilante: true,
  },
  parado: {
    rotulo: 'Aplicativo parado (bateria acabou ou o celular fechou o app)',
    explicacao: 'o aparelho ficou sem dar notícia e voltou sozinho depois',
    dependeDoVigilante: false,
  },
}

export interface EventoListado {
  tipo: EventoNoAparelho['tipo']
  rotulo: string
  explicacao: string
  deMs: number
  /** Nulo enquanto dura. */
  ateMs: number | null
  minutos: number | null
  dependeDoVigilante: boolean
}

/**
 * Returns a new list ordered by start and leaves the input as it was. A null list gives an empty
 * one, and omitted limits let every valid event through.
 */
export function listarEventosDoAparelho(
  eventos: readonly (EventoNoAparelho | null | undefined)[] | null | undefined,
  { deMs, ateMs }: { deMs?: number | null; ateMs?: number | null } = {},
): EventoListado[] {
  const vistos = new Set<string>()
  return (eventos ?? [])
    .flatMap((evento): EventoListado[] => {
      // Object.hasOwn refuses inherited names such as "toString", which a plain lookup would find.
      // Number.isFinite does not convert, so a start held as text is dropped.
      if (!evento || !Object.hasOwn(EVENTOS, evento.tipo) || !Number.isFinite(evento.inicio)) return []
      const { tipo, inicio, fim } = evento
      const aberto = fim === null || fim === undefined
      if (!aberto && !(Number.isFinite(fim) && fim >= inicio)) return []
      // Type and start identify an event. Of repeated ones the first valid one in input order
      // stays, even if their ends differ.
      const chave = `${tipo} ${inicio}`
      if (vistos.has(chave)) return []
      vistos.add(chave)
      // Keeps what overlaps the period, edges included: with deMs 1000, an event ending at 1000
      // stays and one ending at 999 goes. An open event has no end to compare, so only ateMs can
      // exclude it. A limit of 0 or null is no limit.
      if ((ateMs && inicio > ateMs) || (deMs && !aberto && fim < deMs)) return []
      // A closed event shows at least 1 minute: 20 s rounds to 0 and becomes 1, while 150 s is 2.5
      // and becomes 3.
      const minutos = aberto ? null : Math.max(1, Math.round((fim - inicio) / MINUTO_MS))
      return [{ tipo, ...EVENTOS[tipo], deMs: inicio, ateMs: aberto ? null : fim, minutos }]
    })
    .sort((a, b) => a.deMs - b.deMs)
}
