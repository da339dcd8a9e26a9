import { Children, cloneElement, isValidElement, type ReactNode } from 'react'

/** O que se lê num pedaço de tela: a dica de um título cortado, o nome de uma opção. */
export function textoDoNo(no: ReactNode): string {
  if (typeof no === 'string' || typeof no === 'number') return String(no)
  if (Array.isArray(no)) return no.map(textoDoNo).join('')
  return isValidElement<{ children?: ReactNode }>(no) ? textoDoNo(no.props.children) : ''
}

/** Num cartão estreito, o sinal e o "R$" não ficam no fim de uma linha e o número no começo da outra. */
export function comValoresInteiros(no: ReactNode): ReactNode {
  if (typeof no === 'string') return no.replace(/(?:[+−] )?R\$ (?=\d)/g, junto => junto.replaceAll(' ', '\u00a0'))
  if (Array.isArray(no)) return Children.map(no, comValoresInteiros)
  return isValidElement<{ children?: ReactNode }>(no) && no.props.children
    ? cloneElement(no, undefined, comValoresInteiros(no.props.children))
    : no
}
