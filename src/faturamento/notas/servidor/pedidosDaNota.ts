/*
 * Serves what a user asks of an invoice: issue, replace, cancel or ask again for the answer. The
 * first three run in one transaction that reads the invoice's data, applies the rules and the
 * user's reach, and then writes the new state and a trail entry. Issuing and replacing share the
 * path from lerContextoDaNota through rascunhoQuePodeSair to porNaFila. Nothing here sends the
 * invoice itself: the functions leave a document with a new chamada, and return the sentence to
 * show the user.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import { avisoDaNotaDeclarada } from '@/esocial/reinf/servidor/avisoDaNotaDeclarada'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { idDoPedidoDoFaturamento, precisaDeAprovacao } from '../../aprovar/alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento } from '../../aprovar/tipos'
import { clientesQueTeve } from '../../contratos/contratoNoMes'
import type { ControleDoFaturamento } from '../../fechamento/controle'
import { dadosFiscaisDaEmpresa } from '../../fiscal/dadosFiscaisDaEmpresa'
import { INTERMEDIARIO_NAO_CONFIGURADO } from '../../fiscal/intermediario'
import { lerServicosFiscais } from '../../fiscal/lerServicosFiscais'
import { gravarFatura, porNaMesa } from '../../servidor/faturaNaMesa'
import type { Contrato, NotaFiscalServico as Nota } from '../../tipos'
import { contextoDaNota } from '../contextoDaNota'
import { type ContextoDaNota, montarRascunhoDaNota } from '../montarRascunhoDaNota'
import { conferirMotivoDaNota, emLatin1 } from '../motivoDaNota'
import { novaNota } from '../novaNota'
import { opcaoPeloSimples } from '../opcaoPeloSimples'
import { bloqueia } from '../problemas'
import { podeCancelarNota, podeEmitirNota, podeSubstituirNota } from '../regrasDaNota'
import { notaEmAndamento, numeroDaNota } from '../situacaoDaNota'
import type { CodigoDaSubstituicao, RascunhoDaNota } from '../tipos'
import { caminhoDaNota, notasDaFatura, proximaDps } from './guardados'
import { certificadoDaNota } from './sefin'

const raizDe = ({ orgId }: Ator) => `orgs/${orgId}`

/**
 * Takes anything that can read, so it serves a transaction and, in consultarNota, the database
 * itself. The reach is judged by the company and client stored in the note, hence the read comes
 * first.
 */
