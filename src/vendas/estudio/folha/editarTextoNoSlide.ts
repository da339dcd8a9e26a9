/** O que se escreveu num elemento editável, sem o que o navegador acrescenta. */
export const textoEscrito = (texto: string): string =>
  texto
    .replaceAll('\u00a0', ' ')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/\n$/, '')

function tornarEditavel(elemento: HTMLElement): void {
  try {
    elemento.contentEditable = 'plaintext-only'
  } catch {
    // O navegador que não conhece o modo só de texto recusa a palavra.
    elemento.contentEditable = 'true'
  }
}

/**
 * Deixa escrever um texto no próprio slide. Enter ou sair dele grava; Esc larga. Devolve quem termina a edição de fora,
 * gravando; termina uma vez só.
 */
export function editarTextoNoSlide(
  elemento: HTMLElement,
  guardado: string,
  { aoGravar, aoTerminar }: { aoGravar: (texto: string) => void; aoTerminar: () => void },
): () => void {
  const comoEstava = elemento.innerHTML
  const ouvintes = new AbortController()
  const { signal } = ouvintes

  function terminar(grava: boolean) {
    if (signal.aborted) return
    ouvintes.abort()
    // biome-ignore lint/performance/useDomNodeTextContent: sem o modo só de texto, a quebra de linha é um elemento.
    const texto = textoEscrito(elemento.innerText)
    elemento.removeAttribute('contenteditable')
    elemento.removeAttribute('translate')
    elemento.style.removeProperty('white-space')
    elemento.style.removeProperty('user-select')
    elemento.innerHTML = comoEstava
    aoTerminar()
    if (grava && texto !== guardado) aoGravar(texto)
  }

  elemento.addEventListener(
    'keydown',
    evento => {
      evento.stopPropagation()
      if (evento.key === 'Escape') terminar(false)
      else if (evento.key === 'Enter' && !evento.shiftKey) {
        evento.preventDefault()
        terminar(true)
      }
    },
    { signal },
  )
  elemento.addEventListener('blur', () => terminar(true), { signal })

  tornarEditavel(elemento)
  // Grava-se o que se lê aqui: traduzido pelo navegador, o slide ficaria noutra língua.
  elemento.translate = false
  elemento.style.whiteSpace = 'pre-wrap'
  elemento.style.userSelect = 'text'
  elemento.textContent = guardado
  elemento.focus()
  getSelection()?.selectAllChildren(elemento)
  return () => terminar(true)
}
