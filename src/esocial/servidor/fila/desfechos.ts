/*
 * Decides what becomes of batches and events after the government answers or fails to. Batch
 * outcomes go through encerrarLote, which hands the events still waiting to a destination:
 * accepted, rejected or back in the queue. The flag emDuvida runs through it all: it marks an
 * event that may already be with the government, and such an event must not be rejected by an
 * answer that did not judge it.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { aceitarEvento } from '../../eventos/servidor/aceite'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { EventoEsocial, LoteEsocial, OcorrenciaDoEvento } from '../../tipos'
import type { RespostaDoGoverno, RetornoDoEvento } from '../governo/lote'
import { registroDoTotalizador } from '../governo/totalizadores'

const MAIOR_ESPERA_EM_MINUTOS = 60
/** Erro do servidor, evento fora de ordem, cadastros do governo fora do ar. */
const PASSAGEIROS = ['301', '407', '408', '409']

export const daquiA = (segundos: number): string => new Date(Date.now() + segundos * 1_000).toISOString()

/**
 * Doubles from one minute and stops at an hour: 1, 2, 4, 8, 16, 32, then 60 from the seventh
 * failure on, where 2 ** 6 would give 64. Callers count the current failure first, so falhas
 * starts at 1.
 */
export const depoisDaFalha = (falhas: number): string =>
  daquiA(60 * Math.min(2 ** (falhas - 1), MAIOR_ESPERA_EM_MINUTOS))

export const mensagemDe = (erro: unknown): string => (erro instanceof Error ? erro.message : String(erro))

export function mudarLote(mesa: MesaDoEsocial, id: string, mudanca: Partial<LoteEsocial>): void {
  mesa.t.atualizar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.lotes}/${id}`, mudanca)
}

/** A dúvida de um envio anterior só se desfaz com a resposta do governo ao próprio evento. */
export function adiar(mesa: MesaDoEsocial, evento: EventoEsocial, ultimoErro: string, podeTerChegado = false): void {
  const tentativas = (evento.tentativas ?? 0) + 1
  // Once true it survives later postponements, even those whose own cause proves nothing arrived.
  const emDuvida = podeTerChegado || !!evento.emDuvida
  const proximaTentativaEm = depoisDaFalha(tentativas)
  mesa.mudarEvento(evento.id, { situacao: 'na_fila', tentativas, proximaTentativaEm, ultimoErro, emDuvida })
}

function rejeitar(
  mesa: MesaDoEsocial,
  { id }: EventoEsocial,
  ultimoErro: string,
  ocorrencias: OcorrenciaDoEvento[],
): void {
  mesa.mudarEvento(id, { situacao: 'rejeitado', ocorrencias, ultimoErro, emDuvida: false, proximaTentativaEm: null })
}

/** Uma recusa que não julgou o evento: o que pode já estar no governo continua na fila. */
export function barrar(
  mesa: MesaDoEsocial,
  evento: EventoEsocial,
  motivo: string,
  ocorrencias: OcorrenciaDoEvento[],
): void {
  // After a dropped connection the event is in doubt, so a 402 for the resent batch postpones it;
  // the same 402 on a first sending rejects it.
  if (evento.emDuvida) adiar(mesa, evento, motivo)
  else rejeitar(mesa, evento, motivo, ocorrencias)
}

async function trocarTotalizadores(
  mesa: MesaDoEsocial,
  evento: EventoEsocial,
  { totais }: RetornoDoEvento,
): Promise<void> {
  const colecao = `${mesa.raiz}/${COLECOES_DO_ESOCIAL.totalizadores}`
  // The totals of the event being replaced or excluded go away before the new ones are written,
  // otherwise both sets would remain.
  const superado = evento.substitui?.eventoId ?? evento.referencia?.eventoExcluidoId
  if (superado)
    for (const { id } of await mesa.buscar(COLECOES_DO_ESOCIAL.totalizadores, ['eventoId', '==', superado]))
      mesa.t.apagar(`${colecao}/${id}`)
  for (const { id, ...total } of totais.map(lido => registroDoTotalizador(lido, evento, agoraEmISO())))
    mesa.t.gravar(`${colecao}/${id}`, total)
}

export async function aplicarRetorno(
  mesa: MesaDoEsocial,
  evento: EventoEsocial,
  retorno?: RetornoDoEvento,
): Promise<void> {
  // A receipt settles the matter whatever the code says. Without one the order of the tests
  // counts: 407, 408 and 409 also match the 4xx pattern, and would be rejected for good if
  // PASSAGEIROS were not tried first. An absent or unknown result leaves the event in doubt.
  if (retorno?.recibo) {
    await trocarTotalizadores(mesa, evento, retorno)
    // Num reenvio, o "erro" de duplicidade é só o jeito de o governo devolver o recibo.
    const ocorrencias = retorno.ocorrencias.filter(({ tipo }) => tipo !== 1)
    await aceitarEvento(mesa, evento, { recibo: retorno.recibo, ocorrencias })
  } else if (retorno && PASSAGEIROS.includes(retorno.codigo)) adiar(mesa, evento, retorno.descricao)
  else if (retorno && /^4\d\d$/.test(retorno.codigo)) rejeitar(mesa, evento, retorno.descricao, retorno.ocorrencias)
  else adiar(mesa, evento, 'A resposta do governo não disse o que houve com este evento.', true)
}

export const loteFoiRecusado = ({ codigo }: RespostaDoGoverno): boolean => /^40[1-5]$/.test(codigo)

/** Encerra um lote em aberto e dá um destino a cada evento que ainda esperava por ele. */
export async function encerrarLote(
  mesa: MesaDoEsocial,
  loteId: string,
  situacao: 'processado' | 'rejeitado' | 'falhou',
  { codigo, descricao }: Pick<RespostaDoGoverno, 'codigo' | 'descricao'>,
  destino: (evento: EventoEsocial) => unknown,
): Promise<void> {
  // Events of this batch that already left 'enviado' keep their outcome, so a repeated closing
  // does not touch them again.
  for (const evento of await mesa.eventos(['loteId', '==', loteId]))
    if (evento.situacao === 'enviado') await destino(evento)
  mudarLote(mesa, loteId, { situacao, resposta: { codigo, descricao }, processadoEm: agoraEmISO() })
}

export const recusarLote = (mesa: MesaDoEsocial, loteId: string, resposta: RespostaDoGoverno): Promise<void> =>
  encerrarLote(mesa, loteId, 'rejeitado', resposta, evento =>
    barrar(mesa, evento, `O governo recusou o lote: ${resposta.descricao}`, resposta.ocorrencias),
  )

/**
 * The doubt is given for the batch as a whole, since a failure at this level says nothing about
 * single events.
 */
export const devolverAFila = (
  mesa: MesaDoEsocial,
  loteId: string,
  resposta: Pick<RespostaDoGoverno, 'codigo' | 'descricao'>,
  podeTerChegado: boolean,
): Promise<void> =>
  encerrarLote(mesa, loteId, 'falhou', resposta, evento => adiar(mesa, evento, resposta.descricao, podeTerChegado))
