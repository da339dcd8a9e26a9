/*
 * Builds the assignments, shifts and clock that tests start from; campos is spread last, so a test
 * states only what differs.
 */
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Relogio } from './relogio'

export const lotado = (funcionarioId: string, postoId: string, campos: Partial<Lotacao> = {}): Lotacao => ({
  id: `${funcionarioId}-${postoId}`,
  funcionarioId,
  funcionarioNome: funcionarioId,
  postoId,
  status: 'Ativo',
  ...campos,
})

/**
 * The id is composed from the defaults: a test that changes postoId and relies on the id should
 * pass both.
 */
export const escalado = (funcionarioId: string, data: string, campos: Partial<Turno> = {}): Turno => ({
  id: `portaria_${data}_${funcionarioId}`,
  funcionarioId,
  postoId: 'portaria',
  data,
  horario: '08:00–17:00',
  estado: 'publicado',
  ...campos,
})

/**
 * Only portaria has a regimeEscala, and loja belongs to a different client from the other two, so
 * one clock can exercise both differences.
 */
const POSTOS: Posto[] = [
  { id: 'portaria', nome: 'Portaria', clienteId: 'shopping', regimeEscala: 'escala' },
  { id: 'doca', nome: 'Doca', clienteId: 'shopping' },
  { id: 'loja', nome: 'Loja', clienteId: 'lojista' },
]

/** O da portaria, onde Ana trabalha; Caio é da loja. */
export const relogioDeTeste = (campos: Partial<Relogio> = {}): Relogio => ({
  aparelho: { id: 'r1', nome: 'Relógio', clienteId: 'shopping', postoId: 'portaria' },
  cliente: { id: 'shopping', nome: 'Shopping' },
  clientes: [{ id: 'lojista', razaoSocial: ' Lojista S.A. ' }],
  postos: POSTOS,
  escalas: [lotado('ana', 'portaria'), lotado('caio', 'loja')],
  turnos: [],
  batidasDoAparelho: [],
  batidasDe: new Map(),
  ...campos,
})
