const CORTAM = '[class*=truncate], [class*=line-clamp]'

const cortado = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: HTMLElement) =>
  scrollWidth > clientWidth || scrollHeight > clientHeight

/** Só o que esta vigia escreveu, e que ela pode tirar quando o texto passa a caber. */
const escritos = new WeakSet<HTMLElement>()

function dizer({ target }: Event): void {
  const texto = target instanceof Element ? target.closest<HTMLElement>(CORTAM) : null
  if (!texto || (texto.closest('[title]') && !escritos.has(texto))) return
  if (cortado(texto)) {
    // biome-ignore lint/performance/useDomNodeTextContent: só ele separa as linhas de uma célula.
    texto.title = texto.innerText
    escritos.add(texto)
  } else if (escritos.delete(texto)) texto.removeAttribute('title')
}

/** O texto que não coube lê-se inteiro parando o ponteiro nele. */
export const mostrarTextoCortado = (): void => document.addEventListener('pointerover', dizer)
