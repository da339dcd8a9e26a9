import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { pessoaDoAmbiente, type Usuario } from '@/financeiro/aprovar/pessoaDoAmbiente'
import type { Ator } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'

/** Quem o Gestor pode cobrar, como o servidor o vê. */
export function useEquipeDoGestor(): readonly Ator[] {
  const orgId = useAmbiente()
  const { data: usuarios } = useCollection<Usuario>('usuarios', onde('role', 'in', papeisDaEquipe))
  const { data: grupos } = useCollection('grupos')
  return useMemo(
    () => usuarios.map(um => pessoaDoAmbiente(um, grupos, orgId)).filter(({ role, soOlha }) => role && !soOlha),
    [usuarios, grupos, orgId],
  )
}

export const comoPessoaAEscolher = ({ uid, nome, role }: Ator) => ({ uid, nome, detalhe: role ?? '' })
