/*
 * Adds up what cost centres spend, in integer cents. Both functions first open split expenses into
 * one line per part, then have each line read by the same classifier, so they agree on what is
 * operating spending and which month it falls in. One gives a total per centre over a range of
 * months; the other gives a single centre's figures, with the caller deciding which lines belong
 * to it.
 */
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirRateios, type LinhaDaDespesa } from '../rateio'
import type { CentroDeCusto } from './centrosDeCusto'
import { classificador } from './classificacao'
import { type CategoriaFinanceira, SEM_CATEGORIA } from './planoDeContas'

interface Contas {
  categorias?: readonly CategoriaFinanceira[]
  despesas: readonly Despesa[]
}

const somar = (totais: Map<string, number>, chave: string, centavos: number) =>
  totais.set(chave, (totais.get(chave) ?? 0) + centavos)

/** O gasto operacional de cada centro nos meses pedidos; o de cima leva também o dos que estão dentro dele. */
export function gastoPorCentro({
  categorias,
  centros,
  despesas,
  de,
  ate,
}: Contas & { centros: readonly CentroDeCusto[]; de: Mes; ate: Mes }): Map<string, number> {
  const classificar = classificador(categorias)
  // Maps each centre to its parent, so a line can climb one level; with two levels, that reaches
  // the root.
  const pais = new Map(centros.map(({ id, paiId }) => [id, paiId]))
  const gasto = new Map<string, number>()
  for (const linha of abrirRateios(despesas).despesas) {
    if (!linha.centroCustoId) continue
    const { mes, gastoOperacional, centavos } = classificar(linha)
    // Months are "AAAA-MM" text, which sorts in date order, so both ends are compared as strings
    // and included. A line with no readable month is left out.
    if (!gastoOperacional || !mes || mes < de || mes > ate) continue
    somar(gasto, linha.centroCustoId, centavos)
    const pai = pais.get(linha.centroCustoId)
    // The parent gets the same cents on top of its own, so adding up the whole map would count a
    // child's spending twice.
    if (pai && pai !== linha.centroCustoId) somar(gasto, pai, centavos)
  }
  return gasto
}

export interface GastoDaCategoria {
  categoriaId: string
  nome: string
  valorCentavos: number
  lancamentos: number
}

const criacao = (linha: object) => ('criadoEm' in linha ? paraISO(linha.criadoEm) : '')

/**
 * Newest competence date first; on the same date, the latest created wins.
 */
const doMaisNovo = (a: Despesa, b: Despesa) =>
  (b.dataCompetencia ?? '').localeCompare(a.dataCompetencia ?? '') || criacao(b).localeCompare(criacao(a))

export function resumoDoCentro({
  categorias,
  despesas,
  mes,
  pertence,
  ultimos = 10,
}: Contas & { mes: Mes; pertence: (linha: LinhaDaDespesa) => boolean; ultimos?: number }) {
  const classificar = classificador(categorias)
  const linhas = abrirRateios(despesas).despesas.filter(linha => linha.status !== 'Cancelada' && pertence(linha))
  const porMes = new Map<Mes, number>()
  const porCategoria = new Map<string, GastoDaCategoria>()
  let foraDaSoma = 0
  for (const linha of linhas) {
    const lida = classificar(linha)
    if (!lida.mes) continue
    if (!lida.gastoOperacional) {
      // Counts lines of any month that have a date but are not operating spending, such as a loan
      // payment.
      foraDaSoma++
      continue
    }
    somar(porMes, lida.mes, lida.centavos)
    // The month totals above take every month, because the series and the average may reach into
    // the previous year. The categories stop at `mes` and stay within its year.
    if (lida.mes > mes || lida.mes.slice(0, 4) !== mes.slice(0, 4)) continue
    const categoriaId = lida.categoriaId || SEM_CATEGORIA.id
    // A category the plan lacks is still shown by the text written on the line. The first line
    // seen names the whole sum.
    const nome = lida.categoria?.nome || linha.categoria || SEM_CATEGORIA.nome
    const soma = porCategoria.get(categoriaId) ?? { categoriaId, nome, valorCentavos: 0, lancamentos: 0 }
    soma.valorCentavos += lida.centavos
    soma.lancamentos++
    porCategoria.set(categoriaId, soma)
  }
  // A month without spending counts as 0, and it still weighs in the average: 0, 0 and 100 cents
  // give 33.
  const atras = (n: number) => porMes.get(mesAnterior(mes, n)) ?? 0
  const doAno = [...porCategoria.values()].sort((a, b) => b.valorCentavos - a.valorCentavos)
  return {
    mesAtualCentavos: atras(0),
    mesAnteriorCentavos: atras(1),
    anoCentavos: doAno.reduce((total, { valorCentavos }) => total + valorCentavos, 0),
    media3Centavos: Math.round((atras(1) + atras(2) + atras(3)) / 3),
    serie: [5, 4, 3, 2, 1, 0].map(n => ({ mes: mesAnterior(mes, n), valorCentavos: atras(n) })),
    categorias: doAno,
    lancamentosNoAno: doAno.reduce((total, { lancamentos }) => total + lancamentos, 0),
    ultimos: linhas.sort(doMaisNovo).slice(0, ultimos),
    foraDaSoma,
  }
}
