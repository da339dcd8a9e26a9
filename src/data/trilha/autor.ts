import { lerAtorAtual } from '@/sessao/atual'

export interface AutorDaTrilha {
  uid: string
  nome?: string | null
  email?: string | null
  role?: string | null
}

/** Quem está usando a página, como a trilha o escreve; nulo enquanto não se sabe. */
export function autorDaTrilha(): AutorDaTrilha | null {
  const ator = lerAtorAtual()
  return ator && { uid: ator.uid, nome: ator.nome, email: ator.perfil?.email || ator.email, role: ator.role }
}

/** A equipe da plataforma não tem perfil no ambiente de um cliente: quem age ali sem perfil está dando suporte. */
export function dandoSuporte(): boolean {
  const ator = lerAtorAtual()
  return !!ator?.isSuperAdmin && !ator.perfil
}
