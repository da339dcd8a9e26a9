/*
 * Gathers the slide layouts into one ordered list and derives from it a lookup by id and a set of
 * the known ids. Both are built once, when the module loads, so a layout becomes reachable by id
 * simply by being added to the list.
 */
import type { LayoutDeSlide } from '../apresentacao/tipos'
import { agenda } from './agenda'
import { capa } from './capa'
import { checklist } from './checklist'
import { convencao } from './convencao'
import { cronograma } from './cronograma'
import { depoimento } from './depoimento'
import { dimensionamento } from './dimensionamento'
import { duasListas } from './duasListas'
import { equipe } from './equipe'
import { fechamento } from './fechamento'
import { frase } from './frase'
import { incluso } from './incluso'
import { investimento } from './investimento'
import { linhaDoTempo } from './linhaDoTempo'
import { logos } from './logos'
import { metricas } from './metricas'
import { numeroGrande } from './numeroGrande'
import { pares } from './pares'
import { postos } from './postos'
import { processo } from './processo'
import { protecao } from './protecao'
import { provaReal } from './provaReal'
import { secao } from './secao'
import { supervisor } from './supervisor'
import { textoEImagem } from './textoEImagem'
import { textoLivre } from './textoLivre'
import { topicos } from './topicos'

/** Cada layout, no arquivo com o nome dele, na ordem da galeria do estúdio. */
export const catalogoDeLayouts: readonly LayoutDeSlide[] = [
  capa,
  frase,
  secao,
  textoLivre,
  agenda,
  textoEImagem,
  duasListas,
  depoimento,
  fechamento,
  topicos,
  numeroGrande,
  metricas,
  linhaDoTempo,
  processo,
  checklist,
  pares,
  equipe,
  logos,
  postos,
  investimento,
  dimensionamento,
  supervisor,
  convencao,
  incluso,
  cronograma,
  protecao,
  provaReal,
]

/**
 * Ids must be unique: with a repeated one, the later layout would replace the earlier in the map
 * while the list still showed both. An unknown id gives undefined.
 */
export const layoutsPorId: ReadonlyMap<string, LayoutDeSlide> = new Map(
  catalogoDeLayouts.map(layout => [layout.id, layout]),
)

/**
 * Taken from the map's keys, so an id found here can also be looked up there.
 */
export const idsDosLayouts: ReadonlySet<string> = new Set(layoutsPorId.keys())
