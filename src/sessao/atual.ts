import type { Ator } from './permissoes/ator'

let atual: Ator | null = null
let mudouEm = Number.NEGATIVE_INFINITY

/** Quem está usando a página, para o código que não desenha telas. As telas leem `useAuth`. */
export const lerAtorAtual = (): Ator | null => atual
export const ligarAtor = (ator: Ator | null): void => {
  if (atual && ator !== atual) mudouEm = performance.now()
  atual = ator
}

const MUDANCA_RECENTE_MS = 10_000

/** Os direitos mudaram com a página aberta há um instante: outra mudança pode já estar a caminho. */
export const direitosMudaramHaPouco = (): boolean => performance.now() - mudouEm < MUDANCA_RECENTE_MS

export const usuarioAtual = (): { uid: string; nome: string } | null => atual && { uid: atual.uid, nome: atual.nome }
