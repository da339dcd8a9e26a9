/*
 * Narrows the person's menu to screens that are already built and that `listaPara` accepts for the
 * profile, recomputing when the session values or `salas` change.
 */
import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { telaFeita, useSalas } from '../inicio/salas'
import { itensDaPessoa, listaPara } from './menuDaPessoa'
import type { ItemNoMenu } from './ordenarMenu'

/** As telas que esta pessoa tem no menu, neste aparelho. */
export function useItensDoMenu(): ItemNoMenu[] {
  const { role, permissoes, isSuperAdmin, profile } = useAuth()
  const salas = useSalas()
  return useMemo(
    () =>
      itensDaPessoa({ role, permissoes, isSuperAdmin }).filter(
        ({ key }) => telaFeita(salas, key) && listaPara(profile, key),
      ),
    [role, permissoes, isSuperAdmin, profile, salas],
  )
}
