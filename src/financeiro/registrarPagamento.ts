import type { Despesa, EstornoDoPagamento, PagamentoDaDespesa } from '@/data/lancamentos/despesa'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { descontoSemAsBaixas } from '@/faturamento/receber/descontoSemAsBaixas'
import { diaDaUltimaBaixa } from '@/faturamento/receber/diaDaUltimaBaixa'
import { pagamentosDaDespesa, saldoDepoisDe } from './saldoDaDespesa'

export interface BaixaDaDespesa extends PagamentoDaDespesa {
  /** O que o fornecedor deixa de cobrar, além do que já descontava. */
  descontoCentavos?: number
}

/** O que passa do que se devia é juros ou multa, diga-o ou não quem pagou: de outro modo, saía do banco e não do resultado. */
function comOQuePassa(
  despesa: Despesa,
  anteriores: readonly PagamentoDaDespesa[],
  { aMaisCentavos: jaPassava, ...pagamento }: PagamentoDaDespesa,
): PagamentoDaDespesa {
  const valorCentavos = paraCentavos(pagamento.valorCentavos)
  const ditos = Math.max(0, paraCentavos(pagamento.encargosCentavos) - paraCentavos(jaPassava))
  const aMaisCentavos = Math.max(0, valorCentavos - ditos - saldoDepoisDe(despesa, anteriores))
  return {
    ...pagamento,
    valorCentavos,
    encargosCentavos: ditos + aMaisCentavos,
    ...(aMaisCentavos && { aMaisCentavos }),
  }
}

/** Quando um pagamento se desfaz, o que outro só passava por causa dele volta a pagar a conta. */
export function pagamentosQueFicam(despesa: Despesa, ficam: readonly PagamentoDaDespesa[]): PagamentoDaDespesa[] {
  const pagamentos: PagamentoDaDespesa[] = []
  for (const um of ficam) pagamentos.push(um.aMaisCentavos ? comOQuePassa(despesa, pagamentos, um) : um)
  return pagamentos
}

export function registrarPagamento(
  despesa: Despesa,
  { descontoCentavos, ...pagamento }: BaixaDaDespesa,
): { patch: Partial<Despesa>; quitou: boolean; saldoDepois: number } {
  const { contaBancariaId } = pagamento
  const deCentavos = paraCentavos(despesa.descontoCentavos)
  const desconto = !!descontoCentavos && { deCentavos, paraCentavos: deCentavos + descontoCentavos }
  const comDesconto = desconto && { descontoCentavos: desconto.paraCentavos }
  const devida = { ...despesa, ...comDesconto }
  const anteriores = pagamentosDaDespesa(despesa)
  const novo = comOQuePassa(devida, anteriores, { ...pagamento, ...(desconto && { desconto }) })
  const pagamentos = [...anteriores, novo]
  const saldoDepois = saldoDepoisDe(devida, pagamentos)
  const quitou = saldoDepois === 0
  const ultimo = diaDaUltimaBaixa(pagamentos)
  const patch: Partial<Despesa> = {
    ...comDesconto,
    pagamentos,
    valorPagoCentavos: pagamentos.reduce((soma, um) => soma + paraCentavos(um.valorCentavos), 0),
    dataPagamento: quitou ? ultimo : (despesa.dataPagamento ?? null),
    ultimoPagamentoEm: ultimo,
    ...(contaBancariaId && { contaBancariaId }),
    ...(quitou && { status: 'Pago' }),
  }
  return { patch, quitou, saldoDepois }
}

/** Desfaz todos os pagamentos de uma vez, e a aprovação com eles. O campo que vem `undefined` sai da conta. */
export const estornarPagamentos = (
  despesa: Despesa,
  ato: Pick<EstornoDoPagamento, 'em' | 'por' | 'motivo'>,
): Partial<Despesa> => ({
  ...descontoSemAsBaixas(despesa),
  status: 'Pendente',
  dataPagamento: undefined,
  valorPagoCentavos: undefined,
  contaBancariaId: undefined,
  conciliacao: undefined,
  conciliacoesAnteriores: undefined,
  aprovadoPor: undefined,
  aprovadoEm: undefined,
  aprovacao1: undefined,
  pagamentos: undefined,
  ultimoPagamentoEm: undefined,
  estornos: [
    ...(despesa.estornos ?? []),
    {
      ...ato,
      valorPagoCentavos: paraCentavos(despesa.valorPagoCentavos ?? despesa.valorCentavos),
      dataPagamento: despesa.dataPagamento ?? null,
    },
  ],
})
