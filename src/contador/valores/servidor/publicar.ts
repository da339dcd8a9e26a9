/*
 * Carries a batch through approval and publication, writing through the transaction it is handed.
 * planoSemImpedimentos yields a plan or throws; publicar does not look at the impediments again,
 * so that check has to come first. Publishing raises the organisation's sequence, stores the
 * values that moved, marks the batch and any linked request, and leaves a note in the trail.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import type { Ator } from '@/sessao/permissoes/ator'
import { SOLICITACOES } from '../../pedidos/solicitacao'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { ligaATrava } from '../lote'
import { valorPorExtenso } from '../textosDoValor'
import type { LoteDoContador } from '../tipos'
import { caminhoDoLote, retratoDoLote } from './lotes'
import { type PlanoDoLote, planejar } from './plano'

const IMPEDIMENTOS_NA_FRASE = 3
const VALORES_NA_TRILHA = 50

export async function planoSemImpedimentos(t: Transacao, orgId: string, lote: LoteDoContador): Promise<PlanoDoLote> {
  const plano = await planejar(t, orgId, lote)
  // An empty list passes. Otherwise the refusal joins only the first sentences, so five
  // impediments show three.
  if (plano.impedimentos.length) throw recusa(plano.impedimentos.slice(0, IMPEDIMENTOS_NA_FRASE).join(' '))
  return plano
}

export function gravarLote(t: Transacao, { orgId, uid }: Ator, { id, ...lote }: LoteDoContador): void {
  // The id goes into the path and stays out of the document. The stamps follow the spread so that
  // they replace the ones the batch arrived with.
  t.gravar(caminhoDoLote(orgId, id), { ...lote, atualizadoPorUid: uid, atualizadoEm: agoraEmISO() })
}

export function pedirAprovacao(t: Transacao, ator: Ator, lote: LoteDoContador): void {
  gravarLote(t, ator, { ...lote, situacao: 'aguardando_aprovacao', motivoDaRecusa: null })
  const { empresaId, titulo: alvo, justificativa: porque } = lote
  anotarNaCentral(t, ator, { acao: 'pedir-aprovacao', empresaId, alvo, porque })
}

/**
 * join turns null and undefined into empty text, so a missing field and a null one compare as
 * equal.
 */
const lugarNaFila = ({ situacao, vigencia, substituidoPor, encerradoPor }: ValorDoContador): string =>
  [situacao, vigencia.fim, substituidoPor, encerradoPor].join()

function gravarValores(t: Transacao, orgId: string, { antes, depois }: PlanoDoLote, seq: number): void {
  const eram = new Map(antes.map(valor => [valor.id, lugarNaFila(valor)]))
  for (const valor of depois) {
    const { id, ...dados } = valor
    // A new id has no entry in the map, so it is written. An existing value is written only if one
    // of the four compared fields changed; a difference elsewhere is not enough.
    if (eram.get(id) === lugarNaFila(valor)) continue
    t.gravar(`orgs/${orgId}/${VALORES}/${id}`, {
      ...dados,
      ...(valor.situacao === 'desfeito' && { desfeitoNaSeq: seq }),
    })
  }
}

async function resolverSolicitacao(t: Transacao, orgId: string, { solicitacaoId, empresaId }: LoteDoContador) {
  if (!solicitacaoId) return
  const caminho = `orgs/${orgId}/${SOLICITACOES}/${solicitacaoId}` as const
  const pedido = await t.ler<{ empresaId: string; situacao: string }>(caminho)
  // A missing request or one from another company is left alone, and a refused one stays refused.
  if (pedido?.empresaId === empresaId && pedido.situacao !== 'recusada') t.atualizar(caminho, { situacao: 'resolvida' })
}

/** Os campos vêm depois do commit, por `aplicarValores`. */
export async function publicar(t: Transacao, ator: Ator, plano: PlanoDoLote): Promise<void> {
  const { orgId } = ator
  const { lote, marca, novos, desfeitos, rotulo } = plano
  const seq = marca.sequencia + 1
  const agora = agoraEmISO()
  const liga = ligaATrava(lote, marca)
  // When liga is false, spreading trava adds nothing and only the sequence is sent.
  const trava = liga && { trava: true, linhaDeBaseEm: agora, desde: agora, motivo: 'linha-de-base' }
  t.mesclar(`orgs/${orgId}`, { centralContador: { sequencia: seq, ...trava } })
  gravarValores(t, orgId, plano, seq)
  gravarLote(t, ator, { ...lote, situacao: 'publicado', seq, publicadoEm: agora, motivoDaRecusa: null })
  if (lote.desfazLoteId) t.atualizar(caminhoDoLote(orgId, lote.desfazLoteId), { situacao: 'desfeito' })
  if (lote.origem === 'linha_de_base') t.apagar(retratoDoLote(orgId, lote.id))
  await resolverSolicitacao(t, orgId, lote)
  // New values come first, so the cap cuts undone ones before them: 45 new and 10 undone keep 5
  // undone.
  anotarNaCentral(t, ator, {
    acao: lote.desfazLoteId ? 'desfazer' : 'publicar',
    empresaId: lote.empresaId,
    alvo: lote.titulo,
    porque: lote.justificativa,
    ...(liga && { resumo: 'Linha de base publicada: a trava dos campos ligou.' }),
    depois: [...novos, ...desfeitos].slice(0, VALORES_NA_TRILHA).map(({ chave, valor, unidade }) => ({
      chave,
      valor,
      rotulo: rotulo(chave),
      texto: valorPorExtenso(valor, unidade) + (lote.desfazLoteId ? ' (desfeito)' : ''),
    })),
  })
}
