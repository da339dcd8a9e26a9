/*
 * Calculates the dates an order must meet and tells how it stands against them on a given day.
 * prazosDoPedido starts from the credit limit of the month and walks back to the payment, sending
 * and warning dates. situacaoDoPrazo reads such dates from the order together with its state, and
 * pedidosParados uses it to pick the orders that need attention. Days are ISO strings, so
 * comparing them as text also compares them in time.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasEntre, ehDiaIso, ehMes, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ultimoDiaDePagarAte } from '@/data/calendario/diasUteis'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { Beneficio } from '../compraDeBeneficio'
import { type FormaDePagamento, OPERADORAS_VR_VA, type PrazoDaOperadora } from '../operadoras/fornecedoras'
import { parametrosDoPedidoBeneficio } from '../parametros/parametrosDoPedidoBeneficio'
import { nadaACarregar } from './estados'
import type { CabecalhoDoPedido, CreditoDaLinha, PrazosDoPedido } from './tipos'

export const FORMAS_DE_PAGAMENTO: Readonly<Record<FormaDePagamento, string>> = {
  boleto: 'Boleto',
  pix: 'Pix',
  saldo: 'Saldo na operadora',
}

/** Os cartões de transporte, e quem não está na tabela, ficam com o prazo padrão. */
export function prazoDaOperadora(beneficio: Beneficio, operadora: string, forma: FormaDePagamento): PrazoDaOperadora {
  const de = (id: string) => OPERADORAS_VR_VA.find(fornecedora => fornecedora.id === id)?.prazos[forma]
  // The 'outra' row must exist in the table with a prazo for each forma: the assertion hides its
  // absence from the type checker.
  return (beneficio === 'VT' ? undefined : de(operadora)) ?? { ...de('outra')!, texto: '' }
}

/**
 * Accepts whole numbers and nothing else: 5 passes, while '5', 2.5 and null do not. A 31 passes
 * whatever the month, and limiteDoCredito clips it.
 */
export const ehDiaDoMes = (dia: unknown): dia is number =>
  Number.isInteger(dia) && Number(dia) >= 1 && Number(dia) <= 31

interface PedidoDePrazos {
  competencia: Mes
  beneficio: Beneficio
  operadora: string
  forma: FormaDePagamento
  creditos: readonly (CreditoDaLinha | null)[]
  config: Pick<ParametrosDoDp, 'pedidoBeneficio' | 'localPadrao' | 'feriadosExtras' | 'feriadosLocais'>
  /** O primeiro dia de um pedido avulso. */
  naoAntesDe?: Dia | null
}

function limiteDoCredito({ competencia, creditos, config, naoAntesDe }: PedidoDePrazos): [Dia, fonte: string] {
  const { creditoDiaPadrao } = parametrosDoPedidoBeneficio(config)
  let regra: CreditoDaLinha | undefined
  // The earliest valid day wins, because one order has a single limit for all its people. On a tie
  // the first rule stays and supplies the text.
  for (const credito of creditos) if (ehDiaDoMes(credito?.dia) && (!regra || credito.dia < regra.dia)) regra = credito
  // Counts from the first of the month and clips what spills over: day 31 in 2024-02 gives
  // 2024-03-02, which is outside the month, so the limit becomes 2024-02-29.
  const nominal = somarDias(`${competencia}-01`, Math.trunc(regra?.dia ?? creditoDiaPadrao) - 1)
  const dia = nominal.startsWith(competencia) ? nominal : ultimoDiaDoMes(competencia)
  // A start day later than the limit replaces it, provided it falls in the same month: with a
  // limit on the 5th and a start on the 20th, the limit moves to the 20th.
  if (ehDiaIso(naoAntesDe) && naoAntesDe.startsWith(competencia) && naoAntesDe > dia)
    return [
      naoAntesDe,
      `pedido avulso: o crédito tem de cair até o primeiro dia do período comprado (${diaBr(naoAntesDe)})`,
    ]
  return [
    dia,
    regra
      ? `${regra.politica || 'convenção'}: ${regra.texto} (${regra.clausula})`
      : `padrão do ambiente: crédito até o dia ${creditoDiaPadrao} — o vale é comprado antes do mês de uso (Decreto 10.854/2021, art. 124)`,
  ]
}

export function prazosDoPedido(pedido: PedidoDePrazos): PrazosDoPedido | null {
  const { competencia, beneficio, operadora, forma, config } = pedido
  if (!ehMes(competencia)) return null
  const calendario = calendarioDoPosto(null, config)
  // Each round leaves the current day and lets ultimoDiaDePagarAte settle on a day the calendar
  // accepts. Zero rounds return the day as it came.
  const antes = (dia: Dia, uteis: number): Dia =>
    uteis < 1 ? dia : antes(ultimoDiaDePagarAte(somarDias(dia, -1), calendario), uteis - 1)
  const prazo = prazoDaOperadora(beneficio, operadora, forma)
  const [creditoAte, fonteDoCredito] = limiteDoCredito(pedido)
  // Each date is counted from the one before, so these lines must keep their order. With diasUteis
  // 2 and a boleto, payment is two rounds before the effective credit, and sending is one round
  // before payment.
  const creditoEfetivo = ultimoDiaDePagarAte(creditoAte, calendario)
  const pagarAte = antes(creditoEfetivo, prazo.diasUteis)
  const enviarAte = antes(pagarAte, forma === 'boleto' ? 1 : 0)
  const avisarDesde = antes(enviarAte, parametrosDoPedidoBeneficio(config).avisoDiasUteis)
  return { creditoAte, creditoEfetivo, pagarAte, enviarAte, avisarDesde, prazo, fonteDoCredito }
}

