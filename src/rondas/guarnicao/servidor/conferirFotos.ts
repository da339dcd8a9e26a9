import { recusarSe } from '@nuvem/comum/erros'
import type { Ator } from '@/sessao/permissoes/ator'
import { fotoEhDaEscolta } from '../regrasDeGravacao'

/** Elas podem estar ainda no telefone; o que não pode é a missão citar as de outra pessoa. */
export function conferirFotos({ orgId, uid }: Ator, escoltaId: string, fotos: readonly string[]): void {
  const daqui = (foto: string) => foto.startsWith(`orgs/${orgId}/`) && fotoEhDaEscolta(foto, uid, escoltaId)
  recusarSe(!fotos.every(daqui) && 'Uma das fotos não é desta missão. Tire de novo.')
}
