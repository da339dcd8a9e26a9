/**
 * Builds a smooth curve through the points that never leaves the range between two neighbours. It
 * averages the neighbouring slopes into a tangent per point, flattens peaks and level stretches,
 * limits the rest, and returns a function that evaluates the cubic. The points must come in
 * strictly increasing x, since equal ones would divide by zero.
 */
type Par = readonly [x: number, y: number]

/** A curva que passa pelos pontos sem subir onde eles descem: o perfil de um carro não tem ondas. */
export function interpolacaoMonotona(pontos: readonly Par[]): (x: number) => number {
  const ultimo = pontos.length - 1
  const xs = pontos.map(([x]) => x)
  const ys = pontos.map(([, y]) => y)
  const secantes = xs.slice(1).map((x, i) => (ys[i + 1]! - ys[i]!) / (x - xs[i]!))
  const tangentes = xs.map((_, i) => {
    const antes = secantes[i - 1] ?? secantes[i] ?? 0
    const depois = secantes[i] ?? antes
    return antes * depois <= 0 ? 0 : (antes + depois) / 2
  })
  secantes.forEach((secante, i) => {
    if (secante === 0) {
      tangentes[i] = 0
      tangentes[i + 1] = 0
      return
    }
    // Tangents of 4 and 3 times the secant give 5, so both shrink by 3/5, to 2.4 and 1.8.
    const excesso = Math.hypot(tangentes[i]! / secante, tangentes[i + 1]! / secante)
    if (excesso <= 3) return
    tangentes[i]! *= 3 / excesso
    tangentes[i + 1]! *= 3 / excesso
  })
  return x => {
    // Outside the points the curve stays flat at the end values.
    if (x <= xs[0]!) return ys[0]!
    if (x >= xs[ultimo]!) return ys[ultimo]!
    const i = xs.findIndex(limite => limite > x) - 1
    const largura = xs[i + 1]! - xs[i]!
    const t = (x - xs[i]!) / largura
    return (
      (1 + 2 * t) * (1 - t) ** 2 * ys[i]! +
      t * (1 - t) ** 2 * largura * tangentes[i]! +
      t * t * (3 - 2 * t) * ys[i + 1]! +
      t * t * (t - 1) * largura * tangentes[i + 1]!
    )
  }
}
