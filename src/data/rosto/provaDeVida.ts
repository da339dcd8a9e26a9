import type { CaixaDoRosto } from './marcos'

/** Abaixo disto os olhos nunca se viram abertos: uma fotografia de olhos fechados não pisca. */
const OLHOS_ABERTOS = 0.15
/** Partes da maior abertura já vista. */
const OLHOS_FECHADOS = 0.6
const OLHOS_REABERTOS = 0.8
const CABECA_VIRADA = 0.2
/** Parte da largura do rosto que ele não anda, nem cresce, de uma imagem para a outra: o que salta é outra coisa. */
const SALTO = 0.25
const PRAZO_MS = 12_000
const SEM_PISCAR_MS = 5_000
const SEM_OLHOS_ABERTOS_MS = 2_000
const QUADROS_SEM_ROSTO = 8

export interface GestoDoRosto {
  caixa: CaixaDoRosto
  /** Ausente no aparelho que ainda não tem com que a medir. */
  abertura?: number
  virada: number
}

export interface ProvaDeVida {
  inicio: number
  /** Pede-se que vire o rosto, a quem não se vê piscar. */
  virar: boolean
  quadrosSemRosto: number
  maiorAbertura: number
  fechou: boolean
  /** Da primeira imagem da prova, ou daquela em que recomeçou. */
  virada?: number
  caixa?: CaixaDoRosto
}

/** "fechou": esta imagem é a primeira de olhos fechados. Prova que está ali quem depois "piscou", ou "virou" a cabeça. */
export type PassoDaProva = 'segue' | 'fechou' | 'piscou' | 'virou' | 'sumiu' | 'expirou'

export const comecarProva = (inicio: number, virar: boolean): ProvaDeVida => ({
  inicio,
  virar,
  quadrosSemRosto: 0,
  maiorAbertura: 0,
  fechou: false,
})

function saltou(antes: CaixaDoRosto | undefined, { x, y, width, height }: CaixaDoRosto): boolean {
  if (!antes) return false
  const andou = Math.hypot(x + width / 2 - antes.x - antes.width / 2, y + height / 2 - antes.y - antes.height / 2)
  return Math.max(andou, Math.abs(width - antes.width)) > SALTO * antes.width
}

/** Passa quem pisca ou vira a cabeça. Uma fotografia na mão, mexa-se como se mexer, não faz uma coisa nem outra. */
export function provarVida(
  prova: ProvaDeVida,
  gesto: GestoDoRosto | null,
  agora: number,
): { prova: ProvaDeVida; passo: PassoDaProva } {
  const expirou = agora - prova.inicio > PRAZO_MS
  if (!gesto) {
    const quadrosSemRosto = prova.quadrosSemRosto + 1
    const passo = quadrosSemRosto > QUADROS_SEM_ROSTO ? 'sumiu' : expirou ? 'expirou' : 'segue'
    return { prova: { ...prova, quadrosSemRosto }, passo }
  }
  const { caixa, abertura = 0 } = gesto
  const antes = saltou(prova.caixa, caixa) ? comecarProva(prova.inicio, prova.virar) : prova
  const virada = antes.virada ?? gesto.virada
  const maiorAbertura = Math.max(antes.maiorAbertura, abertura)
  const viuAbertos = maiorAbertura >= OLHOS_ABERTOS
  const virou = Math.abs(gesto.virada - virada) > CABECA_VIRADA
  // De lado, os olhos estreitam-se sem se fecharem.
  const fechados = viuAbertos && !virou && abertura < OLHOS_FECHADOS * maiorAbertura
  const piscou = antes.fechou && abertura > OLHOS_REABERTOS * maiorAbertura
  const esperou = agora - prova.inicio
  const virar =
    antes.virar ||
    gesto.abertura === undefined ||
    esperou > SEM_PISCAR_MS ||
    (!viuAbertos && esperou > SEM_OLHOS_ABERTOS_MS)
  const seguinte = {
    ...antes,
    virar,
    quadrosSemRosto: 0,
    maiorAbertura,
    fechou: antes.fechou || fechados,
    virada,
    caixa,
  }
  const passo = () => {
    if (piscou) return 'piscou'
    if (expirou) return 'expirou'
    if (virou) return 'virou'
    return fechados && !antes.fechou ? 'fechou' : 'segue'
  }
  return { prova: seguinte, passo: passo() }
}
