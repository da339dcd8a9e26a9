import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'

export const abreCrachas = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'crachas', permissoes, isSuperAdmin)

/** Um modelo ainda sem empresa é de todos. */
export const cuidaDoModelo = (quem: Ator, { empresaId }: { empresaId?: string }): boolean =>
  !empresaId || alcancaEmpresa(quem, empresaId)

interface Guardado {
  modelos?: { empresaId?: string }[]
  assinaturas?: Record<string, unknown>
}

function deOutros(quem: Ator, dados: MudancaDeDocumento['antes']) {
  const { modelos, assinaturas } = (dados ?? {}) as Guardado
  return [
    (Array.isArray(modelos) ? modelos : []).filter(modelo => modelo && !cuidaDoModelo(quem, modelo)),
    Object.entries(assinaturas ?? {}).filter(([empresaId]) => !alcancaEmpresa(quem, empresaId)),
  ]
}

/** Tudo fica num registro só: quem cuida de algumas empresas não mexe nos modelos e na assinatura das outras. */
export const gravaCrachas = (quem: Ator, { antes, depois }: MudancaDeDocumento): boolean =>
  abreCrachas(quem) && iguais(deOutros(quem, antes), deOutros(quem, depois))
