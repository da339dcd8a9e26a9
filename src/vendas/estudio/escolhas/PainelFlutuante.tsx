/*
 * Draws a titled panel anchored to the element that opened it, and closes it through aoFechar on
 * Escape, on a press outside or on the X. The open content is a separate component, so its
 * keyboard listener exists only while the panel is open.
 */
import { X } from 'lucide-react'
import { type ReactNode, type RefObject, useEffect, useEffectEvent } from 'react'
import { ListaFlutuante } from '@/data/ui/janelas/ListaFlutuante'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  ancora: RefObject<HTMLElement | null>
  aberto: boolean
  aoFechar: () => void
  titulo: string
  largura?: number
  children?: ReactNode
}

/** Um painel preso ao botão que o abriu, por cima do estúdio. */
export const PainelFlutuante = ({ aberto, ...resto }: Props) => aberto && <PainelAberto {...resto} />

function PainelAberto({ ancora, aoFechar, titulo, largura = 340, children }: Omit<Props, 'aberto'>) {
  // An effect event sees the latest aoFechar and ancora, which is why the effect below can have no
  // dependencies and still not call an old callback.
  const escapar = useEffectEvent((evento: KeyboardEvent) => {
    if (evento.key !== 'Escape') return
    // Antes de o estúdio ver a tecla: para ele, Esc larga a seleção.
    evento.stopImmediatePropagation()
    aoFechar()
    ancora.current?.focus()
  })
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => escapar(evento)
    // The capture phase on window comes before handlers on the page's elements. Removal must pass
    // the same function and the same true flag, or the listener would outlive the panel.
    window.addEventListener('keydown', ouvir, true)
    return () => window.removeEventListener('keydown', ouvir, true)
  }, [])
  return (
    <ListaFlutuante
      ancora={ancora}
      aoApertarFora={aoFechar}
      larguraMinima={largura}
      alturaMinima={160}
      alturaMaxima={520}
    >
      <div role="dialog" aria-label={titulo} className="flex min-h-0 flex-col">
        <div className="flex items-center justify-between border-b border-slate-200 py-1 pr-1 pl-3">
          <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>
          <BotaoIcone title="Fechar" onClick={aoFechar}>
            <X aria-hidden size={16} />
          </BotaoIcone>
        </div>
        <div className="min-h-0 overflow-y-auto overscroll-contain p-3">{children}</div>
      </div>
    </ListaFlutuante>
  )
}
