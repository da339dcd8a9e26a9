/*
 * Writes the stages of a repair order: opening it when an asset goes out, concluding it when the
 * asset returns, and cancelling it. Opening matches the typed supplier against the known ones and,
 * when it is new, also adds it to the shared settings. The order keeps the ids of the sending and
 * return events, which tie it to the asset's history.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, setItem, updateItem } from '@/data/gravacao/itens'
import type { AutorDoEvento } from '../bens/montarEvento'
import type { AssistenciaTecnica, Ativo, OrdemDeManutencao } from '../tipos'
import { acharAssistencia, incluirAssistencia } from './ordens'

/** O que se combinou com a assistência ao mandar o bem. */
export interface IdaAAssistencia
  extends Pick<OrdemDeManutencao, 'fornecedor' | 'defeito' | 'prazo' | 'orcamentoCentavos' | 'numeroFornecedor'> {
  telefone?: string
}

interface Ida {
  ativo: Pick<Ativo, 'id' | 'patrimonio' | 'categoria'>
  ida: IdaAAssistencia
  clienteId: string | null
  eventoId: string
  assistencias: readonly AssistenciaTecnica[] | undefined
  autor: AutorDoEvento | null | undefined
}

/**
 * A blank supplier means no order: the call resolves without writing. The phone is split off first
 * because it belongs to the supplier entry, not to the order.
 */
export async function abrirOrdem({ ativo, ida, clienteId, eventoId, assistencias, autor }: Ida): Promise<void> {
  const { telefone, ...combinado } = ida
  const fornecedor = ida.fornecedor.trim()
  if (!fornecedor) return
  const conhecida = acharAssistencia(fornecedor, assistencias)
  // Starting from an empty list borrows the name clean-up of incluirAssistencia, and [0] is the
  // single resulting entry. A blank phone is left out of it.
  const nova = conhecida ? null : incluirAssistencia([], { nome: fornecedor, telefone: telefone?.trim() })[0]
  await Promise.all([
    addItem('patrimonio_os', {
      ...combinado,
      ativoId: ativo.id,
      patrimonio: ativo.patrimonio ?? '',
      categoria: ativo.categoria ?? '',
      fornecedor: conhecida?.nome ?? fornecedor,
      situacao: 'aberta',
      abertaEm: agoraEmISO(),
      abertaPorUid: autor?.uid ?? '',
      abertaPorNome: autor?.nome ?? '',
      eventoEnvioId: eventoId,
      clienteId,
    } satisfies Omit<OrdemDeManutencao, 'id'>),
    // Acrescentada, e não a lista inteira: dois colegas podem estar a incluir assistências diferentes.
    nova && setItem('config', 'patrimonio', { assistencias: unirNaLista(nova) }),
  ])
}

export const concluirOrdem = (
  { id }: OrdemDeManutencao,
  eventoId: string,
  cobradoCentavos: number,
  autor: AutorDoEvento | null | undefined,
  concluidaEm = agoraEmISO(),
): Promise<void> =>
  updateItem('patrimonio_os', id, {
    situacao: 'concluida',
    concluidaEm,
    concluidaPorNome: autor?.nome ?? '',
    eventoRetornoId: eventoId,
    cobradoCentavos,
  })

/**
 * Changes nothing but the status, so the record remains and the summaries have to leave it out by
 * situacao.
 */
export const cancelarOrdem = ({ id }: OrdemDeManutencao): Promise<void> =>
  updateItem('patrimonio_os', id, { situacao: 'cancelada' })
