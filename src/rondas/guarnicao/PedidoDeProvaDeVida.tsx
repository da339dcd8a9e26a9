/*
 * Covers the whole screen with a question while provaDeVidaPendente says this person owes a proof
 * of life, and records the answer. PedidoDeProvaDeVida decides each second whether to ask and
 * remembers which request was answered here; Pergunta does the calling, the sending and the error
 * display. The request is identified by its desde value, which both restarts the calling and
 * silences a request already answered.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { useEffect, useId, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useAgora } from '@/data/calendario/useAgora'
import { useToast } from '@/data/ui/avisos/toasts'
import { useCamada } from '@/data/ui/janelas/camadas'
import { travarRolagem } from '@/data/ui/janelas/travarRolagem'
import type { EventoDeEscolta } from '../escolta/tipos'
import { falar } from '../fazer/voz'
import { fraseDoRegistro, type NaEstrada, registrarNaEstrada } from './naEstrada'
import { type ProvaDeVida, provaDeVidaPendente } from './provaDeVida'

/**
 * Time between two calls while the question stays unanswered.
 */
const CHAMAR_DE_NOVO_MS = 30_000
const CHAMADO = [400, 200, 400, 200, 400]

/**
 * Minutes stay unpadded and seconds take two digits: 125 gives 2:05 and 60 gives 1:00.
 */
const noRelogio = (segundos: number): string => `${Math.floor(segundos / 60)}:${String(segundos % 60).padStart(2, '0')}`

interface Props extends NaEstrada {
  eventos: readonly EventoDeEscolta[]
}

/** Enquanto a central espera que esta pessoa diga que está bem. */
export function PedidoDeProvaDeVida({ eventos, ...naEstrada }: Props) {
  // Renders again as the clock advances, which lets a request appear and count down with no new
  // event arriving.
  const agora = useAgora(1000)
  // A resposta ainda pode não ter chegado: o pedido que se respondeu aqui não volta.
  const [respondida, setRespondida] = useState('')
  // Computed afresh on each render from the mission, its events and the time, so nothing here has
  // to be reset when a request ends.
  const prova = provaDeVidaPendente(naEstrada.missao, eventos, naEstrada.autor.uid, agora)
  // Compares the request and not a plain yes or no: the answered one stays hidden, while a later
  // one with another desde is shown.
  if (!prova.pendente || prova.desde === respondida) return null
  return createPortal(
    <Pergunta {...naEstrada} prova={prova} aoResponder={() => setRespondida(prova.desde)} />,
    document.body,
  )
}

interface PropsDaPergunta extends NaEstrada {
  prova: ProvaDeVida
  aoResponder: () => void
}

/**
 * Mounted only while an answer is due; being removed is what stops the calls and releases the
 * scrolling.
 */
function Pergunta({ prova: { desde, segundosRestantes }, aoResponder, ...naEstrada }: PropsDaPergunta) {
  const notify = useToast()
  const caixa = useRef<HTMLDivElement>(null)
  const idDoPrazo = useId()
  const [mudo, setMudo] = useState(false)
  const [enviando, setEnviando] = useState(false)
  const [erro, setErro] = useState('')
  // The callback does nothing on purpose: the question goes away by being answered, not by being
  // dismissed.
  useCamada(caixa, () => {})
  // Passed directly as the effect, so whatever it returns is what React runs as cleanup on
  // unmount.
  useEffect(travarRolagem, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada pedido novo chama outra vez
  useEffect(() => {
    // Repeats speech and vibration together. The hint to watch the screen appears only if both
    // fail, and a later call that works removes it again.
    const chamar = () => {
      const falou = falar('Está tudo bem? Toque em estou bem.')
      const vibrou = vibrar(CHAMADO)
      setMudo(!falou && !vibrou)
    }
    // The interval's first run comes only after 30 seconds, so the first call is made by hand.
    chamar()
    const relogio = setInterval(chamar, CHAMAR_DE_NOVO_MS)
    // Without this, a new desde would leave the old timer running beside the new one.
    return () => clearInterval(relogio)
  }, [desde])

  async function responder() {
    // Stays true after a success, since aoResponder removes this component; only a failure enables
    // the button again.
    setEnviando(true)
    setErro('')
    try {
      const chegou = await registrarNaEstrada(
        naEstrada,
        { tipo: 'estou_bem' },
        {
          rotulo: 'Estou bem (escolta)',
          recusa: 'Não consegui registrar: o sistema recusou a resposta — avise a central pelo rádio ou telefone.',
          esperaDaPosicaoMs: 2500,
        },
      )
      falar('Obrigado.')
      notify(
        chegou
          ? 'Resposta enviada: está tudo bem.'
          : 'Resposta guardada no aparelho (sem internet). Ela sobe sozinha quando o sinal voltar.',
      )
      // Also reached when the answer is merely kept on the device. It has to come after the
      // record, or a failed answer would hide the question.
      aoResponder()
    } catch (falha) {
      setErro(`${fraseDoRegistro(falha)} Toque de novo.`)
      setEnviando(false)
    }
  }

  // Once segundosRestantes reaches zero the countdown turns into a demand to answer now, but the
  // button keeps working.
  return (
    <div
      ref={caixa}
      role="alertdialog"
      aria-modal="true"
      aria-label="Está tudo bem?"
      aria-describedby={idDoPrazo}
      className="camada-janela fixed inset-0 flex flex-col items-center justify-center gap-6 bg-white p-6 text-center"
    >
      <h2 className="text-3xl font-semibold text-slate-900">Está tudo bem?</h2>
      <p id={idDoPrazo} className="text-lg text-slate-700 tabular-nums">
        {segundosRestantes
          ? `Responda em ${noRelogio(segundosRestantes)}`
          : 'Responda agora — a central está esperando.'}
      </p>
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: é a única coisa a fazer na tela
        autoFocus
        disabled={enviando}
        onClick={() => void responder()}
        className="grid size-56 place-items-center rounded-full bg-emerald-700 text-3xl font-semibold text-white shadow-lg disabled:opacity-60"
      >
        Estou bem
      </button>
      {erro && (
        <p role="alert" className="max-w-sm text-red-800">
          {erro}
        </p>
      )}
      {mudo && (
        <p className="max-w-sm text-sm text-slate-600">
          Este aparelho não fala nem vibra — fique de olho na tela durante a missão.
        </p>
      )}
    </div>
  )
}
