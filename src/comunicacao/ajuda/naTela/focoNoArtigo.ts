/*
 * Scrolls an article to the part asked for and gives it the keyboard focus, moving only the
 * nearest box that really scrolls and leaving the page alone.
 */
import { type RefObject, useEffect } from 'react'

const MARGEM = 16

function caixaQueRola(parte: HTMLElement): HTMLElement | null {
  // The body is left out, and a box counts only if its content overflows; otherwise null, and
  // nothing scrolls.
  for (let caixa = parte.parentElement; caixa && caixa !== document.body; caixa = caixa.parentElement)
    if (/auto|scroll/.test(getComputedStyle(caixa).overflowY) && caixa.scrollHeight > caixa.clientHeight) return caixa
  return null
}

function centrar(parte: HTMLElement): void {
  const caixa = caixaQueRola(parte)
  if (!caixa) return
  const daCaixa = caixa.getBoundingClientRect()
  const daParte = parte.getBoundingClientRect()
  // A 200px part in a 600px box gets 200px above it; a 900px part would give -150, so it starts
  // 16px from the top.
  const sobra = Math.max(MARGEM, (daCaixa.height - daParte.height) / 2)
  caixa.scrollTo({
    top: Math.max(0, caixa.scrollTop + daParte.top - daCaixa.top - sobra),
    behavior: matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth',
  })
}

/** Leva a pessoa à parte do artigo que ela pediu ("tarefa-0", "pergunta-2"). */
export function useFocoNoArtigo(
  artigo: RefObject<HTMLElement | null>,
  foco: string | undefined,
  artigoId: string,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: outro artigo desenha outras partes
  useEffect(() => {
    const parte = foco && artigo.current?.querySelector<HTMLElement>(`[data-foco="${CSS.escape(foco)}"]`)
    if (!parte) return
    // Opened before measuring, since opening changes its height.
    if (parte instanceof HTMLDetailsElement) parte.open = true
    parte.focus({ preventScroll: true })
    centrar(parte)
  }, [artigo, foco, artigoId])
}
