/*
 * Answers a logged-in person's two requests about their own envelopes: list them, or create a link
 * to one. Both derive the organisation and the person's keys from the session, so the request
 * supplies at most an envelope id. Listing splits the documents into pending and answered, and
 * marks the pending ones that belong to the batch.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { AcoesDeMinhasAssinaturas, DocumentoPendente, DocumentoRespondido } from '../../contratos'
import { recebeDocumentos } from '../../direitos'
import { situacaoAtual, tituloDo } from '../../envelope/situacao'
import { caminhoDoEnvelope } from '../../servidor/caminhos'
import { criarLink, linkMorto } from '../../servidor/links'
import type { Envelope } from '../../tipos'
import { canaisAbertos, reunirLote } from './contatoDoLote'
import { chavesDoAtor, documentosDaPessoa, type MeuDocumento, minhaParte } from './meusDocumentos'

/**
 * Expects an entry that already has an answer, since `resposta` is asserted non-null; a missing
 * date or verification code becomes an empty string.
 */
function respondido({ envelope, eu }: MeuDocumento, agora: string): DocumentoRespondido {
  const situacao = situacaoAtual(envelope, agora)
  return {
    envelopeId: envelope.id,
    titulo: tituloDo(envelope),
    resposta: eu.resposta!,
    respondeuEm: eu.respondeuEm ?? '',
    codigoVerificacao: envelope.codigoVerificacao ?? '',
    concluido: situacao !== 'em_curso',
    situacao,
  }
}

/** A lista de quem entrou no sistema, e o link de cada documento dela. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('listar') }),
    z.object({ acao: z.literal('link'), envelopeId: umId }),
  ]),
  quem: recebeDocumentos,
  async executar(pedido, contexto): Promise<AcoesDeMinhasAssinaturas[keyof AcoesDeMinhasAssinaturas]['responde']> {
    const { ator, banco, ajustes } = contexto
    const ambiente = ator.orgId
    const chaves = chavesDoAtor(ator)
    // One instant serves the whole request, so every document is judged against the same time.
    const agora = new Date().toISOString()
    if (pedido.acao === 'link') {
      const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, pedido.envelopeId))
      const eu = envelope && minhaParte(envelope, chaves, agora)
      // An envelope that does not exist and one where the person has no part give the same error,
      // so the reply does not reveal which it was.
      if (!envelope || !eu) throw linkMorto()
      return { link: await criarLink(contexto, ambiente, envelope, eu.id) }
    }
    const { pendentes, respondidos } = await documentosDaPessoa(banco, ambiente, chaves, agora)
    // Channels are looked up only when something is pending; with none, the batch is built from
    // two empty lists.
    const lote = reunirLote(pendentes, pendentes.length ? await canaisAbertos(contexto, ambiente) : [])
    // Without a batch this is `new Set(undefined)`, an empty set, and every `noLote` comes out
    // false.
    const noLote = new Set(lote?.documentos.map(({ envelope }) => envelope.id))
    return {
      pendentes: pendentes.map(
        ({ envelope, eu }): DocumentoPendente => ({
          envelopeId: envelope.id,
          titulo: tituloDo(envelope),
          remetente: envelope.criadoPorNome ?? '',
          enviadoEm: eu.enviadoEm ?? envelope.criadoEm ?? null,
          prazoEm: envelope.prazoEm ?? '',
          modo: envelope.modo ?? 'assinatura',
          link: `${ajustes.enderecoPublico ?? ''}/assinatura/${ambiente}/${envelope.id}`,
          noLote: noLote.has(envelope.id),
        }),
      ),
      respondidos: respondidos.map(documento => respondido(documento, agora)),
    }
  },
})
