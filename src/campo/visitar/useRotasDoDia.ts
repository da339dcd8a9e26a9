/*
 * Joins routes, their executions and posts from live collections into the list for one day. Extra
 * restrictions narrow routes and executions but not posts, which are read whole to drop closed
 * ones and apply today's data.
 */
import { onde, type Restricao } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { comOsPostosDeHoje, type RotaDoDia, rotasDoDia, semPostosFechados } from './rotasDoDia'

/** As rotas de um dia, e as de outros dias que ainda não acabaram. */
export function useRotasDoDia(dia: Dia, ...quais: Restricao[]) {
  const rotas = useCollection('rotas_visitas', ...quais)
  const deHoje = useCollection('visitas_execucoes', ...quais, onde('data', '==', dia))
  const abertas = useCollection(
    'visitas_execucoes',
    ...quais,
    onde('status', 'in', ['em_andamento', 'aguardando_aprovacao']),
  )
  const postos = useCollection('postos')
  const doDia = useMemo<RotaDoDia[]>(() => {
    // An open execution from today comes in both lists; the map keeps one per id, and the copy
    // from deHoje wins because it comes later.
    const execucoes = new Map([...abertas.data, ...deHoje.data].map(dados => [dados.id, lerExecucaoVisita(dados)]))
    const lidas = rotas.data.map(dados => lerRotaDeVisita(dados))
    const todas = rotasDoDia(lidas, [...execucoes.values()], dia)
    return comOsPostosDeHoje(semPostosFechados(todas, postos.data, dia), postos.data)
  }, [rotas.data, deHoje.data, abertas.data, postos.data, dia])
  const { carregando, ...leitura } = juntarLeituras(rotas, deHoje, abertas)
  // Posts delay the list too, since it is filtered by them.
  return { doDia, ...leitura, carregando: carregando || postos.carregando }
}
