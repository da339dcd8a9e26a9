/*
 * Reduces an asset document of unknown shape to what the escort needs: its identity, a readable
 * description, expiry dates and whether it is out of use.
 */
import { comoMapa } from '@nuvem/comum/valores'
import type { Ativo } from '@/almoxarifado/tipos'
import { texto } from '@/frota/regras/valores'

export const CATEGORIA_DA_ARMA = 'Arma de fogo'
export const CATEGORIA_DO_COLETE = 'Colete balístico'

/**
 * The element type ties these words to the states of Ativo, so a misspelt one does not compile.
 * The set is then exposed as plain strings because the document's state arrives as unchecked text.
 */
const FORA_DE_USO: ReadonlySet<string> = new Set<NonNullable<Ativo['estado']>>(['baixado', 'extraviado', 'manutencao'])

/** Uma arma ou um colete do patrimônio, como a escolta o vê. */
export interface BemDaEscolta {
  id: string
  categoria: string
  serie: string
  descricao: string
  validadeCR: string
  validadeGuiaTrafego: string
  validadeCA: string
  indisponivel: boolean
}

/**
 * Empty parts drop out of the description, as in "Arma de fogo Serrana Pistola .380 nº PS-4410".
 * Only an ativo that is exactly false makes the item unavailable; a missing one does not.
 */
export function normalizarBem(documento: unknown, id: string): BemDaEscolta {
  const bem = comoMapa(documento)
  const especificacoes = comoMapa(bem.especificacoes)
  const categoria = texto(bem.categoria, 80)
  const serie = texto(bem.serie, 80)
  const patrimonio = texto(bem.patrimonio, 40)
  const nome = [categoria, texto(bem.marca, 80), texto(bem.modelo, 80)].filter(Boolean).join(' ') || 'Bem'
  return {
    id,
    categoria,
    serie,
    descricao: nome + (serie && ` nº ${serie}`) + (patrimonio && ` (pat. ${patrimonio})`),
    validadeCR: texto(especificacoes.validadeCR, 10),
    validadeGuiaTrafego: texto(especificacoes.validadeGuiaTrafego, 10),
    validadeCA: texto(especificacoes.validadeCA, 10),
    indisponivel: FORA_DE_USO.has(texto(bem.estado, 20)) || bem.ativo === false,
  }
}
