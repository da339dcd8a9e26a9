/*
 * Asks for a code by e-mail and then confirms it, in one form with two stages. While `situacao` is
 * null the submit requests the code; once it has a sentence, the submit checks the six digits and
 * calls `confirmar`. Both actions run through `fazer`, which clears the old error, marks what is
 * in progress and turns a failure into a message. A successful request also starts the countdown
 * that holds back the next one.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'

const TAMANHO_DO_CODIGO = 6
const ESPERA_S = 30
/**
 * The code field only exists after the render that follows the request, so the focus waits a
 * moment for it.
 */
const FOCO_DEPOIS_MS = 50

interface Props {
  email: string
  /** O que se disse a quem pediu o código antes de a página recarregar. */
  jaPedido?: string
  /** Responde a frase do servidor. */
  pedir: () => Promise<string>
  /** Abre a área; falso quando o servidor não a abriu. */
  confirmar: (codigo: string) => Promise<boolean>
}

/**
 * An Error with an empty message also falls back to the given sentence, so the person never sees a
 * blank warning.
 */
const fraseDe = (erro: unknown, senao: string): string => (erro instanceof Error && erro.message) || senao

export function ConfirmacaoDoEmail({ email, jaPedido, pedir, confirmar }: Props) {
  /** Nula até o primeiro código ser pedido. */
  const [situacao, setSituacao] = useState<string | null>(jaPedido || null)
  // Holds only digits and at most six, because the field filters what is typed or pasted before
  // storing it: "12 34-5" becomes "12345".
  const [codigo, setCodigo] = useState('')
  const [erro, setErro] = useState('')
  // Either action disables both buttons; the name of the action decides only which label changes.
  const [fazendo, setFazendo] = useState<'pedir' | 'confirmar' | null>(null)
  // Seconds left before another code can be requested; zero frees the button.
  const [espera, setEspera] = useState(0)
  const caixa = useRef<HTMLFormElement>(null)

  // Each render with time left schedules a single tick: 30 becomes 29, and so on until 0, where it
  // stops. The cleanup cancels the tick if the form leaves the page.
  useEffect(() => {
    if (!espera) return
    const relogio = setTimeout(() => setEspera(espera - 1), 1_000)
    return () => clearTimeout(relogio)
  }, [espera])

  const irAoCodigo = () => caixa.current?.querySelector('input')?.focus()

  // The error is cleared before the work starts, so an error set by the work itself, as with a
  // refused code, remains when it ends.
  async function fazer(oQue: 'pedir' | 'confirmar', trabalho: () => Promise<void>, senao: string) {
    setErro('')
    setFazendo(oQue)
    try {
      await trabalho()
    } catch (falha) {
      setErro(fraseDe(falha, senao))
    } finally {
      setFazendo(null)
    }
  }

  const mandar = () =>
    fazer(
      'pedir',
      async () => {
        // An empty sentence from the server is replaced, since this text is also what shows that a
        // code was requested.
        setSituacao((await pedir()) || 'O código vai para o seu e-mail.')
        // Digits typed for the previous code are dropped when a new one is on its way.
        setCodigo('')
        // Set only after the request succeeds; after a failure the person can try again
        // immediately.
        setEspera(ESPERA_S)
        setTimeout(irAoCodigo, FOCO_DEPOIS_MS)
      },
      'Não consegui mandar o código agora. Tente de novo.',
    )

  async function enviar(evento: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    if (fazendo) return
    // The same form serves both stages: before any code was requested, submitting means asking for
    // one.
    if (situacao === null) return mandar()
    if (codigo.length !== TAMANHO_DO_CODIGO) {
      setErro('O código tem 6 números.')
      return irAoCodigo()
    }
    await fazer(
      'confirmar',
      async () => {
        // False is an answer from the server and not a failure, so it gets its own sentence; a
        // thrown error takes the one below. On success nothing changes here, as opening the area
        // is up to `confirmar`.
        if (!(await confirmar(codigo))) setErro('Não consegui confirmar. Peça outro código.')
      },
      'Não consegui confirmar agora. Tente de novo.',
    )
  }

  return (
    <form ref={caixa} noValidate onSubmit={enviar} className="cartao flex flex-col items-start gap-4 p-5 sm:p-6">
      <div>
        <h2 className="text-lg font-semibold">Confirme o seu e-mail</h2>
        <p className="mt-1 text-pretty text-slate-700">
          Esta área tem dados pessoais ou de dinheiro (CPF, salário, saldo). Para abrir, vamos mandar um código de 6
          números para <strong className="font-medium break-all">{email}</strong>.
        </p>
      </div>
      {situacao === null ? (
        <>
          <Botao type="submit" disabled={!!fazendo}>
            {fazendo ? 'Mandando…' : 'Mandar o código'}
          </Botao>
          <p className="text-sm text-slate-600">
            O código chega em poucos minutos. Não chegou? Olhe o lixo eletrônico (spam) ou peça outro.
          </p>
          {erro && (
            <Aviso gravidade="impede" papel="alert">
              {erro}
            </Aviso>
          )}
        </>
      ) : (
        <>
          <Aviso gravidade="info" papel="status">
            {situacao}
          </Aviso>
          <CampoForm label="Código de 6 números" required error={erro}>
            <CampoTexto
              inputMode="numeric"
              autoComplete="one-time-code"
              value={codigo}
              aoMudar={texto => setCodigo(soDigitos(texto).slice(0, TAMANHO_DO_CODIGO))}
              className="text-lg tracking-[0.3em] tabular-nums"
            />
          </CampoForm>
          <div className="flex flex-wrap items-center gap-2">
            <Botao type="submit" disabled={!!fazendo}>
              {fazendo === 'confirmar' ? 'Confirmando…' : 'Confirmar'}
            </Botao>
            <Botao variante="fantasma" disabled={!!fazendo || espera > 0} onClick={mandar}>
              {espera > 0 ? `Mandar outro código em ${espera}s` : 'Mandar outro código'}
            </Botao>
          </div>
        </>
      )}
    </form>
  )
}
