/*
 * Typed handles for calling the server functions behind drafts and batches. Each handle pairs a
 * function name with the type of its server module, and because that import exists only as a type,
 * no server code is pulled into the client. gravarNoRascunho builds on mudarRascunho: it takes
 * empresaId from the item itself and leaves itemId out of the request when there is none.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { ItemDoRascunho } from '@/data/contador/valorDoContador'

export const opcoesDaEmpresa = noServidor<typeof import('./servidor/contabilOpcoes.funcao')>('contabilOpcoes')
export const mudarRascunho =
  noServidor<typeof import('../valores/servidor/contabilRascunho.funcao')>('contabilRascunho')
export const previaDoImpacto =
  noServidor<typeof import('../valores/servidor/contabilPreviaImpacto.funcao')>('contabilPreviaImpacto')
export const publicarLote = noServidor<typeof import('../valores/servidor/contabilPublicar.funcao')>('contabilPublicar')
export const desfazerLote = noServidor<typeof import('../valores/servidor/contabilDesfazer.funcao')>('contabilDesfazer')
export const decidirLote =
  noServidor<typeof import('../valores/servidor/contabilDecidirLote.funcao')>('contabilDecidirLote')
export const configurarCentral =
  noServidor<typeof import('../ativar/servidor/contabilConfigurarCentral.funcao')>('contabilConfigurarCentral')

/** O lote que ainda não existe nasce com este título. O autor é quem o servidor vê entrar. */
export const gravarNoRascunho = (
  orgId: string,
  loteId: string,
  titulo: string,
  item: ItemDoRascunho,
  itemId?: string,
) =>
  mudarRascunho({ acao: 'gravar', orgId, loteId, empresaId: item.empresaId, titulo, item, ...(itemId && { itemId }) })
