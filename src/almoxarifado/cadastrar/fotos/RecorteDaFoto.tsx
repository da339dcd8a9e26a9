/*
 * Dialog in which one photo is framed: format, quarter turns, zoom and position. The photo is
 * opened into imagem and corte holds the choices; a change to either redraws the preview with
 * desenharRecorte, the same function prepararFoto uses for the final picture. Pointer and arrow
 * keys meet in arrastar, which works in fractions of the visible piece. No file is made here:
 * confirming hands corte to aoPronto.
 */
import { RotateCw } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { abrirArquivoDeFoto } from './prepararFoto'
import { arrastarCorte, type Corte, desenharRecorte, MAIOR_ZOOM, PROPORCOES } from './recorte'

const LADO_DA_PREVIA = 720
const PASSO = 0.05
/**
 * Each pair is a drag of the photo, so its signs run against the arrow: ArrowLeft pushes the photo
 * 5% of the view to the right and reveals what lies to the left.
 */
const SETAS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [PASSO, 0],
  ArrowRight: [-PASSO, 0],
  ArrowUp: [0, PASSO],
  ArrowDown: [0, -PASSO],
}

interface Props {
  foto: Blob
  corteInicial: Corte
  aoPronto: (corte: Corte) => Promise<void> | void
  aoFechar: () => void
}

export function RecorteDaFoto({ foto, corteInicial, aoPronto, aoFechar }: Props) {
  const quadro = useRef<HTMLDivElement>(null)
  const [imagem, setImagem] = useState<HTMLImageElement | null>(null)
  // corteInicial counts only on mount; a later change of the prop does not reset the framing.
  const [corte, setCorte] = useState(corteInicial)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    frase: falha => (falha instanceof Error && falha.message) || 'Não consegui recortar a foto.',
    mostrarErro: setErro,
  })

  useEffect(() => {
    // Turns false on unmount or when foto changes, so a slow read cannot put the older photo, or
    // its error, over the newer one.
    let aberta = true
    abrirArquivoDeFoto(foto).then(
      lida => aberta && setImagem(lida),
      (falha: Error) => aberta && setErro(falha.message),
    )
    return () => {
      aberta = false
    }
  }, [foto])

  useEffect(() => {
    if (!imagem) return
    // The classes below may show the canvas smaller than it was drawn, so aoMover measures the
    // element on screen and not the canvas width.
    const previa = desenharRecorte(imagem, corte, LADO_DA_PREVIA)
    previa.className = 'block h-auto max-h-[50dvh] max-w-full'
    // React renders no children in this div, so swapping the canvas by hand does not clash with
    // it.
    quadro.current?.replaceChildren(previa)
  }, [imagem, corte])

  function arrastar(paraOLado: number, paraBaixo: number) {
    if (!imagem) return
    const tamanho = { largura: imagem.naturalWidth, altura: imagem.naturalHeight }
    // Several moves may come before the next render, and the functional form makes each one start
    // from the result of the one before.
    setCorte(atual => arrastarCorte(tamanho, atual, paraOLado, paraBaixo))
  }
  function aoMover({ buttons, movementX, movementY }: PointerEvent) {
    // Before the first drawing there is no canvas and both sizes fall to 0, which the next line
    // takes as nothing to drag, avoiding a division by zero.
    const { clientWidth = 0, clientHeight = 0 } = quadro.current?.firstElementChild ?? {}
    // With no button pressed it is mere hovering. On a preview 360 px wide, 18 px to the right is
    // 18 / 360 = 0.05, the same as one arrow press.
    if (buttons && clientWidth && clientHeight) arrastar(movementX / clientWidth, movementY / clientHeight)
  }
  function aoTeclar(evento: KeyboardEvent) {
    const seta = SETAS[evento.key]
    if (!seta) return
    // Reached only for the arrows, which would otherwise scroll the page; Tab and the other keys
    // keep their effect.
    evento.preventDefault()
    arrastar(...seta)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só impede que as teclas daqui mexam na tela de trás.
    <div onKeyDown={evento => evento.stopPropagation()}>
      <Janela
        open
        title="Recortar a foto"
        alterada={false}
        aoFechar={aoFechar}
        principal={{
          rotulo: 'Usar este recorte',
          fazendo: 'Preparando…',
          gravando,
          disabled: !imagem,
          aoClicar: () =>
            gravar(async () => {
              // Awaited so that a rejection from the parent reaches gravar, which was given
              // setErro to show it in the dialog.
              await aoPronto(corte)
              return ''
            }),
        }}
      >
        <div className="flex flex-col gap-4">
          {erro && (
            <Aviso gravidade="impede" papel="alert">
              {erro}
            </Aviso>
          )}
          <div
            ref={quadro}
            role="application"
            // biome-ignore lint/a11y/noNoninteractiveTabindex: as setas enquadram a foto.
            tabIndex={0}
            aria-label="Foto. Arraste ou use as setas para enquadrar."
            onPointerDown={({ currentTarget, pointerId }) => currentTarget.setPointerCapture(pointerId)}
            onPointerMove={aoMover}
            onKeyDown={aoTeclar}
            className="mx-auto min-h-24 cursor-grab touch-none overflow-hidden rounded-md bg-slate-100 active:cursor-grabbing"
          />
          <div className="flex flex-wrap items-center gap-3">
            <Segmentos
              rotulo="Formato"
              valor={corte.proporcao}
              opcoes={PROPORCOES}
              aoMudar={proporcao => setCorte(atual => ({ ...atual, proporcao }))}
            />
            <Botao
              variante="secundario"
              icone={<RotateCw aria-hidden size={16} />}
              onClick={() => setCorte(atual => ({ ...atual, giro: (atual.giro + 90) % 360, cx: 0.5, cy: 0.5 }))}
            >
              Girar
            </Botao>
            <label className="flex min-w-40 flex-1 items-center gap-2 text-sm text-slate-700">
              Aproximar
              <input
                type="range"
                min={1}
                max={MAIOR_ZOOM}
                step={0.05}
                value={corte.zoom}
                onChange={({ target }) => setCorte(atual => ({ ...atual, zoom: Number(target.value) }))}
                className="min-h-11 min-w-0 flex-1 accent-marca-600"
              />
            </label>
          </div>
        </div>
      </Janela>
    </div>
  )
}
