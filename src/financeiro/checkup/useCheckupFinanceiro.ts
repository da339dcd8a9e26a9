/*
 * Reads live everything the checkup needs for a given day and recomputes the result when one of
 * those readings, the chosen empresa or the base legal changes. The filters come from
 * buscasDoCheckup, each feeds one reading, and conferirFinanceiro receives them all together with
 * the cut by empresa.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { usePedidos } from '@/beneficios/pedidos/usePedidos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Dia } from '@/data/calendario/dias'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useTitulosDoPeriodo } from '../periodo/useTitulosDoPeriodo'
import { buscasDoCheckup, conferirFinanceiro, type LoteDaFolha } from './registrosDoCheckup'
import { useContextoDasPendencias } from './useContextoDasPendencias'

export function useCheckupFinanceiro(hoje: Dia) {
  const { empresaSelecionada: empresaId } = useEmpresa()
  const baseLegal = useFonteDaBase()
  const buscas = buscasDoCheckup(hoje)
  const revisao = useContextoDasPendencias(hoje)
  const titulos = useTitulosDoPeriodo(buscas.titulos)
  const contratos = useCollection('contratos')
  const antigas = useCollection('faturas', onde(...buscas.antigasDesde), onde(...buscas.antigasAte))
  const sessoes = useCollection('conciliacoes', onde(...buscas.sessoes))
  const lotes = useCollection<LoteDaFolha>('folha_pedidos', onde(...buscas.lotes))
  const pedidos = usePedidos(buscas.pedidos)
  // Joins the seven readings in one state, so the page waits for all of them; a new reading must
  // be added here and to the memo's dependencies.
  const leitura = estadoDasLeituras(revisao, titulos, contratos, antigas, sessoes, lotes, pedidos)

  const resultado = useMemo(
    () =>
      conferirFinanceiro(
        {
          contexto: revisao.contexto,
          faturas: titulos.faturas,
          despesas: titulos.despesas,
          antigas: antigas.data,
          sessoes: sessoes.data,
          lotes: lotes.data,
          pedidos: pedidos.data,
        },
        {
          daEmpresa: lista => lista.filter(um => passaNaEmpresa(um.empresaId, empresaId)),
          // Faturas are cut with the help of the contratos, unlike the other lists, which go by
          // their own empresaId. The despesas are passed empty because just the faturas of the
          // answer are used.
          faturas: faturas =>
            recortarPorEmpresa({ empresaId, faturas, despesas: [], contratos: contratos.data }).faturas,
        },
        baseLegal,
      ),
    [
      revisao.contexto,
      titulos,
      contratos.data,
      antigas.data,
      sessoes.data,
      lotes.data,
      pedidos.data,
      empresaId,
      baseLegal,
    ],
  )
  return { resultado, ...leitura }
}
