/**
 * Turns lists of points into closed SVG paths, either curved through the points or straight with
 * rounded corners. Both builders treat the list as a ring, so the neighbour before the first point
 * is the last, and `par` writes coordinates with one decimal at most.
 */
export type Ponto = readonly [x: number, y: number]

const n = (valor: number): string => String(Math.round(valor * 10) / 10 + 0)
const par = ([x, y]: Ponto): string => `${n(x)} ${n(y)}`
const andar = ([x, y]: Ponto, [ax, ay]: Ponto, [bx, by]: Ponto, parte: number): Ponto => [
  x + (bx - ax) * parte,
  y + (by - ay) * parte,
]

/** Um contorno fechado que passa redondo por todos os pontos, menos pelos que são quinas. */
export function caminhoSuave(pontos: readonly Ponto[], quinas: readonly number[] = []): string {
  const em = (i: number): Ponto => pontos[(i + pontos.length) % pontos.length]!
  const ehQuina = (i: number) => quinas.includes((i + pontos.length) % pontos.length)
  const curvas = pontos.map((ponto, i) => {
    const proximo = em(i + 1)
    // A sixth of the vector between the neighbours gives the Catmull-Rom tangent: with neighbours
    // (0, 0) and (60, 60), point (30, 0) sends its handle to (40, 10). A sharp corner keeps the
    // handle on itself.
    const saida = ehQuina(i) ? ponto : andar(ponto, em(i - 1), proximo, 1 / 6)
    const chegada = ehQuina(i + 1) ? proximo : andar(proximo, em(i + 2), ponto, 1 / 6)
    return `C${par(saida)} ${par(chegada)} ${par(proximo)}`
  })
  return `M${par(em(0))}${curvas.join('')}Z`
}

/** Cada canto se arredonda pelo raio, e nunca por mais de metade do lado. */
export function poligonoArredondado(pontos: readonly Ponto[], raio: number): string {
  const em = (i: number): Ponto => pontos[(i + pontos.length) % pontos.length]!
  const ateOCanto = (canto: Ponto, vizinho: Ponto): Ponto => {
    const lado = Math.hypot(vizinho[0] - canto[0], vizinho[1] - canto[1])
    // Radius 10 on a side of 12 stops at 6; repeated points have no side to divide by.
    return lado ? andar(canto, canto, vizinho, Math.min(raio / lado, 0.5)) : canto
  }
  const cantos = pontos.map(
    (canto, i) => `${par(ateOCanto(canto, em(i - 1)))}Q${par(canto)} ${par(ateOCanto(canto, em(i + 1)))}`,
  )
  return `M${cantos.join('L')}Z`
}
