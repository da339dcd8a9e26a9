import { janelasDaExecucao } from '@/rondas/baseamento/noitesDaRonda'
import { tempoPorPonto } from '@/rondas/baseamento/vereditoDaJanela'
import type { ExecucaoRonda, PontoDeRonda, Ronda } from '@/rondas/tipos'

export interface EstadaNoPonto {
  nome: string
  /** Em milissegundos. */
  primeiraEm: number
  minutos: number
}

/** Num ponto base não se passa, fica-se: quando se chegou a cada um, e por quanto tempo. */
export const estadasDoPontoBase = (ronda: Ronda, execucao: ExecucaoRonda, agoraMs: number): EstadaNoPonto[] =>
  tempoPorPonto(janelasDaExecucao(execucao, ronda, agoraMs))

type Pontos = readonly Pick<PontoDeRonda, 'id' | 'nome'>[]

export const passagensDasEstadas = (pontos: Pontos, estadas: readonly EstadaNoPonto[]) =>
  estadas.flatMap(({ nome, primeiraEm, minutos }) => {
    const ponto = pontos.find(dele => dele.nome === nome)
    return ponto ? { checkpointId: ponto.id, nome, em: new Date(primeiraEm).toISOString(), minutos } : []
  })

/** Passar duas vezes pelo mesmo ponto conta uma. */
export function andamentoDaVolta(
  { passagens, totalCheckpoints }: Pick<ExecucaoRonda, 'passagens'> & Partial<Pick<ExecucaoRonda, 'totalCheckpoints'>>,
  pontos: readonly unknown[],
): { passados: number; total: number; pct: number } {
  const passados = new Set((passagens ?? []).map(({ checkpointId }) => checkpointId)).size
  const total = totalCheckpoints || pontos.length || 1
  return { passados, total, pct: Math.round((passados / total) * 100) }
}
