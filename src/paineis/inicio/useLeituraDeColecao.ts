import { useCallback } from 'react'
import { useAuth } from '@/sessao/contexto'
import { type ColecaoConhecida, leColecao } from '@/sessao/permissoes/dados'
import type { PapelBase } from '@/sessao/tipos'

/** Se quem entrou recebe esta coleção, também por um papel extra. */
export function useLeituraDeColecao(): (colecao: ColecaoConhecida) => boolean {
  const { role, permissoes, extrasDoGrupo, isSuperAdmin } = useAuth()
  const papeisExtras = permissoes?.papeisExtras
  return useCallback(
    colecao => leColecao(colecao, { role, papeisExtras, extrasDoGrupo, isSuperAdmin }),
    [role, papeisExtras, extrasDoGrupo, isSuperAdmin],
  )
}

/** A equipe da plataforma não tem papel no ambiente que atende: lá vê o painel de um Admin. */
export function usePapelNoPainel(): PapelBase | null {
  const { role, isSuperAdmin } = useAuth()
  return role ?? (isSuperAdmin ? 'Admin' : null)
}
