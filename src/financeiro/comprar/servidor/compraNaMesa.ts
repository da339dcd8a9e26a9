import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Compra } from '../tipos'

export const id = z.string().regex(/^[^/]{1,200}$/)
export const idOuVazio = z.string().regex(/^[^/]{0,200}$/)

/** Um pedido lido na transação, por quem alcança a empresa dele. */
export interface CompraNaMesa {
  t: Transacao
  contexto: Contexto
  compra: Compra
}

export async function porACompraNaMesa(t: Transacao, contexto: Contexto, compraId: string): Promise<CompraNaMesa> {
  const compra = await t.ler<Compra>(`orgs/${contexto.ator.orgId}/compras/${compraId}`)
  if (!compra) throw new ErroDaNuvem('not-found', 'Este pedido de compra não existe mais.')
  await conferirLimites(contexto, { empresa: compra.empresaId })
  return { t, contexto, compra }
}

export function mudarACompra(mesa: CompraNaMesa, patch: Partial<Compra>): void {
  const { t, contexto, compra } = mesa
  t.atualizar(`orgs/${contexto.ator.orgId}/compras/${compra.id}`, { ...patch, atualizadoEm: new Date() })
  mesa.compra = { ...compra, ...patch }
  anotarNaTrilha(t, contexto.ator, 'alteracao', 'compras', compra.id, compra, mesa.compra)
}
