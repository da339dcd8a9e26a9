/*
 * Sends a portal account that opened some other address back to its own portal. Addresses meant
 * for clocking in are the exception: there it shows a page that offers signing out or a link back.
 * The path and query decide between the two.
 */
import { matchPath, Navigate, useLocation } from 'react-router'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { caminhoDoPortal } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { MolduraDaEntrada } from './MolduraDaEntrada'

const TITULO = 'App de Campo'
const DO_APP = ['/app/campo', '/app/ponto-celular']

interface Props {
  orgId: string
}

/** A conta do portal não abre mais nada: de onde quer que esteja, volta para ele. Quem veio bater o ponto lê como. */
export function IrParaOPortal({ orgId }: Props) {
  const { pathname, search } = useLocation()
  // matchPath compares the whole path, so /app/campo matches and /app/campo/x does not. For
  // /login?app=campo&empresa=alfa the query decides.
  const veioBaterOPonto =
    DO_APP.some(caminho => matchPath(caminho, pathname)) ||
    (!!matchPath('/login', pathname) && new URLSearchParams(search).get('app') === 'campo')
  // With replace, the back button does not return to the address that redirects.
  return veioBaterOPonto ? <SairParaBaterOPonto orgId={orgId} /> : <Navigate to={caminhoDoPortal(orgId)} replace />
}

function SairParaBaterOPonto({ orgId }: Props) {
  const { signOut } = useAuth()
  useTituloDaAba(TITULO)
  return (
    <MolduraDaEntrada
      titulo={TITULO}
      apoio="Você está conectado ao Portal do Colaborador. Para bater o ponto, saia primeiro."
    >
      <Botao className="min-h-12 text-base!" onClick={() => void signOut()}>
        Sair
      </Botao>
      <LinkDeRota to={caminhoDoPortal(orgId)}>Voltar ao portal</LinkDeRota>
    </MolduraDaEntrada>
  )
}
