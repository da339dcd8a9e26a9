import type { PessoaDoPortal } from '@/sessao/tipos'
import type { PedidoDoPortal } from './pedidos/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    portal_pedidos: PedidoDoPortal
    portal_pessoas: PessoaDoPortal
  }
}
