/*
 * Sorts the situations of a service note into overlapping groups and answers yes-or-no questions
 * about a note from them. Emission is a subset of what is in progress, and the closed group stands
 * apart from both. The predicates build on each other: authorised means neither closed nor still
 * being emitted, and stuck means in progress for too long.
 */
import { paraMs } from '@/data/calendario/fuso'
import type { NotaFiscalServico } from '../tipos'
import type { SituacaoDaNota } from './tipos'

type ComSituacao = Pick<NotaFiscalServico, 'situacao'>

export const ROTULO_DA_SITUACAO: Readonly<Record<SituacaoDaNota, string>> = {
  na_fila: 'Na fila',
  processando: 'Processando',
  erro_transitorio: 'Tentando de novo',
  autorizada: 'Autorizada',
  rejeitada: 'Rejeitada',
  cancelamento_solicitado: 'Cancelamento pedido',
  em_analise_fiscal: 'Em análise fiscal',
  cancelamento_indeferido: 'Cancelamento negado',
  cancelada: 'Cancelada',
  substituida: 'Substituída',
}

export const EM_EMISSAO: readonly SituacaoDaNota[] = ['na_fila', 'processando', 'erro_transitorio']
export const EM_ANDAMENTO: readonly SituacaoDaNota[] = [...EM_EMISSAO, 'cancelamento_solicitado', 'em_analise_fiscal']
/**
 * A situation missing from this list counts as standing, so a note with a requested or refused
 * cancellation still passes notaConta.
 */
const ENCERRADAS: readonly SituacaoDaNota[] = ['rejeitada', 'cancelada', 'substituida']

export const MINUTOS_ATE_FICAR_PRESA = 30

export const notaEmAndamento = ({ situacao }: ComSituacao): boolean => EM_ANDAMENTO.includes(situacao)

export const notaConta = ({ situacao }: ComSituacao): boolean => !ENCERRADAS.includes(situacao)

/** Saiu e continua de pé, ainda que com o cancelamento pedido. */
export const notaAutorizada = (nota: ComSituacao): boolean => notaConta(nota) && !EM_EMISSAO.includes(nota.situacao)

/** A análise fiscal leva dias, e por isso não conta. */
export function notaPresa(nota: NotaFiscalServico, agoraIso: string): boolean {
  if (!notaEmAndamento(nota) || nota.situacao === 'em_analise_fiscal') return false
  // With a cancellation, the clock starts at its request and not at the note's creation. An
  // unreadable date gives null and is not reported as stuck; exactly 30 minutes is not yet stuck
  // either.
  const desde = paraMs(nota.cancelamento?.em ?? nota.criadaEm)
  return desde !== null && Date.parse(agoraIso) - desde > MINUTOS_ATE_FICAR_PRESA * 60_000
}

/**
 * `||` rather than `??`, so an empty number also falls back to the DPS one.
 */
export const numeroDaNota = (nota: NotaFiscalServico): string => nota.numeroNfse || `DPS ${nota.numeroDps}`
