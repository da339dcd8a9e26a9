/*
 * Reduces invoices to one row per month, with the billed base and the withholdings split by the
 * guide they abate. `faturasPorCompetencia` filters and groups, `itensRetidos` picks the usable
 * withholding items, and `PARTES` maps an item to its share of the row. The ISS guides reuse the
 * same base and item helpers, so both calculations start from equal figures.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { TributoRetido } from '@/data/base/tributosRetidos'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { comoLista } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { aliquotasDoPcc } from '@/faturamento/retencoes/parametrosLegais'
import type { Fatura, ItemDeRetencao } from '@/faturamento/tipos'
import { mesDaData } from '../../plano/classificacao'

const CANCELADAS = new Set(['Cancelada', 'Cancelado'])

/** Em ordem de competência. */
export function faturasPorCompetencia(faturas: readonly Fatura[], empresaId?: string | null): Map<Mes, Fatura[]> {
  const validas = faturas.filter(uma => !CANCELADAS.has(uma.status) && passaNaEmpresa(uma.empresaId, empresaId))
  // The due date stands in when the competence month is unreadable. Invoices with neither gather
  // under '' and are dropped on the next line.
  const porMes = agruparPor(validas, uma => mesDaData(uma.competencia) || mesDaData(uma.dataVencimento))
  porMes.delete('')
  return new Map([...porMes].sort(([a], [b]) => a.localeCompare(b)))
}

/**
 * A negative gross counts as zero and doesn't eat into the month's other invoices.
 */
export const baseDaFatura = (fatura: Fatura): number => Math.max(0, brutoDaFatura(fatura))

/**
 * Zero, negative, fractional or missing amounts are ignored, so the sums of withheld tax stay in
 * whole cents.
 */
export const itensRetidos = (fatura: Fatura): ItemDeRetencao[] =>
  comoLista(retencoesDaFatura(fatura)?.itens).filter(
    item => Number.isInteger(item.valorCentavos) && item.valorCentavos > 0,
  )

interface Retidos {
  issRetidoCentavos: number
  /** Só a parte de PIS e COFINS. */
  pccRetidoCentavos: number
  csllRetidoCentavos: number
  irrfRetidoCentavos: number
}

export interface RetencoesDaCompetencia extends Retidos {
  competencia: Mes
  baseCentavos: number
  faturas: number
}

type Aliquotas = ReturnType<typeof aliquotasDoPcc>

/** De que guias cada retenção abate. */
const PARTES: Record<TributoRetido, (item: ItemDeRetencao, pcc: Aliquotas) => Partial<Retidos>> = {
  // Abate da guia da folha, que é outra projeção.
  inss: () => ({}),
  pcc({ soCsll, valorCentavos }, { csll, total }) {
    // The CSLL share is rounded per item and the rest found by subtraction, so the two parts add
    // up to exactly what was withheld. For 465 cents, with CSLL at 1 out of 4.65, CSLL gets 100
    // and PIS/COFINS 365.
    const csllRetidoCentavos = soCsll ? valorCentavos : Math.round((valorCentavos * csll) / total)
    return { csllRetidoCentavos, pccRetidoCentavos: valorCentavos - csllRetidoCentavos }
  },
  irrf: ({ valorCentavos }) => ({ irrfRetidoCentavos: valorCentavos }),
  iss: ({ valorCentavos }) => ({ issRetidoCentavos: valorCentavos }),
}

export function retencoesPorCompetencia(
  faturas: readonly Fatura[],
  empresaId?: string | null,
  baseLegal?: BaseParaCalculo,
): RetencoesDaCompetencia[] {
  const pcc = aliquotasDoPcc(baseLegal)
  return [...faturasPorCompetencia(faturas, empresaId)].map(([competencia, doMes]) => {
    // An id without an entry in `PARTES` yields undefined here and counts as zero in `retido`.
    const partes = doMes.flatMap(itensRetidos).map(item => PARTES[item.id]?.(item, pcc))
    const retido = (parte: keyof Retidos) => partes.reduce((soma, uma) => soma + (uma?.[parte] ?? 0), 0)
    return {
      competencia,
      baseCentavos: doMes.reduce((soma, fatura) => soma + baseDaFatura(fatura), 0),
      issRetidoCentavos: retido('issRetidoCentavos'),
      pccRetidoCentavos: retido('pccRetidoCentavos'),
      csllRetidoCentavos: retido('csllRetidoCentavos'),
      irrfRetidoCentavos: retido('irrfRetidoCentavos'),
      faturas: doMes.length,
    }
  })
}
