import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { comprasEmDobroNosPedidos, conflitosFolhaPedido } from '@/beneficios/pagar/conflitos'
import { usePedidos } from '@/beneficios/pedidos/usePedidos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { useCollection } from '@/data/leituras/ganchos'
import { ANOS_DA_PRESCRICAO, creditosDeRetencao, MESES_DE_AVISO } from '@/faturamento/creditos/creditosDeRetencao'
import type { Fatura } from '@/faturamento/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { conciliacoesAbertas } from '../conciliacao/abertas'
import type { PedidoDaFolha } from '../custoDaFolha/pedidoDaFolha'
import { estadoDasLeituras } from '../periodo/leituras'
import { useTitulosDoPeriodo } from '../periodo/useTitulosDoPeriodo'
import { montarCheckupFinanceiro } from './checkupFinanceiro'
import { primeiroMesEmRevisao } from './pendenciasDaDespesa'
import { useContextoDasPendencias } from './useContextoDasPendencias'

type DaEmpresa = { empresaId?: string | null }

const MESES_DA_PRESCRICAO = ANOS_DA_PRESCRICAO * 12
/** O crédito nasce na emissão ou no pagamento, meses depois da competência. */
const MESES_DE_FOLGA = 6

export function useCheckupFinanceiro(hoje: Dia) {
  const { empresaSelecionada: empresaId } = useEmpresa()
  const baseLegal = useFonteDaBase()
  const desde = primeiroMesEmRevisao(hoje)
  const mes = hoje.slice(0, 7)
  const revisao = useContextoDasPendencias(hoje)
  const titulos = useTitulosDoPeriodo({ de: desde, ate: mes, abertos: true })
  const contratos = useCollection('contratos')
  const antigas = useCollection(
    'faturas',
    onde('competencia', '>=', mesAnterior(mes, MESES_DA_PRESCRICAO + MESES_DE_FOLGA)),
    onde('competencia', '<=', mesAnterior(mes, MESES_DA_PRESCRICAO - MESES_DE_AVISO - 1)),
  )
  const sessoes = useCollection('conciliacoes', onde('estado', '==', 'aberta'))
  const lotes = useCollection<PedidoDaFolha & DaEmpresa & { id: string }>(
    'folha_pedidos',
    onde('estado', '==', 'preparado'),
  )
  const pedidos = usePedidos([['competencia', '>=', desde]])
  const leitura = estadoDasLeituras(revisao, titulos, contratos, antigas, sessoes, lotes, pedidos)

  const resultado = useMemo(() => {
    const daEmpresa = <T extends DaEmpresa>(lista: readonly T[]) =>
      lista.filter(um => passaNaEmpresa(um.empresaId, empresaId))
    const recortar = (faturas: Fatura[]) =>
      recortarPorEmpresa({ empresaId, faturas, despesas: [], contratos: contratos.data }).faturas
    const pedidosDeBeneficio = daEmpresa(pedidos.data)
    return montarCheckupFinanceiro({
      ...revisao.contexto,
      pedidosDeBeneficio,
      lotesDaFolha: daEmpresa(lotes.data),
      despesas: daEmpresa(titulos.despesas),
      faturas: recortar(titulos.faturas),
      creditos: creditosDeRetencao(recortar(antigas.data), hoje, { incluirPccIrrf: true }, baseLegal),
      extratos: conciliacoesAbertas(daEmpresa(sessoes.data), hoje),
      conflitos: daEmpresa(conflitosFolhaPedido(titulos.despesas, pedidos.data, { desde })),
      comprasEmDobro: comprasEmDobroNosPedidos(pedidosDeBeneficio, titulos.despesas),
    })
  }, [
    revisao.contexto,
    titulos,
    contratos.data,
    antigas.data,
    sessoes.data,
    lotes.data,
    pedidos.data,
    empresaId,
    hoje,
    desde,
    baseLegal,
  ])
  return { resultado, ...leitura }
}
