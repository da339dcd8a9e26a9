import type { LayoutDeSlide } from '../apresentacao/tipos'
import { capa } from './capa'
import { secao } from './secao'
import { textoLivre } from './textoLivre'

/** Cada layout, no arquivo com o nome dele, na ordem da galeria do estúdio. */
export const catalogoDeLayouts: readonly LayoutDeSlide[] = [capa, secao, textoLivre]

export const layoutsPorId: ReadonlyMap<string, LayoutDeSlide> = new Map(
  catalogoDeLayouts.map(layout => [layout.id, layout]),
)

export const idsDosLayouts: ReadonlySet<string> = new Set(layoutsPorId.keys())
