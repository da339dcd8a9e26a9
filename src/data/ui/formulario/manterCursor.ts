type Campo = Pick<HTMLInputElement, 'value' | 'selectionStart' | 'setSelectionRange'>

const LETRA = /[\p{L}\d]/u
const letras = (texto: string): number => Array.from(texto).filter(letra => LETRA.test(letra)).length

function lugarDepoisDe(quantas: number, texto: string): number {
  let vistas = 0
  for (let i = 0; i < texto.length; i++) {
    if (vistas >= quantas) return i
    if (LETRA.test(texto[i]!)) vistas++
  }
  return texto.length
}

/**
 * Para chamar a cada tecla de um campo cujo texto é refeito com pontos e barras: quem corrige o meio continua no meio, e
 * não escreve o resto no fim. O que entra pela direita, como o dinheiro, conta o lugar do fim.
 */
export function manterCursor(campo: Campo, contarDoFim = false): void {
  const { value: digitado, selectionStart: cursor } = campo
  if (cursor === null || cursor >= digitado.length) return
  const antes = letras(digitado.slice(0, cursor))
  const depois = letras(digitado.slice(cursor))
  // O texto refeito só está no campo quando a tecla acaba de ser tratada.
  queueMicrotask(() => {
    const { value: refeito } = campo
    if (refeito === digitado) return
    const lugar = lugarDepoisDe(contarDoFim ? letras(refeito) - depois : antes, refeito)
    campo.setSelectionRange(lugar, lugar)
  })
}
