import type { Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comoLista } from '../fatura/leitura'
import type { Contrato } from '../tipos'
import { diaDeCalendarioOuVazio, valorDoMesDoContrato, valorReajustadoDoMes } from './valorDoMes'

/** O aditivo só registra o valor novo: enquanto o contrato não o cobra, o que a proposta dizia continua por conferir. */
const passouAoDoAditivo = ({ aditivos }: Contrato, competencia: Mes, valorCentavos: number): boolean =>
  comoLista(aditivos).some(
    ({ valorMensalCentavos, data }) =>
      valorMensalCentavos === valorCentavos && diaDeCalendarioOuVazio(data).slice(0, 7) <= competencia,
  )

/** O que a proposta aceita dá ao mês; nulo quando ela não o diz, ou um reajuste ou um aditivo tomou o lugar dela. */
function aceitoParaOMes(contrato: Contrato, competencia: Mes) {
  const aceito = comoLista(contrato.valoresAceitosPorAno).find(({ ano }) => ano === Number(competencia.slice(0, 4)))
  const { valorCentavos, reajusteAplicado } = valorReajustadoDoMes(contrato, competencia)
  if (!aceito || reajusteAplicado || passouAoDoAditivo(contrato, competencia, valorCentavos)) return null
  const peloAceito = { ...contrato, valorMensalCentavos: aceito.mensalCentavos, reajustes: [], anteriores: [] }
  return { ...aceito, valorCentavos, doMesCentavos: valorDoMesDoContrato(peloAceito, competencia).valorCentavos }
}

/** O contrato já passou ao valor aceito de outro ano, e a fatura tem o do ano dela, ou a parte dele que cabe ao mês. */
export function temOValorDoSeuAno(contrato: Contrato, competencia: Mes, brutoCentavos: number): boolean {
  const aceito = aceitoParaOMes(contrato, competencia)
  const deOutroAno = contrato.valoresAceitosPorAno?.some(
    ({ mensalCentavos }) => mensalCentavos === aceito?.valorCentavos,
  )
  return !!deOutroAno && aceito?.doMesCentavos === brutoCentavos
}

/**
 * O contrato só tem um valor: quando a proposta aceita prometia outro para o ano do mês, quem emite tem de o saber. Não
 * quem já corrigiu a fatura para o valor aceito, que é o que `brutoCentavos` diz.
 */
export function avisoDoValorAceito(contrato: Contrato, competencia: Mes, brutoCentavos?: number): string | null {
  const aceito = aceitoParaOMes(contrato, competencia)
  if (!aceito || aceito.valorCentavos === aceito.mensalCentavos || aceito.doMesCentavos === brutoCentavos) return null
  return `a proposta aceita diz ${formatarCentavos(aceito.mensalCentavos)} por mês em ${aceito.ano}, e o contrato vale ${formatarCentavos(aceito.valorCentavos)} — confira antes de emitir`
}
