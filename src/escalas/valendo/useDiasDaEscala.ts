/*
 * Joins the live readings of one person's record, assignments, shifts and absences with the posts
 * and the payroll parameters, and derives the schedule from them. Nothing is calculated until the
 * readings have all arrived without error, so a partial schedule is not shown.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { diasSeguidos } from '../agenda/quadro'
import { useAusenciasDoPeriodo } from '../agenda/useAusencias'
import { comOsPostosDela, diasDaEscala } from './diasDaEscala'

/** A escala de quem entrou, ao vivo, pelos registros que são dele: também sem sinal. Os dias são nulos enquanto falta algum, e sem a ficha. */
export function useDiasDaEscala(funcionarioId: string, inicio: Dia, quantos: number) {
  // Keeping the same array between renders matters: `dias` is a dependency of the schedule memo
  // below, which would otherwise run again on each render.
  const dias = useMemo(() => diasSeguidos(inicio, quantos), [inicio, quantos])
  const ate = dias.at(-1)!
  const daPessoa = onde('funcionarioId', '==', funcionarioId)
  const { ator } = useAuth()
  // Do quadro, quem o lê: a ficha inteira é só da própria pessoa e de quem cuida dela.
  const leOQuadro = !!ator && leColecaoInteira('funcionarios_quadro', ator)
  const ficha = useDoc(leOQuadro ? 'funcionarios_quadro' : 'funcionarios', funcionarioId)
  const lotacoes = useCollection('escalas', daPessoa)
  const postos = useCollection('postos')
  const turnos = useCollection('turnos', daPessoa, onde('data', '>=', inicio), onde('data', '<=', ate))
  const ausencias = useAusenciasDoPeriodo({ de: inicio, ate }, funcionarioId)
  const { ocorrencias, ferias } = ausencias
  const { config, carregando: semParametros } = useParametrosDP()
  const { carregando, erro } = juntarLeituras(ficha, lotacoes, postos, turnos, ausencias)
  // The parameters are read apart from the joined readings, so their loading flag is checked here
  // too; without it the days could be calculated before `config` arrives.
  const pronto = !semParametros && !carregando && !erro
  const limitada = !!ator && limitesDaPessoa('postos', ator).length > 0
  // For an actor with limits on `postos`, the list is completed from the person's assignments and
  // shifts, and only once these are loaded. Others get the collection as it was read.
  const dela = useMemo(
    () =>
      limitada && pronto ? comOsPostosDela(postos.data, { lotacoes: lotacoes.data, turnos: turnos.data }) : postos.data,
    [limitada, pronto, postos.data, lotacoes.data, turnos.data],
  )
  const escala = useMemo(
    () =>
      pronto && ficha.data
        ? diasDaEscala({
            ficha: ficha.data,
            lotacoes: lotacoes.data,
            postos: dela,
            turnos: turnos.data,
            ocorrencias,
            ferias,
            config,
            dias,
          })
        : null,
    [pronto, ficha.data, lotacoes.data, dela, turnos.data, ocorrencias, ferias, config, dias],
  )
  // Stays false while the record is loading or in error, so its absence is only declared after the
  // reading has ended.
  const semFicha: 'sem-copia' | 'nao-existe' | false =
    !ficha.data && !ficha.carregando && !ficha.erro && (ficha.semCopia ? 'sem-copia' : 'nao-existe')
  // Loading is not returned: null `dias` with neither `erro` nor `semFicha` means a reading is
  // still under way.
  return { dias: escala, postos: dela, lotacoes: lotacoes.data, erro, semFicha }
}
