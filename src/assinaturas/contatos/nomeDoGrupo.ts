import type { GrupoDeContatos } from '../tipos'

const MAXIMO = 60

const emUmaLinha = (nome: string): string => nome.replace(/\s+/g, ' ').trim()

export const nomeDoGrupo = (digitado: string): string => emUmaLinha(digitado).slice(0, MAXIMO)

/** `id`: o do grupo que se renomeia, que pode ficar com o nome que tem. */
export function problemaDoGrupo(digitado: string, grupos: readonly GrupoDeContatos[], id?: string): string | null {
  const nome = emUmaLinha(digitado)
  if (nome.length < 2) return 'Dê um nome ao grupo.'
  const igual = grupos.find(grupo => grupo.id !== id && grupo.nome.trim().toLowerCase() === nome.toLowerCase())
  return igual ? `Já existe o grupo “${igual.nome}”.` : null
}
