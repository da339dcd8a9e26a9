/*
 * Refuses to turn a bank line into a loose receipt when an active grouped charge explains the
 * money. Charges and their candidate invoices go through the same suggestion logic twice, first
 * without the registries and then with them, and the second answer decides.
 */
import { somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { CobrancaAgrupada } from '@/faturamento/cobrar/agrupada/tipos'
import type { Fatura } from '@/faturamento/tipos'
import { recusarSe } from '../../casar/recusa'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { JANELA_DE_DIAS } from '../../casar/titulo'
import { type PorDocumento, quemSeConhece } from '../donoDoDocumento'
import { recusaDoRecebimentoAvulso, sugestaoDaCobranca } from '../sugestaoDaCobranca'
import { lerCadastros } from './recusarOJaLancado'

export async function recusarDinheiroDeCobranca(mesa: LinhaNaMesa): Promise<void> {
  const { t, raiz, linha, conta } = mesa
  const cobrancas = await t.buscar<CobrancaAgrupada>(`${raiz}/cobrancas_agrupadas`, {
    filtros: [['status', '==', 'ativa']],
  })
  if (!cobrancas.length) return
  // Open invoices are read whatever their age, while paid ones must lie within JANELA_DE_DIAS days
  // either side of the line.
  const abertas = await t.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['status', '==', 'Emitida']] })
  const pagas = await t.buscar<Fatura>(`${raiz}/faturas`, {
    filtros: [
      ['dataPagamento', '>=', somarDias(linha.data, -JANELA_DE_DIAS)],
      ['dataPagamento', '<=', somarDias(linha.data, JANELA_DE_DIAS)],
    ],
  })
  const faturas = mapaPorId([...abertas, ...pagas])
  const recusa = (cadastrados?: PorDocumento) =>
    recusaDoRecebimentoAvulso(
      sugestaoDaCobranca({ transacao: linha, cobrancas, faturas, contaId: conta?.id, cadastrados }),
    )
  // With nothing to refuse, the client and supplier registries are not read.
  if (!recusa()) return
  const { clientes, fornecedores } = await lerCadastros(mesa)
  recusarSe(recusa(quemSeConhece(clientes, fornecedores)))
}
