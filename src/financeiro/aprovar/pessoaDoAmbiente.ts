import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'

export type Usuario = PerfilDeUsuario & { id: string }

/** Um usuário como as regras de acesso o veriam, se fosse ele a pedir. */
export const pessoaDoAmbiente = (perfil: Usuario, grupos: readonly Grupo[], orgId: string): Ator =>
  montarAtor({
    conta: { uid: perfil.id, email: perfil.email ?? null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId,
    perfil,
    grupos,
  })
