import type { Lotacao, Turno } from '@/escalas/tipos'
import type { EquipeDaRonda, GuardaDaRonda, Ronda } from '../tipos'

type Pessoa = EquipeDaRonda['pessoas'][number]

interface DoPosto {
  lotacoes: readonly Lotacao[]
  /** Os de agora e os que vêm: também quem só cobre um dia ali faz a ronda. */
  turnos?: readonly Turno[]
  rondas: readonly Ronda[]
}

/** Quem pode começar uma ronda num posto: primeiro quem está lotado nele; dos turnos e das rondas, quem ainda não estava. */
export function equipeDoPosto({ lotacoes, turnos = [], rondas }: DoPosto): Pessoa[] {
  const pessoas = new Map<string, Pessoa>()
  for (const { funcionarioId, funcionarioNome, horaEntrada, horaSaida } of lotacoes)
    pessoas.set(funcionarioId, {
      funcionarioId,
      nome: funcionarioNome || 'Colaborador',
      lotada: true,
      ...(horaEntrada && { horaEntrada }),
      ...(horaSaida && { horaSaida }),
    })
  for (const { funcionarioId, funcionarioNome } of turnos)
    if (!pessoas.has(funcionarioId))
      pessoas.set(funcionarioId, { funcionarioId, nome: funcionarioNome || 'Colaborador' })
  for (const { guardas = [], funcionarioId, funcionarioNome } of rondas) {
    const responsavel: GuardaDaRonda[] = funcionarioId ? [{ funcionarioId, nome: funcionarioNome ?? '' }] : []
    for (const { funcionarioId: id, nome, prestador } of [...guardas, ...responsavel]) {
      if (!id || pessoas.has(id)) continue
      pessoas.set(id, { funcionarioId: id, nome: nome || 'Colaborador', ...(prestador && { prestador }) })
    }
  }
  return [...pessoas.values()]
}

/** Cada um com o rosto cadastrado; quem não tem, assina. */
export const comOsRostos = (pessoas: readonly Pessoa[], rostos: ReadonlyMap<string, number[]>): Pessoa[] =>
  pessoas.map(pessoa => {
    const descriptor = rostos.get(pessoa.funcionarioId)
    return descriptor ? { ...pessoa, descriptor } : pessoa
  })
