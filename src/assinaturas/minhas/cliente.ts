/*
 * Carries the calls of these screens to two server functions, one for the person's own documents
 * and one for the batch. The listing is normalised before its links are completed, while the
 * answers of the other calls are taken on their declared types.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { inteiro } from '../cliente'
import type { AcoesDeMinhasAssinaturas, AcoesDoLote, AndamentoDoLote, Atende, Contrato } from '../contratos'
import { type MinhaCaixa, normalizarMinhasAssinaturas } from './caixa'

type QualquerAcao = Atende<Contrato<object, unknown>>
const chamarMinhas = noServidor<QualquerAcao>('minhasAssinaturas')
const chamarLote = noServidor<QualquerAcao>('assinaturaLote')

/** Sem endereço público configurado, o começo do link é o desta página. */
const comecoDaqui = (link: unknown) => (typeof link === 'string' && link.startsWith('/') ? inteiro(link) : link)

export async function buscarMinhasAssinaturas(): Promise<MinhaCaixa> {
  const caixa = normalizarMinhasAssinaturas(await chamarMinhas({ acao: 'listar' }))
  // The cast holds because normalising has already dropped items whose link is not a string.
  const pendentes = caixa.pendentes.map(item => ({ ...item, link: comecoDaqui(item.link) as string }))
  return { ...caixa, pendentes }
}

export async function linkParaAssinar(envelopeId: string): Promise<string> {
  const pedido = { acao: 'link', envelopeId }
  const { link } = (await chamarMinhas(pedido)) as AcoesDeMinhasAssinaturas['link']['responde']
  return inteiro(link)
}

/**
 * "acao" comes after the spread, so a field of that name in the data can't replace the requested
 * action.
 */
export const pedirAoLote = <A extends keyof AcoesDoLote>(
  acao: A,
  dados: AcoesDoLote[A]['pede'],
): Promise<AcoesDoLote[A]['responde']> => chamarLote({ ...dados, acao }) as Promise<AcoesDoLote[A]['responde']>

/** Assina os seguintes; repetido, nenhum documento é assinado duas vezes. */
export const continuarLote = (loteId: string): Promise<AndamentoDoLote> => pedirAoLote('continuar', { loteId })
