/*
 * Chooses the badge of a tablet by the first rule that fits: switched off, never paired, or else
 * the state situacaoDoAparelho works out for the device at agora.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import { situacaoDoAparelho } from '@/ponto/aparelhos/central/situacaoDoAparelho'
import { estaAtivo } from '@/ponto/aparelhos/dispositivo'
import type { DispositivoPareado } from '@/ponto/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'

export function situacaoDoTablet(
  tablet: DispositivoPareado,
  aparelho: Aparelho | undefined,
  agora: number,
): { rotulo: string; tom: Tom; detalhe: string } {
  // Tested first so that a switched-off tablet reads 'Fora do ar' even while a device is still
  // linked to it.
  if (!estaAtivo(tablet))
    return { rotulo: 'Fora do ar', tom: 'neutro', detalhe: 'Desativado aqui: ninguém faz check-in nele.' }
  if (!aparelho) return { rotulo: 'Falta parear', tom: 'atencao', detalhe: 'Nenhum tablet usou ainda o ID e o código.' }
  return situacaoDoAparelho(aparelho, agora)
}
