/*
 * Carries out a request that awaited approval on an invoice: cancelling or deleting it, issuing a
 * credit note or granting a discount. `executarPedido` reads the request again in the transaction
 * and checks it against the invoice, the approver and the amount seen; only then does `cumprir`
 * apply the effect. The request is marked and the trail written last, so a refusal inside
 * `cumprir` stops everything before the request changes state.
 */
import { recusa } from '@nuvem/comum/erros'
import { faturaCancelada, faturaPaga } from '@/data/empresa/faturas'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { NINGUEM_APROVA_O_PROPRIO } from '../aprovar/alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento as Pedido } from '../aprovar/tipos'
import { recebimentosDaFatura, saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { statusPeloSaldo } from '../fatura/situacaoDaFatura'
import { diaDaUltimaBaixa } from '../receber/diaDaUltimaBaixa'
import { saldoNoDiaPrevisto } from '../retencoes/retencoesNaBaixa'
import { cancelarFatura } from './cancelarFatura'
import { type FaturaNaMesa, gravarFatura } from './faturaNaMesa'
import { dadosDaNota, lancarNota } from './notasDeCredito'

async function cumprir(mesa: FaturaNaMesa, { acao, dados, motivo, porNome, porUid }: Pedido): Promise<string> {
  const aprovado = `aprovado por ${mesa.ator.nome}`
  if (acao === 'cancelar-fatura') {
    // Only a literal `true` deletes; a missing or different value means a plain cancellation.
    const exclusao = dados?.exclusao === true
    const oQueFica = await cancelarFatura(
      mesa,
      exclusao,
      `${motivo} (pedido de ${porNome}, ${aprovado})`,
      { uid: porUid, nome: porNome },
      inteiroPositivo(dados?.recebidoCentavos),
    )
    return `Fatura ${exclusao ? 'excluída' : 'cancelada'} (aprovado por você).${oQueFica}`
  }
  if (acao === 'nota-de-credito') {
    // Missing or incomplete data gives `undefined` here instead of a zod error, and the refusal
    // below can then tell the approver what to do.
    const nota = dadosDaNota.safeParse(dados).data
    if (!nota) throw recusa('O pedido não traz a nota de crédito inteira — recuse-o.')
    return `Nota de crédito lançada (aprovada por você). ${lancarNota(mesa, nota, `${porNome} (${aprovado})`)}`
  }
  if (acao !== 'desconto') throw recusa('Ação desconhecida.')
  if (faturaCancelada(mesa.fatura) || faturaPaga(mesa.fatura))
    throw recusa('Esta fatura não tem saldo em aberto — não há o que abater.')
  const descontoCentavos = inteiroPositivo(dados?.descontoCentavos)
  // The two balances can differ, and the larger one is the ceiling for the discount.
  const falta = Math.max(saldoDaFatura(mesa.fatura), saldoNoDiaPrevisto(mesa.fatura))
  // The request carries the new total discount, not an addition, so only the increase counts
  // against the balance. With 100,00 already granted and 30,00 owed, a total of 120,00 adds 20,00
  // and passes; 140,00 adds 40,00 and is refused.
  if (descontoCentavos - inteiroPositivo(mesa.fatura.descontoCentavos) > falta)
    throw recusa(
      `O cliente agora só deve ${formatarCentavos(falta)}, menos do que este desconto — recuse o pedido; quem pediu pede de novo com o valor de agora.`,
    )
  // Se o resto já entrou, não sobra o que receber: sem fechar aqui, ela ficaria vencida para sempre.
  const status = statusPeloSaldo({ ...mesa.fatura, descontoCentavos })
  const quitou = faturaPaga({ status })
  // While something is still owed this is `false`, and spreading it adds no field: status and
  // payment date stay as they were. Once settled, the date comes from the receipts already
  // recorded, not from the day of approval.
  const quitacao = quitou && { status, dataPagamento: diaDaUltimaBaixa(recebimentosDaFatura(mesa.fatura)) }
  const noMesFechado = gravarFatura(mesa, { descontoCentavos, ...quitacao })
  return quitou
    ? `Desconto aprovado e gravado na fatura — ela ficou quitada.${noMesFechado}`
    : 'Desconto aprovado e gravado na fatura — a baixa segue pelo "Receber" de sempre.'
}

/** O efeito e a marca de executado entram juntos, ou nenhum. */
export async function executarPedido(
  mesa: FaturaNaMesa,
  pedidoId: string,
  valorVistoCentavos: number,
): Promise<string> {
  const { t, ator, raiz, fatura } = mesa
  const caminho = `${raiz}/faturamento_aprovacoes/${pedidoId}` as const
  const pedido = await t.ler<Pedido>(caminho)
  // The id of the request arrives apart from the invoice, so a pending request that belongs to
  // another invoice is refused too.
  if (pedido?.status !== 'pendente' || pedido.faturaId !== fatura.id)
    throw recusa('Este pedido já não aguarda aprovação.')
  if (pedido.porUid === ator.uid) throw recusa(NINGUEM_APROVA_O_PROPRIO)
  if (pedido.valorCentavos !== valorVistoCentavos) throw recusa('O pedido mudou enquanto você o lia — confira de novo.')
  const texto = await cumprir(mesa, pedido)
  const agora = new Date()
  t.atualizar(caminho, {
    status: 'executado',
    decididoPorUid: ator.uid,
    decididoPorNome: ator.nome,
    decididoEm: agora,
    executadoEm: agora,
    atualizadoEm: agora,
  })
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'faturamento_aprovacoes',
    docId: pedidoId,
    antes: { status: 'pendente' },
    depois: { status: 'executado' },
  })
  return texto
}
