import type { AvisoDoSistema } from '@/data/salas/aviso'

const dasSalas = import.meta.glob<readonly AvisoDoSistema[]>('/src/*/avisos.ts', { eager: true, import: 'avisos' })

/** Tudo o que o sistema manda sozinho, de todas as salas. */
export const catalogoDeAvisos: readonly AvisoDoSistema[] = Object.values(dasSalas).flat()

export const avisosPorId: ReadonlyMap<string, AvisoDoSistema> = new Map(
  catalogoDeAvisos.map(aviso => [aviso.id, aviso]),
)
