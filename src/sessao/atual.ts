import type { Ator } from './permissoes/ator'

let atual: Ator | null = null

/** Quem está usando a página, para o código que não desenha telas. As telas leem `useAuth`. */
export const lerAtorAtual = (): Ator | null => atual
export const ligarAtor = (ator: Ator | null): void => {
  atual = ator
}

export const usuarioAtual = (): { uid: string; nome: string } | null => atual && { uid: atual.uid, nome: atual.nome }
