/*
 * Receives the confirmation link, submits its code and shows the outcome. The code and the return
 * path are read from the address once, then the address is cleaned and the request starts. While
 * estado is null the page shows progress; otherwise it holds an outcome whose texts come from a
 * shared table. A network outcome offers another attempt with the same code, and leaving goes to
 * the checked return path.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { lerFalha } from '@/sessao/erros/falha'
import {
  classeDoErroDeConfirmacao,
  codigoDeConfirmacao,
  type DesfechoDaConfirmacao,
  destinoSeguro,
  textosDaConfirmacao,
} from './confirmarEmail'

const SESSAO_ANTIGA =
  'O e-mail foi confirmado, mas esta aba não conseguiu atualizar a sua sessão. Na tela do sistema, toque em “Já confirmei”.'

interface Estado {
  desfecho: DesfechoDaConfirmacao
  nota?: string
}

/**
 * Resolves to an outcome instead of rejecting, so the caller can store the result directly.
 * Refusal of the code and failure to refresh the session are caught apart because they mean
 * different things to the person.
 */
async function confirmar(codigo: string): Promise<Estado> {
  const conta = autenticacao()
  try {
    await conta.confirmarCodigo(codigo)
  } catch (erro) {
    return { desfecho: classeDoErroDeConfirmacao(erro) }
  }
  // The code has been accepted by now, so a failure below still counts as confirmed and just adds
  // a note. With nobody signed in on this browser, the optional call skips the refresh and the
  // outcome is plainly confirmed.
  try {
    await conta.usuario?.recarregar()
    return { desfecho: 'confirmado' }
  } catch (erro) {
    console.error('[confirmar e-mail] atualizar a sessão:', lerFalha(erro).codigo)
    return { desfecho: 'confirmado', nota: SESSAO_ANTIGA }
  }
}

/** Aonde leva o link mandado por e-mail. */
export function ConfirmarEmailPage() {
  const navegar = useNavigate()
  const [busca] = useSearchParams()
  // Kept in state because the query string is removed soon after mounting; reading busca on a
  // later render would lose both the code and the destination.
  const [{ codigo, volta }] = useState(() => ({
    codigo: codigoDeConfirmacao(busca.get('c')),
    volta: destinoSeguro(busca.get('v')),
  }))
  // A missing or malformed code starts at its final outcome, so no progress text appears and
  // tentar returns without a request.
  const [estado, setEstado] = useState<Estado | null>(codigo ? null : { desfecho: 'sem-codigo' })
  const comecou = useRef(false)

  const tentar = async () => {
    if (!codigo) return
    setEstado(null)
    setEstado(await confirmar(codigo))
  }

  const comecar = useEffectEvent(() => {
    // Cada abertura do link faz um pedido só.
    if (comecou.current) return
    // Set before any waiting, so an effect that runs twice, as in React's strict mode during
    // development, can't submit the code again.
    comecou.current = true
    // Replacing the entry takes the code out of the address bar and out of this history entry, so
    // a reload or the back button doesn't submit it again.
    void navegar('/confirmar-email', { replace: true })
    void tentar()
  })
  useEffect(() => comecar(), [])

  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-slate-50 p-4">
      <h1 className="text-sm font-medium text-slate-600">Confirmação do e-mail da conta</h1>
      <section className="cartao flex w-full max-w-md flex-col items-center gap-4 p-8 text-center">
        {estado ? (
          <Desfecho {...estado} aoTentar={tentar} aoVoltar={() => void navegar(volta, { replace: true })} />
        ) : (
          <p role="status" className="flex items-center gap-3 text-slate-700">
            <span
              aria-hidden
              className="size-5 animate-spin rounded-full border-2 border-slate-200 border-t-marca-600 motion-reduce:animate-none"
            />
            Confirmando o seu e-mail…
          </p>
        )}
      </section>
      <p className="text-sm text-slate-600">Não encaminhe o link de confirmação a ninguém.</p>
    </main>
  )
}

interface PropsDoDesfecho extends Estado {
  aoTentar: () => void
  aoVoltar: () => void
}

function Desfecho({ desfecho, nota, aoTentar, aoVoltar }: PropsDoDesfecho) {
  const { titulo, texto } = textosDaConfirmacao[desfecho]
  // Success is announced politely as a status, while the other outcomes interrupt as an alert.
  const certo = desfecho === 'confirmado'
  const Icone = certo ? CircleCheck : TriangleAlert
  return (
    <>
      <Icone aria-hidden size={40} strokeWidth={1.75} className={certo ? 'text-emerald-600' : 'text-amber-500'} />
      <div role={certo ? 'status' : 'alert'}>
        <h2 className="text-lg font-semibold text-slate-900">{titulo}</h2>
        <p className="mt-1.5 leading-relaxed text-pretty text-slate-600">{texto}</p>
      </div>
      {nota && <Aviso className="text-left">{nota}</Aviso>}
      <div className="flex flex-wrap justify-center gap-2">
        {desfecho === 'rede' && (
          <Botao variante="secundario" onClick={aoTentar}>
            Tentar de novo
          </Botao>
        )}
        <Botao onClick={aoVoltar}>Voltar ao sistema</Botao>
      </div>
    </>
  )
}
