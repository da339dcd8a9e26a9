import { X } from 'lucide-react'
import { type ReactNode, useEffect, useId, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { travarRolagem } from '@/data/ui/janelas/travarRolagem'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  titulo: string
  aoFechar: () => void
  children?: ReactNode
}

/** Sobe do pé da tela, ao alcance do polegar; numa tela larga, fica no meio. */
export const FolhaDeBaixo = (props: Props) => createPortal(<Folha {...props} />, document.body)

function Folha({ titulo, aoFechar, children }: Props) {
  const id = useId()
  const folha = useRef<HTMLDivElement>(null)
  useEffect(travarRolagem, [])
  useCamada(folha, aoFechar)
  useFocoDeVolta()
  useEffect(() => {
    if (!folha.current?.contains(document.activeElement)) folha.current?.focus()
  }, [])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: quem usa o teclado fecha com Escape ou com o botão
    <div
      role="presentation"
      className="camada-janela fixed inset-0 flex animate-surgir items-end justify-center bg-veu/60 sm:items-center sm:p-6"
      onClick={({ target, currentTarget }) => target === currentTarget && aoFechar()}
    >
      <div
        ref={folha}
        role="dialog"
        aria-modal="true"
        aria-labelledby={id}
        tabIndex={-1}
        className="flex max-h-[92dvh] w-full animate-subir flex-col rounded-t-2xl bg-white text-base text-slate-900 shadow-2xl outline-none sm:max-w-lg sm:rounded-2xl"
      >
        <div className="flex items-center gap-3 border-b border-slate-200 py-2 pr-2 pl-4">
          <h2 id={id} className="min-w-0 flex-1 text-lg font-semibold break-words">
            {titulo}
          </h2>
          <BotaoIcone title="Fechar" onClick={aoFechar} className="rounded-full">
            <X aria-hidden size={22} />
          </BotaoIcone>
        </div>
        <div data-corpo-da-janela className="flex min-h-0 flex-col gap-4 overflow-y-auto overscroll-contain p-4">
          {children}
        </div>
      </div>
    </div>
  )
}
