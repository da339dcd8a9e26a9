/*
 * Decides which devices are offered for a person's post and writes the warning shown when that
 * post changes. Both functions share one test of whether a clock serves a post, which covers
 * clocks tied to several posts or to a whole client. They only read the lists they receive, and
 * the caller applies the changes.
 */
import type { Posto } from '@/escalas/tipos'
import { aparelhoAtendePosto } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'
import { ehRelogioDePonto } from '../dispositivo'

type DoPosto = Pick<Posto, 'id' | 'clienteId'>

/**
 * Without a post nothing serves, so the post's group is empty and marked clocks fall among those
 * of other posts.
 */
const atende = (aparelho: DispositivoPareado, posto: DoPosto | undefined): boolean =>
  !!posto && ehRelogioDePonto(aparelho) && aparelhoAtendePosto(aparelho, posto.id, posto.clienteId)

/** Entre que aparelhos se escolhe onde alguém deste posto bate o ponto; dos de outros postos, só os já marcados. */
export function relogiosParaEscolher(
  aparelhos: readonly DispositivoPareado[],
  marcados: readonly string[],
  posto: DoPosto | undefined,
) {
  // Only an explicit false makes a device inactive. A marked one stays listed even then, so that
  // it can still be unmarked.
  const emUso = aparelhos.filter(({ ativo, id }) => ativo !== false || marcados.includes(id))
  const relogios = emUso.filter(ehRelogioDePonto)
  // The groups do not overlap. An unmarked clock from another post is in none of them.
  return {
    doPosto: relogios.filter(relogio => atende(relogio, posto)),
    deOutros: relogios.filter(relogio => !atende(relogio, posto) && marcados.includes(relogio.id)),
    deEventos: emUso.filter(aparelho => !ehRelogioDePonto(aparelho)),
  }
}

/**
 * Zero gives an empty list, so the caller's map adds no phrase; 1 takes the singular and 2 or more
 * the plural.
 */
const partes = (quantos: number, um: string, varios: string): string[] =>
  quantos ? [quantos === 1 ? `1 ${um}` : `${quantos} ${varios}`] : []

/** `marcados` são os que a pessoa tem e o posto novo não; vazio quando não há nenhum. */
export function avisoDeRelogiosDoPostoAnterior(
  marcados: readonly string[],
  aparelhos: readonly DispositivoPareado[],
  postoAnterior: DoPosto & Pick<Posto, 'nome'>,
): string {
  // With a and b from the previous post and e1 marked, this gives 2 and leaves 1 for the second
  // phrase.
  const doAnterior = marcados.filter(id => aparelhos.some(a => a.id === id && atende(a, postoAnterior))).length
  const frases = [
    ...partes(doAnterior, 'relógio marcado é', 'relógios marcados são').map(
      quantos => `${quantos} do posto anterior (${postoAnterior.nome || 'posto sem nome'})`,
    ),
    ...partes(marcados.length - doAnterior, 'marcado é quiosque', 'marcados são quiosques').map(
      quantos => `${quantos} de eventos`,
    ),
  ]
  if (!frases.length) return ''
  // The pronoun follows the total of marks, not each phrase's count.
  const eles = marcados.length === 1 ? 'ele' : 'eles'
  return `${frases.join(' e ')} — no posto novo a pessoa não conseguiria bater ponto por ${eles}.`
}
