import type { limitesDaPessoa } from '@/sessao/permissoes/limites'

export const FINALIDADE_DO_PORTAL = 'portal-financeiro'
export const DIAS_DO_LINK = 90

/** O link não abre mais do que via quem o gerou. */
export interface AlvoDoPortal {
  clienteId: string
  limites: ReturnType<typeof limitesDaPessoa>
}
