/*
 * Opens a signing link: presents the document and has the person prove who they are with a
 * six-digit code. The outer screen first decides whether the link still takes a confirmation, and
 * otherwise shows only the reason it does not. The inner component has two faces, choosing where
 * to receive the code and typing it, and the chosen channel says which one is drawn. Sending and
 * checking run through one wrapper, so they share the busy state, the error text and the handling
 * of a dead link. A countdown holds back new sends.
 */
import { Mail, MessageCircle } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import { ROTULOS_DOS_CANAIS } from '../envelope/constantes'
import type { CanalDoCodigo, ModoDoEnvelope, SituacaoDoEnvelope } from '../tipos'
import { PASSOS } from './passos'
import { BotaoPrincipal, BotaoSecundario } from './pecas/botoes'
import { PassosDoAndamento } from './pecas/PassosDoAndamento'
import type { PedirNoLink } from './pedirNoLink'
import { type ReacaoAoErro, reacaoAoErro } from './reacaoAoErro'

const PARA_QUE: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'para você assinar',
  ciencia: 'para você ler e dar ciência',
  espelho: 'para você conferir e responder',
}

/**
 * Partial because only these endings stop the person; a situation without an entry gives
 * undefined, and the caller goes on to the waiting reason.
 */
const JA_ACABOU: Partial<Record<SituacaoDoEnvelope, string>> = {
  recusado: 'Este documento foi recusado por uma das pessoas e não recebe mais respostas.',
  cancelado: 'Quem enviou cancelou este documento. Você não precisa fazer nada.',
  expirado: 'O prazo deste documento acabou. Se ainda precisar assinar, peça outro a quem enviou.',
}

interface Props {
  vista: VistaDoLink
  pedir: PedirNoLink
  /** Volta para continuar de onde parou: a confirmação anterior venceu. */
  deVolta: boolean
  aoConfirmar: (validar: VistaDeQuemAssina) => void
  /**
   * Called only for a failure read as link-morto; the others are shown beside the form.
   */
  aoMorrer: (falha: ReacaoAoErro) => void
}

/**
 * Counts down with one timeout per second: each new value runs the effect again, and the cleanup
 * cancels the timer left from the value before. Setting 30 gives 29, 28 and so on to 0, where no
 * timer is started. A new wait set midway simply replaces the old one.
 */
function useEspera() {
  const [segundos, setSegundos] = useState(0)
  useEffect(() => {
    if (segundos <= 0) return
    const relogio = setTimeout(() => setSegundos(segundos - 1), 1_000)
    return () => clearTimeout(relogio)
  }, [segundos])
  return [segundos, setSegundos] as const
}

export function TelaDoCodigo(props: Props) {
  const { vista, deVolta } = props
  const { empresa, titulo, modo, remetente, mensagem, prazoEm, primeiroNome, situacao, esperaAVez, respondido } = vista
  // Holds the very text to show, or something falsy when the person may go on. An ended envelope
  // wins over waiting for a turn: expirado gives its own sentence, em_curso falls to esperaAVez.
  // Whoever has already answered gets false even in a cancelled envelope, and so can still confirm
  // a code.
  const parado = !respondido && (JA_ACABOU[situacao] ?? esperaAVez)
  return (
    <>
      <PassosDoAndamento atual={1} cor={empresa.cor} passos={PASSOS} />
      <Cartao className="flex flex-col gap-2">
        <p>
          Olá{primeiroNome && `, ${primeiroNome}`}! {remetente || 'A empresa'} enviou um documento {PARA_QUE[modo]}:
        </p>
        <h1 className="text-xl font-bold break-words">{titulo}</h1>
        {mensagem && <p className="rounded-md bg-slate-100 p-3 break-words whitespace-pre-line">{mensagem}</p>}
        {prazoEm && !parado && !respondido && <p className="text-slate-700">Responda até {diaBr(prazoEm)}.</p>}
      </Cartao>
      {parado ? (
        <Aviso gravidade="info" papel="status" className="text-base!">
          {parado}
        </Aviso>
      ) : (
        <>
          {deVolta && (
            <Aviso papel="status" className="text-base!">
              Por segurança, a confirmação venceu. Confirme outra vez: o que você já preencheu continua aqui.
            </Aviso>
          )}
          <Confirmacao {...props} />
        </>
      )}
    </>
  )
}

