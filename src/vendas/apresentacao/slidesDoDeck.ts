import { blocoDoTexto } from '../propostas/blocos'
import { campoDeSubstituicao } from '../propostas/campos'
import { itensDoEspaco, textoPuroDoEspaco } from './contexto'
import type { ContextoDoDeck, LayoutDeSlide, SlideDoDeck } from './tipos'

export interface SlideFora {
  slide: SlideDoDeck
  motivo: string
  /** A proposta escondeu um texto dele. */
  deProposito?: true
  /** Não vale um aviso. */
  emSilencio?: true
}

type Layouts = ReadonlyMap<string, LayoutDeSlide>

/** Sem uma das listas o slide ainda diz o resto, a não ser que ela seja o que ele tem a mostrar. */
function blocoEscondido(slide: SlideDoDeck, { T }: ContextoDoDeck, layout: LayoutDeSlide | undefined) {
  const principais = new Set(layout?.espacos.filter(({ min }) => min).map(({ chave }) => chave))
  return Object.entries(slide.espacos)
    .flatMap(([chave, espaco]) =>
      espaco.t === 'bloco' || (espaco.t === 'blocoLista' && principais.has(chave)) ? espaco.id : [],
    )
    .find(id => T.oculto(id))
}

function campoQueFalta({ soSe }: SlideDoDeck, { dados }: ContextoDoDeck): string | null {
  if (!soSe || !dados || dados.valores[soSe]?.trim()) return null
  return `falta ${campoDeSubstituicao(soSe)?.rotulo.toLocaleLowerCase('pt-BR') ?? soSe} na proposta`
}

function motivoParaFicarFora(contexto: ContextoDoDeck, slide: SlideDoDeck, layouts: Layouts): SlideFora | null {
  const layout = layouts.get(slide.layout)
  const bloco = blocoEscondido(slide, contexto, layout)
  if (bloco !== undefined) {
    const nome = blocoDoTexto(bloco)?.nome ?? bloco
    return { slide, motivo: `escondido nos textos da proposta (${nome})`, deProposito: true }
  }
  const motivo = layout?.indisponivel?.(contexto) || campoQueFalta(slide, contexto)
  if (!motivo) return null
  return layout?.foraEmSilencio ? { slide, motivo, emSilencio: true } : { slide, motivo }
}

/** Os slides que se mostram, e os que ficam fora com o motivo. Os ocultos não estão em nenhuma das listas. */
export function slidesDoDeck(contexto: ContextoDoDeck, layouts: Layouts): { saem: SlideDoDeck[]; fora: SlideFora[] } {
  const saem: SlideDoDeck[] = []
  const fora: SlideFora[] = []
  for (const slide of contexto.deck.slides) {
    if (slide.oculto) continue
    const motivo = motivoParaFicarFora(contexto, slide, layouts)
    if (motivo) fora.push(motivo)
    else saem.push(slide)
  }
  return { saem, fora }
}

export const slidesQueSaem = (contexto: ContextoDoDeck, layouts: Layouts): SlideDoDeck[] =>
  slidesDoDeck(contexto, layouts).saem

export const titulosDosSlides = (contexto: ContextoDoDeck, layouts: Layouts): string[] =>
  slidesQueSaem(contexto, layouts).map(slide => {
    const escrito = textoPuroDoEspaco(slide.espacos.titulo, contexto)
    const titulo = escrito.replace(/\s+/g, ' ').trim()
    return (titulo || layouts.get(slide.layout)?.nome || 'Slide').slice(0, 80)
  })

/** As listas de que o cliente só lê o começo: os textos da empresa aceitam mais itens do que um slide mostra. */
export function listasCortadas(contexto: ContextoDoDeck, layouts: Layouts): string[] {
  const titulos = titulosDosSlides(contexto, layouts)
  return slidesQueSaem(contexto, layouts).flatMap(({ layout, espacos }, i) =>
    (layouts.get(layout)?.espacos ?? []).flatMap(({ chave, max }) => {
      const { length } = itensDoEspaco(espacos[chave], contexto)
      return max && length > max ? `“${titulos[i]}” mostra ${max} de ${length} itens` : []
    }),
  )
}
