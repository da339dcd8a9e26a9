import { isValidElement, type ReactNode } from 'react'

/** O que se lê num pedaço de tela: a dica de um título cortado, o nome de uma opção. */
export function textoDoNo(no: ReactNode): string {
  if (typeof no === 'string' || typeof no === 'number') return String(no)
  if (Array.isArray(no)) return no.map(textoDoNo).join('')
  return isValidElement<{ children?: ReactNode }>(no) ? textoDoNo(no.props.children) : ''
}
