import type { Periodo } from '@/data/calendario/dias'
import { diaNoFusoDaFrota } from '../regras/frota'
import type { UsoDoVeiculo, Vistoria } from '../tipos'
import { montarUsos } from '../usos/usos'

/**
 * Os usos que saíram no período, também os que voltaram depois dele. A devolução de uma retirada de antes aparece, mas sem
 * os km: são do período em que o carro saiu, e contariam duas vezes.
 */
export function usosDoPeriodo(
  { de, ate }: Periodo,
  vistorias: readonly Vistoria[],
  retiradasAbertas: Iterable<string>,
): UsoDoVeiculo[] {
  const comecouAte = ({ retirada, devolucao }: UsoDoVeiculo) => diaNoFusoDaFrota((retirada ?? devolucao)!.em) <= ate
  return montarUsos(
    vistorias.filter(({ em }) => diaNoFusoDaFrota(em) >= de),
    retiradasAbertas,
  ).filter(comecouAte)
}
