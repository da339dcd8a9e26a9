import type { KeyboardEvent, MouseEvent } from 'react'

/** Onde o Enter e o espaço abrem a linha: nela, e no nome que tem a cara de um link. */
const abre = ({ target, currentTarget }: KeyboardEvent) =>
  target === currentTarget || (target as Element).matches('[role="link"]')

/**
 * O clique, o Enter e o espaço de uma linha que se abre. Ela não é um botão, porque pode ter outros dentro, e eles
 * continuam fazendo só o que é deles. Os navegadores também não lhe dão nome pelo que se lê nela: `idsDoNome` diz onde está.
 */
export const gestosDeAbrir = (idsDoNome: string, abrir: () => void) => ({
  tabIndex: 0,
  'aria-labelledby': idsDoNome,
  onClick: ({ target }: MouseEvent) => void ((target as Element).closest('a, button, input, label') || abrir()),
  onKeyDown(evento: KeyboardEvent) {
    if ((evento.key !== 'Enter' && evento.key !== ' ') || !abre(evento)) return
    // Sem isto, o mesmo Enter apertaria o primeiro botão da janela que se abre.
    evento.preventDefault()
    abrir()
  },
})
