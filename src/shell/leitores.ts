import type { Leitores } from '@/sessao/permissoes/leitores'
import type { Ambiente } from '@/sessao/tipos'

export const LEITORES_DO_AMBIENTE: Leitores<Ambiente, 'todos' | 'casa' | 'plataforma'> = {
  id: 'todos',
  nome: 'todos',
  demonstracao: 'todos',
  exemplosDe: 'todos',
  sessaoAoFecharNavegador: 'todos',
  // Como a empresa anda com o contador não é assunto de quem a contrata, nem do portal do colaborador.
  centralContador: 'casa',
  adminEmail: 'plataforma',
}
