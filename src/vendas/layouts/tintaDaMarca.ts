import type { ContextoDoSlide } from '../apresentacao/tipos'

/** Um painel na cor da empresa atrás do conteúdo; sem ele, se o slide escolheu o próprio fundo. */
export function tintaDaMarca(
  { slide }: ContextoDoSlide,
  especie: string,
  prefixo: string,
): { html: string; classe: string } {
  if (slide.fundo.t !== 'tema') return { html: '', classe: '' }
  return {
    html: `<div class="${prefixo}-tinta ${prefixo}-tinta-${especie}"></div>`,
    classe: `${prefixo}-sobre-${especie}`,
  }
}
