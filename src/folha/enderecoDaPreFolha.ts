import type { Mes } from '@/data/calendario/dias'

/** Sem a empresa, vale a que se vê no cabeçalho. */
export const enderecoDaPreFolha = (mes: Mes, empresaId?: string | null): string =>
  `/app/prefolha?${new URLSearchParams({ mes, ...(empresaId && { empresa: empresaId }) })}`
