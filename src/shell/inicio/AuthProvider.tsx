/*
 * Publishes who is signed in to every screen below it. The provider subscribes once through
 * acompanharQuemEntrou, keeps the latest entry in state, and montarContexto flattens it into the
 * fields that useAuth readers consume. Signing in and out go straight to the account service;
 * switching environment stores the choice and then restarts the tracking through a ref.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import type { Usuario } from '@nuvem/cliente/sessao'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { comoTexto } from '@/data/texto/basico'
import { AMBIENTE_PADRAO } from '@/sessao/ajustes'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import type { ContaConectada } from '@/sessao/tipos'
import { acompanharQuemEntrou, type Entrada } from './quemEntrou'
import { guardarAmbienteDoSuporte, guardarEscolhaDoContador } from './suporte'

const contaConectada = (usuario: Usuario, nome: string | null): ContaConectada => ({
  uid: usuario.uid,
  email: usuario.email,
  displayName: nome,
  isAnonymous: usuario.isAnonymous,
  getIdToken: renovar => usuario.token(renovar),
})

/**
 * An undefined entry means nobody has answered yet, and only then is carregando true. Any other
 * entry without a user yields the same null fields with carregando false, which the guards read as
 * signed out.
 */
function montarContexto(entrada: Entrada): Omit<ContextoDaPagina, 'trocarAmbiente' | 'signIn' | 'signOut'> {
  const { usuario, claims, ator, orgMeta } = entrada ?? {}
  return {
    user: usuario ? contaConectada(usuario, ator?.perfil?.nome ?? null) : null,
    uid: usuario?.uid ?? null,
    profile: ator?.perfil ?? null,
    role: ator?.role ?? null,
    permissoes: ator?.permissoes ?? null,
    isSuperAdmin: ator?.isSuperAdmin ?? false,
    extrasDoGrupo: [...(ator?.extrasDoGrupo ?? [])],
    orgId: ator?.orgId ?? AMBIENTE_PADRAO,
    orgMeta: orgMeta ?? null,
    carregando: entrada === undefined,
    contador:
      usuario && ator?.tipo === 'contador'
        ? { uid: usuario.uid, email: usuario.email ?? '', emailVerificado: usuario.emailVerificado }
        : null,
    portal:
      usuario && claims && ator?.tipo === 'portal'
        ? { uid: usuario.uid, orgId: comoTexto(claims.orgId), funcionarioId: comoTexto(claims.funcionarioId) }
        : null,
    ator: ator ?? null,
  }
}

/** Envolve todas as rotas: restaura quem estava e diz às telas quem é, onde está e o que pode. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [entrada, setEntrada] = useState<Entrada>()
  // Starts as a no-op, so a call made before the effect below has run does nothing instead of
  // failing.
  const recomecar = useRef(() => {})

  useEffect(() => {
    const acompanhamento = acompanharQuemEntrou(setEntrada)
    recomecar.current = acompanhamento.recomecar
    return acompanhamento.parar
  }, [])

  const contexto = useMemo<ContextoDaPagina>(
    () => ({
      ...montarContexto(entrada),
      trocarAmbiente: async orgId => {
        const { ator, claims } = entrada ?? {}
        // The accountant test comes first, so its choice never lands in the support slot. For
        // support staff, choosing the environment already in their claims clears the slot: with
        // claims.orgId 'alfa', 'beta' is stored but 'alfa' stores null.
        if (ator?.tipo === 'contador') guardarEscolhaDoContador(orgId || null)
        else if (ator?.isSuperAdmin) guardarAmbienteDoSuporte(orgId && orgId !== claims?.orgId ? orgId : null)
        // Must follow the writes above, so that the restarted tracking can find the new choice.
        recomecar.current()
      },
      signIn: async (endereco, senha) => {
        await autenticacao().entrar(endereco, senha)
      },
      signOut: () => {
        // Quem entrar depois por esta aba não começa dentro do cliente que se atendia.
        guardarAmbienteDoSuporte(null)
        return autenticacao().sair()
      },
    }),
    [entrada],
  )
  return <ContextoDeQuemEntrou value={contexto}>{children}</ContextoDeQuemEntrou>
}
