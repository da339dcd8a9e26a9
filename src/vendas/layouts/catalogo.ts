import type { LayoutDeSlide } from '../apresentacao/tipos'
import { capa } from './capa'

/** Cada layout, no arquivo com o nome dele, na ordem da galeria do estúdio. */
export const catalogoDeLayouts: readonly LayoutDeSlide[] = [capa]

export const layoutsPorId: ReadonlyMap<string, LayoutDeSlide> = new Map(
  catalogoDeLayouts.map(layout => [layout.id, layout]),
)

export const idsDosLayouts: ReadonlySet<string> = new Set(layoutsPorId.keys())
