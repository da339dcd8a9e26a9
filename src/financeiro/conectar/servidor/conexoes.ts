/*
 * Shared ground for the server functions of bank connections: which aggregator serves an
 * environment, where the records live and who may touch them. The functions that receive a
 * conexaoId from the screen pass through conexaoAoAlcance before acting on it.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { ContaFinanceira } from '../../contas/tipos'
import type { ConexaoBancaria } from '../tipos'
import type { Agregador } from './agregador'
import { bancoDeEnsaio } from './bancoDeEnsaio'

/**
 * Clears the link along with the source: contasDaConexao finds accounts by conexaoId, and
 * bancoVincularConta refuses one that still has it.
 */
export const VOLTA_AO_ARQUIVO = { origemDados: 'ofx', conexaoId: '', contaNoProvedor: '' } as const

/**
 * Null means no aggregator: bancoConectar reports it, the daily routine skips the environment, and
 * exigirAgregador turns it into a refusal.
 */
export const agregadorDo = (orgId: string): Agregador | null =>
  orgId === AMBIENTE_DE_DEMONSTRACAO ? bancoDeEnsaio : null

export function exigirAgregador(orgId: string): Agregador {
  const agregador = agregadorDo(orgId)
  if (!agregador) throw recusa('Open Finance não configurado: faltam as credenciais do agregador.')
  return agregador
}

export const caminhoDaConexao = (orgId: string, id: string) => `orgs/${orgId}/bancos_conexoes/${id}` as const

export const contasDaConexao = (leitor: Banco | Transacao, orgId: string, conexaoId: string) =>
  leitor.buscar<ContaFinanceira>(`orgs/${orgId}/contas_financeiras`, { filtros: [['conexaoId', '==', conexaoId]] })

/** Só mexe numa ligação quem alcança as empresas de todas as contas dela. */
export async function conexaoAoAlcance(contexto: Contexto, id: string, leitor: Banco | Transacao = contexto.banco) {
  const { orgId } = contexto.ator
  const conexao = await leitor.ler<ConexaoBancaria>(caminhoDaConexao(orgId, id))
  if (!conexao) throw recusa('Este banco não está mais ligado.')
  const contas = await contasDaConexao(leitor, orgId, id)
  await conferirLimites(contexto, { empresa: contas.map(({ empresaId }) => empresaId) })
  return { conexao, contas }
}
