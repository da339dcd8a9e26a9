/*
 * Shows a photo in a modal dialog, lets a finger draw strokes over it and hands back the photo
 * with the strokes burned in. Points are kept as fractions of the picture, so the same strokes fit
 * both the small canvas on screen and the full-size image that riscarFoto paints. Pressing starts
 * a stroke, moving extends the last one, and each change of riscos repaints the canvas.
 */
import { LoaderCircle, Undo2 } from 'lucide-react'
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useToast } from '@/data/ui/avisos/toasts'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { Botao } from '@/data/ui/pagina/Botao'
import { type PontoDoRisco, type Risco, riscarFoto, VERMELHO } from './carimbo'

interface Props {
  /** O endereço da foto. */
  foto: string
  /**
   * Its result is awaited, so a returned promise keeps the buttons disabled and a rejection
   * reaches the catch in concluir.
   */
  aoTerminar: (riscada: string) => unknown
  aoCancelar: () => void
}

/**
 * In CSS pixels; desenhar multiplies it by the screen density.
 */
const GROSSURA_NA_TELA = 4

export const MarcadorDoProblema = (props: Props) => createPortal(<MarcadorAberto {...props} />, document.body)

function desenhar(tela: HTMLCanvasElement, riscos: readonly Risco[]): void {
  const pincel = tela.getContext('2d')
  if (!pincel) return
  const escala = window.devicePixelRatio || 1
  // Assigning a canvas size clears it and resets the brush, so this must come before the style
  // settings.
  tela.width = tela.clientWidth * escala
  tela.height = tela.clientHeight * escala
  pincel.strokeStyle = VERMELHO
  pincel.lineWidth = GROSSURA_NA_TELA * escala
  pincel.lineCap = 'round'
  pincel.lineJoin = 'round'
  for (const risco of riscos) {
    pincel.beginPath()
    // On an empty path the first lineTo only sets the starting point.
    for (const { x, y } of risco) pincel.lineTo(x * tela.width, y * tela.height)
    pincel.stroke()
  }
}

function MarcadorAberto({ foto, aoTerminar, aoCancelar }: Props) {
  const notify = useToast()
  const caixa = useRef<HTMLDivElement>(null)
  const tela = useRef<HTMLCanvasElement>(null)
  const [riscos, setRiscos] = useState<Risco[]>([])
  const [trabalhando, setTrabalhando] = useState(false)
  useCamada(caixa, aoCancelar)
  useFocoDeVolta()
  useEffect(() => caixa.current?.focus(), [])
  useEffect(() => {
    if (tela.current) desenhar(tela.current, riscos)
  }, [riscos])

  const ponto = ({ clientX, clientY, currentTarget }: PointerEvent): PontoDoRisco => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect()
    // A captured pointer keeps reporting outside the canvas. With left 20 and width 300, clientX
    // 170 gives 0.5, while 350 gives 1.1 and is held at 1.
    const entre0e1 = (valor: number) => Math.min(1, Math.max(0, valor))
    return { x: entre0e1((clientX - left) / width), y: entre0e1((clientY - top) / height) }
  }

  // trabalhando is not reset, so the parent has to remove the dialog after either callback.
  async function concluir() {
    setTrabalhando(true)
    try {
      await aoTerminar(await riscarFoto(foto, riscos))
    } catch (erro) {
      notify(`Não consegui guardar a foto riscada: ${(erro as Error).message}`, 'error')
      aoCancelar()
    }
  }

  return (
    <div
      ref={caixa}
      tabIndex={-1}
      role="dialog"
      aria-modal="true"
      aria-label="Riscar em cima do problema"
      className="camada-janela fixed inset-0 flex flex-col items-center gap-3 bg-slate-950 p-3 text-white outline-none"
    >
      <p className="text-sm">Risque com o dedo em cima do problema</p>
      <div className="flex min-h-0 flex-1 items-center">
        <div className="relative max-h-full">
          <img src={foto} alt="" draggable={false} className="max-h-[70dvh] max-w-full select-none" />
          <canvas
            ref={tela}
            aria-label="Foto para riscar"
            className="absolute inset-0 size-full cursor-crosshair touch-none"
            onPointerDown={evento => {
              evento.currentTarget.setPointerCapture(evento.pointerId)
              // Read before the state updater, because React clears currentTarget once the handler
              // ends.
              const inicio = ponto(evento)
              setRiscos(antes => [...antes, [inicio]])
            }}
            onPointerMove={evento => {
              // Without capture this is a mouse hovering with no button pressed.
              if (!evento.currentTarget.hasPointerCapture(evento.pointerId)) return
              const novo = ponto(evento)
              // Builds new arrays instead of pushing, otherwise the repaint effect would not see a
              // change.
              setRiscos(antes => [...antes.slice(0, -1), [...(antes.at(-1) ?? []), novo]])
            }}
          />
        </div>
      </div>
      <div className="flex w-full max-w-sm flex-wrap justify-center gap-2 pb-2">
        <Botao
          variante="secundario"
          icone={<Undo2 aria-hidden size={16} />}
          disabled={!riscos.length || trabalhando}
          onClick={() => setRiscos(riscos.slice(0, -1))}
        >
          Desfazer
        </Botao>
        <Botao variante="secundario" disabled={trabalhando} onClick={aoCancelar}>
          Cancelar
        </Botao>
        <Botao
          icone={trabalhando && <LoaderCircle aria-hidden size={16} className="animate-spin" />}
          disabled={!riscos.length || trabalhando}
          onClick={concluir}
        >
          Pronto
        </Botao>
      </div>
    </div>
  )
}
