/*
 * Says which records the checkup needs and turns them into its result, without depending on React,
 * so live and one-time readers share the same rules. buscasDoCheckup gives the filters for a day;
 * the caller runs them, fills RegistrosDoCheckup and hands it to conferirFinanceiro with the
 * functions that cut by empresa. The same hoje should serve both steps, since the windows and the
 * checks are counted from it.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { comprasEmDobroNosPedidos, conflitosFolhaPedido } from '@/beneficios/pagar/conflitos'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { ANOS_DA_PRESCRICAO, creditosDeRetencao, MESES_DE_AVISO } from '@/faturamento/creditos/creditosDeRetencao'
import type { Fatura } from '@/faturamento/tipos'
import type { PedidoDaFolha } from '@/folha/contas/pedidoDaFolha'
import { conciliacoesAbertas } from '../conciliacao/abertas'
import type { SessaoDeConciliacao } from '../conciliacao/casar/tipos'
import type { PedidoDeTitulos } from '../periodo/buscasDoPeriodo'
import { montarCheckupFinanceiro } from './montarCheckupFinanceiro'
import { type ContextoDasPendencias, primeiroMesEmRevisao } from './pendenciasDaDespesa'

type DaEmpresa = { empresaId?: string | null }

export type LoteDaFolha = PedidoDaFolha & DaEmpresa & { id: string }

const MESES_DA_PRESCRICAO = ANOS_DA_PRESCRICAO * 12
/** O crédito nasce na emissão ou no pagamento, meses depois da competência. */
const MESES_DE_FOLGA = 6

/** O que o checkup lê: na página, ao vivo; no servidor, de uma vez. */
export function buscasDoCheckup(hoje: Dia) {
  const desde = primeiroMesEmRevisao(hoje)
  const mes = hoje.slice(0, 7)
  // The antigas filters bracket the competências whose créditos may be near prescription. If the
  // prescription were 60 months and the aviso 3, they would run from 66 months back, folga
  // included, to 56 months back.
  return {
    titulos: { de: desde, ate: mes, abertos: true } satisfies PedidoDeTitulos,
    antigasDesde: ['competencia', '>=', mesAnterior(mes, MESES_DA_PRESCRICAO + MESES_DE_FOLGA)] satisfies Filtro,
    antigasAte: ['competencia', '<=', mesAnterior(mes, MESES_DA_PRESCRICAO - MESES_DE_AVISO - 1)] satisfies Filtro,
    sessoes: ['estado', '==', 'aberta'] satisfies Filtro,
    lotes: ['estado', '==', 'preparado'] satisfies Filtro,
    pedidos: [['competencia', '>=', desde]] satisfies Filtro[],
  }
}

export interface RegistrosDoCheckup {
  contexto: ContextoDasPendencias
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  /** As faturas cujas retenções estão para prescrever. */
  antigas: readonly Fatura[]
  sessoes: readonly SessaoDeConciliacao[]
  lotes: readonly LoteDaFolha[]
  pedidos: readonly PedidoBeneficio[]
}

/** Só o que é da empresa escolhida, ou das que a pessoa alcança. */
export interface RecorteDoCheckup {
  daEmpresa: <T extends DaEmpresa>(lista: readonly T[]) => T[]
  faturas: (lista: readonly Fatura[]) => readonly Fatura[]
}

/**
 * Most lists are cut before they are checked, but the conflitos are looked for in the full
 * despesas and pedidos and cut afterwards, by the empresaId of each conflito. The compras em dobro
 * start from the pedidos already cut and are compared with all the despesas. The contexto goes
 * through whole, because the rule for contas sem empresa needs to know every empresa of the month.
 */
export function conferirFinanceiro(
  { contexto, faturas, despesas, antigas, sessoes, lotes, pedidos }: RegistrosDoCheckup,
  { daEmpresa, faturas: recortar }: RecorteDoCheckup,
  baseLegal: BaseParaCalculo,
) {
  const { hoje } = contexto
  const pedidosDeBeneficio = daEmpresa(pedidos)
  return montarCheckupFinanceiro({
    ...contexto,
    pedidosDeBeneficio,
    lotesDaFolha: daEmpresa(lotes),
    despesas: daEmpresa(despesas),
    faturas: recortar(faturas),
    creditos: creditosDeRetencao(recortar(antigas), hoje, { incluirPccIrrf: true }, baseLegal),
    extratos: conciliacoesAbertas(daEmpresa(sessoes), hoje),
    conflitos: daEmpresa(conflitosFolhaPedido(despesas, pedidos, { desde: primeiroMesEmRevisao(hoje) })),
    comprasEmDobro: comprasEmDobroNosPedidos(pedidosDeBeneficio, despesas),
  })
}
