/*
 * Decides whether a write to a proposal document may go through, next to two lists of its field
 * names, the second built from the first. The rule goes in order: who is asking, then whether this
 * is a deletion, then whether status and public link stay within what is allowed.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'

/** O que o envio, o link e o contrato dizem: a página só lê. */
export const SO_DO_SERVIDOR_NA_PROPOSTA = [
  'numero',
  'clienteEmail',
  'valores',
  'papelEnviado',
  'enviadaPorUid',
  'aceite',
  'contratoGeradoId',
  'visualizacoes',
  'primeiraVisualizacaoEm',
  'ultimaVisualizacaoEm',
  'leiturasSessoes',
  'ultimaLeituraEm',
]

export const CAMPOS_DA_LISTA = [
  ...SO_DO_SERVIDOR_NA_PROPOSTA.filter(campo => campo !== 'papelEnviado'),
  'status',
  'clienteId',
  'clienteNome',
  'empresaId',
  'oportunidadeId',
  'local',
  'itens',
  'validadeDias',
  'prazoContratoMeses',
  'inicioVigencia',
  'regime',
  'tokenPublico',
  'criadoEm',
  'atualizadoEm',
]

const TOKEN_DO_LINK = /^[0-9a-f]{40}$/

/** O link nasce no envio; daí em diante, quem vende só o troca por outro. */
const linkValido = ({ antes, depois }: MudancaDeDocumento): boolean =>
  antes?.tokenPublico === depois?.tokenPublico ||
  (!!antes?.tokenPublico && typeof depois?.tokenPublico === 'string' && TOKEN_DO_LINK.test(depois.tokenPublico))

export function escreveProposta(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  if (!temPapel(quem, ...DINHEIRO) || !atorPodeMudar(quem, mudanca)) return false
  // A deletion is settled here: with papelEnviado set, recusarSe receives the message; otherwise
  // it receives false and the next line allows it.
  recusarSe(!depois && !!antes?.papelEnviado && 'Esta proposta já foi enviada ao cliente, e já não se exclui.')
  if (!depois) return true
  // A new document must be 'Rascunho' and carry no tokenPublico; an existing one must keep its
  // status.
  return depois.status === (antes?.status ?? 'Rascunho') && linkValido(mudanca)
}
