/*
 * Writes the sentence that previews INSS on an invoice of the monthly value. It runs the same
 * calculation twice, with the contract's deductions and with them zeroed, and compares the
 * results; with no deductions, or no INSS line, a shorter sentence is used.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos as reais } from '@/data/texto/dinheiro'
import { calcularRetencoes } from '../../retencoes/calcularRetencoes'
import { comDeducoesFixas, deducoesDaNota } from '../../retencoes/deducoes'
import type { RegraDeRetencao } from '../../retencoes/tipos'

const NENHUMA = { materialCentavos: 0, valeTransporteCentavos: 0, alimentacaoCentavos: 0 }

export function previaDasDeducoes(bruto: number, regra: RegraDeRetencao, hoje: Dia, base?: BaseParaCalculo) {
  if (bruto <= 0) return null
  // Undefined when the calculation yields no INSS line.
  const inssPela = (uma: RegraDeRetencao) =>
    calcularRetencoes(bruto, uma, { emissao: hoje }, base).retencoes.find(({ id }) => id === 'inss')
  const soma = Object.values(deducoesDaNota(bruto, regra)).reduce((total, uma) => total + uma, 0)
  const inss = inssPela(regra)
  // With a sum of 0 this is false and the second calculation is skipped, as both would match.
  const semDeducao = soma > 0 && inssPela(comDeducoesFixas(regra, NENHUMA))
  const conta =
    inss && semDeducao
      ? `sem dedução, INSS ${reais(semDeducao.valorCentavos)}; com as deduções de ${reais(soma)}, base do INSS ${reais(inss.baseCentavos)} e INSS retido ${reais(inss.valorCentavos)}`
      : `base do INSS ${reais(inss?.baseCentavos ?? bruto)}${inss ? ` · INSS retido ${reais(inss.valorCentavos)}` : ''}`
  // Equality counts too: deductions of 500,00 on 500,00 leave no base.
  return { texto: `Na nota do valor mensal (${reais(bruto)}): ${conta}.`, passamDoValor: soma >= bruto }
}
