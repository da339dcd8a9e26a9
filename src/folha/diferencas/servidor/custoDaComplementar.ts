/*
 * Creates the accounts payable entries of a complementary payroll and cancels them when that
 * payroll is cancelled. Both paths end in gravarTodas, which turns the first refusal into an error
 * so that the caller's transaction fails as a whole. Nothing is committed here: the caller owns
 * the transaction.
 */
import { recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { camposDoCancelamento } from '@/data/lancamentos/conciliarDespesaEsperada'
import { type Despesa, type EscritaDeDespesa, ORIGEM_DA_COMPLEMENTAR } from '@/data/lancamentos/despesa'
import { type AjustesDoCaixa, diasDeVencimento } from '@/financeiro/projecao/ajustesDoCaixa'
import { gravarDespesas } from '@/financeiro/servidor/gravarDespesas'
import type { Ator } from '@/sessao/permissoes/ator'
import { contasDaComplementar, prefixoDasContasDaComplementar } from '../../contas/contasDaComplementar'
import type { FolhaFechada } from '../../folhaFechada'
import type { FolhaComplementar } from '../tipos'

/** A complementar e as contas dela valem juntas, ou nenhuma vale. */
async function gravarTodas(t: Transacao, ator: Ator, operacoes: EscritaDeDespesa[]): Promise<void> {
  // An empty list skips the write and leaves recusa undefined, so no refusal message is built.
  const [recusa] = operacoes.length ? (await gravarDespesas(t, ator, operacoes)).recusas : []
  recusarSe(recusa && `No Contas a Pagar: ${recusa.erro}`)
}

export async function lancarOCusto(t: Transacao, ator: Ator, complementar: FolhaComplementar, fechada: FolhaFechada) {
  const ajustes = await t.ler<AjustesDoCaixa>(`orgs/${ator.orgId}/financeiro_config/caixa`)
  const dp = await t.ler<Partial<ParametrosDoDp>>(`orgs/${ator.orgId}/config/dp`)
  const { compromissos } = diasDeVencimento(ajustes, dp?.feriadosExtras)
  await gravarTodas(t, ator, contasDaComplementar(complementar, fechada, compromissos))
}

export async function cancelarOCusto(t: Transacao, ator: Ator, complementarId: string, motivo: string): Promise<void> {
  // The query narrows by origin alone. Which payroll an expense belongs to is read from its id
  // prefix below, where those already cancelled are also left out so their cancellation data isn't
  // overwritten.
  const contas = await t.buscar<Despesa>(`orgs/${ator.orgId}/despesas`, {
    filtros: [['origem', '==', ORIGEM_DA_COMPLEMENTAR]],
  })
  const campos = camposDoCancelamento(motivo, ator.nome, agoraEmISO())
  const operacoes = contas
    .filter(({ id, status }) => id.startsWith(prefixoDasContasDaComplementar(complementarId)) && status !== 'Cancelada')
    .map(({ id }): EscritaDeDespesa => ({ op: 'mudar', id, campos }))
  await gravarTodas(t, ator, operacoes)
}
