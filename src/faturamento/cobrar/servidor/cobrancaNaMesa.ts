/*
 * Loads a grouped charge with its invoices and keeps its stored resumo current.
 * lerFaturasDaCobranca serves both paths and takes either the database or a transaction, so a
 * caller inside a transaction keeps its reads there. cobrancaNaMesa checks that the charge exists,
 * then that the actor reaches it, and only then reads the invoices; refazerResumoDaCobranca does
 * not check who asks.
 */
import { iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { Fatura } from '../../tipos'
import { resumoDaCobranca } from '../agrupada/situacaoDaCobranca'
import { COBRANCA_SUMIU, type CobrancaAgrupada } from '../agrupada/tipos'

type Leitor = Pick<Banco | Transacao, 'ler'>

export async function lerFaturasDaCobranca(leitor: Leitor, raiz: string, { faturaIds }: CobrancaAgrupada) {
  const faturas = await Promise.all(faturaIds.map(id => leitor.ler<Fatura>(`${raiz}/faturas/${id}`)))
  // Ids whose invoice no longer exists are dropped, so the map can hold fewer entries than
  // faturaIds.
  return mapaPorId(faturas.filter(fatura => fatura !== null))
}

/** Só grava quando ele mudou. */
export const refazerResumoDaCobranca = (banco: Banco, raiz: string, id: string): Promise<void> =>
  banco.transacao(async t => {
    const caminho = `${raiz}/cobrancas_agrupadas/${id}` as const
    const cobranca = await t.ler<CobrancaAgrupada>(caminho)
    if (cobranca?.status !== 'ativa') return
    // The result also depends on today's date, so it can differ from the stored one with no
    // invoice changed.
    const resumo = resumoDaCobranca(cobranca, await lerFaturasDaCobranca(t, raiz, cobranca), hoje())
    if (!iguais(resumo, cobranca.resumo)) t.atualizar(caminho, { resumo })
  })

export function exigirAlcanceDaCobranca(ator: Ator, { id, empresaId, pagadorClienteId }: CobrancaAgrupada): void {
  // The check sees just the id, the company and the payer; a limit on another field would need it
  // passed here.
  if (!estaAoAlcance('cobrancas_agrupadas', ator, { id, dados: { empresaId, pagadorClienteId } }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta cobrança.')
}

export async function cobrancaNaMesa(leitor: Leitor, ator: Ator, id: string) {
  const raiz = `orgs/${ator.orgId}`
  const cobranca = await leitor.ler<CobrancaAgrupada>(`${raiz}/cobrancas_agrupadas/${id}`)
  if (!cobranca) throw recusa(COBRANCA_SUMIU)
  exigirAlcanceDaCobranca(ator, cobranca)
  return { raiz, cobranca, faturas: await lerFaturasDaCobranca(leitor, raiz, cobranca) }
}
