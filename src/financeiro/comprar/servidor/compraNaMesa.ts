/*
 * Reads a purchase order inside a transaction, checks the actor's limits against the order's
 * company, and keeps the order together with the desk it came from. Later changes go through that
 * same object, so a second change builds on the first.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { abrirMesa, type MesaDeAlguem, mudarComData } from '@/data/servidor/mesa'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Compra } from '../tipos'

/** Um pedido lido na transação, por quem alcança a empresa dele. */
export interface CompraNaMesa extends MesaDeAlguem {
  contexto: Contexto
  compra: Compra
}

export async function porACompraNaMesa(t: Transacao, contexto: Contexto, compraId: string): Promise<CompraNaMesa> {
  const mesa = abrirMesa(t, contexto.ator)
  const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraId}`)
  if (!compra) throw new ErroDaNuvem('not-found', 'Este pedido de compra não existe mais.')
  // Comes after the read because only the order itself tells which company to check.
  await conferirLimites(contexto, { empresa: compra.empresaId })
  return { ...mesa, contexto, compra }
}

export function mudarACompra(mesa: CompraNaMesa, patch: Partial<Compra>): void {
  mudarComData(mesa, 'compras', mesa.compra, patch)
  mesa.compra = { ...mesa.compra, ...patch }
}
