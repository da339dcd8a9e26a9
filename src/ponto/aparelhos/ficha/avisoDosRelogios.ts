import type { DispositivoPareado } from '../../tipos'

const partes = (quantos: number, um: string, varios: string): string[] =>
  quantos ? [quantos === 1 ? `1 ${um}` : `${quantos} ${varios}`] : []

/** `marcados` são os que a pessoa tem e o posto novo não; vazio quando não há nenhum. */
export function avisoDeRelogiosDoPostoAnterior(
  marcados: readonly string[],
  aparelhos: readonly DispositivoPareado[],
  postoAnteriorId: string,
  nomeDoPosto: (postoId: string) => string,
): string {
  const doAnterior = marcados.filter(id => aparelhos.find(a => a.id === id)?.postoId === postoAnteriorId).length
  const frases = [
    ...partes(doAnterior, 'relógio marcado é', 'relógios marcados são').map(
      quantos => `${quantos} do posto anterior (${nomeDoPosto(postoAnteriorId)})`,
    ),
    ...partes(marcados.length - doAnterior, 'marcado é quiosque', 'marcados são quiosques').map(
      quantos => `${quantos} de eventos`,
    ),
  ]
  if (!frases.length) return ''
  const eles = marcados.length === 1 ? 'ele' : 'eles'
  return `${frases.join(' e ')} — no posto novo a pessoa não conseguiria bater ponto por ${eles}.`
}
