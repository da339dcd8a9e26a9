import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'

/** A central: quem abre as escoltas e pode editar. */
export const cuidaDasEscoltas = (ator: Ator): boolean =>
  temPapel(ator, ...CAMPO) &&
  atorPode(ator, 'editar') &&
  podeAbrir(ator.role, 'escoltas', ator.permissoes, ator.isSuperAdmin)
