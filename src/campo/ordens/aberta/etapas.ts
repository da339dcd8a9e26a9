/*
 * The vocabulary of the stages and the logic of the progress bar. Tables keyed by stage give
 * button labels, messages and dates, and the typed ones fail to compile when a new stage lacks its
 * entry. Eight of the nine stages fold into five visible steps, and the progress function turns an
 * order into those steps with their state and date.
 */
import type { OrdemServico, SituacaoDaOrdem } from '../ordemDeServico'

/** O que dizem os botões que levam a cada etapa. */
const ACOES: Record<Exclude<SituacaoDaOrdem, 'aberta'>, string> = {
  agendada: 'Agendar',
  execucao: 'Iniciar',
  pausada: 'Pausar',
  aceite: 'Pedir o aceite',
  concluida: 'Concluir',
  recusada: 'Registrar recusa',
  reaberta: 'Reabrir',
  cancelada: 'Cancelar ordem',
}

/**
 * The same target reads differently by origin: going to execution is "Retomar" from a pause,
 * "Voltar à execução" from acceptance and "Iniciar" otherwise. No button leads to "aberta", hence
 * the empty text.
 */
export function acaoDaEtapa(de: SituacaoDaOrdem, para: SituacaoDaOrdem): string {
  if (para === 'execucao' && de === 'pausada') return 'Retomar'
  if (para === 'execucao' && de === 'aceite') return 'Voltar à execução'
  return para === 'aberta' ? '' : ACOES[para]
}

export const MENSAGENS_DO_MOTIVO = {
  recusada: 'O que o cliente não aceitou. A ordem fica como recusada até ser reaberta.',
  reaberta: 'A conferência volta em branco e a equipe refaz o que foi apontado.',
  cancelada: 'A ordem sai da lista de abertas e não volta.',
} as const

/**
 * The message table also decides which moves ask for a reason: adding a key there makes the stage
 * ask. A pause is absent because its own dialog collects the reason.
 */
export const pedeMotivo = (para: SituacaoDaOrdem): para is keyof typeof MENSAGENS_DO_MOTIVO =>
  Object.hasOwn(MENSAGENS_DO_MOTIVO, para)

export const MOMENTOS_DA_FOTO = { antes: 'Antes', durante: 'Durante', depois: 'Depois' } as const

/**
 * Compared by value in the pause dialog to reveal the free text, so the list must contain this
 * same constant.
 */
export const OUTRO_MOTIVO = 'Outro'
export const MOTIVOS_DA_PAUSA = [
  'Falta de material ou peça',
  'Acesso não liberado pelo cliente',
  'Chuva ou mau tempo',
  'Fim do turno',
  OUTRO_MOTIVO,
]

const PASSOS = ['aberta', 'agendada', 'execucao', 'aceite', 'concluida'] as const
export type Passo = (typeof PASSOS)[number]

/**
 * Side stages borrow a main step: a pause stays in execution, a refusal in acceptance, and a
 * reopened order goes back to the start.
 */
const PASSO_DA_SITUACAO: Record<Exclude<SituacaoDaOrdem, 'cancelada'>, Passo> = {
  aberta: 'aberta',
  agendada: 'agendada',
  execucao: 'execucao',
  pausada: 'execucao',
  aceite: 'aceite',
  recusada: 'aceite',
  reaberta: 'aberta',
  concluida: 'concluida',
}

const DATA_DO_PASSO = {
  aberta: 'abertaEm',
  agendada: 'inicioPrevisto',
  execucao: 'iniciadaEm',
  aceite: 'executadaEm',
  concluida: 'concluidaEm',
} as const

export interface PassoDaOrdem {
  passo: Passo
  estado: 'feito' | 'atual' | 'porVir'
  em: string | null
}

/** Os passos da ordem, do primeiro ao último, e onde ela está. */
export function andamentoDaOrdem(ordem: OrdemServico): { passos: PassoDaOrdem[]; atual: number } {
  const { situacao, exigeAceite } = ordem
  // A cancelled order has no step of its own and is placed at the first one.
  const ondeEsta = situacao === 'cancelada' ? 'aberta' : PASSO_DA_SITUACAO[situacao]
  // Sem pedir o aceite, a ordem ainda pode passar por ele.
  const passos = PASSOS.filter(passo => passo !== 'aceite' || exigeAceite || ondeEsta === 'aceite')
  // Never -1: the only step that can be filtered out is kept whenever the order stands on it.
  const atual = passos.indexOf(ondeEsta)
  return {
    atual,
    passos: passos.map((passo, i) => {
      // In execution without required acceptance there are four steps and the index is 2: two
      // done, one current, one to come. A concluded order has no current step, as the last one
      // also counts as done.
      const estado = i < atual || situacao === 'concluida' ? 'feito' : i === atual ? 'atual' : 'porVir'
      // A step to come shows no date even if the order holds one, as after a reopening or for a
      // planned start.
      return { passo, estado, em: estado === 'porVir' ? null : ordem[DATA_DO_PASSO[passo]] }
    }),
  }
}
