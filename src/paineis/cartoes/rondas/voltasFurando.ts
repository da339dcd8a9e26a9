import { paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { execucaoVencida, voltasAtrasadas } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'

export interface VoltaFurando {
  chave: string
  nome: string
  /** Ausente na que alguém começou e não fechou. */
  hora?: string
  /** "na-hora" ainda dá para salvar. */
  situacao: 'passou' | 'na-hora' | 'aberta'
  minutos: number
}

/** O que devia ter começado e não começou; depois, o que ficou aberto além da duração prevista. */
export function voltasFurando(
  rondas: readonly Ronda[],
  execucoes: readonly RondaSemTrilha[],
  agora: number,
): VoltaFurando[] {
  const rondaDe = mapaPorId(rondas)
  const semInicio = voltasAtrasadas(rondas, execucoes, agora).map(
    ({ rondaId, rondaNome, hora, status, minutos }): VoltaFurando => ({
      chave: `${rondaId} ${hora}`,
      nome: rondaNome,
      hora,
      situacao: status === 'perdida' ? 'passou' : 'na-hora',
      minutos,
    }),
  )
  const abertas = execucoes
    .flatMap((execucao): VoltaFurando[] => {
      const ronda = rondaDe.get(execucao.rondaId)
      if (!ronda || !execucaoVencida(ronda, execucao, agora)) return []
      const minutos = Math.floor((agora - paraMs(execucao.iniciadaEm)!) / 60_000)
      return [{ chave: execucao.id, nome: ronda.nome, situacao: 'aberta', minutos }]
    })
    .sort((a, b) => b.minutos - a.minutos)
  return [...semInicio, ...abertas]
}
