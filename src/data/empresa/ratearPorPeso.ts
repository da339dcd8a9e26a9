/**
 * Splits a total into whole cents in proportion to weights, so that the shares add up to the
 * rounded total. Each share is rounded down first, then the leftover cents are handed out one by
 * one from the heaviest part. Negative or non-finite weights count as zero and receive nothing.
 */
const positivo = (numero: number) => (Number.isFinite(numero) && numero > 0 ? numero : 0)

/** Os centavos que sobram vão para os maiores pesos, e não para os maiores restos. */
export function ratearPorPeso(partes: readonly { peso: number }[], totalCentavos: number): number[] {
  const total = Math.round(positivo(totalCentavos))
  const pesos = partes.map(({ peso }) => positivo(peso))
  const soma = pesos.reduce((ate, peso) => ate + peso, 0)
  if (!total || !soma) return pesos.map(() => 0)
  // Weights 1, 1, 1 and a total of 100 give 33 each; `sobra` is 1 and the first part ends with 34.
  const quinhoes = pesos.map(peso => Math.floor((total * peso) / soma))
  const sobra = quinhoes.reduce((resto, quinhao) => resto - quinhao, total)
  // Zero weights are filtered out so that they receive no leftover cent; equal weights keep their
  // input order because the sort is stable.
  const doMaisPesado = [...pesos.keys()].filter(i => pesos[i]).sort((a, b) => pesos[b]! - pesos[a]!)
  for (const i of doMaisPesado.slice(0, Math.max(0, sobra))) quinhoes[i]!++
  return quinhoes
}
