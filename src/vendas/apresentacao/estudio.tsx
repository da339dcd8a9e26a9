/*
 * Shows slides inside the React app with the same HTML composer and base CSS as the exported page.
 * The stylesheet is installed once in the document's head and shared by every thumbnail; a
 * thumbnail doesn't install it, so `instalarEstiloDoEstudio` has to run for slides to look right.
 * Each thumbnail draws the slide at full size and shrinks it with a transform.
 */
import { type CSSProperties, memo, useMemo } from 'react'
import { catalogoDeLayouts, layoutsPorId } from '../layouts/catalogo'
import { htmlDoSlide } from './comporSlide'
import { cssDoDeck, cssDoEditor } from './estiloDoDeck'
import { formatosDoDeck } from './formatos'
import { variaveisDoTema } from './temas'
import type { ContextoDoDeck, SlideDoDeck } from './tipos'

const ID_DO_ESTILO = 'tk-estudio-css'

/** Põe na página o estilo dos slides, uma vez só. */
export function instalarEstiloDoEstudio(): void {
  // Without a DOM, as when rendering on a server, there is nothing to do; the id makes later calls
  // return early.
  if (typeof document === 'undefined' || document.getElementById(ID_DO_ESTILO)) return
  const estilo = document.createElement('style')
  estilo.id = ID_DO_ESTILO
  // The layouts come last, so at equal specificity their rules beat the base ones.
  estilo.textContent = [cssDoDeck, cssDoEditor, ...catalogoDeLayouts.map(({ css }) => css)].join('\n')
  document.head.append(estilo)
}

/** "nome:valor;…" como o React pede. */
export function estiloEmObjeto(declaracoes: string): CSSProperties {
  const pares = declaracoes.split(';').flatMap(declaracao => {
    const doisPontos = declaracao.indexOf(':')
    // Drops the empty piece after a final ";" (index -1) and a declaration with no name (index 0).
    if (doisPontos < 1) return []
    // Only the first colon splits, so a value may hold others; one with a ";" would already be
    // cut.
    return [[declaracao.slice(0, doisPontos).trim(), declaracao.slice(doisPontos + 1).trim()]]
  })
  return Object.fromEntries(pares)
}

interface PropsDaMiniatura {
  contexto: ContextoDoDeck
  slide: SlideDoDeck
  /** Em pontos da tela. */
  largura: number
  n?: number
  total?: number
}

/** Um slide pronto, em qualquer tamanho. */
export const MiniaturaDoSlide = memo(function MiniaturaDoSlide({
  contexto,
  slide,
  largura,
  n = 1,
  total = 1,
}: PropsDaMiniatura) {
  const { w, h } = formatosDoDeck[contexto.formato]
  // The width isn't a dependency: resizing only changes the scale and doesn't compose the HTML
  // again.
  const html = useMemo(
    () => htmlDoSlide({ ...contexto, modo: 'papel' }, slide, n, total, layoutsPorId.get(slide.layout)),
    [contexto, slide, n, total],
  )
  const estilo = useMemo<CSSProperties>(
    () => ({
      ...estiloEmObjeto(variaveisDoTema(contexto.tema)),
      width: w,
      height: h,
      transform: `scale(${largura / w})`,
      transformOrigin: '0 0',
      pointerEvents: 'none',
    }),
    [contexto.tema, largura, w, h],
  )
  // The transform leaves the layout size untouched, so this outer box sets the real one: a
  // 1600x900 slide at 320 gets scale 0.2 and a box of 320x180.
  return (
    <div aria-hidden="true" style={{ width: largura, height: Math.round((h * largura) / w), overflow: 'hidden' }}>
      <div
        className={`tk-deck ti-${contexto.tema.estiloTitulo}`}
        style={estilo}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: todo texto que entra no slide já vem escapado.
        dangerouslySetInnerHTML={{ __html: html }}
      />
    </div>
  )
})
