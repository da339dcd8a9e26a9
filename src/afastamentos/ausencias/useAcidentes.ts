/*
 * Supplies the work accidents found in a list of absences, for one person or from a given day on.
 * It adds the zeroed periods and INSS follow-ups, which are read just for those allowed to see
 * health data, and returns an empty list until both reads finish.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '../inss/acompanhamento'
import { acidentesDeTrabalho } from './acidentesDeTrabalho'
import { useLeSaude } from './saudeDaAusencia'

/** Nenhum enquanto se lê: de um acidente que continua outro, ou que já tem a CAT no acompanhamento do INSS, não se cobra nada. */
export function useAcidentes(ausencias: readonly Ausencia[], de: { funcionarioId: string } | { desde: Dia }) {
  const leSaude = useLeSaude()
  // Follow-ups are narrowed by person alone; when asked by day, they are read without a filter.
  const dela = 'funcionarioId' in de ? [onde('funcionarioId', '==', de.funcionarioId)] : []
  const quais = 'desde' in de ? [onde('fimBusca', '>=', de.desde)] : dela
  // The hook is called in either case, as React requires; without the right to read, it is the
  // collection that changes.
  const zerados = useCollection(leSaude ? 'escalas_zeradas' : semColecao, ...quais)
  const acompanhamentos = useCollection<AfastamentoInss>(leSaude ? COLECAO_AFASTAMENTOS_INSS : semColecao, ...dela)
  const lendo = zerados.carregando || acompanhamentos.carregando
  return useMemo(
    () =>
      lendo ? [] : acidentesDeTrabalho({ ausencias, zerados: zerados.data, acompanhamentos: acompanhamentos.data }),
    [lendo, ausencias, zerados.data, acompanhamentos.data],
  )
}
