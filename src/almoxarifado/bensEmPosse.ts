import { onde } from '@nuvem/cliente/banco'
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { Ativo } from './tipos'

/** Dos bens achados pela `posseId`: um posto pode ter o mesmo id, e o baixado já não se cobra. */
export const ehBemDaPessoa = ({ posseTipo, estado }: Ativo): boolean => posseTipo === 'pessoa' && estado !== 'baixado'

export async function bensEmPosseDaPessoa(funcionarioId: string): Promise<Ativo[]> {
  const bens = await lerUmaVez('ativos', onde('posseId', '==', funcionarioId))
  return bens.filter(ehBemDaPessoa)
}
