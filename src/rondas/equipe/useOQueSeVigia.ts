/*
 * Gathers what the team screen watches into one object, together with one joint progress state.
 * Each source is read through its own hook, some narrowed by day or status, and a few are reshaped
 * before being returned: batteries from devices, parsed inspections, and positions without those
 * who left. All the readings go into the joint state, so the punches used only for filtering count
 * there too.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { useRotasDaCentral } from '@/campo/acompanhar/hoje/useRotasDaCentral'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Andamento } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerVistoria } from '@/frota/regras/vistoria'
import { useExecucoesDasNoites } from '../acompanhar/useExecucoesDoPeriodo'
import { periodoDasNoites } from '../programar/rondaProgramacao'
import type { OQueSeVigia } from './atencao'
import { bateriasDaEquipe, semQuemSaiu } from './situacaoDaPosicao'

/**
 * With the descending order on em, this keeps the 100 newest pending inspections and leaves older
 * ones out.
 */
const MAXIMO_DE_VISTORIAS = 100

/** As batidas, de ontem para cá, de quem o mapa conhece. */
function useBatidasDaEquipe(hoje: Dia, posicoes: readonly PosicaoAoVivo[]) {
  // Positions without an employee id are dropped. Sorting keeps the query the same when the same
  // people arrive in another order.
  const ids = posicoes.flatMap(({ funcionarioId }) => funcionarioId ?? []).sort()
  // Hooks must run on every render, so with no ids the call stays and reads semColecao. Above the
  // limit for an "in" list, the id filter is dropped and the date alone narrows the query.
  return useCollection(
    ids.length ? 'pontos' : semColecao,
    onde('data', '>=', limitesDoPeriodo({ de: somarDias(hoje, -1), ate: hoje }).de),
    ...(ids.length <= MAXIMO_DE_VALORES ? [onde('funcionarioId', 'in', ids)] : []),
  )
}

export function useOQueSeVigia(hoje: Dia, posicoes: readonly PosicaoAoVivo[]): Andamento & { vigiado: OQueSeVigia } {
  const rondas = useCollection('rondas')
  const execucoes = useExecucoesDasNoites(periodoDasNoites(hoje))
  const vistorias = useCollection(
    'vistorias',
    onde('status', '==', 'Pendente'),
    ordenarPor('em', 'desc'),
    limitar(MAXIMO_DE_VISTORIAS),
  )
  const checklists = useCollection('checklists')
  const feitos = useCollection('checklists_execucoes', onde('data', '==', hoje))
  const aparelhos = useCollection('aparelhos')
  const rotas = useRotasDaCentral(hoje)
  const equipes = useCollection('rondas_equipe')
  const batidas = useBatidasDaEquipe(hoje, posicoes)
  // Recomputed only when the collection's data changes, so consumers get the same reference
  // between renders.
  const baterias = useMemo(() => bateriasDaEquipe(aparelhos.data), [aparelhos.data])
  const lidas = useMemo(() => vistorias.data.map(dados => lerVistoria(dados, dados.id)), [vistorias.data])

  return {
    vigiado: {
      rondas: rondas.data,
      execucoes: execucoes.data,
      vistorias: lidas,
      checklists: checklists.data,
      checklistsFeitos: feitos.data,
      posicoes: semQuemSaiu(posicoes, batidas.data),
      baterias,
      rotas: rotas.doDia,
      equipes: mapaPorId(equipes.data),
    },
    ...juntarLeituras(rotas, rondas, execucoes, vistorias, checklists, feitos, aparelhos, equipes, batidas),
  }
}
