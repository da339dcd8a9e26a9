import { paraMs } from '@/data/calendario/fuso'
import { quemAtende, responsaveisPela } from '../convidar/vinculo'
import type { AcessoDoContador, LiberacaoDeSalario } from '../tipos'

export const DIAS_DA_LIBERACAO = 90
export const MAXIMO_DO_MOTIVO = 500

/**
 * Quem atende a empresa e vê o salário de cada um, e quem chegou depois de liberado. Nulo: está fechado, pelo prazo ou
 * porque saíram os responsáveis que o receberam; o que só se liberou a assistentes vale até o seu dia.
 */
export function quemVeOsSalarios(
  { liberado, paraUids = [], responsaveis = [], validaAte }: LiberacaoDeSalario = { liberado: false },
  vinculos: readonly AcessoDoContador[],
  empresaId: string,
  ms: number,
): { veem: AcessoDoContador[]; chegaramDepois: AcessoDoContador[] } | null {
  if (!liberado || (validaAte && (paraMs(validaAte) ?? 0) <= ms)) return null
  const ficou = responsaveisPela(vinculos, empresaId, ms).some(({ uid }) => responsaveis.includes(uid))
  if (responsaveis.length && !ficou) return null
  const atendem = quemAtende(vinculos, empresaId, ms)
  const veem = atendem.filter(({ uid }) => paraUids.includes(uid))
  return veem.length ? { veem, chegaramDepois: atendem.filter(um => !veem.includes(um)) } : null
}
