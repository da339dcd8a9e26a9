import { type Caixa, encaixeNasGuias, type GuiaDeEncaixe } from '../../editor/geometria'
import type { ElementoDoCracha, ModeloDeCracha } from '../tipos'

export interface Ponto {
  x: number
  y: number
}

/** Enquanto se arrasta; posições em porcentagem do cartão, e o centro em pontos da tela. */
export type Arrasto = { id: string; grupo: string; apertadoEm: Ponto; andou?: true } & (
  | { tipo: 'mover'; dx: number; dy: number }
  | { tipo: 'redimensionar'; proporcao: number | null }
  | { tipo: 'girar'; cx: number; cy: number }
)

const TREMOR = 3

/** Quem aperta só para escolher treme um pouco, e o encaixe tiraria o elemento do lugar. */
export function comecouAAndar(arrasto: Arrasto, { x, y }: Ponto): boolean {
  const { apertadoEm } = arrasto
  if (Math.hypot(x - apertadoEm.x, y - apertadoEm.y) >= TREMOR) arrasto.andou = true
  return !!arrasto.andou
}

/** No máximo uma linha em pé e uma deitada, em porcentagem. */
export interface Guias {
  x?: number
  y?: number
}

export const SEM_GUIAS: Guias = {}
/** Em centésimos de milímetro, como as medidas abaixo. */
const PERTO = 80

// A porcentagem vezes os milímetros do lado dá centésimos de milímetro, iguais nos dois sentidos.
const naRegua = (caixa: Caixa, { larguraMm, alturaMm }: ModeloDeCracha): Caixa => ({
  x: caixa.x * larguraMm,
  y: caixa.y * alturaMm,
  w: caixa.w * larguraMm,
  h: caixa.h * alturaMm,
})

const caixaDe = ({ x, y, largura, altura }: ElementoDoCracha): Caixa => ({ x, y, w: largura, h: altura })

function encaixar(modelo: ModeloDeCracha, elemento: ElementoDoCracha, caixa: Caixa) {
  const { larguraMm, alturaMm, campos } = modelo
  const outros = campos
    .filter(({ id, face, oculto }) => id !== elemento.id && face === elemento.face && !oculto)
    .map(outro => naRegua(caixaDe(outro), modelo))
  const area = { w: 100 * larguraMm, h: 100 * alturaMm }
  const { dx, dy, guias } = encaixeNasGuias(naRegua(caixa, modelo), outros, area, PERTO)
  const guia = (eixo: GuiaDeEncaixe['eixo']) => guias.find(g => g.eixo === eixo)?.pos
  const x = guia('v')
  const y = guia('h')
  return {
    dx: dx / larguraMm,
    dy: dy / alturaMm,
    guias: {
      ...(x !== undefined && { x: x / larguraMm }),
      ...(y !== undefined && { y: y / alturaMm }),
    },
  }
}

interface Passo {
  elemento: ElementoDoCracha
  guias: Guias
}

export function mover(
  modelo: ModeloDeCracha,
  elemento: ElementoDoCracha,
  canto: Ponto,
  { semEncaixe }: { semEncaixe: boolean },
): Passo {
  if (semEncaixe) return { elemento: { ...elemento, ...canto }, guias: SEM_GUIAS }
  const { dx, dy, guias } = encaixar(modelo, elemento, { ...caixaDe(elemento), ...canto })
  return { elemento: { ...elemento, x: canto.x + dx, y: canto.y + dy }, guias }
}

export function redimensionarPeloCanto(
  modelo: ModeloDeCracha,
  elemento: ElementoDoCracha,
  ponteiro: Ponto,
  { proporcao, semEncaixe }: { proporcao: number | null; semEncaixe: boolean },
): Passo {
  const largura = Math.max(1, ponteiro.x - elemento.x)
  if (proporcao)
    return { elemento: { ...elemento, largura, altura: Math.max(1, largura / proporcao) }, guias: SEM_GUIAS }
  const altura = Math.max(1, ponteiro.y - elemento.y)
  if (semEncaixe) return { elemento: { ...elemento, largura, altura }, guias: SEM_GUIAS }
  const canto = { x: elemento.x + largura, y: elemento.y + altura, w: 0, h: 0 }
  const { dx, dy, guias } = encaixar(modelo, elemento, canto)
  return {
    elemento: { ...elemento, largura: Math.max(1, largura + dx), altura: Math.max(1, altura + dy) },
    guias,
  }
}

/** O ângulo de quem puxa a alça de cima, visto do centro. */
export function anguloDoGiro(centro: Ponto, ponteiro: Ponto, deQuinzeEmQuinze: boolean): number {
  const graus = (Math.atan2(ponteiro.y - centro.y, ponteiro.x - centro.x) * 180) / Math.PI + 90
  const angulo = graus > 180 ? graus - 360 : graus
  if (deQuinzeEmQuinze) return Math.round(angulo / 15) * 15
  return Math.abs(angulo) < 3 ? 0 : Math.round(angulo * 10) / 10
}
