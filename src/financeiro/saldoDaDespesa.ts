import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { type Despesa, estaEmRemessa, type PagamentoDaDespesa } from '@/data/lancamentos/despesa'
import { inteiro } from '@/data/texto/numeros'

/** A conta paga antes de existir a lista lê-se como um pagamento só. */
export function pagamentosDaDespesa(despesa: Despesa): PagamentoDaDespesa[] {
  const { pagamentos, dataPagamento, contaBancariaId } = despesa
  if (pagamentos?.length) return pagamentos
  const valorCentavos = inteiro(despesa.valorPagoCentavos)
  if (valorCentavos <= 0 || !dataPagamento) return []
  const encargosCentavos = inteiro(despesa.jurosCentavos) + inteiro(despesa.multaCentavos)
  return [{ em: dataPagamento, valorCentavos, encargosCentavos, ...(contaBancariaId && { contaBancariaId }) }]
}

/** O que um estorno desfaz. A que só diz que está paga pagou-se inteira. */
export const pagoDaDespesa = ({ valorPagoCentavos, valorCentavos }: Despesa): number =>
  valorPagoCentavos ?? valorCentavos

export const principalDoPagamento = ({ valorCentavos, encargosCentavos }: PagamentoDaDespesa): number =>
  Math.max(0, inteiro(valorCentavos) - inteiro(encargosCentavos))

/** Juros e multa não são dívida: vão nos pagamentos, como encargos. */
export const valorDevidoDaDespesa = ({ valorCentavos, descontoCentavos }: Despesa): number =>
  inteiro(valorCentavos) - inteiro(descontoCentavos)

export function saldoDepoisDe(despesa: Despesa, pagamentos: readonly PagamentoDaDespesa[]): number {
  const pago = pagamentos.reduce((soma, pagamento) => soma + principalDoPagamento(pagamento), 0)
  return Math.max(0, valorDevidoDaDespesa(despesa) - pago)
}

export const saldoAPagar = (despesa: Despesa): number =>
  despesa.status === 'Pago' || despesa.status === 'Cancelada' ? 0 : saldoDepoisDe(despesa, pagamentosDaDespesa(despesa))

/** O que se espera que saia do caixa: do termo de rescisão que deixou de valer, só o que o banco já tem para pagar. */
export const saldoPorSair = (despesa: Despesa): number =>
  despesa.termoSemEfeito && !estaEmRemessa(despesa) ? 0 : saldoAPagar(despesa)

/** Desde quando se deve: a competência, ou o vencimento se ele vem antes. */
export const dataDeReferenciaDaDespesa = ({ dataCompetencia, dataVencimento }: Despesa): Dia | undefined =>
  [dataCompetencia, dataVencimento].filter(ehDiaIso).sort()[0]

const comDia = (despesa: Despesa) => pagamentosDaDespesa(despesa).filter(({ em }) => ehDiaIso(em))

export function saldoDaDespesaNaData(despesa: Despesa | null | undefined, dia: Dia): number {
  if (!ehDiaIso(dia) || !despesa || despesa.status === 'Cancelada') return 0
  const desde = dataDeReferenciaDaDespesa(despesa)
  if (!desde || desde > dia) return 0
  const pagamentos = comDia(despesa)
  if (despesa.status === 'Pago') {
    const dias = pagamentos.map(({ em }) => em)
    const quitadaEm = dias.sort().at(-1) ?? despesa.dataPagamento
    if (!quitadaEm || quitadaEm <= dia) return 0
  }
  const ateODia = pagamentos.filter(({ em }) => em <= dia)
  return saldoDepoisDe(despesa, ateODia)
}

export interface PagamentoNoPeriodo {
  em: Dia
  totalCentavos: number
  encargosCentavos: number
  principalCentavos: number
  contaBancariaId: string | null
}

/** O dinheiro que saiu: da baixa que só diz do desconto, nada. */
export function pagamentosNoPeriodo(despesa: Despesa | null | undefined, de?: Dia, ate?: Dia): PagamentoNoPeriodo[] {
  if (!despesa || despesa.status === 'Cancelada') return []
  return comDia(despesa)
    .filter(({ em, valorCentavos }) => valorCentavos > 0 && (!de || em >= de) && (!ate || em <= ate))
    .map(pagamento => {
      const totalCentavos = Math.max(0, inteiro(pagamento.valorCentavos))
      const encargosCentavos = Math.min(totalCentavos, Math.max(0, inteiro(pagamento.encargosCentavos)))
      return {
        em: pagamento.em,
        totalCentavos,
        encargosCentavos,
        principalCentavos: totalCentavos - encargosCentavos,
        contaBancariaId: pagamento.contaBancariaId || null,
      }
    })
}
