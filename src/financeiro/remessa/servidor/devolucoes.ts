/*
 * Two ways for an account to go back a step: a refused one returns to the approval queue, and one
 * already in a bank file leaves it. Both work on the despesa of the open mesa and write through
 * mudarADespesa, passing undefined for the field that held the account back.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type DespesaNaMesa, mudarADespesa } from '../../servidor/despesaNaMesa'
import { recusaDaRetirada } from '../recusaDaRemessa'

export const entradaDoReenvio = z.object({ acao: z.literal('reenviar') })

export const entradaDaRetirada = z.object({
  acao: z.literal('tirar-da-remessa'),
  motivo: z.string().max(2000),
  /** O arquivo de que se quer tirar: se a conta já foi noutro, ela fica nele. */
  arquivoVisto: z.string().max(200),
})

export function reenviarParaAprovacao(mesa: DespesaNaMesa): void {
  const { recusaDoPagamento: anterior, observacao } = mesa.despesa
  if (!anterior) throw recusa('Esta conta não está recusada.')
  const linha = `Reenviada para aprovação por ${mesa.ator.nome || 'alguém'} em ${diaBr(hoje())} (recusa anterior: ${anterior.porNome} — "${anterior.motivo}").`
  // The filter avoids a blank first line when the account had no observacao.
  mudarADespesa(mesa, { recusaDoPagamento: undefined, observacao: [observacao, linha].filter(Boolean).join('\n') })
}

export function tirarDaRemessa(
  mesa: DespesaNaMesa,
  { motivo, arquivoVisto }: z.output<typeof entradaDaRetirada>,
): void {
  recusarSe(recusaDaRetirada(motivo))
  const { remessa, remessasHistorico = [] } = mesa.despesa
  // An account that is in no file needs nothing, so a repeated request ends quietly.
  if (!remessa) return
  if (remessa.arquivo !== arquivoVisto)
    throw recusa(`Esta conta agora está no arquivo ${remessa.arquivo}. Confira de novo.`)
  const cancelada = { ...remessa, canceladaEm: hoje(), canceladaMotivo: motivo.trim() }
  // The cancelled copy is added to the history beside the entry written when the file was
  // generated; it does not replace it.
  mudarADespesa(mesa, { remessa: undefined, remessasHistorico: [...remessasHistorico, cancelada] })
}
