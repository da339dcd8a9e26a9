import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDe, veTodosOsLocais } from '@/sessao/permissoes/limites'

type Empresas = readonly { id: string; nome: string }[]

function nomesDe(quem: Ator | null, empresaId: string, empresas: Empresas): string {
  if (empresaId) return `Empresa: ${empresas.find(({ id }) => id === empresaId)?.nome ?? '—'}`
  if (!quem || !limitesDe(quem).empresas.length) return 'Todas as empresas do grupo'
  return `Só estas empresas: ${empresas.map(({ nome }) => nome).join(', ')}`
}

/** De quem são os números. Quem os recebe não sabe até onde vê quem tirou o relatório: o papel é que lhe diz. */
export const recorteDaEmpresa = (quem: Ator | null, empresaId: string, empresas: Empresas): string =>
  nomesDe(quem, empresaId, empresas) +
  (quem && !veTodosOsLocais(quem) ? ' (quem tirou o relatório só vê alguns clientes ou postos)' : '')
