/*
 * Turns a report id and a set of filters into a finished report. The facts are filtered first,
 * today's balances are computed only when the report or the divergence filter needs them, and the
 * catalogue entry's builder then produces the rows. Totals are added last, from the rows
 * themselves, so they match what is displayed.
 */
import { coberturas, divergencias, extrato, orcado } from './catalogo/conta'
import { custo, mesAMes } from './catalogo/custo'
import { somar } from './catalogo/pecas'
import { auditoria, pedidos } from './catalogo/pedidos'
import { diasRetirados, movimentacao, pendencias } from './catalogo/pessoas'
import { faltaNoTeto, vtSalario } from './catalogo/transporte'
import { filtrarFatos, temDivergencia } from './filtros'
import { chaveDoSaldo, saldosDeHoje } from './saldos'
import type {
  BaseDosRelatorios,
  ContextoDoRelatorio,
  FatosDoPeriodo,
  FiltrosDoRelatorio,
  Montador,
  RelatorioDeBeneficio,
} from './tipos'

/**
 * `agrupa` makes the screen offer the grouping choice. `leSaldos` must be set on an entry whose
 * builder reads `saldos`; without it the builder gets an empty map unless the divergence filter is
 * on.
 */
interface ItemDoCatalogo {
  id: string
  nome: string
  montar: Montador
  agrupa?: true
  leSaldos?: true
}

/**
 * The first entry is also the fallback for an unknown or null id, so reordering the list changes
 * the default report.
 */
export const RELATORIOS: readonly ItemDoCatalogo[] = [
  { id: 'custo', nome: 'Custo', montar: custo, agrupa: true },
  { id: 'mes-a-mes', nome: 'Mês a mês', montar: mesAMes, agrupa: true },
  { id: 'extrato', nome: 'Extrato por pessoa', montar: extrato, leSaldos: true },
  { id: 'pedidos', nome: 'Pedidos e prazos', montar: pedidos },
  { id: 'divergencias', nome: 'Divergências', montar: divergencias, leSaldos: true },
  { id: 'movimentacao', nome: 'Admitidos e desligados', montar: movimentacao },
  { id: 'pendencias', nome: 'Pendências de cadastro', montar: pendencias },
  { id: 'vt-salario', nome: 'VT alto para o salário', montar: vtSalario },
  { id: 'falta-teto', nome: 'Falta que não devolve dinheiro', montar: faltaNoTeto, leSaldos: true },
  { id: 'orcado', nome: 'Orçado e realizado por posto', montar: orcado },
  { id: 'coberturas', nome: 'Coberturas', montar: coberturas },
  { id: 'dias-retirados', nome: 'Dias retirados', montar: diasRetirados },
  { id: 'auditoria', nome: 'Auditoria', montar: auditoria },
]

export const doCatalogo = (id: string | null): ItemDoCatalogo =>
  RELATORIOS.find(item => item.id === id) ?? RELATORIOS[0]!

function fatosESaldos(
  base: BaseDosRelatorios,
  id: string,
  filtros: FiltrosDoRelatorio,
  todos: FatosDoPeriodo,
): Pick<ContextoDoRelatorio, 'fatos' | 'saldos'> {
  // Divergence is switched off in this pass because judging it takes balances that are not
  // computed yet; it is applied at the end.
  const fatos = filtrarFatos(todos.fatos, { ...filtros, divergencia: false })
  if (!doCatalogo(id).leSaldos && !filtros.divergencia) return { fatos, saldos: new Map() }
  // O saldo é da pessoa inteira, ainda que o filtro só deixe ver um dos cartões dela.
  const pessoas = new Set(fatos.map(({ funcionarioId }) => funcionarioId))
  // Starts again from the unfiltered facts of the people found, so a card hidden by the filter
  // still enters their balance.
  const saldos = saldosDeHoje(
    base,
    todos.fatos.filter(({ funcionarioId }) => pessoas.has(funcionarioId)),
  )
  if (!filtros.divergencia) return { fatos, saldos }
  return { fatos: fatos.filter(fato => temDivergencia(fato, saldos.get(chaveDoSaldo(fato)))), saldos }
}

export function montarRelatorio(pedido: string, contexto: ContextoDoRelatorio): RelatorioDeBeneficio {
  const { id, montar } = doCatalogo(pedido)
  const relatorio = { id, ...montar(contexto) }
  const { colunas, linhas } = relatorio
  // An empty report gets no `totais`, which keeps the outputs from writing a total row of zeros.
  if (!linhas.length) return relatorio
  const totais = Object.fromEntries(colunas.flatMap(({ chave, soma }) => (soma ? [[chave, somar(linhas, chave)]] : [])))
  return { ...relatorio, totais }
}

export const relatorioDoFiltro = (
  id: string,
  base: BaseDosRelatorios,
  filtros: FiltrosDoRelatorio,
  todos: FatosDoPeriodo,
): RelatorioDeBeneficio =>
  montarRelatorio(id, { base, filtros, todos, agrupar: filtros.agrupar, ...fatosESaldos(base, id, filtros, todos) })
