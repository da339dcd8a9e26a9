/*
 * Sends payment and purchase decisions to the server, each with the amount seen, the reason and
 * the device channel. Both go through decisaoSobre, so the two calls carry the same decision
 * fields.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import type { Decisao } from './caixa/caixa'
import { type CompraADecidir, valorDaCompra } from './decidirAprovacao'

const aprovarPagamento = noServidor<typeof import('./servidor/aprovarPagamento.funcao')>('aprovarPagamento')
const aprovarCompra = noServidor<typeof import('./servidor/aprovarCompra.funcao')>('aprovarCompra')

/** O valor que está na tela vai junto: ninguém aprova o que não viu. */
export interface Visto {
  id: string
  valorCentavos: number | null
}

/**
 * A null or NaN amount leaves valorVistoCentavos out altogether.
 */
const decisaoSobre = (valor: number | null, decisao: Decisao, motivo: string) => ({
  decisao,
  motivo,
  canal: canalDoAparelho(),
  ...(Number.isFinite(valor) && { valorVistoCentavos: valor! }),
})

export const decidirPagamento = ({ id, valorCentavos }: Visto, decisao: Decisao, motivo = '') =>
  aprovarPagamento({ despesaId: id, ...decisaoSobre(valorCentavos, decisao, motivo) })

/**
 * The itens key tells the shapes apart: a full purchase has its amount worked out here, while a
 * Visto already brings it.
 */
export const decidirCompra = (compra: Visto | (CompraADecidir & { id: string }), decisao: Decisao, motivo = '') =>
  aprovarCompra({
    compraId: compra.id,
    ...decisaoSobre('itens' in compra ? valorDaCompra(compra) : compra.valorCentavos, decisao, motivo),
  })
