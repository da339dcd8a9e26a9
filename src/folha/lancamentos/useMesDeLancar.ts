/*
 * Prepares, from a prévia already calculated, what is needed to launch: the people, the rubricas
 * of their companies, the context for the launches and whether the user may launch at all. People
 * lead to companies, companies to rubricas, and these enter the context as a lookup by company.
 */
import { useMemo } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDaFolha } from '../direitos'
import type { Previa } from '../previa/tipos'
import type { ContextoDoLote } from './lancamentoDaLinha'
import { pessoasDoMes } from './mesDeLancar'
import { travaDoMes } from './travaDoMes'
import { useRubricasDaPrevia } from './useRubricasDaPrevia'

/** O que as janelas de lançamento precisam da prévia. Quem sai no mês também recebe lançamentos: vão para a rescisão. */
export function useMesDeLancar({ contexto: folha, pessoas: pagas, saidas }: Previa) {
  const { ator } = useAuth()
  const pessoas = useMemo(() => pessoasDoMes([...pagas, ...saidas]), [pagas, saidas])
  const empresaIds = useMemo(() => pessoas.map(({ empresaId }) => empresaId), [pessoas])
  const rubricas = useRubricasDaPrevia(empresaIds, folha.competencia)
  // agoraISO is fixed when the context is built, and is taken again only when folha, ator or
  // rubricas change.
  const contexto = useMemo<ContextoDoLote>(
    () => ({
      competencia: folha.competencia,
      quem: { nome: ator?.nome ?? '', uid: ator?.uid ?? '' },
      agoraISO: agoraEmISO(),
      mesFechado: travaDoMes(folha.fechadas),
      podeAfastamento: !!ator && atorPode(ator, 'folhaRefazerAfastamento'),
      rubricas: empresaId => rubricas.daEmpresa(empresaId).opcoes,
      existentes: folha.lancamentosGravados,
    }),
    [folha, ator, rubricas],
  )
  // Without ator nobody can launch, so the blank name and uid in quem go with podeLancar false.
  return { folha, pessoas, rubricas, contexto, podeLancar: !!ator && cuidaDaFolha(ator) }
}

export type MesDeLancar = ReturnType<typeof useMesDeLancar>
