export interface Ponto {
  readonly x: number
  readonly y: number
}

export interface CaixaDoRosto extends Ponto {
  readonly width: number
  readonly height: number
}

/** Os 68 pontos do esquema iBUG 300-W, em pixels do quadro. */
export interface MarcosDoRosto {
  readonly positions: readonly Ponto[]
}

export interface RostoNoQuadro {
  box: CaixaDoRosto
  landmarks: MarcosDoRosto
}

export const olhos = ({ positions }: MarcosDoRosto) => [positions.slice(36, 42), positions.slice(42, 48)] as const

export const pontosDoNariz = ({ positions }: MarcosDoRosto): Ponto[] => positions.slice(27, 36)

export const centroDe = (pontos: readonly Ponto[]): Ponto => ({
  x: pontos.reduce((soma, { x }) => soma + x, 0) / pontos.length,
  y: pontos.reduce((soma, { y }) => soma + y, 0) / pontos.length,
})

export function centrosDosOlhos(marcos: MarcosDoRosto): [Ponto, Ponto] {
  const [um, outro] = olhos(marcos)
  return [centroDe(um), centroDe(outro)]
}

function aberturaDoOlho(olho: readonly Ponto[]): number {
  const entre = (a: number, b: number) => Math.hypot(olho[a]!.x - olho[b]!.x, olho[a]!.y - olho[b]!.y)
  return (entre(1, 5) + entre(2, 4)) / (2 * entre(0, 3))
}

/** A altura dos olhos sobre a largura deles: cai quando se fecham. */
export function eyeAspectRatio(marcos: MarcosDoRosto): number {
  const [um, outro] = olhos(marcos)
  return (aberturaDoOlho(um) + aberturaDoOlho(outro)) / 2
}

/**
 * Onde a ponta do nariz fica entre os olhos, medida no sentido deles e no que vai deles à boca. Numa coisa plana quase não
 * muda, seja como for que a segurem; num rosto que se vira, sim.
 */
export function viradaDaCabeca(marcos: MarcosDoRosto): number {
  const [um, outro] = centrosDosOlhos(marcos)
  const meio = centroDe([um, outro])
  const boca = centroDe(marcos.positions.slice(48))
  const nariz = marcos.positions[30]!
  const [paraABocaX, paraABocaY] = [boca.x - meio.x, boca.y - meio.y]
  const area = (outro.x - um.x) * paraABocaY - (outro.y - um.y) * paraABocaX
  return ((nariz.x - meio.x) * paraABocaY - (nariz.y - meio.y) * paraABocaX) / area
}

export const contarPontosFora = ({ positions }: MarcosDoRosto, largura: number, altura: number): number =>
  positions.filter(({ x, y }) => x < 0 || x > largura || y < 0 || y > altura).length
