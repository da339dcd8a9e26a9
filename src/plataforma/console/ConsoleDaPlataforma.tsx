import { LogOut } from 'lucide-react'
import { Suspense } from 'react'
import { Link, Navigate } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { useConfirmarSaida } from '@/shell/casca/useConfirmarSaida'
import { useNavegar } from '@/shell/inicio/navegar'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { Esperando } from '@/shell/inicio/telasDeBloqueio'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { useConferenciaDaSessao } from '@/shell/sessao/useConferenciaDaSessao'
import { SeloDoAmbienteDeCliente } from '../suporte/SeloDoAmbienteDeCliente'
import { sairDoSuporte } from '../suporte/sairDoSuporte'
import { MolduraDoPainel } from './MolduraDoPainel'
import { TODAS_AS_SECOES } from './secoes'

const ESCOLHAS = TODAS_AS_SECOES.map(({ id }) => ({ valor: id }))

/** Onde a equipe da plataforma trabalha, fora do escritório de qualquer cliente. */
export function ConsoleDaPlataforma() {
  const { isSuperAdmin } = useAuth()
  const podeMostrar = useConferenciaDaSessao(true)
  useTituloDaAba('Painel do Dono')
  if (!isSuperAdmin) return <Navigate to="/app" replace />
  if (!podeMostrar) return <Esperando />
  return (
    <div className="min-h-dvh bg-slate-50">
      <Cabecalho />
      <main className="mx-auto max-w-[90rem]">
        <PainelDoDono />
      </main>
      <SeloDoAmbienteDeCliente />
    </div>
  )
}

function PainelDoDono() {
  const { ator } = useAuth()
  const [secao, mudarSecao] = useVistaDaTela('secao', ESCOLHAS)
  const { Conteudo, daPlataforma } = TODAS_AS_SECOES.find(({ id }) => id === secao)!
  return (
    <MolduraDoPainel secao={secao} aoEscolher={mudarSecao}>
      {daPlataforma && ator?.soAtende ? (
        <Aviso gravidade="info">Só a equipe que cuida de todos os clientes abre esta seção.</Aviso>
      ) : (
        <Suspense fallback={<Esqueleto linhas={5} altura="h-12" />}>{Conteudo && <Conteudo />}</Suspense>
      )}
    </MolduraDoPainel>
  )
}

function Cabecalho() {
  const { user, orgId, trocarAmbiente, signOut } = useAuth()
  const navegar = useNavegar()
  const notify = useToast()
  const { pedirSaida, janela } = useConfirmarSaida(() => void signOut())

  const abrirMinhaEmpresa = async () => {
    if (!ambienteDoSuporte()) return navegar('/app/dashboard')
    if (!(await sairDoSuporte(trocarAmbiente, orgId, '/app')))
      notify('Não consegui registrar a saída do cliente. Confira a conexão e tente de novo.', 'error')
  }
  return (
    <header className="flex min-h-13 items-center gap-2 border-b border-slate-200 bg-white px-4 sm:px-6">
      <Link to="/console" aria-label="Console da Tarvo Control" className="mr-auto font-semibold text-slate-900">
        Tarvo Control <span className="ml-1 font-normal text-slate-500">Console</span>
      </Link>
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
        Sair
      </Botao>
      {janela}
    </header>
  )
}
