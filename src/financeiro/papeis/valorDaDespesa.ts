import type { Despesa } from '@/data/lancamentos/despesa'
import { paraCentavos } from '@/faturamento/fatura/leitura'

export const despesaPaga = ({ status }: Despesa): boolean => status === 'Pago'

/** A paga vale o que saiu, com juros e descontos; as outras, o valor lançado. */
export const valorDaDespesa = (despesa: Despesa): number =>
  paraCentavos((despesaPaga(despesa) ? despesa.valorPagoCentavos : null) ?? despesa.valorCentavos)
