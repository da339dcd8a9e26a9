/*
 * Frames the contador's area and decides what may appear in it. CascaDoContador first requires a
 * contador account, the session check and a confirmed e-mail; only then does Portoes ask for the
 * situation and go through second factor, valid session and choice of client, in that order. Each
 * gate calls back when passed, which asks for the situation again or switches the environment, so
 * progress comes from a new answer and not from local flags.
 */
import { Calculator, LogOut } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Navigate, useLocation } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { AMBIENTE_DO_CONTADOR } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useConfirmarSaida } from '@/shell/casca/useConfirmarSaida'
import { CartaoConfirmarEmail } from '@/shell/entrada/CartaoConfirmarEmail'
import { Esperando } from '@/shell/inicio/telasDeBloqueio'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { useConferenciaDaSessao } from '@/shell/sessao/useConferenciaDaSessao'
import { Lendo } from '../Girando'
import type { SituacaoDoContador } from '../tipos'
import { ClienteEscolhido } from './ClienteEscolhido'
import { minhaSituacao, registrarAcessoDoContador } from './chamadas'
import { ConfigurarDoisFatores, PedirOCodigo } from './DoisFatores'
import { EscolhaDoCliente } from './EscolhaDoCliente'
import { Portao } from './Portao'
import { casca } from './textos'

export function CascaDoContador() {
  const { contador, signOut } = useAuth()
  // The hooks stay above the early returns, since React needs the same hooks in the same order on
  // every render.
  const podeMostrar = useConferenciaDaSessao(contador !== null)
  const { pedirSaida, janela } = useConfirmarSaida(() => void signOut())
  // Navigation state may hold anything, so it is kept as unknown and the notice appears only for a
  // string.
  const negado: unknown = useLocation().state?.negado
  useTituloDaAba(casca.titulo)
  if (!contador) return <Navigate to="/app" replace />
  if (!podeMostrar) return <Esperando />
  return (
    <div className="flex min-h-dvh flex-col bg-slate-50">
      <header className="flex min-h-13 items-center gap-2 border-b border-slate-200 bg-white px-4">
        <Calculator aria-hidden size={20} className="text-marca-700" />
        <h1 className="mr-auto font-semibold text-slate-900">{casca.titulo}</h1>
        <span className="max-w-72 truncate text-sm text-slate-600 max-sm:hidden">{contador.email}</span>
        <Botao variante="fantasma" icone={<LogOut aria-hidden size={16} />} onClick={pedirSaida}>
          {casca.sair}
        </Botao>
        {janela}
      </header>
      {typeof negado === 'string' && <AcessoNegado rota={negado} />}
      {contador.emailVerificado ? (
        <Portoes />
      ) : (
        <main className="mx-auto px-4 py-8 text-sm sm:py-14">
          <CartaoConfirmarEmail voltarPara="/contador" aoConfirmar={() => location.assign('/contador')} />
        </main>
      )}
    </div>
  )
}

function AcessoNegado({ rota }: { rota: string }) {
  const { orgId } = useAuth()
  const [registrado, setRegistrado] = useState(false)
  useEffect(() => {
    // Without a chosen client there is no organisation to record the refusal under, so the notice
    // appears without the sentence saying it was recorded.
    if (orgId === AMBIENTE_DO_CONTADOR) return
    let aqui = true
    void registrarAcessoDoContador({ orgId, tipo: 'negado', rota }).then(feito => aqui && setRegistrado(feito))
    return () => {
      aqui = false
    }
  }, [orgId, rota])
  return (
    <Aviso papel="alert" className="m-4">
      {casca.acessoNegado}
      {registrado && ` ${casca.acessoNegadoRegistrado}`}
    </Aviso>
  )
}

function useSituacao() {
  // The object serves as a request token: each new {} has another identity, which runs the effect
  // again even though its content is equal.
  const [pedido, setPedido] = useState({})
  const [resposta, setResposta] = useState<{ situacao?: SituacaoDoContador; erro?: string }>({})
  useEffect(() => {
    // Cleared when a newer request starts or the component leaves, so a slow old answer cannot
    // overwrite a newer one.
    let atual = true
    minhaSituacao(pedido).then(
      situacao => atual && setResposta({ situacao }),
      erro => atual && setResposta({ erro: mensagemDeErro(erro, 'abrir a sua Central') }),
    )
    return () => {
      atual = false
    }
  }, [pedido])
  // Asks again but keeps the current answer, so the open screen stays mounted meanwhile. A failure
  // still replaces it, and Portoes then shows the error.
  const conferir = () => setPedido({})
  // Clears the answer first, so Portoes goes back to the loading text and whatever was open is
  // unmounted.
  const recomecar = () => {
    setResposta({})
    conferir()
  }
  return { ...resposta, conferir, recomecar }
}

function Portoes() {
  const { orgId, trocarAmbiente } = useAuth()
  const { situacao, erro, conferir, recomecar } = useSituacao()
  // Com um cliente já escolhido, o que o servidor recusou dele antes do código tem de ser pedido de novo.
  const aoPassar = () => (orgId === AMBIENTE_DO_CONTADOR ? recomecar() : void trocarAmbiente(orgId))
  if (!situacao)
    return (
      <Portao>
        {erro ? <ErroComTentar mensagem={erro} aoTentar={recomecar} /> : <Lendo texto={casca.carregando} />}
      </Portao>
    )
  const { doisFatores, sessaoValida, vinculos } = situacao
  // The order matters: a code can only be asked for once the second factor is set up, and no
  // client opens before the session is valid.
  if (doisFatores === 'nao-configurado') return <ConfigurarDoisFatores aoPassar={aoPassar} />
  if (!sessaoValida) return <PedirOCodigo aoPassar={aoPassar} />
  // The environment in use counts only if it is among the links just received; otherwise the
  // contador chooses again.
  const escolhido = vinculos.find(vinculo => vinculo.orgId === orgId)
  if (!escolhido) return <EscolhaDoCliente vinculos={vinculos} />
  return (
    <ClienteEscolhido vinculo={escolhido} temOutros={vinculos.length > 1} aoTentar={recomecar} aoPerder={conferir} />
  )
}
