/*
 * Connects a signed-in person's session and the browser's address to the portal. The account ids
 * build the data source, the router supplies the path and navigation, and a live listener on the
 * person's access record closes the portal while it is open. Leaving by choice passes through a
 * confirmation kept here, above the shell.
 */
import { ouvir } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { ContaDoPortal, PessoaDoPortal } from '@/sessao/tipos'
import { dispositivoCompartilhado } from '../entrar/dispositivo'
import { DialogoDoPortal } from './blocos/DialogoDoPortal'
import { BotaoDoPortal } from './blocos/kit'
import { fonteDoPortal } from './fonteDoPortal'
import { PortalComSaidas } from './PortalComSaidas'
import { PortalFechado } from './PortalFechado'
import { useCorDaEmpresa } from './useCorDaEmpresa'

interface Props extends ContaDoPortal {
  /** Recebe o que dizer na tela de entrada. */
  aoSair: (recado: string) => void
}

/** O RH liga e desliga o acesso com o portal aberto. Sem conseguir ouvir isso, é o servidor que se consulta de novo. */
function useAcessoDoPortal(funcionarioId: string, jaLigado: boolean) {
  // Starts from what the session says, so the first render need not wait for the listener.
  const [desligado, setDesligado] = useState(!jaLigado)
  const [conferirAcesso, setConferir] = useState(0)
  useEffect(
    () =>
      ouvir(docDoAmbiente('portal_pessoas', funcionarioId), {
        // Only an existing record whose ativo is not exactly true closes the portal; a later
        // snapshot with true opens it again.
        next: retrato => setDesligado(retrato.exists() && retrato.data<PessoaDoPortal>()?.ativo !== true),
        // A listening error leaves desligado alone and raises the counter, for example from 0 to
        // 1. The provider reacts to a value above 0 by forgetting "resumo".
        error: () => setConferir(vezes => vezes + 1),
      }),
    [funcionarioId],
  )
  return { desligado, conferirAcesso }
}

/** O portal de quem entrou com o CPF e a senha. */
export function PortalDaPessoa({ funcionarioId, uid, orgId, aoSair }: Props) {
  const { signOut, ator } = useAuth()
  const navegar = useNavigate()
  // The address is cut after its third piece: "/portal/abc/ferias/x" splits into "", "portal",
  // "abc", "ferias", "x", and slice(3) leaves "ferias/x". The home address leaves "".
  const { pathname, search } = useLocation()
  // Must keep its identity between renders: the brand effect in the shell depends on it and would
  // read again for each new object.
  const fonte = useMemo(() => fonteDoPortal({ uid, funcionarioId }), [uid, funcionarioId])
  const { desligado, conferirAcesso } = useAcessoDoPortal(funcionarioId, !!ator?.portal)
  useCorDaEmpresa()
  const [saindo, setSaindo] = useState(false)
  const [compartilhado] = useState(dispositivoCompartilhado)

  // The message is handed over before signOut starts, so it is delivered even if signing out
  // fails.
  const sair = (recado: string) => {
    aoSair(recado)
    signOut().catch(erro => console.warn('portal: a saída não completou (tenta de novo)', erro))
  }

  if (desligado)
    return <PortalFechado texto="O seu acesso ao portal está desligado. Fale com o RH." sair={() => sair('')} />
  return (
    <>
      <PortalComSaidas
        fonte={fonte}
        empresaId={ator?.portal?.empresaId ?? null}
        base={`/portal/${orgId}`}
        // "/portal", o código, e o que a pessoa abriu.
        caminho={pathname.split('/').slice(3).join('/')}
        consulta={search}
        navegar={(para, opcoes) => void (para === -1 ? navegar(-1) : navegar(para, opcoes))}
        compartilhado={compartilhado}
        conferirAcesso={conferirAcesso}
        sairCom={sair}
        pedirSaida={() => setSaindo(true)}
      />
      {saindo && (
        <DialogoDoPortal
          titulo="Sair do portal?"
          fechar={() => setSaindo(false)}
          rodape={
            <>
              <BotaoDoPortal aoClicar={() => sair('')}>Sair</BotaoDoPortal>
              <BotaoDoPortal tipo="segundo" aoClicar={() => setSaindo(false)}>
                Continuar no portal
              </BotaoDoPortal>
            </>
          }
        >
          Para entrar de novo, use o seu CPF e a sua senha.
        </DialogoDoPortal>
      )}
    </>
  )
}
