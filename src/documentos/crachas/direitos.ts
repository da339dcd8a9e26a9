import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { type Ator, atorPode, atorPodeMudar } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'

export const abreCrachas = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'crachas', permissoes, isSuperAdmin)

/** Os modelos e as assinaturas ficam num registro só. */
export const mudaCrachas = (quem: Ator): boolean => abreCrachas(quem) && atorPode(quem, 'editar')

export const emiteCrachas = (quem: Ator): boolean => abreCrachas(quem) && atorPode(quem, 'inserir')

/** Um modelo sem empresa é de todos. */
export const cuidaDoModelo = (quem: Ator, { empresaId }: { empresaId?: unknown }): boolean =>
  !empresaId || alcancaEmpresa(quem, String(empresaId))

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
export const gravaCrachas = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  abreCrachas(quem) &&
  // O primeiro modelo da empresa também é uma mudança do registro.
  atorPodeMudar(quem, { ...mudanca, antes: mudanca.antes ?? {} }) &&
  iguais(deOutros(quem, mudanca.antes), deOutros(quem, mudanca.depois))
