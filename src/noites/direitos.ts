import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'

/** Vê uma parte do aplicativo de eventos. */
export const abreAba = ({ role, permissoes, isSuperAdmin }: Ator, aba: string): boolean =>
  podeAbrir(role, aba, permissoes, isSuperAdmin)

/** E faz o que ela faz. */
export const temAba = (ator: Ator, aba: string): boolean =>
  !ator.soOlha && atorPode(ator, 'editar') && abreAba(ator, aba)
