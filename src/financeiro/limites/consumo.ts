/*
 * Turns bills, open purchases and recurring bills into amounts per limit. vigiasDosLugares answers
 * which limits watch a place in a month, and both separarPorLimite, for what is still to come, and
 * gastosPorLimite, for bills already entered, rely on that answer. Results are keyed by the limit
 * object itself, so the lookup must use the same objects that built the index. An amount watched
 * by several limits counts in full in each.
 */
import { percorrerContasDeBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { cotacaoVencedora, totalDosItens } from '../comprar/compras'
import type { Compra, SituacaoDaCompra } from '../comprar/tipos'
import { type PostoDaMargem, postosNoMes } from '../margens/movimentoDoPeriodo'
import { classificador, mesDaData } from '../plano/classificacao'
import { contasPorLancarNoMes, despesaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { DadosDosLimites, EscopoDoLimite, LimiteDeGasto } from './tipos'

export const COMPRAS_QUE_COMPROMETEM: SituacaoDaCompra[] = ['aprovado', 'pedido', 'recebido-parcial']

/** O que já chegou virou conta a pagar, e conta por lá. */
function comprometidoDaCompra(compra: Compra): number {
  if (!COMPRAS_QUE_COMPROMETEM.includes(compra.estado)) return 0
  // The winning quote sets the price; without its total, the items are added up.
  const total = cotacaoVencedora(compra)?.valorTotalCentavos ?? totalDosItens(compra.itens ?? [])
  const recebido = (compra.recebimentos ?? []).reduce((soma, { valorCentavos }) => soma + (valorCentavos || 0), 0)
  // Of 100_000 ordered with 30_000 received, 70_000 is still committed. Receiving more than was
  // ordered gives 0, never a negative that would lower the spending.
  return Math.max(0, total - recebido)
}

export interface Consumo extends Pick<Despesa, 'postoId' | 'centroCustoId' | 'categoriaId' | 'contaFixaId'> {
  mes: Mes
  centavos: number
  aprovadoEm?: string
}

type Contas = Pick<DadosDosLimites, 'despesas' | 'categorias'>

/**
 * Hands over one Consumo per operating line and passes over the rest.
 */
export function percorrerGastos({ despesas, categorias }: Contas, ler: (gasto: Consumo) => void): void {
  const classificar = classificador(categorias)
  percorrerContasDeBeneficio(despesas, linha => {
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    const { postoId, centroCustoId, contaFixaId } = linha
    if (gastoOperacional) ler({ mes, categoriaId, centavos, postoId, centroCustoId, contaFixaId })
  })
}

export const pedidosEmAberto = ({ compras = [] }: DadosDosLimites): Consumo[] =>
  compras.flatMap(compra => {
    // No cost centre is carried over, so an order reaches the limits of the posto and of its
    // client.
    const { postoId, categoriaId } = compra
    const centavos = comprometidoDaCompra(compra)
    // A missing approval date becomes empty text, and so does the month.
    const aprovadoEm = compra.aprovadoEm?.slice(0, 10) ?? ''
    return centavos ? { postoId, categoriaId, centavos, aprovadoEm, mes: aprovadoEm.slice(0, 7) } : []
  })

/** Os meses que passaram já não se lançam: o que ficou por lançar neles pagou-se por fora. */
export function contasFixasPorLancar(dados: DadosDosLimites, mes: Mes): Consumo[] {
  const { contasFixas = [], despesas, categorias, hoje } = dados
  // With today in 2024-06, asking for 2024-05 gives nothing, while 2024-06 and later months are
  // forecast.
  if (!contasFixas.length || mes < hoje.slice(0, 7)) return []
  // Forecasts take the form of an expense so they go through the same classification as real
  // bills.
  const previstas = contasPorLancarNoMes(contasFixas, despesas, mes).map(conta => ({
    id: conta.id,
    ...despesaDaContaFixa(conta, mes, {}, 'rotina'),
  }))
  const gastos: Consumo[] = []
  percorrerGastos({ despesas: previstas, categorias }, gasto => gastos.push(gasto))
  return gastos
}

type Lugar = { postoId?: string | null; centroCustoId?: string | null }
type VigiasDe = (lugar: Lugar, mes: Mes) => readonly LimiteDeGasto[]

/**
 * One shared empty list for every place without limits.
 */
const NENHUM: readonly LimiteDeGasto[] = []

/** Os limites que vigiam um lugar num mês: os do setor, os do posto e os do cliente que o posto tinha. */
export function vigiasDosLugares({ limites, postos }: Pick<DadosDosLimites, 'limites' | 'postos'>): VigiasDe {
  const doEscopo = (escopo: EscopoDoLimite) => {
    const porAlvo = agruparPor(
      limites.filter(limite => limite.escopo === escopo),
      ({ alvoId }) => alvoId,
    )
    // A place without an id is watched by nobody.
    return (id: string | null | undefined) => (id && porAlvo.get(id)) || NENHUM
  }
  const dosSetores = doEscopo('setor')
  const dosPostos = doEscopo('posto')
  const dosClientes = doEscopo('cliente')
  const noMes = postosNoMes(postos)
  // O posto é o mesmo objeto enquanto nada nele mudou: cada um junta os seus uma vez só.
  const juntos = new Map<PostoDaMargem, readonly LimiteDeGasto[]>()
  function doPosto(postoId: string, mes: Mes) {
    const posto = noMes(postoId, mes)
    // A posto not found in that month keeps its own limits but has no client to add.
    if (!posto) return dosPostos(postoId)
    // Kept by object and not by postoId, since the same posto may have another client in another
    // month.
    const vigias = juntos.get(posto) ?? [...dosPostos(postoId), ...dosClientes(posto.clienteId)]
    juntos.set(posto, vigias)
    return vigias
  }
  return ({ postoId, centroCustoId }, mes) => {
    const vigias = postoId ? doPosto(postoId, mes) : NENHUM
    const doSetor = dosSetores(centroCustoId)
    // Without setor limits the stored list itself is returned, so callers must not change it.
    return doSetor.length ? [...doSetor, ...vigias] : vigias
  }
}

/**
 * A limit without a category watches them all.
 */
const vigia = (limite: LimiteDeGasto, categoriaId: string | undefined) =>
  !limite.categoriaId || limite.categoriaId === categoriaId

/** O que ainda não chegou será de quem tiver o posto em `noMes`, e não de quem o tinha quando se aprovou. */
export function separarPorLimite(
  consumos: readonly Consumo[],
  vigiasDe: VigiasDe,
  noMes: Mes,
): Map<LimiteDeGasto, Consumo[]> {
  const separados = new Map<LimiteDeGasto, Consumo[]>()
  for (const consumo of consumos)
    for (const limite of vigiasDe(consumo, noMes)) {
      if (!vigia(limite, consumo.categoriaId)) continue
      const doLimite = separados.get(limite)
      if (doLimite) doLimite.push(consumo)
      else separados.set(limite, [consumo])
    }
  return separados
}

export interface GastoDoMes {
  centavos: number
  /** O que não vem de contas fixas. */
  variavelCentavos: number
}

/** Num ano de contas, boa parte não é de nenhum lugar vigiado: essas nem se abrem nem se classificam. */
export function gastosPorLimite({ despesas, categorias }: Contas, vigiasDe: VigiasDe) {
  const classificar = classificador(categorias)
  const porMes = new Map<Mes, Map<LimiteDeGasto, GastoDoMes>>()
  function somar(linha: Despesa) {
    // Looks for watchers before classifying, which spares the work for most places nobody watches.
    const vigias = vigiasDe(linha, mesDaData(linha.dataCompetencia))
    if (!vigias.length) return
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    if (!gastoOperacional) return
    const doMes = porMes.get(mes) ?? new Map<LimiteDeGasto, GastoDoMes>()
    // An empty map is either new or still without sums; storing it again does no harm.
    if (!doMes.size) porMes.set(mes, doMes)
    for (const limite of vigias) {
      if (!vigia(limite, categoriaId)) continue
      const soma = doMes.get(limite) ?? { centavos: 0, variavelCentavos: 0 }
      if (!soma.centavos) doMes.set(limite, soma)
      soma.centavos += centavos
      // The variable part is counted inside the total: 30_000 from a fixed bill plus 20_000
      // without one gives 50_000 and 20_000.
      if (!linha.contaFixaId) soma.variavelCentavos += centavos
    }
  }
  for (const conta of despesas) {
    const mes = mesDaData(conta.dataCompetencia)
    // The split of the benefit order, when there is one, takes the place of the bill's own.
    const partes = conta.beneficioPedido?.rateio ?? conta.rateio
    // A bill without a split is added directly. One with a split is opened when the bill or any
    // share touches a watched place, and somar then checks each line again.
    if (!partes?.length) somar(conta)
    else if ([conta, ...partes].some(lugar => vigiasDe(lugar, mes).length)) percorrerContasDeBeneficio([conta], somar)
  }
  // Gives undefined for a month or limit without spending; the caller supplies the zero.
  return (limite: LimiteDeGasto, mes: Mes) => porMes.get(mes)?.get(limite)
}

export const somarConsumo = (consumos: readonly Consumo[]): number =>
  consumos.reduce((soma, { centavos }) => soma + centavos, 0)
