/*
 * Renders a posto's place as display text and looks a place up in contract addresses; the two
 * functions do not call each other.
 */
import type { localDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Local } from '@/data/calendario/feriados'
import { ufValida } from '@/data/endereco/ufs'
import type { Contrato } from '@/faturamento/tipos'

export function textoDoLocal({ municipio, uf, origem }: ReturnType<typeof localDoPosto>): string {
  // Returns before municipio and uf are used, so their content does not matter for this origin.
  if (origem === 'nenhuma') return 'sem município — só feriados nacionais e os da empresa'
  // Only 'ambiente' adds the note; with another origin, Santos and SP give just "Santos/SP".
  return `${municipio}/${uf}${origem === 'ambiente' ? ' — praça padrão do ambiente (o posto não diz onde fica)' : ''}`
}

/** Onde os contratos dizem que o posto fica. */
export const localPeloContrato = (postoId: string, contratos: readonly Contrato[]): Local | null =>
  contratos
    .flatMap(({ enderecos }) => enderecos ?? [])
    .filter(endereco => endereco.postoId === postoId)
    .map(({ uf, cidade }) => ({ uf: ufValida(uf), municipio: cidade?.trim() ?? '' }))
    .find(({ uf, municipio }) => uf && municipio) ?? null
