/*
 * Carries out one requested action on an invoice, picked by `acao`, and answers with a text for
 * the person who asked. Requests about receipts and about launching or correcting an invoice go to
 * their own modules; the others reach `agir`, which works on the invoice that `porNaMesa` loads in
 * the same transaction. What exceeds the approval limit is refused there, and `executar-pedido`
 * carries out a request filed earlier for someone else to approve.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { abatimentoPedeAprovacao } from '../aprovar/abatimentoPedeAprovacao'
import { precisaDeAprovacao, recusaDoMotivo } from '../aprovar/alcadaDoFaturamento'
import { cuidaDoFaturamento } from '../direitos'
import { faturaAConferir } from '../emitir/auditoriaDoFaturamento'
import { cancelarFatura } from './cancelarFatura'
import { agirNoLancamento, ehDeLancamento, entradasDoLancamento } from './criarECorrigir'
import { executarPedido } from './executarPedido'
import { type FaturaNaMesa, gravarFatura, porNaMesa } from './faturaNaMesa'
import { cancelarNota, dadosDaNota, lancarNota } from './notasDeCredito'
import { agirNoRecebimento, ehDeRecebimento, entradasDoRecebimento } from './recebimentos'

const motivo = z.string().trim().max(2_000)
const daFatura = z.object({ faturaId: umId })

const entradasDoControle = [
  daFatura.extend({ acao: z.enum(['cancelar', 'excluir']), motivo, recebidoVistoCentavos: z.int().optional() }),
  daFatura.extend({ acao: z.literal('conferir-auditoria') }),
  daFatura.extend({ acao: z.literal('lancar-nota-de-credito'), nota: dadosDaNota, chave: umId }),
  daFatura.extend({ acao: z.literal('cancelar-nota-de-credito'), notaId: umId, motivo }),
  daFatura.extend({ acao: z.literal('executar-pedido'), pedidoId: umId, valorVistoCentavos: z.number() }),
] as const

/**
 * The three lists share one discriminator, so an `acao` value must not appear in two of them: zod
 * rejects a union with a repeated one.
 */
const entrada = z.discriminatedUnion('acao', [...entradasDoControle, ...entradasDoLancamento, ...entradasDoRecebimento])

const PASSA_DA_ALCADA = 'Isto passa da alçada do faturamento — peça a aprovação de outra pessoa.'

async function agir(mesa: FaturaNaMesa, pedido: z.output<(typeof entradasDoControle)[number]>): Promise<string> {
  const alcada = mesa.travas.cfgFat?.alcada
  switch (pedido.acao) {
    case 'cancelar':
    case 'excluir': {
      recusarSe(recusaDoMotivo(pedido.motivo))
      if (precisaDeAprovacao('cancelar-fatura', mesa.fatura, alcada).precisa) throw recusa(PASSA_DA_ALCADA)
      // Cancelling and deleting pass the same checks and the same function; the flag tells them
      // apart.
      const exclusao = pedido.acao === 'excluir'
      const { motivo, recebidoVistoCentavos } = pedido
      const oQueFica = await cancelarFatura(mesa, exclusao, motivo, mesa.ator, recebidoVistoCentavos)
      return exclusao
        ? `Fatura excluída e fora de todas as contas. Está em Financeiro → Lançamentos excluídos.${oQueFica}`
        : `Fatura cancelada.${oQueFica}`
    }
    case 'conferir-auditoria':
      // An invoice with nothing to check is not written to, yet gets the same answer.
      if (faturaAConferir(mesa.fatura))
        gravarFatura(mesa, { auditoriaConferida: { em: agoraEmISO(), por: mesa.ator.nome } })
      return 'Fatura conferida.'
    case 'lancar-nota-de-credito':
      // The check takes the whole invoice because earlier credits count: with a limit of 100,00
      // and 60,00 already credited, another 40,01 is refused.
      if (abatimentoPedeAprovacao(mesa.fatura, pedido.nota.valorCentavos, alcada)) throw recusa(PASSA_DA_ALCADA)
      return lancarNota(mesa, pedido.nota, mesa.ator.nome)
    case 'cancelar-nota-de-credito':
      return cancelarNota(mesa, pedido.notaId, pedido.motivo)
    case 'executar-pedido':
      return executarPedido(mesa, pedido.pedidoId, pedido.valorVistoCentavos)
  }
}

export default funcao({
  entrada,
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  executar(pedido, contexto) {
    async function corpo(t: FaturaNaMesa['t']): Promise<{ texto: string; faturaId?: string }> {
      // The two guards come first: what they leave over is the type that `agir` accepts.
      if (ehDeRecebimento(pedido)) return { texto: await agirNoRecebimento(t, contexto.ator, pedido) }
      if (ehDeLancamento(pedido)) return agirNoLancamento(t, contexto, pedido)
      return { texto: await agir(await porNaMesa(t, contexto.ator, pedido.faturaId), pedido) }
    }
    // Requests with a `chave` run once per key, so sending the same credit note twice stores one;
    // the others run in a plain transaction.
    return 'chave' in pedido ? contexto.umaVez(pedido.chave, corpo) : contexto.banco.transacao(corpo)
  },
})
