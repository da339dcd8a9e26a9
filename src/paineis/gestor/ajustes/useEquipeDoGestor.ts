import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { pessoaDoAmbiente, type Usuario } from '@/financeiro/aprovar/pessoaDoAmbiente'
import type { Ator } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PessoaAEscolher } from '../pendencias/EscolhaDePessoas'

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

/** Os que podem ser escolhidos e, para se poder tirar, os que já o foram e deixaram de poder. */
export function pessoasAEscolher(
  equipe: readonly Ator[],
  escolhidas: readonly string[],
  pode: (quem: Ator) => boolean,
): PessoaAEscolher[] {
  const podem = equipe.filter(pode)
  return [
    ...podem.map(({ uid, nome, role }) => ({ uid, nome, detalhe: role ?? '' })),
    ...escolhidas
      .filter(uid => !podem.some(um => um.uid === uid))
      .map(uid => ({
        uid,
        nome: equipe.find(um => um.uid === uid)?.nome ?? 'usuário removido',
        detalhe: 'a escolha já não vale',
      })),
  ]
}
