import { distanciaEmMetros, type Posicao, posicaoValida } from './posicao'

/** Quem não se sabe onde está não está longe: para isso é preciso prova. */
export type OndeEsta = 'aqui' | 'longe' | 'duvida'

export interface Tolerancia {
  /** Até quanto além do raio ainda é estar aqui; pode depender do erro da leitura. */
  folgaM: number | ((erroM: number) => number)
  /** Quanto além do raio, e do erro, já é estar longe. */
  margemM?: number
}

const oErroAte = (tetoM: number) => (erroM: number) => Math.min(erroM, tetoM)

/** O que cada um pede para acreditar numa leitura. */
export const TOLERANCIAS = {
  /** A batida do ponto e a porta de um evento. */
  batida: { folgaM: oErroAte(100) },
  /** Visitas, rotas da noite e o portal do cliente: quem está na beirada não entra e sai a cada leitura. */
  visita: { folgaM: oErroAte(30), margemM: 50 },
  baseamento: { folgaM: 30, margemM: 50 },
  /** O corredor de uma escolta, cujo raio é metade da largura. */
  corredor: { folgaM: 0 },
} satisfies Record<string, Tolerancia>

/** Com mais erro do que isto, uma leitura duvidosa não diz nada. */
const ERRO_NA_BEIRADA_M = 50
/** Uma leitura sozinha vale por este tempo, antes e depois dela. */
export const MINUTOS_DE_VALIDADE_DA_LEITURA = 5
/** Duas leituras mais perto do que isto provam o tempo entre elas. */
export const FALHA_DE_POSICAO_MS = 2 * MINUTOS_DE_VALIDADE_DA_LEITURA * 60_000

type Precisao = number | null | undefined

const erroDe = (precisaoM: Precisao): number => Math.max(0, precisaoM || 0)

/** O que o telefone diz só com uma antena, dentro de um prédio. */
export const soPorAlto = (precisaoM: Precisao): boolean => erroDe(precisaoM) > ERRO_NA_BEIRADA_M

/** O telefone declara o erro em que acerta duas vezes em três; quando só sabe por alto onde está, falha muito mais. */
export const erroPossivel = (precisaoM: Precisao): number => (soPorAlto(precisaoM) ? 2 : 1) * erroDe(precisaoM)

export function julgarDistancia(
  distanciaM: number,
  raioM: number,
  precisaoM: Precisao,
  { folgaM, margemM = 0 }: Tolerancia,
): OndeEsta {
  const erroM = erroDe(precisaoM)
  if (distanciaM <= raioM + (typeof folgaM === 'number' ? folgaM : folgaM(erroM))) return 'aqui'
  return distanciaM - erroPossivel(precisaoM) > raioM + margemM ? 'longe' : 'duvida'
}

export interface Julgamento {
  onde: OndeEsta
  /** Nula sem uma posição que se possa medir. */
  distanciaM: number | null
}

export function julgarLugar(
  lugar: Posicao & { raioM?: number | null },
  leitura: (Posicao & { precisaoM?: number | null }) | null | undefined,
  tolerancia: Tolerancia,
): Julgamento {
  if (!posicaoValida(leitura)) return { onde: 'duvida', distanciaM: null }
  const distanciaM = distanciaEmMetros(lugar, leitura)
  return { onde: julgarDistancia(distanciaM, lugar.raioM || 0, leitura.precisaoM, tolerancia), distanciaM }
}

/** A dúvida de uma leitura boa, de quem está na beirada: continua onde estava. */
export const estaNaBeirada = ({ onde, distanciaM }: Julgamento, precisaoM: Precisao): boolean =>
  onde === 'duvida' && distanciaM !== null && !soPorAlto(precisaoM)

export interface LeituraJulgada<J extends Julgamento = Julgamento> {
  ms: number
  /** Até quando, a de quem ficou parado e vale por muitas. */
  ateMs?: number
  precisaoM?: number | null
  julgamento: J
}

/**
 * As leituras de um só telefone, na ordem do tempo: quem está na beirada continua onde se provou que estava há pouco, e sem
 * essa prova está longe. A que fica em "duvida" não diz nada, nem que a pessoa saiu.
 */
export function oQueSeProvou<J extends Julgamento, L extends LeituraJulgada<J>>(leituras: readonly L[]): L[] {
  let provada: L | undefined
  return leituras.map(leitura => {
    const { ms, precisaoM, julgamento } = leitura
    if (julgamento.onde !== 'duvida') provada = leitura
    else if (!estaNaBeirada(julgamento, precisaoM)) return leitura
    else {
      const continua = provada && ms - (provada.ateMs ?? provada.ms) <= FALHA_DE_POSICAO_MS
      provada = { ...leitura, julgamento: continua ? provada!.julgamento : { ...julgamento, onde: 'longe' } }
    }
    return provada
  })
}
