/*
 * Keeps the set of marked ids behind a group of checkboxes; every change stores a new Set, because
 * React ignores an update with the same reference.
 */
import { useState } from 'react'

export function useMarcados(jaMarcados: readonly string[] = []) {
  const [ids, setIds] = useState<ReadonlySet<string>>(() => new Set(jaMarcados))
  const marca = (id: string) => ({
    checked: ids.has(id),
    aoMudar: (marcado: boolean) => setIds(new Set(marcado ? [...ids, id] : [...ids].filter(outro => outro !== id))),
  })
  return { ids, marca, definir: (novos: readonly string[]) => setIds(new Set(novos)) }
}
