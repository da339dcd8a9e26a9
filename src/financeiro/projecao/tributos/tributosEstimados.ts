/*
 * Estimates the taxes on billing of a period, company by company, for the DRE. It keeps issued or
 * paid invoices, hands them to `guiasDasEmpresas` and turns the guides into items, leaving out
 * months with tax already posted. Amounts are the tax due before withholding, unlike what a guide
 * leaves to pay.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { guiasDasEmpresas, type RegistrosDosTributos } from './guiasDasEmpresas'
import type { TipoDeTributo } from './tipos'

export interface ItemDeTributoEstimado {
  competencia: Mes
  tipo: TipoDeTributo
  empresaId: string
  devidoCentavos: number
  explicacao: string
}

export interface TributosEstimados {
  itens: ItemDeTributoEstimado[]
  totalCentavos: number
  avisos: string[]
}

export function tributosEstimados(
  pedido: RegistrosDosTributos & { de: string; ate: string },
  baseLegal?: BaseParaCalculo,
): TributosEstimados {
  // Cutting to 'YYYY-MM' accepts a month or a full date and lets plain string comparison order the
  // two.
  const de = pedido.de.slice(0, 7)
  const ate = pedido.ate.slice(0, 7)
  if (!ehMes(de) || !ehMes(ate) || de > ate)
    return { itens: [], totalCentavos: 0, avisos: ['O período está ilegível — os tributos não foram estimados.'] }
  const faturas = pedido.faturas.filter(faturaEmitidaOuPaga)
  // The loop below appends to this same `avisos` array, so the general warnings come before the
  // companies' own.
  const { porEmpresa, avisos } = guiasDasEmpresas({ ...pedido, faturas }, de, ate, baseLegal)
  const itens: ItemDeTributoEstimado[] = []
  for (const { empresaId, nome, temRegime, guias, lancados, avisos: dela } of porEmpresa) {
    if (!temRegime)
      avisos.push(
        `${nome}: sem regime tributário na ficha — os tributos dela NÃO foram estimados (o resultado "depois dos tributos" sai sem eles). Preencha em Administração → Empresas.`,
      )
    avisos.push(...dela)
    for (const { competencia, tipo, devidoCentavos, explicacao } of guias) {
      // Tested before the posted month, so a guide with nothing due raises no warning.
      if (devidoCentavos <= 0) continue
      // Runs per guide, so a posted month with two guides pushes the same text twice; the Set in
      // the result leaves one.
      if (lancados.has(competencia))
        avisos.push(
          `${nome}, ${mesBr(competencia)}: já há tributo lançado em Contas a Pagar ("Tributos sobre faturamento") — a DRE usa o lançado e não estima de novo.`,
        )
      else itens.push({ competencia, tipo, empresaId, devidoCentavos, explicacao })
    }
  }
  if (itens.length)
    avisos.push(
      'Os tributos sobre o faturamento são ESTIMADOS pela mesma conta da projeção de caixa (o devido do mês, antes da retenção, que é antecipação). A guia oficial é a da contabilidade.',
    )
  return {
    itens,
    totalCentavos: itens.reduce((soma, item) => soma + item.devidoCentavos, 0),
    avisos: [...new Set(avisos)],
  }
}
