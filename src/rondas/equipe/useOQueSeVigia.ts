import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useRotasDaCentral } from '@/campo/acompanhar/hoje/useRotasDaCentral'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import type { Dia } from '@/data/calendario/dias'
import type { Andamento } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { lerVistoria } from '@/frota/regras/vistoria'
import { useExecucoesDasNoites } from '../acompanhar/useExecucoesDoPeriodo'
import { periodoDasNoites } from '../programar/rondaProgramacao'
import type { OQueSeVigia } from './atencao'
import { bateriasDaEquipe } from './situacaoDaPosicao'

const MAXIMO_DE_VISTORIAS = 100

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
  const baterias = useMemo(() => bateriasDaEquipe(aparelhos.data), [aparelhos.data])
  const lidas = useMemo(() => vistorias.data.map(dados => lerVistoria(dados, dados.id)), [vistorias.data])

  return {
    vigiado: {
      rondas: rondas.data,
      execucoes: execucoes.data,
      vistorias: lidas,
      checklists: checklists.data,
      checklistsFeitos: feitos.data,
      posicoes,
      baterias,
      rotas: rotas.doDia,
    },
    ...juntarLeituras(rotas, rondas, execucoes, vistorias, checklists, feitos, aparelhos),
  }
}
