import type { BaseParaCalculo } from '@/data/base/linhas'
import { MILHAO, tabelaDoMes } from '@/data/base/tabelaDoMes'
import type { Mes } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'

interface TabelaDoInss {
  faixas: { ate_centavos: number; aliquota: number }[]
}

const TABELA_DO_INSS = 'folha.inss_empregado.tabela'

/** A tabela muda todo janeiro; até a nova sair, a conta usa a do ano anterior e diz. */
export function avisoDaTabelaDoInss(competencia: Mes, baseLegal: BaseParaCalculo): string | null {
  const { vigenteDe } = tabelaDoMes(TABELA_DO_INSS, competencia, baseLegal)
  const [ano, daTabela] = [competencia, vigenteDe].map(mes => mes.slice(0, 4))
  return ano! > daTabela!
    ? `A tabela do INSS de ${ano} ainda não está na Base: a conta usou a de ${daTabela}. O suporte do sistema a publica quando a portaria sair, e o que ainda não fechou se recalcula sozinho: se puder, espere por ela para fechar.`
    : null
}

/** A contribuição do empregado: cada faixa do salário paga a sua alíquota, até o teto. */
export function inssDoEmpregado(baseCentavos: number, competencia: Mes, baseLegal: BaseParaCalculo): number {
  const { faixas } = tabelaDoMes<TabelaDoInss>(TABELA_DO_INSS, competencia, baseLegal).valor
  const base = inteiroPositivo(baseCentavos)
  let de = 0
  let soma = 0
  for (const { ate_centavos, aliquota } of faixas) {
    soma += Math.max(0, Math.min(base, ate_centavos) - de) * aliquota
    de = ate_centavos
  }
  return Math.round(soma / MILHAO)
}
