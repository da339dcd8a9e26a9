import type { ValorAceitoNoAno } from '@/faturamento/tipos'
import { lerValoresPorAno } from '../propostas/valoresPorAno'

/** De `papelEnviado.dados.porAno`, o que o cliente aceitou pagar em cada ano; vazio quando todos pagam o mesmo. */
export function valoresAceitosPorAno(porAno: unknown): ValorAceitoNoAno[] {
  const anos = (lerValoresPorAno(porAno) ?? []).map(({ ano, mensalCentavos }) => ({ ano, mensalCentavos }))
  return new Set(anos.map(({ mensalCentavos }) => mensalCentavos)).size > 1 ? anos : []
}
