/*
 * Draws a full-screen dialog in the document body and searches the camera for a QR that `serve`
 * accepts. The component remembers which `aoLer` it has already served, and comparing that with
 * the current prop decides whether the search runs. Delivering a code stops the search but does
 * not close the dialog: that is left to the caller, who is told through `aoFechar` when the person
 * wants out.
 */
import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useCamada, useFocoDeVolta } from '../ui/janelas/camadas'
import { Botao } from '../ui/pagina/Botao'
import { olharPelaCamera } from './camera'

interface Props {
  aoLer: (texto: string) => void
  aoFechar: () => void
  titulo?: string
  /** Os códigos que não servem passam sem que se diga nada. */
  serve?: (texto: string) => boolean
}

export const LeitorQR = (props: Props) => createPortal(<LeitorAberto {...props} />, document.body)

/** Cobre a tela com a câmera e entrega o primeiro QR que achar. */
function LeitorAberto({ aoLer, aoFechar, titulo = 'Aponte para o QR do ponto', serve }: Props) {
  const idDoTitulo = useId()
  const caixa = useRef<HTMLDivElement>(null)
  const video = useRef<HTMLVideoElement>(null)
  const fechar = useRef<HTMLButtonElement>(null)
  // Holds the callback itself, compared by identity. A parent that passes a new function after a
  // delivery is therefore asking for another code, so one that wants a single reading must keep
  // the same function or close the dialog.
  const [entregueA, setEntregueA] = useState<Props['aoLer'] | null>(null)
  const [erro, setErro] = useState('')
  useCamada(caixa, aoFechar)
  useFocoDeVolta()
  useEffect(() => fechar.current?.focus(), [])

  // Quem já recebeu um código e pede de novo, com o leitor ainda aberto, quer outro.
  const olhando = entregueA !== aoLer
  /** Responde se continua procurando. */
  const receber = useEffectEvent((texto: string): boolean => {
    // A rejected code keeps the search going, with no message and no change of state.
    if (serve && !serve(texto)) return true
    // Wrapped in a function because React would take a bare `aoLer` for a state updater and call
    // it.
    setEntregueA(() => aoLer)
    aoLer(texto)
    return false
  })

  // The returned function turns the camera off, both when `olhando` becomes false after a delivery
  // and when the dialog is unmounted. A new request runs the effect again and opens the camera
  // afresh.
  useEffect(() => {
    if (!olhando || !video.current) return
    setErro('')
    return olharPelaCamera(
      video.current,
      ({ qr }) => !qr || receber(qr),
      () => setErro('Não consegui abrir a câmera — verifique a permissão.'),
    )
  }, [olhando])

  return (
    <div
      ref={caixa}
      role="dialog"
      aria-modal="true"
      aria-labelledby={idDoTitulo}
      className="camada-janela fixed inset-0 flex flex-col items-center justify-center gap-5 overflow-y-auto bg-slate-950 p-6 text-white"
    >
      <p id={idDoTitulo} className="text-center text-lg font-medium text-balance">
        {titulo}
      </p>
      <div className="relative aspect-square w-full max-w-sm overflow-hidden rounded-3xl bg-slate-800">
        <video ref={video} muted playsInline className="size-full object-cover" />
        <div className="absolute inset-[14%] rounded-2xl border-3 border-white/85 shadow-[0_0_0_100vmax_rgb(2_6_23/0.35)]" />
      </div>
      {erro && (
        <p role="alert" className="max-w-sm text-center text-amber-200">
          {erro}
        </p>
      )}
      <Botao ref={fechar} variante="secundario" icone={<X aria-hidden size={16} />} onClick={aoFechar}>
        Fechar
      </Botao>
    </div>
  )
}
