/*
 * Records and undoes the money received for invoices, one at a time or through a grouped charge,
 * and the withholdings a client reports. The zod schemas define the accepted requests, and
 * agirNoRecebimento sends each one to its handler by `acao`. The handlers load the invoice,
 * compute a patch with the receiving module, save it with gravarFatura and, where money moves,
 * repeat the movement in the cash ledger. Everything runs on the caller's transaction, and
 * refusals are thrown.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import { porTributo } from '@/data/base/tributosRetidos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaCancelada, faturaEmAberto, faturaPaga } from '@/data/empresa/faturas'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { umId } from '@/data/servidor/umId'
import { reabrirLinhasDe } from '@/financeiro/conciliacao/casar/servidor/reabrirLinhas'
import { carimbarBaixasEntreEmpresas } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import { baixarNoCaixa, estornarNoCaixa } from '@/financeiro/servidor/caixaNaMesa'
import { lerContaDaBaixa } from '@/financeiro/servidor/contaDaBaixa'
import type { Ator } from '@/sessao/permissoes/ator'
import { motivoBasta } from '../aprovar/alcadaDoFaturamento'
import { distribuirRecebimento } from '../cobrar/agrupada/distribuirRecebimento'
import { somaDosSaldos } from '../cobrar/agrupada/juntar'
import { cobrancaNaMesa } from '../cobrar/servidor/cobrancaNaMesa'
import { recebimentosDaFatura, saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { presoComOutros } from '../receber/linhaDeVarios'
import { receberFatura } from '../receber/receberFatura'
import { estornarRecebimentos, validarDiaDoRecebimento } from '../receber/registrarRecebimento'
import { registrarRetencoesDoCliente, retencoesPeloContrato } from '../receber/retencoesInformadas'
import type { Contrato, Fatura } from '../tipos'
import { conferirORecebido, type FaturaNaMesa, gravarFatura, porNaMesa } from './faturaNaMesa'

/**
 * Whole cents from 0 to 10^13. The ceiling is far below the largest exact integer in JavaScript
 * (about 9 × 10^15), so adding several such amounts loses no cent.
 */
const centavos = z.number().int().min(0).max(1e13)
const retido = z.object({
  ...porTributo('', () => centavos),
  baseInss: centavos,
})

const dinheiro = z.object({
  chave: umId,
  em: z.string().max(10),
  valorCentavos: centavos,
  forma: z.string().max(40).optional(),
  contaBancariaId: umId.optional(),
  /** O "Entendi" de quem recebe pela conta de outra empresa. */
  entreEmpresas: z.boolean().default(false),
  /** Se mudou desde que a janela abriu, outra pessoa já lançou esse dinheiro. */
  saldoVistoCentavos: centavos,
})

const receber = dinheiro.extend({
  acao: z.literal('receber'),
  faturaId: umId,
  jurosCentavos: centavos.default(0),
  multaCentavos: centavos.default(0),
  descontoCentavos: centavos.optional(),
  retido: retido.optional(),
})

const receberCobranca = dinheiro.extend({
  acao: z.literal('receber-cobranca'),
  cobrancaId: umId,
  encargosCentavos: centavos.default(0),
})

export const entradasDoRecebimento = [
  receber,
  receberCobranca,
  z.object({
    acao: z.literal('desfazer-baixa'),
    faturaId: umId,
    motivo: z.string().trim().max(2_000),
    recebidoVistoCentavos: centavos.optional(),
  }),
  z.object({ acao: z.literal('retencoes-do-cliente'), faturaId: umId, retido: retido.nullable() }),
] as const

/**
 * The output side of the schemas: fields with a default, such as jurosCentavos or entreEmpresas,
 * are present here even when the raw request left them out.
 */
type Pedido = z.output<(typeof entradasDoRecebimento)[number]>

/**
 * Reads the action names from the schemas themselves, so a new entry in the tuple is recognised
 * without a second list. Only `acao` is compared: the narrowing to Pedido holds for the other
 * fields only if the request was parsed before.
 */
