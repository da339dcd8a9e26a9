/*
 * Stores the explanation of a missed or incomplete round under the `chave` of its pending item, so
 * explaining the same item again addresses the same record. Who may see it comes from the round;
 * without an `ator`, the author fields stay empty strings.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import type { Ator } from '@/sessao/permissoes/ator'
import type { PendenciaDeJustificativa } from '../programar/rondaProgramacao'
import type { JustificativaRonda, Ronda } from '../tipos'

/**
 * Leaving out the optional fields stores `detalhe` as null and `pendente` as false.
 */
type OQueSeDisse = Pick<JustificativaRonda, 'motivo'> & Partial<Pick<JustificativaRonda, 'detalhe' | 'pendente'>>

/** O que o vigilante, ou a coordenação, disse de uma volta perdida ou incompleta. */
export const justificarVolta = (
  { chave, rondaId, rondaNome, clienteId, postoId, data, hora, tipo, execId }: PendenciaDeJustificativa,
  { visivelA = [] }: Pick<Ronda, 'visivelA'>,
  ator: Pick<Ator, 'uid' | 'nome'> | null,
  { motivo, detalhe = null, pendente = false }: OQueSeDisse,
): Promise<unknown> =>
  setItem('rondas_justificativas', chave, {
    rondaId,
    rondaNome,
    clienteId,
    postoId,
    visivelA,
    data,
    hora,
    tipo,
    motivo,
    detalhe,
    pendente,
    execId: execId ?? null,
    em: agoraEmISO(),
    porUid: ator?.uid ?? '',
    porNome: ator?.nome ?? '',
  })
