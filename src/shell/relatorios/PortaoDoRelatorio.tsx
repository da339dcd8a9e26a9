/*
 * Shows a two-step form that trades an e-mail address for a code, and the code for a report
 * session. One piece of state, `resposta`, decides the step: null asks for the e-mail, and any
 * string, even an empty one, asks for the code. Both server calls go through `fazer`, which
 * handles the busy flag and the error text. On success the session is stored first and then handed
 * to the parent, which opens the report.
 */
import { Lock } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { guardarSessaoDoRelatorio } from './sessao'

interface Props {
  /** Pede ao servidor um código para o e-mail; resolve com a frase que ele responde. */
  pedirCodigo: (email: string) => Promise<string>
  /** Troca o código pela sessão de acesso. */
  confirmar: (email: string, codigo: string) => Promise<string>
  /** A sessão já está guardada: é hora de abrir o relatório com ela. */
  aoEntrar: (sessao: string) => void
}

/**
 * Picks the text to show for a failure. An Error('Código vencido.') shows its own message, while a
 * message of 'internal', an empty one or none at all falls back to `senao`. The `?? {}` is there
 * because a thrown null or undefined cannot be destructured.
 */
const frase = (erro: unknown, senao: string): string => {
  const { message } = (erro ?? {}) as { message?: string }
  return message && message !== 'internal' ? message : senao
}

/** No lugar de um relatório que só alguns podem ler, até a pessoa provar o e-mail dela. */
export function PortaoDoRelatorio({ pedirCodigo, confirmar, aoEntrar }: Props) {
  const [email, setEmail] = useState('')
  const [codigo, setCodigo] = useState('')
  /** Nula até o código ser pedido: é ela que troca o formulário. */
  const [resposta, setResposta] = useState<string | null>(null)
  const [erro, setErro] = useState('')
  const [ocupado, setOcupado] = useState(false)

  // Runs one server step with the old error cleared and the buttons disabled. A rejection ends
  // here as text on the form, so callers can drop the returned promise; `finally` frees the
  // buttons on both outcomes.
  const fazer = async (trabalho: () => Promise<void>, senao: string) => {
    setErro('')
    setOcupado(true)
    try {
      await trabalho()
    } catch (falha) {
      setErro(frase(falha, senao))
    } finally {
      setOcupado(false)
    }
  }
  const pedir = () =>
    fazer(async () => {
      // Set only after the server has answered, so a failed first request leaves the e-mail field
      // on screen. An empty answer still moves on to the code step, where a default sentence takes
      // its place.
      setResposta(await pedirCodigo(email.trim()))
      // After a resend, whatever was typed for the earlier code is thrown away.
      setCodigo('')
    }, 'Não consegui mandar o código. Tente de novo.')
  const entrar = () =>
    fazer(async () => {
      const sessao = await confirmar(email.trim(), codigo.trim())
      // Must come before `aoEntrar`, whose contract is that the session is already stored. When
      // the browser refuses storage this returns quietly, and the report still opens with the
      // value passed on the next line.
      guardarSessaoDoRelatorio(sessao)
      aoEntrar(sessao)
    }, 'Não consegui conferir o código. Tente de novo.')

  const enviar = (evento: FormEvent) => {
    // Without this the browser would submit the form itself and load a page, losing the state held
    // here.
    evento.preventDefault()
    // Compares with null and not for emptiness, because '' is a valid answer that already belongs
    // to the code step.
    void (resposta === null ? pedir() : entrar())
  }

  return (
    <main className="flex min-h-dvh items-center justify-center bg-slate-50 p-4">
      <form onSubmit={enviar} className="cartao flex w-full max-w-sm flex-col gap-4 p-6 sm:p-8">
        <span className="grid size-12 place-items-center self-center rounded-full bg-slate-100 text-slate-600">
          <Lock aria-hidden size={22} />
        </span>
        <div className="text-center">
          <h1 className="text-lg font-semibold text-slate-900">Relatório com acesso restrito</h1>
          <p className="mt-1 text-pretty text-slate-600">
            Só abre para quem está na lista de contatos do cliente. Confirme o seu e-mail com um código.
          </p>
        </div>
        {resposta === null ? (
          <CampoForm label="Seu e-mail">
            <CampoTexto
              key="email"
              type="email"
              required
              autoFocus
              autoComplete="email"
              value={email}
              aoMudar={setEmail}
            />
          </CampoForm>
        ) : (
          <>
            <Aviso gravidade="info" papel="status">
              {resposta || `Se ${email.trim()} pode ler este relatório, o código chega em instantes.`}
            </Aviso>
            <CampoForm label="Código recebido">
              <CampoTexto
                key="codigo"
                required
                autoFocus
                autoComplete="one-time-code"
                inputMode="numeric"
                value={codigo}
                aoMudar={setCodigo}
                className="text-center text-lg tracking-[0.3em] tabular-nums"
              />
            </CampoForm>
          </>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        <Botao type="submit" disabled={ocupado}>
          {resposta === null ? 'Receber o código' : 'Abrir o relatório'}
        </Botao>
        {resposta !== null && (
          <div className="flex flex-wrap justify-center gap-x-2">
            <Botao variante="fantasma" disabled={ocupado} onClick={pedir}>
              Mandar outro código
            </Botao>
            <Botao
              variante="fantasma"
              disabled={ocupado}
              onClick={() => {
                // An error about the code would make no sense beside the e-mail field. The address
                // itself stays in state, so it comes back ready to be corrected.
                setErro('')
                setResposta(null)
              }}
            >
              Trocar o e-mail
            </Botao>
          </div>
        )}
      </form>
    </main>
  )
}
