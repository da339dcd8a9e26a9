import type { ReactNode } from 'react'
import { estilosDaTabela } from './tabela'

/**
 * O nome de uma linha que se abre. Quem lê a tela com as setas anda por dentro da linha, e é nele que a acha para abrir; o
 * Tab para só na linha.
 */
export const NomeQueAbre = ({ children }: { children: ReactNode }) => (
  // biome-ignore lint/a11y/useSemanticElements: não leva a um endereço, e pode ter botões dentro
  <span role="link" tabIndex={-1} className={estilosDaTabela.queAbre}>
    {children}
  </span>
)
