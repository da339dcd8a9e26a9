import type { Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { lerValoresPorAno } from '@/vendas/propostas/valoresPorAno'
import { comoLista } from '../fatura/leitura'
import type { Contrato, ValorAceitoNoAno } from '../tipos'
import { diaDeCalendarioOuVazio, valorReajustadoDoMes } from './valorDoMes'

/** De `papelEnviado.dados.porAno`, o que o cliente aceitou pagar em cada ano; vazio quando todos pagam o mesmo. */
export function valoresAceitosPorAno(porAno: unknown): ValorAceitoNoAno[] {
  const anos = (lerValoresPorAno(porAno) ?? []).map(({ ano, mensalCentavos }) => ({ ano, mensalCentavos }))
  return new Set(anos.map(({ mensalCentavos }) => mensalCentavos)).size > 1 ? anos : []
}

/** Um reajuste, ou um aditivo de valor, toma o lugar do que a proposta dizia. */
const renegociadoAte = ({ aditivos }: Contrato, competencia: Mes): boolean =>
  comoLista(aditivos).some(
    ({ valorMensalCentavos, data }) => !!valorMensalCentavos && diaDeCalendarioOuVazio(data).slice(0, 7) <= competencia,
  )

/**
 * O contrato só tem um valor: quando a proposta aceita prometia outro para o ano do mês, quem emite tem de o saber. Não
 * quem já corrigiu a fatura para o valor aceito, que é o que `brutoCentavos` diz.
 */
export function avisoDoValorAceito(contrato: Contrato, competencia: Mes, brutoCentavos?: number): string | null {
  const aceito = comoLista(contrato.valoresAceitosPorAno).find(({ ano }) => ano === Number(competencia.slice(0, 4)))
  const { valorCentavos, reajusteAplicado } = valorReajustadoDoMes(contrato, competencia)
  if (!aceito || [valorCentavos, brutoCentavos].includes(aceito.mensalCentavos)) return null
  if (reajusteAplicado || renegociadoAte(contrato, competencia)) return null
  return `a proposta aceita diz ${formatarCentavos(aceito.mensalCentavos)} por mês em ${aceito.ano}, e o contrato vale ${formatarCentavos(valorCentavos)} — confira antes de emitir`
}
