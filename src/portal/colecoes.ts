/*
 * Merges the portal's collections and single documents into the shared type maps, so
 * portal_pedidos names a list in one and a configuration in the other.
 */
import type { PessoaDoPortal } from '@/sessao/tipos'
import type { AparenciaDoCampo } from './campo/aparencia/aparencia'
import type { ConfigDosPedidosDoPortal, PedidoDoPortal } from './pedidos/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    portal_pedidos: PedidoDoPortal
    portal_pessoas: PessoaDoPortal
  }
  interface Documentos {
    campo_aparencia: AparenciaDoCampo & { atualizadoPorNome: string }
    portal_pedidos: ConfigDosPedidosDoPortal
  }
}
