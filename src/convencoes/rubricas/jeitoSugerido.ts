/*
 * Suggests how a rubric should enter the payslip, with a percentage where one applies. An existing
 * release decides outright; without one, the name and nature are tested in a fixed order and the
 * first match returns.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { lerQuantidade } from '@/data/texto/quantidade'
import { verbasCorrespondentes } from './ligacoes/sugerirLigacoes'
import type { DadosDaRubrica } from './rubricaDaEmpresa'
import { ehPercentualDoSalario, type ModoDaRubrica, modoDeCalculo, type RubricaLancavel } from './rubricasLancaveis'
import { RUBRICA_PADRAO_DA_VERBA } from './rubricasPadrao'

/** Como a rubrica chega ao contracheque; "ponto" é emprestar o código a uma verba que o sistema calcula. */
export type JeitoDaRubrica = 'ponto' | Exclude<ModoDaRubrica, 'quantidade'>

const sugestao = (jeito: JeitoDaRubrica, adicionalPct: number | null = null, percentual: number | null = null) => ({
  jeito,
  adicionalPct,
  percentual,
})

export function jeitoSugerido(dados: DadosDaRubrica, liberada?: RubricaLancavel | null) {
  if (liberada) {
    const { modo, adicionalPct, percentualPadrao } = modoDeCalculo(liberada)
    // quantidade is not a JeitoDaRubrica, so it is presented as informado.
    return sugestao(modo === 'quantidade' ? 'informado' : modo, adicionalPct, percentualPadrao)
  }
  const nome = normalizarTexto(dados.dscRubr)
  // Muita coisa vem com a natureza do salário sem ser o salário.
  const soANatureza = dados.natRubr === RUBRICA_PADRAO_DA_VERBA.salarioBase.natRubr && !nome.includes('salario')
  // The salary nature without "salario" in the name is not enough for ponto: "Diferença mensal"
  // with 1000 falls through and ends as fixo.
  if (dados.verba || (!soANatureza && verbasCorrespondentes(dados).length)) return sugestao('ponto')

  const pct = lerQuantidade(/(\d+(?:[.,]\d{1,2})?)\s*%/.exec(nome)?.[1])
  // Tested before the plain percentage, so "H.E 62,5%" is an hour rate of 62.5; without a number,
  // "extra" gives 50 and other hours 0.
  if (/\bhoras?\b|\bh\.?\s*e\b/.test(nome)) return sugestao('horas', pct ?? (nome.includes('extra') ? 50 : 0))
  if (/diaria|por dia|\bdias?\b/.test(nome)) return sugestao('dias')
  if (ehPercentualDoSalario(pct)) return sugestao('percentual', null, pct)
  return sugestao(/\bfix[oa]\b|mensal/.test(nome) ? 'fixo' : 'informado')
}
