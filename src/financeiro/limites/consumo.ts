import type { Mes } from '@/data/calendario/dias'
import { cotacaoVencedora, totalDosItens } from '../comprar/compras'
import type { Compra, SituacaoDaCompra } from '../comprar/tipos'
import type { Despesa } from '../despesa'
import { classificador } from '../plano/classificacao'
import { abrirRateios } from '../rateio'
import { despesaDaContaFixa, mesesDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import { alvosDoGasto } from './alvos'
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

export function gastosOperacionais({ despesas, categorias }: Pick<DadosDosLimites, 'despesas' | 'categorias'>) {
  const classificar = classificador(categorias)
  const gastos: Consumo[] = []
  function anotar(linha: Despesa) {
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    const { postoId, centroCustoId, contaFixaId } = linha
    if (gastoOperacional) gastos.push({ mes, categoriaId, centavos, postoId, centroCustoId, contaFixaId })
  }
  // Conta por conta: as partes de um ano inteiro não ficam todas na memória ao mesmo tempo.
  for (const conta of despesas) {
    if (conta.rateio?.length) abrirRateios([conta]).despesas.forEach(anotar)
    else anotar(conta)
  }
  return gastos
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
  const lancadas = new Set(despesas.flatMap(conta => (conta.competenciaFixa === mes ? conta.contaFixaId : [])))
  const previstas = contasFixas
    .filter(conta => !lancadas.has(conta.id) && mesesDaContaFixa(conta, mes, mes).length)
    .map(conta => ({ id: conta.id, ...despesaDaContaFixa(conta, mes, {}, 'rotina') }))
  return gastosOperacionais({ despesas: previstas, categorias })
}

/** Num ano de contas, boa parte não é de nenhum alvo vigiado: essas nem se classificam. */
export function gastosVigiados({ despesas, categorias, limites, postos }: DadosDosLimites): Consumo[] {
  const alvos = (doEscopo: EscopoDoLimite) =>
    new Set<unknown>(limites.flatMap(({ escopo, alvoId }) => (escopo === doEscopo ? alvoId : [])))
  const setores = alvos('setor')
  const clientes = alvos('cliente')
  const vigiados = alvos('posto')
  for (const { id, clienteId } of postos) if (clientes.has(clienteId)) vigiados.add(id)
  const vigiado = ({ postoId, centroCustoId }: { postoId?: string | null; centroCustoId?: string | null }) =>
    vigiados.has(postoId) || setores.has(centroCustoId)
  const pesa = (conta: Despesa) => vigiado(conta) || conta.rateio?.some(vigiado)
  return gastosOperacionais({ despesas: despesas.filter(pesa), categorias })
}

/** Separa uma vez, e só para os alvos vigiados: cada limite só passa pelo que é dele. */
export function separarPorLimite(consumos: readonly Consumo[], { limites, postos }: DadosDosLimites) {
  const alvosDe = alvosDoGasto(postos)
  const porAlvo = { cliente: new Map(), posto: new Map(), setor: new Map() } as Record<
    EscopoDoLimite,
    Map<string, Consumo[]>
  >
  for (const { escopo, alvoId } of limites) porAlvo[escopo].set(alvoId, [])
  for (const consumo of consumos)
    for (const { escopo, alvoId } of alvosDe(consumo)) porAlvo[escopo].get(alvoId)?.push(consumo)
  return ({ escopo, alvoId, categoriaId }: LimiteDeGasto): Consumo[] =>
    porAlvo[escopo].get(alvoId)!.filter(consumo => !categoriaId || consumo.categoriaId === categoriaId)
}

export const somarConsumo = (consumos: readonly Consumo[]): number =>
  consumos.reduce((soma, { centavos }) => soma + centavos, 0)
