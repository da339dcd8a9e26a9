/**
 * Indexes records by `id`; when an id repeats, the last record wins.
 */
export const mapaPorId = <T extends { id: string }>(registros: readonly T[]): Map<string, T> =>
  new Map(registros.map(registro => [registro.id, registro]))
