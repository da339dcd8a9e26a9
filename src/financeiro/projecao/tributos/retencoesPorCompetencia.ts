import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { comoLista } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { aliquotasCsrf } from '@/faturamento/retencoes/parametrosLegais'
import type { Fatura, ItemDeRetencao } from '@/faturamento/tipos'
import { mesDaData } from '../../plano/classificacao'

const CANCELADAS = new Set(['Cancelada', 'Cancelado'])

/** Em ordem de competência. */
export function faturasPorCompetencia(faturas: readonly Fatura[], empresaId?: string | null): Map<Mes, Fatura[]> {
  const validas = faturas.filter(uma => !CANCELADAS.has(uma.status) && passaNaEmpresa(uma.empresaId, empresaId))
  const porMes = agruparPor(validas, uma => mesDaData(uma.competencia) || mesDaData(uma.dataVencimento))
  porMes.delete('')
  return new Map([...porMes].sort(([a], [b]) => a.localeCompare(b)))
}

export const baseDaFatura = (fatura: Fatura): number => Math.max(0, brutoDaFatura(fatura))

export const itensRetidos = (fatura: Fatura): ItemDeRetencao[] =>
  comoLista(retencoesDaFatura(fatura)?.itens).filter(
    item => Number.isInteger(item.valorCentavos) && item.valorCentavos > 0,
  )

export interface RetencoesDaCompetencia {
  competencia: Mes
  baseCentavos: number
  issRetidoCentavos: number
  /** Só a parte de PIS e COFINS. */
  pccRetidoCentavos: number
  csllRetidoCentavos: number
  irrfRetidoCentavos: number
  faturas: number
}

export function retencoesPorCompetencia(
  faturas: readonly Fatura[],
  empresaId?: string | null,
  baseLegal?: BaseParaCalculo,
): RetencoesDaCompetencia[] {
  const { csll, total } = aliquotasCsrf(baseLegal)
  const parteDaCsll = ({ soCsll, valorCentavos }: ItemDeRetencao) =>
    soCsll ? valorCentavos : Math.round((valorCentavos * csll) / total)
  return [...faturasPorCompetencia(faturas, empresaId)].map(([competencia, doMes]) => {
    const itens = doMes.flatMap(itensRetidos)
    const retido = (id: ItemDeRetencao['id'], parte = (item: ItemDeRetencao) => item.valorCentavos) =>
      itens.reduce((soma, item) => soma + (item.id === id ? parte(item) : 0), 0)
    const csllRetidoCentavos = retido('pcc', parteDaCsll)
    return {
      competencia,
      baseCentavos: doMes.reduce((soma, fatura) => soma + baseDaFatura(fatura), 0),
      issRetidoCentavos: retido('iss'),
      pccRetidoCentavos: retido('pcc') - csllRetidoCentavos,
      csllRetidoCentavos,
      irrfRetidoCentavos: retido('irrf'),
      faturas: doMes.length,
    }
  })
}
