import { LogOut } from 'lucide-react'
import { useState } from 'react'
import { Link, Navigate } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useConfirmarSaida } from '@/shell/casca/useConfirmarSaida'
import { useNavegar } from '@/shell/inicio/navegar'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { Esperando } from '@/shell/inicio/telasDeBloqueio'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { useConferenciaDaSessao } from '@/shell/sessao/useConferenciaDaSessao'
import { type AmbienteAlvo, EntrarNoAmbiente } from '../suporte/EntrarNoAmbiente'
import { SeloDoAmbienteDeCliente } from '../suporte/SeloDoAmbienteDeCliente'
import { sairDoSuporte } from '../suporte/sairDoSuporte'
import { useAmbientes } from './useAmbientes'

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
        <Pagina>
          <TituloDaPagina
            titulo="Painel do Dono"
            subtitulo="Administração da plataforma Tarvo Control · só você vê esta área"
          />
          <AmbientesParaAtender />
        </Pagina>
      </main>
      <SeloDoAmbienteDeCliente />
    </div>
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

function AmbientesParaAtender() {
  const { ambientes, erro } = useAmbientes()
  const [busca, setBusca] = useState('')
  const [alvo, setAlvo] = useState<AmbienteAlvo | null>(null)
  if (erro) return <Aviso gravidade="impede">{mensagemDeErro(erro, 'ler os clientes')}</Aviso>
  if (!ambientes) return <Esqueleto linhas={5} altura="h-12" />
  const achados = buscarEOrdenar(ambientes, busca, a => a.nome, { extraDe: a => a.id, manterOrdemSemBusca: true })
  return (
    <>
      <CaixaDeBusca valor={busca} onChange={setBusca} placeholder="Buscar cliente…" className="max-w-md" />
      <Painel>
        <ul className="divide-y divide-slate-200">
          {achados.map(({ id, nome, demonstracao }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 pr-2 pl-4">
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium text-slate-900">{nome || id}</span>
                <span className="block truncate text-xs text-slate-500">{id}</span>
              </span>
              {demonstracao && <Selo tom="info">Demonstração</Selo>}
              <Botao
                variante="escritorio"
                onClick={() =>
                  setAlvo({ orgId: id, nome: nome || id, ...(demonstracao && { motivo: 'demonstracao' }) })
                }
              >
                Entrar
              </Botao>
            </li>
          ))}
        </ul>
        {achados.length === 0 && <MensagemVazia message="Nenhum cliente com esse nome." />}
      </Painel>
      <EntrarNoAmbiente alvo={alvo} aoFechar={() => setAlvo(null)} />
    </>
  )
}
