import { onde } from '@nuvem/cliente/banco'
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { Ativo } from './tipos'

export async function bensEmPosseDaPessoa(funcionarioId: string): Promise<Ativo[]> {
  const bens = await lerUmaVez('ativos', onde('posseId', '==', funcionarioId))
  return bens.filter(({ posseTipo, estado }) => posseTipo === 'pessoa' && estado !== 'baixado')
}
