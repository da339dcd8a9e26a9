import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'

export const cuidaDoFaturamento = (quem: Ator): boolean => temPapel(quem, 'Admin', 'Financeiro')

/** O mês fecha para todas as empresas e clientes: não o fecha quem só vê alguns. */
export const fechaOMes = (quem: Ator): boolean =>
  cuidaDoFaturamento(quem) && atorPode(quem, 'editar') && !limitesDaPessoa('faturas', quem).length

/** Um papel extra não conta. */
export const ehAdminDoFaturamento = (quem: Ator): boolean => quem.role === 'Admin' || quem.isSuperAdmin

/** A conta no intermediário das notas é uma só, de todas as empresas: não a troca quem só administra algumas. */
export const cuidaDoIntermediario = (quem: Ator): boolean =>
  ehAdminDoFaturamento(quem) && !limitesDaPessoa('empresas', quem).length
