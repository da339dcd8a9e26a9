/*
 * Decides what someone at a /portal address sees: the loading frame, the portal itself, a way out
 * of another kind of account, the company code screen, a bad-link message or the entry form. The
 * address gives company, mode and token; the session gives who is signed in. Effects correct the
 * address or end a session that does not fit it, while the returns at the end choose the screen in
 * a fixed order. The form calls back into entrar, which prepares the device settings before
 * signing in.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lazy, Suspense, useEffect, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { caminhoDoPortal, ehIdDeAmbiente } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { ServidorPorLigar } from '@/shell/inicio/telasDeBloqueio'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { marcarAtividade } from '../moldura/inatividade'
import { ambienteLembradoDoPortal, enderecoDeEntradaDoPortal, lembrarAmbienteDoPortal, lugarDaEntrada } from './acesso'
import { guardarDispositivoCompartilhado } from './dispositivo'
import { ErroDaEntrada } from './ErroDaEntrada'
import { FormularioDeEntrada } from './FormularioDeEntrada'
import { MolduraDaEntrada } from './MolduraDaEntrada'
import { TelaDoCodigoDaEmpresa } from './TelaDoCodigoDaEmpresa'

// Fora do que baixa quem ainda vai entrar.
const PortalDaPessoa = lazy(async () => ({ default: (await import('../moldura/PortalDaPessoa')).PortalDaPessoa }))

const TITULO = 'Portal do Colaborador'
const Abrindo = () => (
  <MolduraDaEntrada titulo={TITULO} apoio="Carregando…">
    {!useTemServidor() && (
      <ServidorPorLigar>
        <p role="status">Esta rede não deixa abrir o portal. Tente com os dados do celular.</p>
      </ServidorPorLigar>
    )}
  </MolduraDaEntrada>
)

/** O token do convite está no endereço: nenhuma página que se abra daqui pode recebê-lo. */
function useSemReferencia(token: string): void {
  // The tag lives only while the token does: a new token or leaving the page runs the cleanup, and
  // without a token nothing is added.
  useEffect(() => {
    if (!token) return
    const regra = document.createElement('meta')
    regra.name = 'referrer'
    regra.content = 'no-referrer'
    document.head.append(regra)
    return () => regra.remove()
  }, [token])
}

/** "/portal/…": a entrada de quem trabalha na empresa, e o portal de quem entrou. */
export function PortalPage() {
  const { carregando, user, portal, ator, signOut } = useAuth()
  const navegar = useNavigate()
  const { org, valido, modo, token } = lugarDaEntrada(useLocation().pathname)
  const [recado, setRecado] = useState('')
  useTituloDaAba(TITULO)
  useSemReferencia(token)

  // The signed-in person's company wins over the one remembered on this device.
  const conhecido = portal?.orgId || ambienteLembradoDoPortal()
  useEffect(() => {
    // Only an address without a company is completed, and only after loading ends, when portal is
    // known. The remembered value comes from storage, so its format is checked before it becomes a
    // path.
    if (!org && !carregando && ehIdDeAmbiente(conhecido)) void navegar(caminhoDoPortal(conhecido), { replace: true })
  }, [org, carregando, conhecido, navegar])
  useEffect(() => {
    if (valido) lembrarAmbienteDoPortal(org)
  }, [org, valido])
  // O convite aberto num aparelho em que já há alguém: quem perdeu o acesso veio recuperá-lo; os outros ficam no portal.
  const perdeuAcesso = !!portal && !ator?.portal
  useEffect(() => {
    if (!token || !portal) return
    if (perdeuAcesso) void signOut()
    else void navegar(caminhoDoPortal(portal.orgId), { replace: true })
  }, [token, portal, perdeuAcesso, signOut, navegar])
  // Quem saiu, ou foi posto para fora, não deixa no endereço a tela em que estava.
  const estavaDentro = useRef(false)
  const dentro = !!portal
  // The ref holds whether someone was inside at the last settled render, so only the change from
  // inside to outside navigates; a first visit does not. While loading, the ref is left alone. An
  // address with a token is kept, because signing out a person who lost access must still lead to
  // the invitation's form.
  useEffect(() => {
    if (carregando) return
    if (estavaDentro.current && !dentro && valido && !token) void navegar(caminhoDoPortal(org), { replace: true })
    estavaDentro.current = dentro
  }, [carregando, dentro, org, valido, token, navegar])

  async function entrar(cpf: string, senha: string, compartilhado: boolean): Promise<void> {
    const endereco = await enderecoDeEntradaDoPortal(org, cpf)
    // Any failure here or below rejects the promise and leaves the message and the address as they
    // were.
    if (!endereco) throw new ErroDaNuvem('auth/invalid-email', 'O CPF não tem 11 números.')
    guardarDispositivoCompartilhado(compartilhado)
    // The permanence is chosen before the sign-in call, so it already holds when the session is
    // created.
    autenticacao().definirPermanencia(compartilhado ? 'sessao' : 'aparelho')
    // Uma marca antiga poria para fora quem acaba de entrar.
    marcarAtividade(compartilhado)
    await autenticacao().entrar(endereco, senha, { soNaMemoria: true })
    setRecado('')
    // Coming from cadastro or link, the address is replaced, which also takes the token out of the
    // current history entry.
    if (modo !== 'entrar') void navegar(caminhoDoPortal(org), { replace: true })
  }

  // The second condition covers the moment before signOut takes effect; otherwise the portal would
  // be drawn for someone without access.
  if (carregando || (perdeuAcesso && token)) return <Abrindo />
  // The key is the account's uid, so another person signing in gets a freshly mounted portal with
  // none of the previous state.
  if (portal)
    return (
      <Suspense fallback={<Abrindo />}>
        <PortalDaPessoa key={portal.uid} {...portal} aoSair={setRecado} />
      </Suspense>
    )
  // Anonymous users fall through to the entry screens below.
  if (user && !user.isAnonymous)
    return (
      <MolduraDaEntrada
        titulo={TITULO}
        apoio="Você está conectado ao sistema com outro tipo de acesso. Para entrar no portal com o seu CPF, saia primeiro."
      >
        <Botao className="min-h-12 text-base!" onClick={() => void signOut()}>
          Sair
        </Botao>
        <LinkDeRota to="/app">Voltar ao sistema</LinkDeRota>
      </MolduraDaEntrada>
    )
  if (!org) return <TelaDoCodigoDaEmpresa aoContinuar={codigo => void navegar(caminhoDoPortal(codigo))} />
  if (!valido)
    return (
      <MolduraDaEntrada titulo={TITULO}>
        <ErroDaEntrada>Este endereço não está certo. Confira o link que o RH mandou.</ErroDaEntrada>
      </MolduraDaEntrada>
    )
  // Keyed by mode: going from entrar to cadastro mounts a new form instead of carrying over what
  // was typed.
  return <FormularioDeEntrada key={modo} org={org} modo={modo} token={token} recado={recado} aoEntrar={entrar} />
}
