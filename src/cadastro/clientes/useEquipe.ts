import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'

/** Quem entra no sistema para trabalhar, para escolher responsáveis. */
export function useEquipe() {
  const { data } = useCollection('usuarios')
  return useMemo(
    () =>
      data
        .filter(({ ativo, role }) => ativo && role && papeisDaEquipe.includes(role))
        .map(({ id, nome }) => ({ id, nome })),
    [data],
  )
}
