import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { cotacaoVencedora, totalDosItens } from '../comprar/compras'
import type { Compra, SituacaoDaCompra } from '../comprar/tipos'
import type { Despesa } from '../despesa'
import { classificador } from '../plano/classificacao'
import { percorrerRateios } from '../rateio'
import { contasPorLancarNoMes, despesaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { DadosDosLimites, EscopoDoLimite, LimiteDeGasto } from './tipos'

export const COMPRAS_QUE_COMPROMETEM: SituacaoDaCompra[] = ['aprovado', 'pedido', 'recebido-parcial']

/** O que já chegou virou conta a pagar, e conta por lá. */
function comprometidoDaCompra(compra: Compra): number {
  if (!COMPRAS_QUE_COMPROMETEM.includes(compra.estado)) return 0
  const total = cotacaoVencedora(compra)?.valorTotalCentavos ?? totalDosItens(compra.itens ?? [])
  const recebido = (compra.recebimentos ?? []).reduce((soma, { valorCentavos }) => soma + (valorCentavos || 0), 0)
  return Math.max(0, total - recebido)
}

export interface Consumo extends Pick<Despesa, 'postoId' | 'centroCustoId' | 'categoriaId' | 'contaFixaId'> {
  mes: Mes
  centavos: number
  aprovadoEm?: string
}

type Contas = Pick<DadosDosLimites, 'despesas' | 'categorias'>

export function percorrerGastos({ despesas, categorias }: Contas, ler: (gasto: Consumo) => void): void {
  const classificar = classificador(categorias)
  percorrerRateios(despesas, linha => {
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    const { postoId, centroCustoId, contaFixaId } = linha
    if (gastoOperacional) ler({ mes, categoriaId, centavos, postoId, centroCustoId, contaFixaId })
  })
}

export const pedidosEmAberto = ({ compras = [] }: DadosDosLimites): Consumo[] =>
  compras.flatMap(compra => {
    const { postoId, categoriaId } = compra
    const centavos = comprometidoDaCompra(compra)
    const aprovadoEm = compra.aprovadoEm?.slice(0, 10) ?? ''
    return centavos ? { postoId, categoriaId, centavos, aprovadoEm, mes: aprovadoEm.slice(0, 7) } : []
  })

export function contasFixasPorLancar({ contasFixas = [], despesas, categorias }: DadosDosLimites, mes: Mes): Consumo[] {
  if (!contasFixas.length) return []
  const previstas = contasPorLancarNoMes(contasFixas, despesas, mes).map(conta => ({
    id: conta.id,
    ...despesaDaContaFixa(conta, mes, {}, 'rotina'),
  }))
  const gastos: Consumo[] = []
  percorrerGastos({ despesas: previstas, categorias }, gasto => gastos.push(gasto))
  return gastos
}

type Lugar = { postoId?: string | null; centroCustoId?: string | null }
type VigiasDe = (lugar: Lugar) => readonly LimiteDeGasto[]

const NENHUM: readonly LimiteDeGasto[] = []

/** Os limites que vigiam um lugar: os do setor, os do posto e os do cliente do posto. */
export function vigiasDosLugares({ limites, postos }: Pick<DadosDosLimites, 'limites' | 'postos'>): VigiasDe {
  const doEscopo = (escopo: EscopoDoLimite) =>
    agruparPor(
      limites.filter(limite => limite.escopo === escopo),
      ({ alvoId }) => alvoId,
    )
  const dosSetores = doEscopo('setor')
  const dosClientes = doEscopo('cliente')
  const dosPostos = doEscopo('posto')
  for (const { id, clienteId } of postos) {
    const doCliente = clienteId && dosClientes.get(clienteId)
    if (doCliente) dosPostos.set(id, [...(dosPostos.get(id) ?? []), ...doCliente])
  }
  return ({ postoId, centroCustoId }) => {
    const doPosto = (postoId && dosPostos.get(postoId)) || NENHUM
    const doSetor = centroCustoId && dosSetores.get(centroCustoId)
    return doSetor ? [...doSetor, ...doPosto] : doPosto
  }
}

const vigia = (limite: LimiteDeGasto, categoriaId: string | undefined) =>
  !limite.categoriaId || limite.categoriaId === categoriaId

export function separarPorLimite(consumos: readonly Consumo[], vigiasDe: VigiasDe): Map<LimiteDeGasto, Consumo[]> {
  const separados = new Map<LimiteDeGasto, Consumo[]>()
  for (const consumo of consumos)
    for (const limite of vigiasDe(consumo)) {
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
    const vigias = vigiasDe(linha)
    if (!vigias.length) return
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    if (!gastoOperacional) return
    const doMes = porMes.get(mes) ?? new Map<LimiteDeGasto, GastoDoMes>()
    if (!doMes.size) porMes.set(mes, doMes)
    for (const limite of vigias) {
      if (!vigia(limite, categoriaId)) continue
      const soma = doMes.get(limite) ?? { centavos: 0, variavelCentavos: 0 }
      if (!soma.centavos) doMes.set(limite, soma)
      soma.centavos += centavos
      if (!linha.contaFixaId) soma.variavelCentavos += centavos
    }
  }
  for (const conta of despesas) {
    if (!conta.rateio?.length) somar(conta)
    else if ([conta, ...conta.rateio].some(lugar => vigiasDe(lugar).length)) percorrerRateios([conta], somar)
  }
  return (limite: LimiteDeGasto, mes: Mes) => porMes.get(mes)?.get(limite)
}

export const somarConsumo = (consumos: readonly Consumo[]): number =>
  consumos.reduce((soma, { centavos }) => soma + centavos, 0)
