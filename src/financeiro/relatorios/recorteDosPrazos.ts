/*
 * Chooses which invoices and expenses count for the average terms. recortarParaPrazos cuts by
 * company first, then removes cancelled and non-cash expenses and, unless asked otherwise,
 * payroll, before applying supplier and place. The period is not a cut on the titles returned; it
 * serves to count the payroll bills worth mentioning in the notice.
 */
import { comoContaRateada } from '@/beneficios/pagar/rateioDoBeneficio'
import type { Dia, Mes } from '@/data/calendario/dias'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { despesaDaFolha } from '../custoDaFolha/despesaDaFolha'
import { naturezaDaDespesa } from '../custoDaFolha/naturezaDaDespesa'
import { diasDoPeriodo } from '../periodo/buscasDoPeriodo'
import { abrirRateios } from '../rateio'
import { pagamentosNoPeriodo, saldoDaDespesaNaData } from '../saldoDaDespesa'
import { chaveDoFornecedor } from './nomes'

export interface FiltrosDosPrazos {
  de: Mes
  ate: Mes
  hoje?: Dia
  empresaId?: string
  clienteId?: string
  postoId?: string
  centroCustoId?: string
  /** A `chaveDoFornecedor`. */
  fornecedor?: string
  incluirFolha?: boolean
}

export interface PedidoDosPrazos {
  filtros: FiltrosDosPrazos
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  contratos: readonly ContratoDaEmpresa[]
}

/**
 * A filter that is absent or empty accepts anything, including titles without the field. Once
 * filled, it demands strict equality, so those titles are left out.
 */
const confere = (pedido: string | undefined, valor: unknown) => !pedido || pedido === valor

/** Nasceu nele, teve pagamento nele ou chegou ao fim dele em aberto. */
function tocaOPeriodo(despesa: Despesa, filtros: FiltrosDosPrazos): boolean {
  const { de, ate } = diasDoPeriodo(filtros)
  // Without a competence the text is empty and sorts before any month, so the expense can still
  // touch the period through a payment or an open balance.
  const competencia = competenciaDaDespesa(despesa)?.slice(0, 7) ?? ''
  return (
    (filtros.de <= competencia && competencia <= filtros.ate) ||
    pagamentosNoPeriodo(despesa, de, ate).length > 0 ||
    saldoDaDespesaNaData(despesa, ate) > 0
  )
}

export function recortarParaPrazos({ filtros, ...titulos }: PedidoDosPrazos) {
  const { empresaId, clienteId, postoId, centroCustoId, fornecedor, incluirFolha } = filtros
  const { faturas, despesas } = recortarPorEmpresa({ ...titulos, empresaId })
  // Post and cost centre must both match when both are requested.
  const noLugar = (titulo: Fatura | Despesa) =>
    confere(postoId, titulo.postoId) && confere(centroCustoId, titulo.centroCustoId)
  const emDinheiro = despesas.filter(despesa => despesa.status !== 'Cancelada' && naturezaDaDespesa(despesa).dinheiro)
  const contam = incluirFolha ? emDinheiro : emDinheiro.filter(despesa => !despesaDaFolha(despesa))
  // Compares by the same key used to group suppliers, so one known just by name can be filtered
  // too.
  const doFornecedor = contam.filter(despesa => confere(fornecedor, chaveDoFornecedor(despesa)))
  // With a post or cost centre requested, shared bills are split first and the place is tested on
  // each part; testing the whole bill would miss the shares. The supplier filter comes before, on
  // whole bills. foraDaFolha is 0 when payroll is included, as nothing was left out.
  return {
    faturas: faturas.filter(fatura => confere(clienteId, fatura.clienteId) && noLugar(fatura)),
    // De uma conta rateada, só a parte do posto ou do setor pedido.
    despesas:
      postoId || centroCustoId
        ? abrirRateios(doFornecedor.map(comoContaRateada)).despesas.filter(noLugar)
        : doFornecedor,
    foraDaFolha: incluirFolha ? 0 : emDinheiro.filter(uma => despesaDaFolha(uma) && tocaOPeriodo(uma, filtros)).length,
  }
}
