import { caixaQueEnvolve, encaixeNasGuias } from '@/documentos/editor/geometria'
import type { GeometriaDoElemento } from '../../apresentacao/tipos'

export interface GuiaDoSlide {
  eixo: 'x' | 'y'
  /** Em milésimos do slide. */
  pos: number
}

export interface Ponto {
  x: number
  y: number
}

/** O slide como está na tela, em pontos dela. */
export interface TamanhoNaTela {
  largura: number
  altura: number
}

const PERTO_PX = 7
const MENOR_LADO = 10

export const emMilesimos = (andou: Ponto, { largura, altura }: TamanhoNaTela): Ponto => ({
  x: (andou.x / largura) * 1000,
  y: (andou.y / altura) * 1000,
})

/** Quanto os arrastados andam, com o encaixe no slide e nos vizinhos, e as linhas em que encaixaram. */
export function andarComEncaixe(
  arrastados: readonly GeometriaDoElemento[],
  outros: readonly GeometriaDoElemento[],
  andou: Ponto,
  tela: TamanhoNaTela,
): { dx: number; dy: number; guias: GuiaDoSlide[] } {
  // Em pontos da tela: o que é perto para a mão é o mesmo nos dois sentidos.
  const px = ({ x, y, w, h }: Omit<GeometriaDoElemento, 'rot'>) => ({
    x: (x * tela.largura) / 1000,
    y: (y * tela.altura) / 1000,
    w: (w * tela.largura) / 1000,
    h: (h * tela.altura) / 1000,
  })
  const caixa = caixaQueEnvolve(arrastados)
  const area = { w: tela.largura, h: tela.altura }
  const levada = px({ ...caixa, x: caixa.x + andou.x, y: caixa.y + andou.y })
  const { dx, dy, guias } = encaixeNasGuias(levada, outros.map(px), area, PERTO_PX)
  const encaixe = emMilesimos({ x: dx, y: dy }, tela)
  return {
    dx: andou.x + encaixe.x,
    dy: andou.y + encaixe.y,
    // O slide e um vizinho podem pedir a mesma linha.
    guias: [...new Map(guias.map(guia => [`${guia.eixo}${guia.pos}`, guia])).values()].map(({ eixo, pos }) =>
      eixo === 'v' ? { eixo: 'x', pos: (pos / tela.largura) * 1000 } : { eixo: 'y', pos: (pos / tela.altura) * 1000 },
    ),
  }
}

/** `alca` diz as bordas que se arrastam: "n", "s", "e", "w", ou duas num canto. A borda oposta não sai do lugar. */
export function redimensionarPelaAlca(
  inicio: GeometriaDoElemento,
  alca: string,
  { x: dx, y: dy }: Ponto,
  proporcional: boolean,
): GeometriaDoElemento {
  const leva = (borda: string) => alca.includes(borda)
  let { x, y, w, h } = inicio
  if (leva('e')) w = Math.max(MENOR_LADO, inicio.w + dx)
  if (leva('s')) h = Math.max(MENOR_LADO, inicio.h + dy)
  if (leva('w')) w = Math.max(MENOR_LADO, inicio.w - dx)
  if (leva('n')) h = Math.max(MENOR_LADO, inicio.h - dy)
  if (proporcional && alca.length === 2) h = (w * inicio.h) / inicio.w
  if (leva('w')) x = inicio.x + inicio.w - w
  if (leva('n')) y = inicio.y + inicio.h - h
  return { x: Math.round(x), y: Math.round(y), w: Math.round(w), h: Math.round(h), rot: inicio.rot }
}

/** Para cima é 0; à direita, 90. */
export function anguloAte(centro: Ponto, ponteiro: Ponto, deQuinzeEmQuinze: boolean): number {
  const graus = (Math.atan2(ponteiro.y - centro.y, ponteiro.x - centro.x) * 180) / Math.PI + 90
  const angulo = graus > 180 ? graus - 360 : graus
  return deQuinzeEmQuinze ? Math.round(angulo / 15) * 15 : Math.round(angulo)
}
