import type { Ator } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'

export const abreCrachas = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'crachas', permissoes, isSuperAdmin)
