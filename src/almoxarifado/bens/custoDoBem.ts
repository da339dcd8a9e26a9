/*
 * Works out the cost and book value of assets in integer centavos. custoDoBem does the sum for one
 * asset, resumoDoCusto runs it over those not written off and totals the results, and
 * conselhoDeTroca reads the percentages from such a result to suggest a replacement. A purchase
 * date that cannot be used leaves the depreciation fields out instead of setting them to zero, and
 * the summary relies on that absence to count such assets.
 */
import { diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaUtc } from '@/data/calendario/fuso'
import type { Ativo } from '../tipos'
import { vidaUtilDoBem } from '../vidaUtilDoBem'
import { estaBaixado } from './filtrarAtivos'

export interface CustoDoBem {
  aquisicaoCentavos: number
  manutencaoCentavos: number
  totalCentavos: number
  /** Sem uma data de compra que se leia, não há como depreciar. */
  mesesDeUso?: number
  /**
   * Present together with valorContabilCentavos, and only when there is both a purchase value and
   * a usable date.
   */
  depreciadoCentavos?: number
  valorContabilCentavos?: number
  vidaUtilAnos: number
  vidaUtilNota: string
  /** Quanto do valor de compra já foi em conserto. */
  pctManutencao: number
  totalmenteDepreciado: boolean
}

/**
 * 365.25 days divided by 12.
 */
const DIAS_DO_MES = 30.4375

/**
 * Keeps the first ten characters, so a full timestamp works too. A future date gives undefined.
 * Because of the average month, 365 days count as 11 months and 366 as 12.
 */
function mesesDeUso(dataAquisicao: string | undefined, agoraMs: number): number | undefined {
  const compra = dataAquisicao?.slice(0, 10)
  const dias = ehDiaIso(compra) ? diasEntre(compra, diaUtc(agoraMs)) : null
  return dias === null || dias < 0 ? undefined : Math.floor(dias / DIAS_DO_MES)
}

type ComCusto = Pick<Ativo, 'categoria' | 'valorAquisicaoCentavos' | 'custoManutencaoCentavos' | 'dataAquisicao'>

/** Quanto o bem custou, e quanto vale hoje pela depreciação em linha reta. */
export function custoDoBem(ativo: ComCusto, agoraMs: number): CustoDoBem {
  const valor = ativo.valorAquisicaoCentavos || 0
  const conserto = ativo.custoManutencaoCentavos || 0
  const { anos, nota } = vidaUtilDoBem(ativo.categoria)
  const meses = mesesDeUso(ativo.dataAquisicao, agoraMs)
  // Bought for 600000 centavos with a life of 5 years, after 20 months it has lost 600000 × 20 /
  // 60 = 200000 and is worth 400000. The cap at valor keeps the book value from going negative
  // once the useful life is over.
  const depreciado =
    valor > 0 && meses !== undefined ? Math.min(valor, Math.round((valor * meses) / (anos * 12))) : undefined
  return {
    aquisicaoCentavos: valor,
    manutencaoCentavos: conserto,
    totalCentavos: valor + conserto,
    ...(meses !== undefined && { mesesDeUso: meses }),
    ...(depreciado !== undefined && { depreciadoCentavos: depreciado, valorContabilCentavos: valor - depreciado }),
    vidaUtilAnos: anos,
    vidaUtilNota: nota,
    pctManutencao: valor > 0 ? Math.round((conserto / valor) * 100) : 0,
    totalmenteDepreciado: valor > 0 && depreciado === valor,
  }
}

export interface ResumoDoCusto {
  bens: number
  aquisicaoCentavos: number
  manutencaoCentavos: number
  valorContabilCentavos: number
  jaDepreciados: number
  semValor: number
  semData: number
}

export function resumoDoCusto(ativos: readonly (ComCusto & Pick<Ativo, 'estado'>)[], agoraMs: number): ResumoDoCusto {
  const custos = ativos.filter(ativo => !estaBaixado(ativo)).map(ativo => custoDoBem(ativo, agoraMs))
  // A missing book value adds 0, so an asset without a usable date raises the acquisition total
  // but not the book total; semData tells how many are in that position.
  const somar = (campo: 'aquisicaoCentavos' | 'manutencaoCentavos' | 'valorContabilCentavos') =>
    custos.reduce((soma, custo) => soma + (custo[campo] ?? 0), 0)
  const quantos = (teste: (custo: CustoDoBem) => boolean) => custos.filter(teste).length
  return {
    bens: custos.length,
    aquisicaoCentavos: somar('aquisicaoCentavos'),
    manutencaoCentavos: somar('manutencaoCentavos'),
    valorContabilCentavos: somar('valorContabilCentavos'),
    jaDepreciados: quantos(custo => custo.totalmenteDepreciado),
    semValor: quantos(custo => !custo.aquisicaoCentavos),
    semData: quantos(custo => custo.mesesDeUso === undefined),
  }
}

/**
 * The tests run in order and the first match wins. At 60%, a fully depreciated asset gets the
 * second message and any other gets the third; at 35%, only the depreciated one gets advice.
 * Without a purchase value pctManutencao is 0 and says nothing, hence the early null.
 */
export function conselhoDeTroca(
  custo: Pick<CustoDoBem, 'aquisicaoCentavos' | 'pctManutencao' | 'totalmenteDepreciado'>,
): string | null {
  const { aquisicaoCentavos, pctManutencao: pct, totalmenteDepreciado } = custo
  if (!aquisicaoCentavos) return null
  if (pct >= 100)
    return `Já se gastou mais em conserto (${pct}%) do que o bem custou. Trocar sai mais barato que manter.`
  if (totalmenteDepreciado && pct >= 30)
    return `Bem já totalmente depreciado e ainda consumindo conserto (${pct}% do valor de compra). Avalie substituir na próxima quebra.`
  if (pct >= 50)
    return 'Metade do valor de compra já foi em conserto. A próxima manutenção cara pede comparação com um bem novo.'
  return null
}
