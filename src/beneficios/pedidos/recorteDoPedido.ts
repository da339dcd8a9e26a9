/*
 * Helpers that narrow order proposals to one operator and shape their data for selection lists,
 * leaving their input untouched.
 */
import { compararTexto } from '@/data/texto/basico'
import type { CompraDaPessoaNoMes, PropostaDoPedido } from './tipos'

type DaOperadora = Pick<PropostaDoPedido, 'operadora' | 'operadoraNome'>

export const filtrarPorOperadora = <P extends DaOperadora>(propostas: readonly P[], operadora: string): P[] =>
  propostas.filter(proposta => !operadora.trim() || proposta.operadora === operadora.trim())

/**
 * A card with a zero load does not count, so a person whose jae entry carries 0 centavos is left
 * out when filtering by jae.
 */
export const temCargaNaOperadora = ({ porCartao }: Pick<CompraDaPessoaNoMes, 'porCartao'>, operadora: string) =>
  !operadora || porCartao.some(({ sistema, carregarCentavos }) => sistema === operadora && carregarCentavos > 0)

export function operadorasDasPropostas(propostas: readonly DaOperadora[]): { id: string; nome: string }[] {
  const nomes = new Map<string, string>()
  // The first occurrence fixes the name: if flash comes unnamed first and named later, the id
  // stays as its label.
  for (const { operadora, operadoraNome } of propostas)
    if (operadora && !nomes.has(operadora)) nomes.set(operadora, operadoraNome || operadora)
  return [...nomes].map(([id, nome]) => ({ id, nome })).sort((a, b) => compararTexto(a.nome, b.nome))
}

export function pessoaParaEscolha(
  { func, posto, escala }: Pick<CompraDaPessoaNoMes, 'func' | 'posto' | 'escala'>,
  nomeDoCliente: (id: string) => string | null | undefined,
) {
  const clienteId = posto?.clienteId ?? ''
  const principal = {
    postoId: posto?.id ?? '',
    postoNome: posto?.nome ?? '',
    clienteId,
    clienteNome: (clienteId && nomeDoCliente(clienteId)) || '',
  }
  // Without a posto, principal still exists with empty strings, but lotacoes is empty.
  return { ficha: func, principal, lotacoes: posto ? [principal] : [], jornada: escala?.tipoJornada ?? null }
}
