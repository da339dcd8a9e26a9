import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ehMotivoAutomatico } from '../fazer/encerrarExecucao'
import { comecadasEmDobro } from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import type { RondaSemTrilha } from './rondaSemTrilha'

/** Acabou o tempo sem que nada chegasse do telefone em que começou sozinha. */
const nadaChegou = ({ status, passagens, alteracoes, justificativa }: RondaSemTrilha): boolean =>
  status === 'incompleta' && !passagens?.length && !alteracoes?.length && ehMotivoAutomatico(justificativa)

/**
 * As rondas feitas, como se mostram: a que começou sozinha num telefone, e alguém fez com outro, foi uma só. Fica guardada, e não se
 * apaga: quem tenha andado sem sinal com o primeiro ainda há de trazer os pontos e o que achou.
 */
export function semAsEmDobro<E extends RondaSemTrilha>(execucoes: readonly E[], rondas: readonly Ronda[]): E[] {
  const porId = mapaPorId(rondas)
  const porDia = agruparPor(execucoes, ({ rondaId, data }) => `${rondaId} ${data}`)
  const emDobro = new Set(
    [...porDia.values()].flatMap(doDia => {
      const ronda = porId.get(doDia[0]!.rondaId)
      return ronda ? comecadasEmDobro(ronda, doDia).filter(nadaChegou) : []
    }),
  )
  return execucoes.filter(execucao => !emDobro.has(execucao))
}
