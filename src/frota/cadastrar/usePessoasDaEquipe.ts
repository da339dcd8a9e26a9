import { useMemo } from 'react'
import { useEquipe } from '@/cadastro/clientes/useEquipe'
import type { PessoaDaFrota } from '../tipos'

/** Quem lê todas as vistorias, e por isso as pode confirmar. */
export function usePessoasDaEquipe(): PessoaDaFrota[] {
  const equipe = useEquipe()
  return useMemo(() => equipe.map(({ id, nome }) => ({ uid: id, nome: nome ?? '' })), [equipe])
}
