import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { janelasDaExecucao } from '@/rondas/baseamento/noitesDaRonda'
import { tempoPorPonto } from '@/rondas/baseamento/vereditoDaJanela'
import { ehPontoBase, statusDasVoltas } from '@/rondas/programar/rondaProgramacao'
import type { ExecucaoRonda, JustificativaRonda, PontoDeRonda, Ronda } from '@/rondas/tipos'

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

/**
 * O que se explicou ao cliente: das voltas que ninguém fez, e das que ficaram a meio, pelo id de cada uma. A que se fez depois de
 * explicada já não tem o que explicar, e da que ainda se apura não há motivo a dizer.
 */
export function voltasExplicadas(
  justificativas: readonly JustificativaRonda[],
  rondas: readonly Ronda[],
  feitas: readonly RondaSemTrilha[],
  agoraMs: number,
): { naoFeitas: JustificativaRonda[]; daFeita: Map<string, JustificativaRonda> } {
  const porId = mapaPorId(rondas)
  const daRonda = agruparPor(feitas, ({ rondaId }) => rondaId)
  const naoFeitas: JustificativaRonda[] = []
  const daFeita = new Map<string, JustificativaRonda>()
  for (const explicada of justificativas) {
    const { rondaId, data, hora, pendente } = explicada
    const ronda = porId.get(rondaId)
    const doDia = ronda ? statusDasVoltas(ronda, daRonda.get(rondaId) ?? [], data, agoraMs) : []
    const volta = doDia.find(deste => deste.hora === hora && (deste.data ?? data) === data)
    // Um ponto base que se deixou a meio também acaba concluído.
    if (pendente || (volta?.status === 'concluida' && !ehPontoBase(ronda!))) continue
    const { execId } = volta ?? explicada
    if (execId) daFeita.set(execId, explicada)
    else if (volta?.status === 'perdida') naoFeitas.push(explicada)
  }
  return { naoFeitas, daFeita }
}
