/*
 * Gathers for one month what the plan tabs need: the categories, the cost centres, the expenses
 * and the right to edit. Expenses are queried by date alone and then narrowed in memory to the
 * selected company.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { lancaDespesas } from '../../direitos'
import { useCentrosDeCusto } from '../useCentrosDeCusto'
import { usePlanoDeContas } from '../usePlanoDeContas'

/** Doze meses de contas cobrem o ano do mês escolhido e a série de um centro. */
export function useDadosDoPlano(mes: Mes) {
  const { ator } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const plano = usePlanoDeContas()
  const centros = useCentrosDeCusto()
  // For 2026-03, going back 11 months gives 2025-04-01 as the start and the last day of March as
  // the end, both included.
  const { data, carregando, erro } = useCollection(
    'despesas',
    onde('dataCompetencia', '>=', `${mesAnterior(mes, 11)}-01`),
    onde('dataCompetencia', '<=', ultimoDiaDoMes(mes)),
  )
  // Depends on the company too: switching it filters the loaded rows again with the same query
  // arguments.
  const despesas = useMemo(
    () => data.filter(({ empresaId }) => passaNaEmpresa(empresaId, empresaSelecionada)),
    [data, empresaSelecionada],
  )
  return {
    mes,
    despesas,
    categorias: plano.categorias,
    centros: centros.centros,
    podeEditar: !!ator && lancaDespesas(ator),
    carregando: carregando || plano.carregando || centros.carregando,
    erro: plano.erro ?? (erro ?? centros.erro)?.message,
  }
}

export type DadosDoPlano = ReturnType<typeof useDadosDoPlano>
