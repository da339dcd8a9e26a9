/*
 * Derives, from the stored colour of each area and the last movement, one situation for the whole
 * implantação and one short phrase with the team's next action. The phrase builds on the
 * situation, and both find areas by colour through the same filter, so they cannot disagree about
 * what is finished. Nothing is stored here: the caller supplies the current instant.
 */
import type { Dia } from '@/data/calendario/dias'
import { diasUteisEntre } from '@/data/calendario/diasUteis'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { EstadoDaArea, ResumoDaImplantacao } from './colecoes'
import { areasDaImplantacao } from './tipos'

/**
 * Inclusive limit: movement on a Friday makes the following Wednesday, three working days later,
 * already stalled.
 */
const DIAS_UTEIS_PARADA = 3

export const SITUACOES_DA_IMPLANTACAO = {
  andamento: 'Em andamento',
  parada: 'Parada',
  concluida: 'Concluída',
  encerrada: 'Encerrada',
}
export type SituacaoDaImplantacao = keyof typeof SITUACOES_DA_IMPLANTACAO

export const ESTADOS_DA_AREA: Readonly<Record<EstadoDaArea, string>> = {
  vermelho: 'Sem resposta',
  amarelo: 'Respondendo',
  verde: 'Terminada pelo cliente',
  azul: 'Conferida',
}

type Situavel = Pick<ResumoDaImplantacao, 'situacao' | 'andouEm' | 'setores'>

/**
 * An area with no record counts as 'vermelho', so a summary without setores yields all five for
 * that colour. Results keep the order of areasDaImplantacao.
 */
export const areasNoEstado = ({ setores }: Pick<ResumoDaImplantacao, 'setores'>, ...estados: EstadoDaArea[]) =>
  areasDaImplantacao.filter(({ id }) => estados.includes(setores?.[id]?.estado ?? 'vermelho'))

/** Há quantos dias úteis nada anda; os feriados da cidade do cliente não se conhecem aqui. */
const diasUteisSemAndar = ({ andouEm }: Situavel, hoje: Dia): number => diasUteisEntre(diaNoFuso(andouEm), hoje, {})

export function situacaoDaImplantacao(resumo: Situavel, agora: string): SituacaoDaImplantacao {
  if (resumo.situacao === 'encerrada') return 'encerrada'
  // Tested before the idle days, otherwise a fully checked implantação would turn into 'parada'
  // after three quiet working days.
  if (areasNoEstado(resumo, 'azul').length === areasDaImplantacao.length) return 'concluida'
  return diasUteisSemAndar(resumo, diaNoFuso(agora)) >= DIAS_UTEIS_PARADA ? 'parada' : 'andamento'
}

/** O que a equipe da plataforma tem a fazer agora. */
export function proximaAcaoDaImplantacao(resumo: Situavel, agora: string): string {
  const situacao = situacaoDaImplantacao(resumo, agora)
  if (situacao === 'encerrada') return 'Encerrada'
  if (situacao === 'concluida') return 'Mandar o termo'
  // Green areas wait on the team, not on the client, so they come before any reminder, even when
  // stalled. One gives its label, as in "Conferir Operação"; two give "Conferir 2 áreas".
  const terminadas = areasNoEstado(resumo, 'verde')
  if (terminadas.length)
    return `Conferir ${terminadas.length === 1 ? terminadas[0]!.rotulo : `${terminadas.length} áreas`}`
  const parada = situacao === 'parada'
  if (Object.values(resumo.setores ?? {}).some(({ respondidas }) => respondidas > 0))
    return parada ? 'Cobrar o cliente' : 'O cliente está respondendo'
  return parada ? 'Cobrar a primeira resposta' : 'Mandar os links'
}

/** O que a lista de clientes diz de uma implantação. */
export const resumoDaImplantacao = (resumo: Situavel & Pick<ResumoDaImplantacao, 'pctGeral'>, agora: string) => ({
  situacao: situacaoDaImplantacao(resumo, agora),
  pctGeral: resumo.pctGeral ?? 0,
  frase: proximaAcaoDaImplantacao(resumo, agora),
})