export const ehDeRecebimento = (pedido: { acao: string }): pedido is Pedido =>
  entradasDoRecebimento.some(({ shape }) => shape.acao.value === pedido.acao)

const SALDO_MUDOU = 'O saldo mudou desde que a janela abriu (outra pessoa recebeu ou abateu) — confira de novo.'

const naGaveta = (fatura: Fatura, valorCentavos: number, dia: string) => ({
  faturaId: fatura.id,
  valorCentavos,
  dia,
  motivo: `Fatura ${fatura.numero ?? 'sem número'}`,
})

/**
 * Gives a falsy value when the invoice has no contract or the contract is not found. The legal
 * base is read only once there is a contract to apply it to.
 */
async function lerRetencoesDoContrato({ t, ator, raiz, fatura }: FaturaNaMesa) {
  const contrato = fatura.contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${fatura.contratoId}`) : null
  return contrato && retencoesPeloContrato(fatura, contrato, await baseDoAmbiente(t, ator.orgId))
}

/**
 * Receives one invoice: receberFatura decides and gives the patch, and the cash entry is made only
 * after the invoice is saved. The returned text joins its sentence with the notices from the cash
 * ledger.
 */
async function receberUma(mesa: FaturaNaMesa, pedido: z.output<typeof receber>): Promise<string> {
  const { t, ator, fatura, travas } = mesa
  // If the window showed 100000 and someone has since received 40000, the balance is 60000 and the
  // request stops here instead of being applied twice. An invoice that is not open skips this test
  // and is judged by receberFatura.
  if (faturaEmAberto(fatura) && saldoDaFatura(fatura) !== pedido.saldoVistoCentavos) throw recusa(SALDO_MUDOU)
  const conta = await lerContaDaBaixa(t, ator, pedido)
  // The contract's figures are loaded only when the request brings withholdings; without them
  // doContrato stays undefined.
  const doContrato = pedido.retido && (await lerRetencoesDoContrato(mesa))
  const feito = receberFatura(fatura, pedido, { ...conta, doContrato, hoje: hoje(), alcada: travas.cfgFat?.alcada })
  if (feito.recusa !== null) throw recusa(feito.recusa)
  gravarFatura(mesa, feito.patch)
  const naConta = [naGaveta(fatura, pedido.valorCentavos, pedido.em)]
  return [feito.texto, ...(await baixarNoCaixa(t, ator, pedido.contaBancariaId, naConta))].join(' ')
}

/**
 * Splits one payment over the invoices of a grouped charge. The plan is made for the group as a
 * whole, then each invoice is loaded, stamped and saved in turn. A refusal in the loop can come
 * after earlier invoices were saved, so all-or-nothing depends on the throw aborting the
 * transaction.
 */
async function receberDoGrupo(t: Transacao, ator: Ator, pedido: z.output<typeof receberCobranca>): Promise<string> {
  const { em, valorCentavos, encargosCentavos, forma = null, contaBancariaId = null } = pedido
  recusarSe(validarDiaDoRecebimento(em, hoje()))
  const { cobranca, faturas } = await cobrancaNaMesa(t, ator, pedido.cobrancaId)
  const plano = distribuirRecebimento(cobranca, faturas, {
    em,
    valorCentavos,
    encargosCentavos,
    forma,
    contaBancariaId,
    por: ator.nome,
  })
  if (plano.recusa !== null) throw recusa(plano.recusa)
  // The balance seen is that of the whole group: invoices owing 30000, 20000 and 50000 must match
  // a seen value of 100000. Testing it after the plan lets the plan's own refusal be the one
  // reported.
  if (somaDosSaldos([...faturas.values()]) !== pedido.saldoVistoCentavos) throw recusa(SALDO_MUDOU)
  const conta = await lerContaDaBaixa(t, ator, pedido)
  const entradas = []
  for (const { faturaId, patch } of plano.linhas) {
    const mesa = await porNaMesa(t, ator, faturaId)
    const carimbada = carimbarBaixasEntreEmpresas({ ...conta, colecao: 'faturas', titulo: mesa.fatura, patch })
    if (!carimbada.ok) throw recusa(carimbada.recusa)
    gravarFatura(mesa, carimbada.patch)
    // The cash entry takes this invoice's share, read from the last receipt in its patch, and not
    // the full amount of the request, which would be counted once per invoice.
    entradas.push(naGaveta(mesa.fatura, patch.recebimentos?.at(-1)?.valorCentavos ?? 0, em))
  }
  const avisos = await baixarNoCaixa(t, ator, contaBancariaId, entradas)
  return [`Recebimento distribuído: ${plano.explicacao.slice(1).join(' · ')}`, ...avisos].join(' ')
}

async function desfazerBaixa(mesa: FaturaNaMesa, motivo: string, vistoCentavos?: number): Promise<string> {
  const { t, fatura, ator, travas } = mesa
  if (!motivoBasta(motivo)) throw recusa('Escreva o motivo do estorno (fica na trilha).')
  // A quitada só por nota de crédito volta cancelando a nota.
  const temBaixa = recebimentosDaFatura(fatura).length > 0 || (faturaPaga(fatura) && !!fatura.dataPagamento)
  // A paid invoice with a payment date but no list of receipts still counts as having a payment to
  // undo. A cancelled one is refused even if receipts remain on it.
  if (faturaCancelada(fatura) || !temBaixa) throw recusa('Esta fatura não tem baixa a desfazer — recarregue a lista.')
  recusarSe(presoComOutros(fatura, travas.cfgDp?.fechadoAte))
  conferirORecebido(fatura, vistoCentavos)
  // From here on things change, so the reason, the existing payment, the lock and the amount seen
  // are all checked above.
  await reabrirLinhasDe(mesa, fatura)
  const patch = estornarRecebimentos(fatura, { em: agoraEmISO(), por: ator.nome, motivo })
  const noMesFechado = gravarFatura(mesa, patch)
  // The cash side is found by the invoice id alone, with no amount or single receipt picked out.
  await estornarNoCaixa(t, ator, { faturaId: fatura.id }, motivo)
  // Undoing the payment leaves the reported withholdings in place, so the user is reminded of them
  // when they came in with the payment. Those informed separately get no reminder.
  const retido =
    fatura.retencoesInformadas?.origem === 'baixa'
      ? ' O que o cliente informou ter retido continua nela: se também foi engano, retire-o em "Retenções do cliente".'
      : ''
  const volta =
    patch.status === 'Prevista'
      ? 'Baixa desfeita — a fatura voltou para PREVISTA (o banco a tinha quitado antes de ser emitida). Para cobrar, use "Emitir": o servidor numera e confere.'
      : 'Baixa desfeita — a fatura voltou para "em aberto". Agora ela pode ser corrigida, cancelada ou excluída.'
  return volta + retido + noMesFechado
}

/** Nada aqui consulta o mês fechado: o dinheiro entra quando o cliente paga. */
export async function agirNoRecebimento(t: Transacao, ator: Ator, pedido: Pedido): Promise<string> {
  // A grouped charge carries a cobrancaId and no faturaId, so it must branch off before the
  // invoice is loaded.
  if (pedido.acao === 'receber-cobranca') return receberDoGrupo(t, ator, pedido)
  const mesa = await porNaMesa(t, ator, pedido.faturaId)
  if (pedido.acao === 'receber') return receberUma(mesa, pedido)
  if (pedido.acao === 'desfazer-baixa') return desfazerBaixa(mesa, pedido.motivo, pedido.recebidoVistoCentavos)
  // Only `retencoes-do-cliente` is left in the union at this point. Its `retido` may be null and
  // is passed on as it is; the contract's figures are read in either case, unlike in receberUma.
  const feito = registrarRetencoesDoCliente({
    fatura: mesa.fatura,
    valores: pedido.retido,
    doContrato: await lerRetencoesDoContrato(mesa),
    por: ator.nome,
    em: agoraEmISO(),
  })
  if (feito.recusa !== null) throw recusa(feito.recusa)
  return feito.texto + gravarFatura(mesa, feito.patch)
}
