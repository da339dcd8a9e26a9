/*
 * Gathers a person's stored INSS follow-up and the start of the period, worked out from their
 * absences and zeroed periods, and merges the state of the three readings into one result.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS, inicioDoPeriodo, type PeriodoDoInss } from './acompanhamento'

export function useAcompanhamentoInss(periodo: PeriodoDoInss, leSaude: boolean) {
  // Without access to health data the hooks are still called, since React needs them in the same
  // order on every render, but they point at semColecao instead of the person's collections.
  const funcionarioId = (leSaude && periodo.funcionarioId) || ''
  const dela = onde('funcionarioId', '==', funcionarioId)
  const ausencias = useOcorrencias(funcionarioId ? AUSENCIAS : semColecao, dela)
  const periodos = useCollection(funcionarioId ? 'escalas_zeradas' : semColecao, dela)
  const guardado = useDoc<AfastamentoInss>(funcionarioId ? COLECAO_AFASTAMENTOS_INSS : semColecao, periodo.id)
  return {
    inss: guardado.data?.inss ?? null,
    ...useMemo(() => inicioDoPeriodo(periodo, ausencias.data, periodos.data), [periodo, ausencias.data, periodos.data]),
    ...juntarLeituras(ausencias, periodos, guardado),
  }
}
