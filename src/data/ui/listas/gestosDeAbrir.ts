import type { KeyboardEvent, MouseEvent } from 'react'

/**
 * O clique, o Enter e o espaço de uma linha que se abre. Ela não é um botão, porque pode ter outros dentro, e eles
 * continuam fazendo só o que é deles.
 */
export const gestosDeAbrir = (abrir: () => void) => ({
  tabIndex: 0,
  onClick: ({ target }: MouseEvent) => void ((target as Element).closest('a, button, input, label') || abrir()),
  onKeyDown(evento: KeyboardEvent) {
    if ((evento.key !== 'Enter' && evento.key !== ' ') || evento.target !== evento.currentTarget) return
    // Sem isto, o mesmo Enter apertaria o primeiro botão da janela que se abre.
    evento.preventDefault()
    abrir()
  },
})
