/*
 * Draws the console frame around whichever tab the address names: header, lazily loaded screen and
 * the client environment badge. The address is the only record of the open tab, so the navigation
 * links and the redirects change the screen by changing the path. Access is settled before any of
 * it renders: people without the super admin flag go to the office at /app, and the rest wait for
 * the session check. The header also handles leaving, both to the person's own company and out of
 * the session.
 */
import { LogOut, Presentation } from 'lucide-react'
import { Suspense } from 'react'
import { Link, Navigate, useLocation } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useConfirmarSaida } from '@/shell/casca/useConfirmarSaida'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { useNavegar } from '@/shell/inicio/navegar'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { Esperando } from '@/shell/inicio/telasDeBloqueio'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { useConferenciaDaSessao } from '@/shell/sessao/useConferenciaDaSessao'
import { SeloDoAmbienteDeCliente } from '../suporte/SeloDoAmbienteDeCliente'
import { sairDoSuporte } from '../suporte/sairDoSuporte'
import { enderecoDaSecao } from './enderecoDaSecao'
import { TELAS_DO_CONSOLE, type TelaDoConsole } from './telasDoConsole'

/** Onde a equipe da plataforma trabalha, fora do escritório de qualquer cliente. */
export function ConsoleDaPlataforma() {
  const { isSuperAdmin } = useAuth()
  const podeMostrar = useConferenciaDaSessao(true)
  // The tab key is the third piece of the split path: '/console/fluxo-de-dados' gives ['',
  // 'console', 'fluxo-de-dados']. Plain '/console' gives undefined and '/console/' an empty
  // string, and || turns both into the first tab's key.
  const chave = useLocation().pathname.split('/')[2] || TELAS_DO_CONSOLE[0]!.chave
  const aberta = TELAS_DO_CONSOLE.find(tela => tela.chave === chave)
  useTituloDaAba(aberta?.rotulo ?? 'Console')
  // These exits come after all the hooks above, because React needs the same hooks on each render.
  if (!isSuperAdmin) return <Navigate to="/app" replace />
  if (!podeMostrar) return <Esperando />
  // An unknown key goes back to '/console', which resolves to the first tab, so the redirect
  // cannot loop.
  if (!aberta) return <Navigate to="/console" replace />
  return (
    <div className="min-h-dvh bg-slate-50">
      <Cabecalho aberta={aberta} />
      <main className="mx-auto max-w-[90rem]">
        <EmpresaProvider>
          <Suspense fallback={<Esperando />}>
            <aberta.Conteudo />
          </Suspense>
        </EmpresaProvider>
      </main>
      <SeloDoAmbienteDeCliente />
    </div>
  )
}

const TelasDoConsole = ({ aberta }: { aberta: TelaDoConsole }) => (
  <nav aria-label="Telas do console" className="mr-auto flex gap-1">
    {TELAS_DO_CONSOLE.map(({ chave, caminho, rotulo, curto }) => (
      <Link
        key={chave}
        to={caminho}
        title={rotulo}
        aria-current={chave === aberta.chave ? 'page' : undefined}
        className={juntarClasses(
          'alvo flex items-center rounded-md px-2.5 py-1.5 text-sm',
          chave === aberta.chave ? 'bg-marca-50 font-medium text-marca-800' : 'text-slate-700 hover:bg-slate-100',
        )}
      >
        <span className="lg:hidden">{curto}</span>
        <span className="max-lg:hidden">{rotulo}</span>
      </Link>
    ))}
  </nav>
)

function Cabecalho({ aberta }: { aberta: TelaDoConsole }) {
  const { user, orgId, trocarAmbiente, signOut } = useAuth()
  const navegar = useNavegar()
  const notify = useToast()
  // signOut is handed over as a callback, so the button goes through pedirSaida instead of ending
  // the session directly.
  const { pedirSaida, janela } = useConfirmarSaida(() => void signOut())

  // Outside a support visit a plain navigation is enough. During one, the exit has to be
  // registered first, so sairDoSuporte gets the destination and this function does not navigate; a
  // falsy answer raises the error notice.
  const abrirMinhaEmpresa = async () => {
    if (!ambienteDoSuporte()) return navegar('/app/dashboard')
    if (!(await sairDoSuporte(trocarAmbiente, orgId, '/app')))
      notify('Não consegui registrar a saída do cliente. Confira a conexão e tente de novo.', 'error')
  }
  return (
    <header className="flex min-h-13 items-center gap-2 border-b border-slate-200 bg-white px-4 sm:px-6">
      <Link to="/console" className="mr-2 font-semibold text-slate-900">
        <span className="max-sm:hidden">Tarvo Control </span>
        <span className="font-normal text-slate-500">Console</span>
      </Link>
      <TelasDoConsole aberta={aberta} />
      <Botao
        variante="fantasma"
        icone={<Presentation aria-hidden size={16} />}
        title="Abre o ambiente de demonstração, com dados fictícios"
        onClick={() => navegar(enderecoDaSecao('demonstracao'))}
      >
        <span className="max-sm:sr-only">Apresentar</span>
      </Botao>
      <Botao
        variante="fantasma"
        className="max-sm:hidden"
        title="O sistema da sua própria empresa (o ambiente em que você é membro)"
        onClick={abrirMinhaEmpresa}
      >
        Abrir minha empresa
      </Botao>
      <span className="max-w-60 truncate text-slate-500 max-lg:hidden" title={user?.email ?? undefined}>
        {user?.email}
      </span>
      <Botao variante="fantasma" icone={<LogOut aria-hidden size={16} />} onClick={pedirSaida}>
        <span className="max-sm:sr-only">Sair</span>
      </Botao>
      {janela}
    </header>
  )
}