export async function notaAoAlcance(leitor: Pick<Transacao, 'ler'>, ator: Ator, notaId: string): Promise<Nota> {
  const nota = await leitor.ler<Nota>(caminhoDaNota(raizDe(ator), notaId))
  if (!nota) throw recusa('Nota não encontrada.')
  const dados = { empresaId: nota.empresaId, clienteId: nota.clienteId }
  if (!estaAoAlcance('notas_fiscais', ator, { id: notaId, dados }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta nota.')
  return nota
}

export async function lerContextoDaNota(t: Transacao, ator: Ator, faturaId: string): Promise<ContextoDaNota> {
  const { fatura, raiz } = await porNaMesa(t, ator, faturaId)
  // Gives a list of one or none, the form contextoDaNota takes. Without an id there is no read at
  // all.
  const ler = async <T>(colecao: string, id: string | undefined) => {
    const lido = id ? await t.ler<T>(`${raiz}/${colecao}/${id}`) : null
    return lido ? [lido] : []
  }
  const contratos = await ler<Contrato>('contratos', fatura.contratoId)
  const [config = null] = await ler<object>('config', 'servicos_fiscais')
  // Os postos vão com o contrato que passa a outro cliente; a nota de um mês de antes ainda é do lugar deles.
  const deQuemSao = [...new Set([fatura.clienteId, ...contratos.flatMap(clientesQueTeve)])]
  // The company comes from the fatura, or else from its contract. A fatura with a postoId needs
  // just that post; without one, the posts of every client the contract has had are fetched, along
  // with those of the fatura's own client.
  return contextoDaNota(fatura, {
    contratos,
    empresas: await ler<Empresa>('empresas', fatura.empresaId || contratos[0]?.empresaId),
    clientes: await ler<Cliente>('clientes', fatura.clienteId),
    postos: fatura.postoId
      ? await ler<Posto>('postos', fatura.postoId)
      : await t.buscar<Posto>(`${raiz}/postos`, { filtros: [['clienteId', 'in', deQuemSao]] }),
    config: lerServicosFiscais(config),
    hoje: hoje(),
  })
}

/** O servidor monta a nota de novo: da página só vem o id da fatura. */
async function rascunhoQuePodeSair(contexto: Contexto, daNota: ContextoDaNota): Promise<RascunhoDaNota> {
  const { banco, ator } = contexto
  // Problems come back as a list, and the first blocking one becomes the refusal, with its remedy.
  // A draft may also be missing without any blocking problem, which is why both are tested.
  const { rascunho, problemas } = montarRascunhoDaNota(daNota, await baseDoAmbiente(banco, ator.orgId))
  const bloqueio = problemas.find(bloqueia)
  if (bloqueio || !rascunho)
    throw recusa(bloqueio ? `${bloqueio.texto} ${bloqueio.comoCorrigir}` : 'A nota ainda não fecha.')
  if (rascunho.provedor === 'focus') throw recusa(INTERMEDIARIO_NAO_CONFIGURADO)
  // The certificate is loaded only for its checks and then dropped: a missing or expired one stops
  // the request now, before anything is queued.
  if (rascunho.provedor === 'nacional') await certificadoDaNota(contexto, ator.orgId, daNota.empresa!)
  return rascunho
}

const anotar = (t: Transacao, ator: Ator, nota: Nota, resumo: string) =>
  anotarAcaoNaTrilha(t, ator, { colecao: 'notas_fiscais', docId: nota.id, alvo: nota.tomador.nome, resumo })

/**
 * Creates the note document from an approved draft, inside the caller's transaction. The DPS
 * number is taken here, after the draft has passed its checks, so callers must not come with one
 * that can still be refused.
 */
async function porNaFila(
  t: Transacao,
  ator: Ator,
  { fatura, empresa }: ContextoDaNota,
  rascunho: RascunhoDaNota,
  substituicao: Pick<Nota, 'substitui' | 'substituicao'> = {},
): Promise<Nota> {
  const nota = novaNota(rascunho, {
    id: novoId(),
    faturaId: fatura.id,
    empresaId: empresa!.id,
    clienteId: fatura.clienteId,
    numeroDps: await proximaDps(t, raizDe(ator), rascunho),
    criadaEm: agoraEmISO(),
  })
  // The id lives in the document's path and is left out of its fields.
  const { id, ...dados } = nota
  // chamada gets a new id on each request, so the write changes the document even when nothing
  // else differs; consultarNota writes this field alone.
  t.criar(caminhoDaNota(raizDe(ator), id), { ...dados, ...substituicao, chamada: novoId() })
  // The context's fatura may carry other retentions than the stored one. They are written back
  // only if they differ, so that fatura and note agree.
  const mesa = await porNaMesa(t, ator, fatura.id)
  const { retencoes } = fatura
  if (!iguais(retencoes, mesa.fatura.retencoes)) gravarFatura(mesa, { retencoes })
  return nota
}

const SIMULADA = 'Nota simulada: nada foi à prefeitura.'

export const emitirNota = (
  { faturaId, apesarDaNotaDeFora }: { faturaId: string; apesarDaNotaDeFora?: boolean },
  contexto: Contexto,
): Promise<string> =>
  contexto.banco.transacao(async t => {
    const { ator } = contexto
    const daNota = await lerContextoDaNota(t, ator, faturaId)
    const { ambiente } = dadosFiscaisDaEmpresa(daNota.empresa)
    // The rule looks at the other notes of the same fatura, read in this transaction along with
    // the note about to be created.
    recusarSe(podeEmitirNota(daNota.fatura, await notasDaFatura(t, raizDe(ator), faturaId), ambiente).motivo)
    // A number recorded from outside the system stops the request until the caller repeats it with
    // apesarDaNotaDeFora.
    if (daNota.fatura.numeroNotaFiscal && !apesarDaNotaDeFora)
      throw recusa(`Esta fatura já tem a nota nº ${daNota.fatura.numeroNotaFiscal}, emitida fora do sistema.`)
    const nota = await porNaFila(t, ator, daNota, await rascunhoQuePodeSair(contexto, daNota))
    anotar(t, ator, nota, `NFS-e pedida para a fatura ${daNota.fatura.numero || faturaId} (${numeroDaNota(nota)})`)
    return nota.simulada ? SIMULADA : 'Nota enviada à prefeitura.'
  })

/**
 * Returns the refusal for the first forbidden change, in the order of the keys, or null. The keys
 * are the very words put in the sentence, so they must read well after "não pode mudar".
 */
function oQueASubstitutaNaoMuda(antiga: Nota, nova: RascunhoDaNota): string | null {
  const a = antiga.servico
  const b = nova.servico
  // Taxpayer and value are locked only when the option is not 1. With option 1, going from 100,000
  // to 90,000 cents passes; with 2 or 3 it is refused.
  const doSimples = opcaoPeloSimples(nova) !== 1
  const mudancas = {
    'a empresa, o caminho nem o ambiente':
      antiga.prestador.cnpj !== nova.prestador.cnpj ||
      antiga.provedor !== nova.provedor ||
      antiga.ambiente !== nova.ambiente,
    'a competência': antiga.competencia !== nova.competencia,
    'o código do serviço': a.cTribNac !== b.cTribNac || a.cTribMun !== b.cTribMun,
    'o local da prestação': a.municipioPrestacaoIbge !== b.municipioPrestacaoIbge,
    'o tomador, em empresa do Simples': doSimples && antiga.tomador.documento !== nova.tomador.documento,
    'o valor, em empresa do Simples': doSimples && antiga.valores.servicoCentavos !== nova.valores.servicoCentavos,
  }
  // When nothing changed, find gives undefined and the empty list leaves oQue undefined, which
  // ends as null.
  const [oQue] = Object.entries(mudancas).find(([, mudou]) => mudou) ?? []
  return oQue ? `A substituta não pode mudar ${oQue}. Cancele esta nota e emita outra.` : null
}

export const substituirNota = (
  { notaId, codigo, motivo }: { notaId: string; codigo: CodigoDaSubstituicao; motivo: string },
  contexto: Contexto,
): Promise<string> =>
  contexto.banco.transacao(async t => {
    const { ator } = contexto
    recusarSe(conferirMotivoDaNota(motivo))
    const antiga = await notaAoAlcance(t, ator, notaId)
    // The old note is checked before the new draft is built, so a note that can't be replaced is
    // refused for that reason first.
    recusarSe(podeSubstituirNota(antiga, await notasDaFatura(t, raizDe(ator), antiga.faturaId)).motivo)
    const daNota = await lerContextoDaNota(t, ator, antiga.faturaId)
    // No mês corrente a data de competência é a do dia, e a substituta tem de repetir a da antiga.
    const rascunho = { ...(await rascunhoQuePodeSair(contexto, daNota)), dataCompetencia: antiga.dataCompetencia }
    // Only the date was copied from the old note. The month in competencia is still the draft's
    // own, so a draft for another month is refused here.
    recusarSe(oQueASubstitutaNaoMuda(antiga, rascunho))
    // The old note is not touched yet: autorizarNota marks it as substituida when the new one is
    // authorised, so a refused replacement leaves it standing.
    const nota = await porNaFila(t, ator, daNota, rascunho, {
      substitui: antiga.id,
      substituicao: { chaveAcesso: antiga.chaveAcesso!, codigo, motivo: emLatin1(motivo) },
    })
    anotar(t, ator, nota, `Substituta da NFS-e ${numeroDaNota(antiga)} pedida: ${motivo}`)
    return nota.simulada
      ? SIMULADA
      : `Nota substituta enviada à prefeitura.${await avisoDaNotaDeclarada(t, raizDe(ator), antiga)}`
  })

/**
 * Passes in silence when the amount needs no approval, and otherwise demands an approved request
 * for this very note.
 */
async function conferirAlcada(t: Transacao, raiz: string, { id, valores }: Nota): Promise<void> {
  const valorCentavos = valores.servicoCentavos
  const controle = await t.ler<ControleDoFaturamento>(`${raiz}/config/faturamento`)
  if (!precisaDeAprovacao('cancelar-nfse', { valorCentavos }, controle?.alcada).precisa) return
  const pedido = await t.ler<PedidoDeAprovacaoDoFaturamento>(
    `${raiz}/faturamento_aprovacoes/${idDoPedidoDoFaturamento('cancelar-nfse', id)}`,
  )
  // The approved amount must equal the note's: approval for 100,000 cents does not cover 120,000.
  // A request that doesn't exist fails the first test.
  if (pedido?.status !== 'aprovado' || pedido.valorCentavos !== valorCentavos)
    throw recusa('Isto passa da alçada do faturamento — peça a aprovação de outra pessoa.')
}

/**
 * Records the wish to cancel and leaves the outcome open. The checks run from reason to reach,
 * rule and approval, and the update comes after them all.
 */
export const cancelarNota = (notaId: string, motivo: string, { banco, ator }: Contexto): Promise<string> =>
  banco.transacao(async t => {
    recusarSe(conferirMotivoDaNota(motivo))
    const raiz = raizDe(ator)
    const nota = await notaAoAlcance(t, ator, notaId)
    // Unlike the other rules, this one returns a verdict with pode, and motivo is used only when
    // that is false.
    const veredito = podeCancelarNota(nota, null, hoje(), await notasDaFatura(t, raiz, nota.faturaId))
    if (!veredito.pode) throw recusa(veredito.motivo)
    await conferirAlcada(t, raiz, nota)
    t.atualizar(caminhoDaNota(raiz, notaId), {
      situacao: 'cancelamento_solicitado',
      cancelamento: { em: agoraEmISO(), por: ator.nome, motivo: emLatin1(motivo) },
      chamada: novoId(),
    })
    anotar(t, ator, nota, `Cancelamento da NFS-e ${numeroDaNota(nota)} pedido: ${motivo}`)
    return nota.simulada ? SIMULADA : `Cancelamento pedido à prefeitura.${await avisoDaNotaDeclarada(t, raiz, nota)}`
  })

/**
 * Needs no transaction, since it changes chamada alone. A note no longer in progress is left as it
 * is, and the user is told that the answer is there.
 */
export async function consultarNota(notaId: string, { banco, ator }: Contexto): Promise<string> {
  if (!notaEmAndamento(await notaAoAlcance(banco, ator, notaId))) return 'Esta nota já tem resposta.'
  await banco.atualizar(caminhoDaNota(raizDe(ator), notaId), { chamada: novoId() })
  return 'Consultando: a resposta aparece na nota.'
}
