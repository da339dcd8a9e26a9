import { paraMs } from '@/data/calendario/fuso'
import { ehResponsavel, quemAtende } from '../convidar/vinculo'
import type { AcessoDoContador, LiberacaoDeSalario } from '../tipos'

export const DIAS_DA_LIBERACAO = 90
export const MAXIMO_DO_MOTIVO = 500

/**
 * Quem atende a empresa e vê o salário de cada um, e quem chegou depois de liberado. Nulo: está fechado, pelo prazo ou
 * porque saíram os responsáveis que o receberam; o que só se liberou a assistentes vale até o seu dia.
 */
export function quemVeOsSalarios(
  { liberado, em, paraUids = [], responsaveis = [], validaAte }: LiberacaoDeSalario = { liberado: false },
  vinculos: readonly AcessoDoContador[],
  empresaId: string,
  ms: number,
): { veem: AcessoDoContador[]; chegaramDepois: AcessoDoContador[] } | null {
  if (!liberado || (validaAte && (paraMs(validaAte) ?? 0) <= ms)) return null
  const atendem = quemAtende(vinculos, empresaId, ms)
  // Quem saiu e voltou por outro convite é a mesma conta, mas a liberação acabou quando saiu.
  const jaAtendia = ({ termo }: AcessoDoContador) =>
    (paraMs(termo?.aceitoEm) ?? 0) <= (paraMs(em) ?? Number.POSITIVE_INFINITY)
  const veem = atendem.filter(um => paraUids.includes(um.uid) && jaAtendia(um))
  if (responsaveis.length && !veem.some(um => ehResponsavel(um) && responsaveis.includes(um.uid))) return null
  return veem.length ? { veem, chegaramDepois: atendem.filter(um => !veem.includes(um)) } : null
}
