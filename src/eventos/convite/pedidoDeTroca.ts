import type { PedidoPeloLink, Prestador, TipoDePix } from '@/cadastro/prestador'
import { soDigitos } from '@/data/texto/basico'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'

interface Troca {
  /** Nula: não fala da chave. */
  pix: { tipo: TipoDePix; chave: string; titular: string } | null
  /** Vazio: não fala do telefone. */
  telefone: string
}

type Pedido = Omit<PedidoPeloLink, 'em' | 'fotoUrl'>

/**
 * O que fica à espera de decisão; nulo quando nada fica. Quem volta a pedir o que já tem desfaz um pedido anterior, que
 * pode nem ter sido dela.
 */
export function pedidoDeTroca(ficha: Prestador, { pix, telefone }: Troca): Pedido | null {
  const { em: _, fotoUrl: _foto, telefone: outroTelefone, ...outraChave } = ficha.alteracaoPendente ?? { em: '' }
  const mesmaChave =
    pix && normalizarChaveDaRemessa(pix.chave, pix.tipo) === normalizarChaveDaRemessa(ficha.pixChave, ficha.pixTipo)
  const daChave = pix ? { pixTipo: pix.tipo, pixChave: pix.chave, pixTitular: pix.titular } : outraChave
  const novo = telefone || outroTelefone
  const pedido = {
    ...(!mesmaChave && daChave),
    ...(novo && soDigitos(novo) !== soDigitos(ficha.telefone) && { telefone: novo }),
  }
  return Object.keys(pedido).length ? pedido : null
}
