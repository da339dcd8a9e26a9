/*
 * Answers the four requests of batch signing: list what can go in a batch, send the code, start,
 * and continue. The input is checked against the shape of its action before anything runs. Listing
 * is put together here, by joining each pending document with the post and client of the employee
 * it concerns, while starting and continuing are handed to the batch module. The person is taken
 * from the session's actor, not from the request.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { AcoesDoLote, DocumentosDoLote, LinhaDoLote } from '../../contratos'
import { recebeDocumentos } from '../../direitos'
import { CANAIS_DO_CODIGO } from '../../envelope/constantes'
import { assinaPelaEmpresa, tituloDo } from '../../envelope/situacao'
import { lerConfig } from '../../servidor/config'
import { contatoPelaMetade, mandarCodigo } from '../../servidor/mandarCodigo'
import { umIdLocal } from '../../servidor/pedido'
import { MAXIMO_DO_LOTE } from '../loteRegras'
import { canaisAbertos, reunirLote } from './contatoDoLote'
import { comecarLote, contatoDe, continuarLote, destinoDoLote, lerEscolhidos } from './lote'
import { chavesDoAtor, documentosDaPessoa, type MeuDocumento } from './meusDocumentos'

const umCanal = z.enum(CANAIS_DO_CODIGO as ['email', 'whatsapp', 'sms'])
/**
 * At least one and at most MAXIMO_DO_LOTE ids per request, the same limit that cuts the listing.
 */
const envelopes = z.array(umIdLocal).min(1).max(MAXIMO_DO_LOTE)

/**
 * The employee a document is about: the one named in its origin or, failing that, the first
 * signatory who is an employee. Null when there is neither.
 */
const deQuemE = ({ envelope }: MeuDocumento): string | null => {
  const { origem, signatarios = [] } = envelope
  const daOrigem = origem && 'funcionarioId' in origem ? origem.funcionarioId : null
  return daOrigem ?? signatarios.find(({ funcionarioId }) => funcionarioId)?.funcionarioId ?? null
}

async function lotacoesDe({ banco, ator }: Contexto, documentos: readonly MeuDocumento[]) {
  const raiz = `orgs/${ator.orgId}`
  // The empty array makes flatMap leave out documents with no employee, and the Set keeps one
  // entry for a person with several documents.
  const pessoas = [...new Set(documentos.flatMap(documento => deQuemE(documento) ?? []))]
  // Nobody to look up, so the three queries are skipped; the lines then go out with post and
  // client blank.
  if (!pessoas.length) return new Map<string, never>()
  const escalas = await banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', 'in', pessoas]] })
  // The queries must run in this order: the schedules give the ids of the posts, and the posts
  // give those of the clients.
  const postos = await banco.buscar<Posto>(`${raiz}/postos`, {
    filtros: [[CAMPO_ID, 'in', [...new Set(escalas.map(({ postoId }) => postoId))]]],
  })
  const clientes = await banco.buscar<{ nome?: string }>(`${raiz}/clientes`, {
    filtros: [[CAMPO_ID, 'in', [...new Set(postos.map(({ clienteId }) => clienteId))]]],
  })
  return lotacaoPrincipalDasPessoas({ escalas, postos, clientes })
}

async function listar(contexto: Contexto): Promise<DocumentosDoLote> {
  const { ator, banco } = contexto
  const [{ pendentes }, canais, { setores }] = await Promise.all([
    documentosDaPessoa(banco, ator.orgId, chavesDoAtor(ator)),
    canaisAbertos(contexto, ator.orgId),
    lerConfig(banco, ator.orgId),
  ])
  const lote = reunirLote(pendentes, canais)
  // No batch can be formed. The channel is there only to complete the answer, with an empty
  // destination.
  if (!lote) return { linhas: [], total: 0, canal: 'email', destino: '' }
  // Cut before the lookups, so that they cover only the lines sent.
  const documentos = lote.documentos.slice(0, MAXIMO_DO_LOTE)
  const lotacoes = await lotacoesDe(contexto, documentos)
  const linhas = documentos.map((documento): LinhaDoLote => {
    const { envelope, eu } = documento
    const { origem, criadoPorNome, prazoEm } = envelope
    const lotacao = lotacoes.get(deQuemE(documento) ?? '')
    return {
      envelopeId: envelope.id,
      titulo: tituloDo(envelope),
      pelaEmpresa: assinaPelaEmpresa(eu),
      setor: setores.find(({ id }) => id === eu.setorId)?.nome ?? '',
      cargo: eu.cargo ?? '',
      competencia: origem?.tipo === 'espelho-ponto' ? origem.competencia : '',
      remetente: criadoPorNome ?? '',
      prazoEm: prazoEm ?? '',
      posto: lotacao?.postoNome ?? '',
      cliente: lotacao?.clienteNome ?? '',
      pedeCpf: eu.fatores.includes('cpf'),
      documentos: (envelope.documentos ?? []).map(({ id, nome, caminho }) => ({ id, nome, caminho })),
    }
  })
  // "total" counts before the cut: with 620 documents, 500 lines go out and the total still says
  // 620.
  return { linhas, total: lote.documentos.length, canal: lote.canal, destino: contatoPelaMetade(lote.contato) }
}

/** Muitos documentos com um código e uma assinatura: cada um é respondido por si, como pelo link. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('listar') }),
    z.object({ acao: z.literal('pedirCodigo'), canal: umCanal, envelopes }),
    z.object({
      acao: z.literal('comecar'),
      loteId: umIdLocal,
      canal: umCanal,
      codigo: z.string().max(20),
      envelopes,
      assinatura: z.discriminatedUnion('tipo', [
        z.object({ tipo: z.literal('desenhada'), png: z.string().max(420_000) }),
        z.object({ tipo: z.literal('digitada'), nome: z.string().max(200) }),
      ]),
      cpfDigitado: z.string().max(20).nullable(),
      leu: z.boolean(),
      aceitouOsTermos: z.boolean(),
    }),
    z.object({ acao: z.literal('continuar'), loteId: umIdLocal }),
  ]),
  quem: recebeDocumentos,
  async executar(pedido, contexto): Promise<AcoesDoLote[keyof AcoesDoLote]['responde']> {
    if (pedido.acao === 'listar') return listar(contexto)
    if (pedido.acao === 'continuar') return continuarLote(contexto, pedido.loteId)
    if (pedido.acao === 'comecar') return comecarLote(contexto, pedido)
    // Only "pedirCodigo" gets this far, as the other actions have already returned.
    const escolhidos = await lerEscolhidos(contexto, pedido.envelopes)
    // The result is not used, but the call comes before the sending, so an error thrown here means
    // no code goes out.
    contatoDe(escolhidos, pedido.canal)
    const { orgId, uid } = contexto.ator
    // One code serves the whole batch: it is bound to the organisation and user, not to an
    // envelope. The first document merely supplies the signatory to send it to.
    return { destino: await mandarCodigo(contexto, destinoDoLote(orgId, uid), escolhidos[0]!.eu, pedido.canal) }
  },
})
