/** Para editar uma lista guardada sem ids: sempre os mesmos, ou a gravação tomaria a lista por mudada por um colega. */
export const comIds = <T extends { id?: string }>(lista: readonly T[] = []): (T & { id: string })[] =>
  lista.map((item, i) => ({ ...item, id: item.id ?? `item-${i + 1}` }))
