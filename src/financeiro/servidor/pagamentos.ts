/*
 * Gives an expense its payment, or reverses all its payments, within the transaction held by the
 * mesa. Both paths first compare what the user saw on screen with the amount held now and refuse
 * if a colleague changed it meanwhile. A payment then passes the approval rules and the check
 * between companies, is taken from the cash register when it was paid from one, and is saved last.
 * A reversal undoes the links in the opposite direction, reopening statement lines and returning
 * cash before the expense itself changes.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { nomeDaDespesa } from '@/data/lancamentos/despesa'
import { umIdOuVazio } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { aprovacaoDaDespesa } from '../aprovar/aprovacaoPagamento'
import { lerRegrasDaAprovacao } from '../aprovar/servidor/regrasDeHoje'
import { reabrirLinhasDe } from '../conciliacao/casar/servidor/reabrirLinhas'
import { ehCaixa } from '../contas/tipos'
import { carimbarBaixasEntreEmpresas } from '../entreEmpresas/veredictoDaBaixa'
import { errosDoPagamento, recusaDaConta, recusaDoEstorno, textoDaEspera } from '../pagar/recusaDaBaixa'
import { estornarPagamentos, registrarPagamento } from '../registrarPagamento'
import { avisosDeQuemRecebe } from '../remessa/servidor/avisosDeQuemRecebe'
import { pagoDaDespesa, saldoAPagar } from '../saldoDaDespesa'
import { baixarNoCaixa, estornarNoCaixa } from './caixaNaMesa'
import { lerContaDaBaixa } from './contaDaBaixa'
import { type DespesaNaMesa, mudarADespesa } from './despesaNaMesa'

/**
 * The amount may be zero when a discount alone settles the expense. The saldoVistoCentavos field
 * is required, since it is the guard against paying from a stale screen.
 */
export const entradaDoPagamento = z.object({
  acao: z.literal('pagar'),
  em: z.string().max(10),
  valorCentavos: z.int(),
  encargosCentavos: z.int().min(0).optional(),
  descontoCentavos: z.int().min(0).optional(),
  contaBancariaId: umIdOuVazio.optional(),
  /** Quem paga confirmou o empréstimo entre as empresas. */
  entreEmpresas: z.boolean().optional(),
  saldoVistoCentavos: z.int(),
})

export const entradaDoEstorno = z.object({
  acao: z.literal('estornar'),
  motivo: z.string().max(2000),
  /** Saem todos os pagamentos: se mudou, um colega acaba de lançar outro. */
  pagoVistoCentavos: z.int().optional(),
})

/** Responde com o que quem paga tem de saber. */
export async function pagar(mesa: DespesaNaMesa, pedido: z.output<typeof entradaDoPagamento>): Promise<string[]> {
  const { t, ator, despesa, raiz } = mesa
  const { em, valorCentavos, encargosCentavos, descontoCentavos } = pedido
  // Por um desconto, só, não passou dinheiro por conta nenhuma.
  const contaBancariaId = (valorCentavos > 0 && pedido.contaBancariaId) || null
  const pagamento = { em, valorCentavos, encargosCentavos, descontoCentavos, contaBancariaId, por: ator.nome }
  recusarSe(recusaDaConta(despesa, pagamento))
  const saldo = saldoAPagar(despesa)
  // If the screen showed 50000 left and a colleague has since paid 20000, the balance is now 30000
  // and the payment stops, even if its own amount would still fit.
  if (saldo !== pedido.saldoVistoCentavos)
    throw recusa(`Esta conta mudou: agora faltam ${formatarCentavos(saldo)}. Confira antes de dar a baixa.`)
  const regras = await lerRegrasDaAprovacao(t, ator.orgId, [despesa], ator)
  recusarSe(primeiroErro(errosDoPagamento(despesa, pagamento, hoje(), regras.politica)))
  const aprovacao = aprovacaoDaDespesa(despesa, regras)
  // An expense still waiting for approval cannot be paid, and the message says what it is waiting
  // for.
  if (aprovacao.naFila) throw recusa(textoDaEspera(aprovacao))
  const { patch } = registrarPagamento(despesa, pagamento)
  if (!valorCentavos) {
    // O dinheiro sai no dia em que saiu; o desconto, sozinho, não muda o resultado de um mês já entregue.
    const dp = await t.ler<{ fechadoAte?: string }>(`${raiz}/config/dp`)
    // Uses the date from the patch, as that is the one to be saved.
    recusarSe(
      competenciaFechada(patch.dataPagamento, dp?.fechadoAte) &&
        `O desconto pesa no resultado de ${mesBr(patch.dataPagamento!.slice(0, 7))}, que já fechou: escolha um dia de um mês aberto.`,
    )
  }

  // Overrides the account in the request with the one worked out above, so a payment by discount
  // alone does not bring in the account the form had selected.
  const daConta = await lerContaDaBaixa(t, ator, { ...pedido, contaBancariaId })
  const baixa = carimbarBaixasEntreEmpresas({
    ...daConta,
    colecao: 'despesas',
    titulo: despesa,
    patch,
  })
  // Up to this point nothing has been written, so a refusal leaves the register and the expense as
  // they were.
  if (!baixa.ok) throw recusa(baixa.recusa)
  const motivo = nomeDaDespesa(despesa)
  const daGaveta = await baixarNoCaixa(t, ator, contaBancariaId, [
    { despesaId: despesa.id, valorCentavos, dia: em, motivo },
  ])
  // True as well when no account was loaded: money left, and not from a cash register. Warnings
  // about who receives make sense for those payments, not for cash handed over.
  const peloBanco = valorCentavos > 0 && !(daConta.conta && ehCaixa(daConta.conta))
  const avisos = [...daGaveta, ...(peloBanco ? await avisosDeQuemRecebe(t, raiz, [despesa], em) : [])]
  // Saves the patch that came back from the company check, not the earlier one, which would lose
  // whatever that check stamped on it.
  mudarADespesa(mesa, baixa.patch)
  return avisos
}

/**
 * Takes back every payment of the expense at once; there is no choice of a single one.
 */
export async function estornar(mesa: DespesaNaMesa, pedido: z.output<typeof entradaDoEstorno>): Promise<void> {
  const { t, ator, despesa, raiz } = mesa
  const motivo = pedido.motivo.trim()
  const dp = await t.ler<{ fechadoAte?: string }>(`${raiz}/config/dp`)
  recusarSe(recusaDoEstorno(despesa, motivo, dp?.fechadoAte))
  const pagoCentavos = pagoDaDespesa(despesa)
  // A request without pagoVistoCentavos is compared with the current amount itself, and so passes.
  if (pagoCentavos !== (pedido.pagoVistoCentavos ?? pagoCentavos))
    throw recusa(
      `O que se pagou desta conta mudou: agora são ${formatarCentavos(pagoCentavos)}. Confira, e comece de novo.`,
    )
  // The statement lines and the register are handled while the expense still lists its payments;
  // the change that removes them comes last.
  await reabrirLinhasDe(mesa, despesa)
  await estornarNoCaixa(t, ator, { despesaId: despesa.id }, motivo)
  mudarADespesa(mesa, estornarPagamentos(despesa, { em: agoraEmISO(), por: ator.nome, motivo }))
}
