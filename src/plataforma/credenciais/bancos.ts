/*
 * Holds the bank connection's data shapes and turns them into the phrases shown on screen, without
 * state or calls to the server.
 */
import type { ResumoDaSituacao } from '../situacao/linhaDaSituacao'

export interface SituacaoDosBancos {
  configurado: boolean
  modoDeTeste: boolean
}

export const SEM_AGREGADOR =
  'Open Finance não configurado: este sistema ainda não conversa com nenhum agregador, e as chaves não foram guardadas.'

/** Dito antes que alguém digite um segredo à toa. */
export const AVISO_SEM_AGREGADOR =
  'Este sistema ainda não conversa com nenhum agregador: por enquanto as chaves são recusadas, e nada se guarda.'

/**
 * Depends only on whether keys are stored; test mode does not alter the line.
 */
export const linhaDosBancos = ({ configurado }: Pick<SituacaoDosBancos, 'configurado'>): ResumoDaSituacao =>
  configurado
    ? { estado: 'pronto', texto: 'Chaves guardadas' }
    : { estado: 'falta', texto: 'Não configurado — os clientes importam o extrato em arquivo' }

export interface RespostaDasChaves {
  /** O servidor entrou no provedor com elas. */
  testada: boolean
  /** O aviso automático do provedor ficou registrado. */
  webhook: boolean
  /**
   * Shown only when `testada` is false.
   */
  motivo?: string
}

/**
 * The test result is decided first: when the keys were refused, `webhook` is ignored. With
 * `testada` true it merely chooses between two success phrases, so a missing registration is not
 * presented as an error.
 */
export function textoDasChaves({ testada, webhook, motivo }: RespostaDasChaves): string {
  if (!testada)
    return `Chaves guardadas, mas o provedor recusou${motivo ? `: ${motivo}` : '.'} Confira se copiou a chave secreta INTEIRA (é fácil deixar um pedaço para trás) e salve de novo.`
  return webhook
    ? 'Chaves guardadas e testadas ✓ — e o aviso automático do provedor já ficou registrado (aquele item da lista dele).'
    : 'Chaves guardadas — e testadas: o sistema se identificou no provedor e foi aceito.'
}
