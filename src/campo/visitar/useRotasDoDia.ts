import { onde, type Restricao } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { type RotaDoDia, rotasDoDia } from './rotasDoDia'

/** As rotas de um dia, e as de outros dias que ainda não acabaram. */
export function useRotasDoDia(dia: Dia, ...quais: Restricao[]) {
  const rotas = useCollection('rotas_visitas', ...quais)
  const deHoje = useCollection('visitas_execucoes', ...quais, onde('data', '==', dia))
  const abertas = useCollection(
    'visitas_execucoes',
    ...quais,
    onde('status', 'in', ['em_andamento', 'aguardando_aprovacao']),
  )
  const doDia = useMemo<RotaDoDia[]>(() => {
    const execucoes = new Map([...abertas.data, ...deHoje.data].map(dados => [dados.id, lerExecucaoVisita(dados)]))
    return rotasDoDia(
      rotas.data.map(dados => lerRotaDeVisita(dados)),
      [...execucoes.values()],
      dia,
    )
  }, [rotas.data, deHoje.data, abertas.data, dia])
  return {
    doDia,
    ...juntarLeituras(rotas, deHoje, abertas),
  }
}
