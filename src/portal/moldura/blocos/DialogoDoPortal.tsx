/*
 * Draws a modal window directly in the document body, above the portal's own layout. On mount it
 * registers as a layer, locks page scrolling and takes the focus. The caller controls its life:
 * fechar must make the caller stop rendering it.
 */
import { type ReactNode, useEffect, useId, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { travarRolagem } from '@/data/ui/janelas/travarRolagem'
import { useVoltarFechaJanela } from '@/data/ui/janelas/voltarFechaJanela'

interface Props {
  titulo: string
  fechar: () => void
  rodape?: ReactNode
  /** Só os botões dele o fecham. */
  soBotao?: boolean
  children?: ReactNode
}

/** No celular, sobe do pé da tela. */
export function DialogoDoPortal({ titulo, fechar, rodape, soBotao, children }: Props) {
  const id = useId()
  const painel = useRef<HTMLDivElement>(null)
  // With soBotao there is no dismiss action, so a tap on the backdrop does nothing and the layer
  // receives no closing function.
  const largar = soBotao ? undefined : fechar
  useCamada(painel, largar)
  useFocoDeVolta()
  useVoltarFechaJanela(!soBotao, fechar)
  // Passed as the effect itself, so what travarRolagem returns serves as the cleanup on unmount.
  useEffect(travarRolagem, [])
  useEffect(() => {
    // A field inside that already took the focus keeps it. Otherwise the panel receives it, which
    // its tabIndex of -1 makes possible.
    if (!painel.current?.contains(document.activeElement)) painel.current?.focus({ preventScroll: true })
  }, [])
  return createPortal(
    <div className="camada-janela fixed inset-0 flex animate-surgir items-end justify-center bg-veu/50 sm:items-center sm:p-6">
      <button type="button" aria-hidden tabIndex={-1} onClick={largar} className="absolute inset-0 cursor-default" />
      <div
        ref={painel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={id}
        tabIndex={-1}
        className="relative flex max-h-[90dvh] w-full animate-subir flex-col rounded-t-2xl bg-white shadow-2xl outline-none sm:max-w-lg sm:rounded-2xl"
      >
        <h2 id={id} className="px-5 pt-5 text-lg font-semibold text-pretty text-slate-900">
          {titulo}
        </h2>
        <div
          data-corpo-da-janela
          className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-5 py-3 text-base text-slate-700"
        >
          {children}
        </div>
        {rodape && (
          <div className="flex flex-col gap-2 px-5 pt-2 pb-[max(1.25rem,env(safe-area-inset-bottom))] sm:flex-row-reverse">
            {rodape}
          </div>
        )}
      </div>
    </div>,
    document.body,
  )
}
