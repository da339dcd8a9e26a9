import { ErroDaNuvem } from '@nuvem/comum/erros'
import { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'

export const umAmbiente = z.string().min(1).max(60)

/** A tela diz em que ambiente pensa estar: depois de uma troca, o pedido atrasado não cai no outro. */
export function exigirAmbiente({ orgId }: Ator, pedido: string): void {
  if (pedido !== orgId)
    throw new ErroDaNuvem('permission-denied', 'Você já está em outro ambiente. Recarregue a página.')
}
