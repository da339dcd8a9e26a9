/*
 * Draws a modal dialog in a portal on document.body, with a header, a body that scrolls and an
 * optional footer. The focus and layer hooks work on the same panel ref and find the title and the
 * body through the data attributes set in the markup, so removing those attributes would break the
 * first focus and the spoken description. Closing is left to the caller: the X button just calls
 * aoFechar.
 */
import { X } from 'lucide-react'
import { type ReactNode, type SyntheticEvent, useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { juntarClasses } from '../../texto/basico'
import { NivelDosTitulos } from '../formulario/nivelDoTitulo'
import { BotaoIcone } from '../pagina/Botao'
import { textoDoNo } from '../textoDoNo'
import { useCamada, useFocoAoAbrir, useFocoDeVolta } from './camadas'
import { travarRolagem } from './travarRolagem'

/**
 * The keys are also the accepted values of size, so a new width needs only an entry here.
 */
const LARGURAS = { md: 'max-w-[32rem]', lg: 'max-w-[48rem]', xl: 'max-w-[64rem]' }

export interface PropsDaMoldura {
  aoFechar: () => void
  title: ReactNode
  children?: ReactNode
  footer?: ReactNode
  size?: keyof typeof LARGURAS
  subtitulo?: ReactNode
  tituloEmUmaLinha?: boolean
}

interface PropsDeDentro extends PropsDaMoldura {
  /** É também o id do título. */
  id: string
  /** Só para o que não muda de altura: as outras se prendem pelo alto, ou os campos fugiriam do que chega do servidor. */
  noMeio?: boolean
  /**
   * Bound to both onInput and onChange on the panel, so edits bubble up from the fields inside and
   * one keystroke can call it twice; the handler must tolerate repeats.
   */
  aoEditar?: (evento: SyntheticEvent) => void
}

/** A janela sem a pergunta da saída: o que as telas usam é a `Janela`. */
export const MolduraDaJanela = (props: PropsDeDentro) => createPortal(<Moldura {...props} />, document.body)

function Moldura({
  id,
  aoFechar,
  title,
  children,
  footer,
  size = 'md',
  subtitulo,
  tituloEmUmaLinha,
  noMeio,
  aoEditar,
}: PropsDeDentro) {
  const painel = useRef<HTMLDivElement>(null)
  const fechar = useRef<HTMLButtonElement>(null)

  // Passed as the effect itself: it runs on mount, and a function it returns becomes the cleanup
  // on unmount.
  useEffect(travarRolagem, [])
  // No Escape handler is given, so this call keeps Tab inside the panel while it is the top layer
  // but closes nothing.
  useCamada(painel)
  useFocoDeVolta()
  // The X button takes the focus only when the body has no field to fill in.
  useFocoAoAbrir(painel, fechar)

  // Header and footer stay in view because only the body scrolls. On a screen 1000px high, without
  // noMeio, the panel starts at 50px and grows to at most 900px.
  return (
    <div
      className={juntarClasses(
        'camada-janela fixed inset-0 flex animate-surgir justify-center bg-veu/50 px-2 sm:px-6',
        noMeio ? 'items-center py-2 sm:py-6' : 'items-start pt-[5dvh] pb-2 sm:pb-6',
      )}
    >
      <div
        ref={painel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={id}
        onInput={aoEditar}
        onChange={aoEditar}
        className={juntarClasses(
          'flex max-h-[min(90dvh,100%)] w-full animate-subir flex-col rounded-xl bg-white shadow-2xl',
          LARGURAS[size],
        )}
      >
        <div className="flex items-start gap-3 border-b border-slate-200 py-3 pr-2.5 pl-4 sm:pl-5">
          <div className="min-w-0 flex-1 self-center">
            {subtitulo && (
              <p data-descreve-a-janela className="mb-0.5 text-xs font-medium text-slate-500">
                {subtitulo}
              </p>
            )}
            <h3
              id={id}
              tabIndex={-1}
              data-titulo-da-janela
              title={tituloEmUmaLinha ? textoDoNo(title) : undefined}
              className={juntarClasses(
                'text-base leading-6 font-semibold text-slate-900 outline-none',
                tituloEmUmaLinha ? 'truncate' : 'text-pretty break-words',
              )}
            >
              {title}
            </h3>
          </div>
          <BotaoIcone ref={fechar} title="Fechar" onClick={aoFechar}>
            <X aria-hidden size={18} />
          </BotaoIcone>
        </div>
        <div
          data-corpo-da-janela
          className="relative min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 py-4 sm:px-5"
        >
          <NivelDosTitulos value={4}>{children}</NivelDosTitulos>
        </div>
        {footer && (
          <div className="flex flex-wrap items-center justify-end gap-2 border-t border-slate-200 px-4 py-3 sm:px-5">
            {footer}
          </div>
        )}
      </div>
    </div>
  )
}