function Confirmacao({ vista, pedir, aoConfirmar, aoMorrer }: Props) {
  const { canais, empresa } = vista
  const [canal, setCanal] = useState<CanalDoCodigo | null>(null)
  const [destino, setDestino] = useState('')
  const [codigo, setCodigo] = useState('')
  const [erro, setErro] = useState('')
  // Keeps which task is running, not just that one is: the button of that task shows as busy while
  // the others are only disabled.
  const [fazendo, setFazendo] = useState<CanalDoCodigo | 'conferir' | null>(null)
  const [espera, setEspera] = useEspera()

  // Never rejects on a failed request: it becomes either a text in the form or a call to aoMorrer.
  // That is why callers can drop the promise.
  async function fazer(oQue: CanalDoCodigo | 'conferir', trabalho: () => Promise<void>) {
    setErro('')
    setFazendo(oQue)
    try {
      await trabalho()
    } catch (falha) {
      const reacao = reacaoAoErro(falha, navigator.onLine)
      if (reacao.tipo === 'link-morto') return aoMorrer(reacao)
      setErro(reacao.texto)
      // A wait asked for by a refusal feeds the same countdown as a successful send, so both hold
      // the send buttons.
      if (reacao.tipo === 'mensagem' && reacao.esperarSegundos) setEspera(reacao.esperarSegundos)
    } finally {
      setFazendo(null)
    }
  }

  const mandar = (por: CanalDoCodigo) =>
    fazer(por, async () => {
      // The state below changes only once the server has answered; a send that fails leaves the
      // person on the same face, with what was typed.
      const enviado = await pedir({ acao: 'pedirCodigo', canal: por })
      setCanal(por)
      setDestino(enviado.destino)
      setEspera(enviado.esperarSegundos)
      setCodigo('')
    })
  // The channel is non-null here because the typing face, the only one that calls this, is drawn
  // after the check on canal.
  const conferir = (digitado: string) =>
    fazer('conferir', async () => aoConfirmar(await pedir({ acao: 'validarCodigo', canal: canal!, codigo: digitado })))

  /** Colado ou trazido pelo teclado, o código inteiro já segue sozinho. */
  function aoDigitar(texto: string) {
    // Spaces and dashes from a pasted code fall away before the cut: "123 456" becomes 123456.
    const digitado = soDigitos(texto).slice(0, 6)
    setCodigo(digitado)
    // The comparison uses the value from before this change. A seventh digit after 123456 is cut
    // back to the same 123456 and does not send it again.
    if (digitado.length === 6 && digitado !== codigo && !fazendo) void conferir(digitado)
  }

  const aviso = erro && (
    <Aviso gravidade="impede" papel="alert" className="text-base!">
      {erro}
    </Aviso>
  )
  // These early returns come after all the hooks, which React needs called in the same order on
  // each render.
  if (!canais.length)
    return (
      <Aviso papel="alert" className="text-base!">
        Não há como mandar o código para você agora. Fale com quem enviou o documento.
      </Aviso>
    )
  if (!canal)
    return (
      <Cartao className="flex flex-col gap-3">
        <p>Para abrir, confirme que é você. Mandamos um código de 6 números:</p>
        {canais.map(({ canal: por, destino: para }, i) => {
          const Icone = por === 'email' ? Mail : MessageCircle
          // The order of the channels matters: the first one gets the main button.
          const BotaoDoCanal = i === 0 ? BotaoPrincipal : BotaoSecundario
          return (
            <BotaoDoCanal
              key={por}
              cor={empresa.cor}
              ocupado={fazendo === por}
              desligado={fazendo !== null || espera > 0}
              onClick={() => mandar(por)}
            >
              <Icone aria-hidden size={20} />
              <span className="min-w-0 break-words">
                Receber por {ROTULOS_DOS_CANAIS[por]}
                <span className="block text-sm font-normal">{para}</span>
              </span>
            </BotaoDoCanal>
          )
        })}
        {aviso}
        {/* Num aparelho fraco, ir ao e-mail buscar o código fecha esta página: pedir outro estragaria o que chegou. */}
        <div className="flex flex-wrap justify-center gap-x-2">
          {canais.map(({ canal: por, destino: para }) => (
            <Botao
              key={por}
              variante="fantasma"
              className="text-base! underline"
              disabled={fazendo !== null}
              onClick={() => {
                // Only changes face, without asking the server, so the countdown does not block
                // it. The destination comes from the channel list, since there is no reply to take
                // it from.
                setCanal(por)
                setDestino(para)
              }}
            >
              Já tenho o código{canais.length > 1 && ` do ${ROTULOS_DOS_CANAIS[por]}`}
            </Botao>
          ))}
        </div>
      </Cartao>
    )

  // Stops the browser from submitting the form and reloading the page. This is also the way to
  // retry the same code after a failure, since typing it again unchanged sends nothing. Enter may
  // arrive early, hence the length check.
  const enviar = (evento: FormEvent) => {
    evento.preventDefault()
    if (codigo.length === 6 && !fazendo) void conferir(codigo)
  }
  return (
    <Cartao>
      <form className="flex flex-col gap-3" onSubmit={enviar}>
        <Dito>
          Digite o código que mandamos para <strong className="break-words">{destino}</strong>. Ele vale por 10 minutos
          {canal === 'email' && '; se não chegar, olhe também no spam'}.
        </Dito>
        <CampoForm label="Código de 6 números">
          <CampoTexto
            autoFocus
            autoComplete="one-time-code"
            inputMode="numeric"
            value={codigo}
            aoMudar={aoDigitar}
            className="h-14 text-center text-2xl! font-semibold tracking-[0.4em] tabular-nums"
          />
        </CampoForm>
        {aviso}
        <BotaoPrincipal tipo="submit" cor={empresa.cor} desligado={codigo.length < 6} ocupado={fazendo === 'conferir'}>
          Abrir o documento
        </BotaoPrincipal>
        <div className="flex flex-wrap justify-center gap-x-2">
          <Botao
            variante="fantasma"
            className="text-base!"
            disabled={fazendo !== null || espera > 0}
            onClick={() => mandar(canal)}
          >
            {espera > 0 ? `Mandar outro código em ${espera} s` : 'Mandar outro código'}
          </Botao>
          {canais.length > 1 && (
            <Botao
              variante="fantasma"
              className="text-base!"
              disabled={fazendo !== null}
              onClick={() => setCanal(null)}
            >
              Receber de outro jeito
            </Botao>
          )}
        </div>
      </form>
    </Cartao>
  )
}
