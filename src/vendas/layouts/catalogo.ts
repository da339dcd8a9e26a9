import type { LayoutDeSlide } from '../apresentacao/tipos'
import { capa } from './capa'
import { checklist } from './checklist'
import { equipe } from './equipe'
import { logos } from './logos'
import { pares } from './pares'
import { secao } from './secao'
import { textoLivre } from './textoLivre'
import { topicos } from './topicos'

/** Cada layout, no arquivo com o nome dele, na ordem da galeria do estúdio. */
export const catalogoDeLayouts: readonly LayoutDeSlide[] = [
  capa,
  secao,
  textoLivre,
  topicos,
  checklist,
  pares,
  equipe,
  logos,
]

export const layoutsPorId: ReadonlyMap<string, LayoutDeSlide> = new Map(
  catalogoDeLayouts.map(layout => [layout.id, layout]),
)

export const idsDosLayouts: ReadonlySet<string> = new Set(layoutsPorId.keys())
