/*
 * Builds the queries on support requests and their messages, with the restrictions that narrow
 * them by company or author.
 */
import { bancoDeDados, colecaoPorCaminho, consulta, onde, type Restricao } from '@nuvem/cliente/banco'
import type { Consulta } from '@nuvem/cliente/referencias'

export const consultaDosPedidos = (...restricoes: Restricao[]): Consulta =>
  consulta(colecaoPorCaminho(bancoDeDados, 'pedidos_de_suporte'), ...restricoes)

export const consultaDasMensagens = (...restricoes: Restricao[]): Consulta =>
  consulta(colecaoPorCaminho(bancoDeDados, 'suporte_mensagens'), ...restricoes)

/**
 * Fits both collections, because escreverMensagem copies the request's orgId and autorUid into its
 * messages.
 */
export const daEmpresa = (orgId: string): Restricao => onde('orgId', '==', orgId)
export const doAutor = (uid: string): Restricao => onde('autorUid', '==', uid)
