/*
 * Names the fields that the lighter record of a round keeps, and derives its type from that same
 * list so the two cannot drift apart.
 */
import type { ExecucaoRonda } from '../tipos'

/**
 * Without `as const` the names would widen to `string` and `Pick` would reject them.
 */
export const CAMPOS_SEM_A_TRILHA = [
  ...(['rondaId', 'rondaNome', 'clienteId', 'postoId', 'visivelA', 'funcionarioId', 'funcionarioNome'] as const),
  ...([
    'iniciadaPorUid',
    'inicioAutomatico',
    'autenticacao',
    'foraDaEscala',
    'justificativa',
    'data',
    'hora',
    'iniciadaEm',
  ] as const),
  ...(['finalizadaEm', 'status', 'passagens', 'totalCheckpoints', 'justificativasBase'] as const),
  ...(['eventosAparelho', 'recebeuGuardadasEm', 'alteracoes', 'excluida'] as const),
]

/** Coleção `rondas_sem_trilha`: as rondas feitas, como as lê quem as vê às centenas. */
export type RondaSemTrilha = Pick<ExecucaoRonda, 'id' | (typeof CAMPOS_SEM_A_TRILHA)[number]>
