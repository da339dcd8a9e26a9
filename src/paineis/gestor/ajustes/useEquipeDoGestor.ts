import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useAmbiente, useColecaoConferida } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { pessoaDoAmbiente, type Usuario } from '@/financeiro/aprovar/pessoaDoAmbiente'
import type { Ator } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PessoaAEscolher } from '../pendencias/EscolhaDePessoas'

/** Quem o Gestor pode cobrar, como o servidor o vê. Pela metade, a tela diria que uma escolha já não vale. */
export function useEquipeDoGestor() {
  const orgId = useAmbiente()
  const usuarios = useColecaoConferida<Usuario>('usuarios', onde('role', 'in', papeisDaEquipe))
  const grupos = useColecaoConferida('grupos')
  const equipe = useMemo(
    () =>
      usuarios.data.map(um => pessoaDoAmbiente(um, grupos.data, orgId)).filter(({ role, soOlha }) => role && !soOlha),
    [usuarios.data, grupos.data, orgId],
  )
  return { equipe, ...estadoDasLeituras(usuarios, grupos) }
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
        nome: equipe.find(um => um.uid === uid)?.nome ?? seNaoVeio('usuarios', 'usuário removido'),
        detalhe: 'a escolha já não vale',
      })),
  ]
}