export type SituacaoDoPrazo = 'sem-prazo' | 'no-prazo' | 'perto' | 'vencido' | 'cumprido' | 'atrasou'

type ComPrazos = Pick<CabecalhoDoPedido, 'estado' | 'datas' | 'multaPorAtraso' | 'creditadoEm' | 'totais'>

/**
 * situacaoDoPrazo unpacks the formatted days by position, so reordering this list would put wrong
 * dates in its texts.
 */
const DIAS = ['creditoAte', 'creditoEfetivo', 'pagarAte', 'enviarAte', 'avisarDesde'] as const

export function situacaoDoPrazo(pedido: ComPrazos, hoje: Dia) {
  const { estado, datas, multaPorAtraso, creditadoEm } = pedido
  const como = (situacao: SituacaoDoPrazo, texto: string) => ({ situacao, texto })
  // A single missing or malformed date is enough to give 'sem-prazo'.
  if (!datas || estado === 'cancelado' || nadaACarregar(pedido) || !DIAS.every(dia => ehDiaIso(datas[dia])))
    return como('sem-prazo', '')
  // Drops the text up to the first colon: 'Convenção X: 10% por dia' leaves '10% por dia'.
  const risco = multaPorAtraso
    ? ` Risco de multa da convenção — ${multaPorAtraso.replace(/^[^:]*:\s*/, '')}`
    : ' Atraso que obrigue o empregado a adiantar do bolso pode gerar a multa da convenção e autuação (Lei 7.855/1989, no VT).'
  const [limite, efetivo, pagar, enviar] = DIAS.map(dia => diaBr(datas[dia]))
  if (estado === 'creditado' || estado === 'conciliado' || estado === 'encerrado') {
    if (!ehDiaIso(creditadoEm)) return como('cumprido', 'Creditado.')
    // Judged against creditoAte, not creditoEfetivo; a credit on the limit day itself is on time.
    return creditadoEm > datas.creditoAte
      ? como('atrasou', `O crédito caiu em ${diaBr(creditadoEm)}, depois do limite de ${limite}.${risco}`)
      : como('cumprido', `Creditado em ${diaBr(creditadoEm)} — dentro do limite de ${limite}.`)
  }
  // Once the order is sent, what counts is the effective credit day, and that day itself is still
  // in time.
  if (estado === 'enviado')
    return hoje > datas.creditoEfetivo
      ? como('vencido', `O crédito tinha de ter caído até ${efetivo} e ainda não foi marcado como creditado.${risco}`)
      : como('no-prazo', `Enviado. O crédito tem de cair até ${efetivo}.`)
  const quando = `até ${enviar} e pagar até ${pagar} para o crédito cair até ${efetivo}`
  // Tested before the warning: a day past enviarAte is normally past avisarDesde as well and would
  // otherwise show as merely near.
  if (hoje > datas.enviarAte)
    return como(
      'vencido',
      `PASSOU do prazo: era para enviar ${quando}.${risco} É só um aviso: o pedido pode ser conferido, aprovado e enviado mesmo assim.`,
    )
  return hoje >= datas.avisarDesde
    ? como('perto', `Prazo perto: enviar ${quando} — ${datas.prazo?.texto || 'prazo da fornecedora'}.`)
    : como('no-prazo', `Enviar ${quando}.`)
}

export const DIAS_PARADO_NA_APROVACAO = 2

export function pedidosParados<P extends CabecalhoDoPedido>(pedidos: readonly P[], hoje: Dia) {
  const esperaDemais = ({ estado, emAprovacao, trilha }: P) => {
    // An order can go to approval more than once, so the wait counts from the last time. Sent on
    // the 10th, it is stalled from the 12th on. If diasEntre gives no number, the wait counts as
    // zero.
    const desde = diaNoFuso(trilha.findLast(({ acao }) => acao === 'enviar-para-aprovacao')?.em)
    return estado === 'conferencia' && emAprovacao && (diasEntre(desde, hoje) ?? 0) >= DIAS_PARADO_NA_APROVACAO
  }
  return {
    parados: pedidos.filter(esperaDemais),
    prazo: pedidos
      .map(pedido => ({ pedido, ...situacaoDoPrazo(pedido, hoje) }))
      .filter(({ situacao }) => situacao === 'perto' || situacao === 'vencido'),
  }
}
