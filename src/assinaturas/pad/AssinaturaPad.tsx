/*
 * Shows a window with a canvas to sign on and hands the finished drawing to the caller as an
 * image. useTraco provides the canvas ref, the signed flag, the erasing and the export; this
 * component adds the window, the buttons and the wait while the caller deals with the image.
 * Confirming is possible once something has been drawn.
 */
import { Eraser } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { IMAGEM, useTraco } from './useTraco'

interface Props {
  titulo: string
  subtitulo?: string
  confirmarLabel: string
  /** No balcão se assina com o mouse; sem ela, os botões são para o dedo. */
  variante?: 'escritorio'
  /** Recebe o desenho como endereço de dados; quem chama fecha o quadro. */
  aoConfirmar: (imagem: string) => unknown
  aoCancelar: () => void
}

/**
 * The window is open for as long as the component is mounted, so the caller closes it by no longer
 * rendering it. The cancel button gets no handler here: aoCancelar goes to Janela, which also
 * receives the signed and delivering flags.
 */
export function AssinaturaPad({ titulo, subtitulo, confirmarLabel, variante, aoConfirmar, aoCancelar }: Props) {
  const { quadro, assinado, apagar, imagem } = useTraco()
  const [entregando, setEntregando] = useState(false)
  // Without the variant, both footer buttons get a minimum height and share the width equally.
  const botao = variante === 'escritorio' ? undefined : 'min-h-12 flex-1'

  async function confirmar() {
    setEntregando(true)
    // The export is inside the try as well, so the button is released whether the export fails,
    // the caller fails or all goes well. The await covers a caller that returns a promise as well
    // as one that returns at once. A failure is not swallowed: it goes on after the finally.
    try {
      await aoConfirmar(imagem())
    } finally {
      setEntregando(false)
    }
  }

  // The baseline and its hint are a separate element behind the canvas, so they do not end up in
  // the image. The width and height attributes set the size of the bitmap, while the classes
  // stretch it on screen in the same 3 to 1 proportion. touch-none keeps the browser from
  // scrolling the page when a finger draws.
  return (
    <Janela
      open
      title={titulo}
      alterada={assinado}
      salvando={entregando}
      aoFechar={aoCancelar}
      footer={
        <>
          <BotaoCancelar className={botao} />
          <Botao className={botao} disabled={!assinado || entregando} onClick={confirmar}>
            {confirmarLabel}
          </Botao>
        </>
      }
    >
      {subtitulo && <p className="mb-3 text-sm text-slate-600">{subtitulo}</p>}
      {/* Mais largo do que a imagem, "apagar" deixaria nela a beirada do desenho. */}
      <div className="relative mx-auto max-w-[600px] rounded-lg border border-slate-300 bg-[#ffffff]">
        <span
          aria-hidden
          className={juntarClasses(
            'pointer-events-none absolute inset-x-[6%] bottom-[22%] border-b border-slate-300',
            !assinado && 'text-center text-sm text-slate-500',
          )}
        >
          {!assinado && 'Assine aqui'}
        </span>
        <canvas
          ref={quadro}
          aria-label="Quadro para assinar"
          width={IMAGEM.largura}
          height={IMAGEM.altura}
          className="relative block aspect-3/1 w-full cursor-crosshair touch-none"
        />
      </div>
      <Botao variante="fantasma" icone={<Eraser aria-hidden size={16} />} className="mt-2" onClick={apagar}>
        Apagar e desenhar de novo
      </Botao>
    </Janela>
  )
}
