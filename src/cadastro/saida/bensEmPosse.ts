import { onde } from '@nuvem/cliente/banco'
import { lerUmaVez } from '@/data/leituras/umaVez'

interface Bem {
  posseTipo?: unknown
  estado?: unknown
}

/** Dos bens achados pela `posseId`: um posto pode ter o mesmo id, e o baixado já não se cobra. */
export const ehBemDaPessoa = ({ posseTipo, estado }: Bem): boolean => posseTipo === 'pessoa' && estado !== 'baixado'

export async function quantosBensTem(funcionarioId: string): Promise<number> {
  const bens = await lerUmaVez('ativos', onde('posseId', '==', funcionarioId))
  return bens.filter(ehBemDaPessoa).length
}
