import type { ExecucaoVisita } from '../../visitar/tipos'

export const CAMPOS_SEM_A_TRILHA = [
  ...(['rotaId', 'rotaNome', 'supervisorId', 'supervisorNome', 'data', 'iniciadaEm', 'finalizadaEm'] as const),
  ...(['status', 'visitas', 'clientesIds', 'postosIds', 'permanenciaMinMin'] as const),
]

/** Coleção `visitas_sem_trilha`: as rotas feitas, como as lê quem as vê às centenas. */
export type VisitaSemTrilha = Pick<ExecucaoVisita, 'id' | (typeof CAMPOS_SEM_A_TRILHA)[number]>
