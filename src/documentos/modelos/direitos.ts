import type { Ator } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'

export const abreModelos = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'modelos-documentos', permissoes, isSuperAdmin)
