/*
 * Works out straight-line depreciation of the company's goods by month and turns it into expenses
 * for display. For each requested month depreciacaoPorMes chooses a source: a manual entry removes
 * the month, a closed month keeps its stored figure, and the rest are computed from the goods by
 * depreciacaoDoMes. Choosing a company ends the work early with an empty result and a notice. The
 * result then goes to despesasDaDepreciacao.
 */
import type { Ativo } from '@/almoxarifado/tipos'
import { vidaUtilDoBem } from '@/almoxarifado/vidaUtilDoBem'
import { ehDiaIso, ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { DepreciacaoDoMesFechado, FechamentoFinanceiro } from '../fechamento/fechamentoDoMes'
import { mesDaData } from '../plano/classificacao'
import { mesesJaLancados } from './mesesJaLancados'

const CATEGORIA_DA_DEPRECIACAO = 'des-depreciacao'
export const ORIGEM_DA_DEPRECIACAO = 'depreciacao'

export interface DepreciacaoPorMes {
  porMes: { competencia: Mes; centavos: number; bens: number }[]
  totalCentavos: number
  avisos: string[]
}

/**
 * Numbers months in one sequence, so subtracting counts them across years: 2024-01 is 24289 and
 * 2025-01 is 24301, 12 apart. The day is ignored.
 */
const indiceDoMes = (data: string) => Number(data.slice(0, 4)) * 12 + Number(data.slice(5, 7))

const temValorEData = ({ valorAquisicaoCentavos: valor, dataAquisicao }: Ativo) =>
  Number.isInteger(valor) && Number(valor) > 0 && ehDiaIso(String(dataAquisicao).slice(0, 10))

/** A acumulada até o mês; o da compra não deprecia. */
function depreciacaoDoBem(ativo: Ativo, mes: Mes): number | null {
  // Null marks a good without price or date; depreciacaoDoMes reads it as 0 and its filter then
  // drops the good.
  if (!temValorEData(ativo)) return null
  const valor = ativo.valorAquisicaoCentavos!
  const mesesDeUso = Math.max(0, indiceDoMes(mes) - indiceDoMes(ativo.dataAquisicao!))
  // Rounds the accumulated sum, not the instalment, so the months add up to the exact price. For
  // 10,000 centavos over 60 months the sums are 167, 333 and 500, giving instalments of 167, 166
  // and 167. The minimum stops it at the price once the life is over.
  return Math.min(valor, Math.round((valor / (vidaUtilDoBem(ativo.categoria).anos * 12)) * mesesDeUso))
}

/**
 * A blank or absent propriedade counts as the company's own.
 */
const daEmpresa = ({ propriedade }: Ativo) => (propriedade || 'empresa') === 'empresa'

/** Pelo Patrimônio como está agora. */
export function depreciacaoDoMes(ativos: readonly Ativo[], competencia: Mes): DepreciacaoDoMesFechado {
  const anterior = mesAnterior(competencia)
  // The month of the write-off still depreciates: a good written off on 2024-05-02 passes for May
  // and fails for June. Without that date the month is compared with itself and passes. The
  // instalment is this month's accumulated sum minus the previous one.
  const parcelas = ativos
    .filter(bem => daEmpresa(bem) && (mesDaData(bem.baixadoEm) || competencia) >= competencia)
    .map(bem => (depreciacaoDoBem(bem, competencia) ?? 0) - (depreciacaoDoBem(bem, anterior) ?? 0))
    .filter(centavos => centavos > 0)
  return { centavos: parcelas.reduce((soma, uma) => soma + uma, 0), bens: parcelas.length }
}

interface Pedido {
  ativos: readonly Ativo[]
  despesas: readonly Despesa[]
  /** O mês fechado fica com a depreciação que se viu ao fechá-lo, ainda que os bens mudem depois. */
  fechamentos: readonly Pick<FechamentoFinanceiro, 'id' | 'depreciacao'>[]
  meses: readonly Mes[]
  empresaId?: string | null
}

export function depreciacaoPorMes({ ativos, despesas, fechamentos, meses, empresaId }: Pedido): DepreciacaoPorMes {
  if (empresaId) {
    const aviso =
      'A depreciação dos bens só aparece com "Todas as empresas": o cadastro do bem não diz de qual empresa do grupo ele é.'
    return { porMes: [], totalCentavos: 0, avisos: [aviso] }
  }
  const incompletos = ativos.filter(bem => daEmpresa(bem) && !temValorEData(bem)).length
  // A closing without stored depreciation maps to undefined and falls back to the live calculation
  // below.
  const aoFechar = new Map(fechamentos.map(({ id, depreciacao }) => [id, depreciacao]))
  const lancados = mesesJaLancados(despesas, CATEGORIA_DA_DEPRECIACAO)
  // Removes duplicates and malformed months; plain text order is date order for YYYY-MM.
  const pedidos = [...new Set(meses)].filter(ehMes).sort()
  // Manual entries are removed first, so they win even over a closed month's stored figure.
  const porMes = pedidos
    .filter(mes => !lancados.has(mes))
    .map(mes => ({ competencia: mes, ...(aoFechar.get(mes) ?? depreciacaoDoMes(ativos, mes)) }))
    .filter(({ centavos }) => centavos > 0)
  // Conditions that fail leave false in the list, which is filtered out on return.
  const avisos = [
    incompletos > 0 &&
      `${incompletos} bem(ns) da empresa sem valor ou sem data de compra no Patrimônio ficam fora da depreciação — complete o cadastro do bem.`,
    ...pedidos.map(
      mes => lancados.has(mes) && `${mesBr(mes)}: já há depreciação lançada em Contas a Pagar — a DRE usa o lançado.`,
    ),
    porMes.length > 0 &&
      'A depreciação é calculada pelo Patrimônio (linear, pela vida útil do tipo do bem). O contador pode usar outra taxa: confira antes de fechar o balanço.',
  ]
  return {
    porMes,
    totalCentavos: porMes.reduce((soma, { centavos }) => soma + centavos, 0),
    avisos: avisos.filter(aviso => aviso !== false),
  }
}

/** Nunca se gravam. Nascem quitadas e sem pagamento: não são dívida, nem saem do caixa. */
export const despesasDaDepreciacao = ({ porMes }: DepreciacaoPorMes): Despesa[] =>
  porMes.map(({ competencia, centavos, bens }) => ({
    id: `depreciacao-${competencia}`,
    descricao: `Depreciação de ${bens} bem(ns) (${mesBr(competencia)})`,
    categoriaId: CATEGORIA_DA_DEPRECIACAO,
    origem: ORIGEM_DA_DEPRECIACAO,
    dataCompetencia: `${competencia}-01`,
    valorCentavos: centavos,
    status: 'Pago',
  }))
