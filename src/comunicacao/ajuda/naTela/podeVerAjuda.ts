import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import type { PapelBase, Permissoes } from '@/sessao/tipos'

/** O botão de ajuda é de quem abre a Central de Ajuda. */
export const podeVerAjuda = (role: PapelBase | null, permissoes: Permissoes | null, isSuperAdmin: boolean): boolean =>
  isSuperAdmin || abridorDeTelas(role, permissoes)('central-ajuda')
