/*
 * One server function serves two kinds of request about third-party credentials: issuing them in
 * bulk for an event, or acting on one record that already exists. Whether the parsed request holds
 * `acao` picks the path, and either path runs inside one transaction, so what it reads and what it
 * writes stand or fall together. Issuing writes two documents under the same new id, the
 * credential and its secret, and the link action later uses that shared id to find the token.
 * People who can't be credentialed come back with a name and a reason instead of failing the
 * batch.
 */
import { randomBytes } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { cuidaDaOperacao } from '../../direitos'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { PessoaDeTerceiro, Terceiro } from '../../tipos'
import { escreverSegredo } from '../codigoDaCredencial'
import { motivoDeNaoCredenciar } from '../credenciais'
import { apagarRostoDe } from './apagarRostoDe'

/** `terceiros_segredos`, com o id da credencial: nenhuma página o lê por aqui. */
export interface SegredoDaCredencial {
  /** O do código que muda. */
  segredo: string
  /** O do endereço que a pessoa abre. */
  token: string
}

/**
 * The limit of 300 counts ids as sent, before repeats are dropped. A zone may be blank after
 * trimming; blanks are removed only when the credential is written.
 */
const novas = z.object({
  eventoId: umId,
  pessoaIds: z.array(umId).min(1).max(300),
  zonas: z.array(z.string().trim().max(60)).max(20),
})
/**
 * The reason is trimmed before it is measured, so four letters padded with spaces are still
 * refused.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('cancelar'), credencialId: umId, motivo: z.string().trim().min(5).max(300) }),
  z.object({ acao: z.literal('apagarRosto'), pessoaId: umId }),
  z.object({ acao: z.literal('link'), credencialId: umId }),
])

interface Resposta {
  ok?: boolean
  /** O do endereço que a pessoa abre. */
  token?: string
  /**
   * Ids of the new credentials, not of the people.
   */
  feitas?: string[]
  recusadas?: { nome: string; motivo: string }[]
}

async function agirNaCredencial(t: Transacao, ator: Ator, pedido: z.output<typeof acao>): Promise<Resposta> {
  // The organisation comes from the session, never from the request, so an id sent by the client
  // is looked up only inside the caller's own organisation.
  const raiz = `orgs/${ator.orgId}`
  // This request names a person and no credential, so it must leave before the credential is read.
  if (pedido.acao === 'apagarRosto') {
    await apagarRostoDe(t, ator.orgId, pedido.pessoaId)
    return { ok: true }
  }
  const caminho = `${raiz}/terceiros_credenciais/${pedido.credencialId}` as const
  const credencial = await t.ler(caminho)
  if (!credencial) throw recusa('Esta credencial não existe mais.')
  // The result is not used, but the call stands before both the token and the cancellation, so an
  // error thrown here stops either.
  await lerNoiteDaPessoa(t, ator, credencial.eventoId)
  if (pedido.acao === 'link') {
    const secreto = await t.ler(`${raiz}/terceiros_segredos/${pedido.credencialId}`)
    // Cancelling updates the credential and leaves its secret in place, so finding a secret
    // doesn't prove the link still counts; the status has to be tested too.
    if (!secreto || credencial.status === 'cancelada') throw recusa('Esta credencial não vale mais.')
    return { token: secreto.token }
  }
  // Refusing a second cancellation keeps the first reason, name and time from being overwritten.
  if (credencial.status === 'cancelada') throw recusa('Esta credencial já foi cancelada.')
  t.atualizar(caminho, {
    status: 'cancelada',
    motivoCancelamento: pedido.motivo,
    canceladaPor: ator.nome,
    canceladaEm: agoraEmISO(),
  })
  return { ok: true }
}

async function credenciar(t: Transacao, ator: Ator, pedido: z.output<typeof novas>): Promise<Resposta> {
  const raiz = `orgs/${ator.orgId}`
  const evento = await lerNoiteDaPessoa(t, ator, pedido.eventoId)
  const config = await t.ler<{ exigirCarteiraAssinada?: boolean }>(`${raiz}/config/terceiros`)
  // `comCredencial` isn't updated inside the loop, so a repeated id would pass twice and get two
  // credentials. Sent as a, b, a, the list becomes a, b.
  const pessoaIds = [...new Set(pedido.pessoaIds)]
  const porId = async <R extends { id: string }>(colecao: string, ids: readonly string[]) =>
    new Map((await t.buscar<R>(`${raiz}/${colecao}`, { filtros: [[CAMPO_ID, 'in', [...ids]]] })).map(r => [r.id, r]))
  const pessoas = await porId<PessoaDeTerceiro>('terceiros_pessoas', pessoaIds)
  const empresas = await porId<Terceiro>('terceiros', [...new Set([...pessoas.values()].map(p => p.empresaId))])
  const doEvento = await t.buscar(`${raiz}/terceiros_credenciais`, {
    filtros: [['eventoId', '==', evento.id]],
  })
  // Only authorised credentials block a new one; a person whose credential was cancelled can be
  // credentialed again.
  const comCredencial = new Set(doEvento.filter(c => c.status === 'autorizada').map(c => c.pessoaId))
  const feitas: string[] = []
  const recusadas: { nome: string; motivo: string }[] = []
  for (const pessoaId of pessoaIds) {
    const pessoa = pessoas.get(pessoaId)
    const empresa = empresas.get(pessoa?.empresaId ?? '')
    const motivo = motivoDeNaoCredenciar({
      pessoa,
      empresa,
      evento,
      jaTem: comCredencial.has(pessoaId),
      exigeCarteira: config?.exigirCarteiraAssinada === true,
    })
    // The two extra tests cover a person or company that was not found even when no reason came
    // back, and let the code below use both without null checks.
    if (motivo || !pessoa || !empresa) {
      recusadas.push({ nome: pessoa?.nome ?? 'uma pessoa', motivo: motivo ?? 'não está mais na equipe' })
      continue
    }
    const credencialId = novoId()
    // Name, role, company and plate are copied, so the credential keeps what they were at issue if
    // the person's record changes later.
    t.criar(`${raiz}/terceiros_credenciais/${credencialId}`, {
      eventoId: evento.id,
      localId: evento.localId,
      empresaId: empresa.id,
      pessoaId,
      pessoaNome: pessoa.nome,
      funcao: pessoa.funcao,
      empresaNome: empresa.nome,
      placa: pessoa.placa,
      zonas: pedido.zonas.filter(Boolean),
      status: 'autorizada',
      criadaEm: agoraEmISO(),
      eventoNome: evento.nome,
      localNome: evento.localNome,
      eventoData: evento.data,
    })
    t.criar(`${raiz}/terceiros_segredos/${credencialId}`, {
      segredo: escreverSegredo(randomBytes(20)),
      token: novoId(32),
    } satisfies SegredoDaCredencial)
    feitas.push(credencialId)
  }
  return { feitas, recusadas }
}

export default funcao({
  entrada: z.union([novas, acao]),
  // The same right is asked for every action, including `link`, which only reads.
  quem: ator => cuidaDaOperacao(ator, 'editar'),
  executar: (pedido, { banco, ator }) =>
    banco.transacao(t => ('acao' in pedido ? agirNaCredencial(t, ator, pedido) : credenciar(t, ator, pedido))),
})
