import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ehMotivoAutomatico } from '../fazer/encerrarExecucao'
import { comecadasEmDobro } from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import type { RondaSemTrilha } from './rondaSemTrilha'

/** Acabou o tempo sem que nada chegasse do telefone em que começou. */
const nadaChegou = ({ status, passagens, alteracoes, justificativa }: RondaSemTrilha): boolean =>
  status === 'incompleta' && !passagens?.length && !alteracoes?.length && ehMotivoAutomatico(justificativa)

function emDobro<E extends RondaSemTrilha>(execucoes: readonly E[], rondas: readonly Ronda[]): E[] {
  const porId = mapaPorId(rondas)
  const porDia = agruparPor(execucoes, ({ rondaId, data }) => `${rondaId} ${data}`)
  return [...porDia.values()].flatMap(doDia => {
    const ronda = porId.get(doDia[0]!.rondaId)
    return ronda ? comecadasEmDobro(ronda, doDia) : []
  })
}

const semEstas = <E>(execucoes: readonly E[], estas: readonly E[]): E[] => {
  const saem = new Set(estas)
  return execucoes.filter(execucao => !saem.has(execucao))
}

/** Uma de cada volta, para quem as soma: a que começou sozinha num telefone, e alguém fez com outro, foi uma só. */
export const umaDeCadaVolta = <E extends RondaSemTrilha>(execucoes: readonly E[], rondas: readonly Ronda[]): E[] =>
  semEstas(execucoes, emDobro(execucoes, rondas))

/**
 * As rondas feitas, como se mostram: da que está em dobro, só o que o telefone dela trouxe. Fica guardada, e não se apaga sozinha: quem
 * tenha andado sem sinal com ele ainda há de trazer os pontos e o que achou.
 */
export const semAsEmDobro = <E extends RondaSemTrilha>(execucoes: readonly E[], rondas: readonly Ronda[]): E[] =>
  semEstas(execucoes, emDobro(execucoes, rondas).filter(nadaChegou))

/**
 * As que começaram sozinhas e só não se viam por causa das que se excluem: ficariam à vista, como voltas que alguém deixou incompletas.
 * A que alguém começou, essa, mostra-se.
 */
export function asQueEscondem<E extends RondaSemTrilha>(
  excluidas: readonly E[],
  execucoes: readonly E[],
  rondas: readonly Ronda[],
): E[] {
  const ficam = semAsEmDobro(semEstas(execucoes, excluidas), rondas)
  return semEstas(ficam, semAsEmDobro(execucoes, rondas)).filter(({ inicioAutomatico }) => inicioAutomatico)
}
