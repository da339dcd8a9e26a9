/*
 * Joins budgets, limits and entries into a month-by-month comparison that ends at the chosen
 * month. The limits are read first, because they help decide how far back the entries must go.
 */
import { useMemo } from 'react'
import { type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { primeiroMesDosLimites } from '../../limites/avaliarLimites'
import { useDadosDosLimites, useLimites } from '../../limites/useLimites'
import { compararOrcamento } from '../compararOrcamento'
import { orcamentoDoMes } from '../orcamento'
import { realizadoPorMes } from '../realizadoPorMes'
import { useOrcamentos } from '../useOrcamentos'

/**
 * Counts the chosen month too, hence the minus 1 below: for '2025-08' the history starts at
 * '2025-01'.
 */
const MESES_DO_HISTORICO = 8

export function useDadosDoOrcamento(mes: Mes) {
  const orcamentos = useOrcamentos()
  const guardados = useLimites()
  const primeiro = mesAnterior(mes, MESES_DO_HISTORICO - 1)
  // Year-month text sorts in calendar order, so the first item is the earlier start.
  const de = [primeiro, primeiroMesDosLimites(guardados.limites, mes)].sort()[0]!
  // Null holds the reading back while the limits load, since they may still move the start.
  const { dados, ...titulos } = useDadosDosLimites(guardados.limites, guardados.carregando ? null : { de, ate: mes })
  // realizadoEm is built once and shared by all the months compared.
  const historico = useMemo(() => {
    const realizadoEm = realizadoPorMes(dados)
    return mesesEntre(primeiro, mes).map(um =>
      compararOrcamento({ ...dados, mes: um, orcamento: orcamentoDoMes(orcamentos.data, um) }, realizadoEm),
    )
  }, [dados, orcamentos.data, primeiro, mes])
  return {
    dados,
    historico,
    comparacao: historico.at(-1)!,
    orcamento: orcamentoDoMes(orcamentos.data, mes),
    leitura: estadoDasLeituras(orcamentos, guardados, titulos),
  }
}

export type DadosDoOrcamento = ReturnType<typeof useDadosDoOrcamento>
