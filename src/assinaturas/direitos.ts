import type { Ator } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'

/** Quem abre "Documentos para assinar": cria, acompanha e age sobre os documentos das suas empresas. */
export const enviaDocumentos = (quem: Ator): boolean =>
  !quem.soOlha &&
  leColecaoInteira('assinaturas', quem) &&
  podeAbrir(quem.role, 'assinaturas', quem.permissoes, quem.isSuperAdmin)

/** Quem pode ter documentos para assinar: todos os que entram, também pelo portal do colaborador. */
export const recebeDocumentos = ({ role, isSuperAdmin, portal }: Ator): boolean =>
  isSuperAdmin || role !== null || !!portal
