import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** Quem entra no sistema para trabalhar, para escolher responsáveis. */
export function useEquipe() {
  const { data } = useCollection<PerfilDeUsuario & { id: string }>('usuarios')
  return useMemo(
    () =>
      data
        .filter(({ ativo, role }) => ativo && role && papeisDaEquipe.includes(role))
        .map(({ id, nome }) => ({ id, nome })),
    [data],
  )
}
