/*
 * Supplies the steps that payroll transactions share: watching the records a month depends on,
 * keeping a copy of a closed version, and noting the action in the trail. Each step that touches
 * data works through the transaction passed in, so the caller decides when it starts and what else
 * goes into it.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { buscasDaFolha } from '../../calculo/registrosDaFolha'
import { FOLHA_COM_LINHAS, partesDoIdDaFolha, VERSAO_COM_LINHAS } from '../../folhaFechada'
import { lerLancamentosDoMes } from '../../lancamentos/servidor/lerLancamentosDoMes'
import type { VersaoAGuardar } from '../reabertura'

/**
 * Uses || rather than ??, so an empty name also falls through to the email, and an empty email to
 * 'DP'.
 */
export const quemAssina = ({ nome, email }: Ator): string => nome || email || 'DP'

/** Lidos só para a transação os vigiar: se um fechamento, um lançamento ou outro pagamento entrar, ela roda de novo. */
export async function vigiarOMes(t: Transacao, ambiente: string, competencia: Mes): Promise<void> {
  for (const colecao of [FOLHA_COM_LINHAS.colecao, 'adiantamentos_fechados'])
    await t.buscar(caminhoDaColecao(ambiente, colecao), { filtros: [['competencia', '==', competencia]] })
  const { complementares, complementaresDoMes, rescisoes } = buscasDaFolha(competencia)
  for (const { colecao, filtros } of [complementares, complementaresDoMes, rescisoes])
    await t.buscar(caminhoDaColecao(ambiente, colecao), { filtros })
  await lerLancamentosDoMes(t, ambiente, competencia)
}

export async function guardarVersao(t: Transacao, ambiente: string, versao: VersaoAGuardar | null): Promise<void> {
  // A null version means there is nothing to keep. A version whose id is already stored stays as
  // it was first written, so a repeated call does not overwrite the earlier copy.
  if (!versao || (await t.ler(`${caminhoDaColecao(ambiente, VERSAO_COM_LINHAS.colecao)}/${versao.id}`))) return
  await gravarComLinhas(t, ambiente, VERSAO_COM_LINHAS, versao.id, versao.corpo)
}

export function anotarNoMes(t: Transacao, ator: Ator, id: string, resumo: string): void {
  const alvo = `Folha de ${mesBr(partesDoIdDaFolha(id).competencia)}`
  anotarAcaoNaTrilha(t, ator, { colecao: FOLHA_COM_LINHAS.colecao, docId: id, alvo, resumo })
}
