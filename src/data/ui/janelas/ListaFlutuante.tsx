import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
} from 'react'
import { createPortal } from 'react-dom'

const MARGEM = 8
const FOLGA = 4

interface LugarDoCampo {
  left: number
  width: number
}

/** Da largura do campo, sem ficar estreita demais nem sair da tela. */
function faixaDaLista(campo: LugarDoCampo, larguraDaTela: number, larguraMinima = 260) {
  const width = Math.min(Math.max(campo.width, larguraMinima), larguraDaTela - 2 * MARGEM)
  return { width, left: Math.max(MARGEM, Math.min(campo.left, larguraDaTela - width - MARGEM)) }
}

interface PropsDaLista {
  ancora: RefObject<HTMLElement | null>
  aoApertarFora?: () => void
  larguraMinima?: number
  alturaMinima?: number
  alturaMaxima?: number
  children?: ReactNode
}

/** Lista presa a um campo e por cima de tudo; acompanha a rolagem de qualquer parte da página. */
export function ListaFlutuante({
  ancora,
  aoApertarFora,
  larguraMinima,
  alturaMinima = 120,
  alturaMaxima = 320,
  children,
}: PropsDaLista) {
  const id = useId()
  const caixa = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    // O lado é escolhido ao abrir e não muda mais: a lista não salta enquanto se digita o filtro.
    let paraCima: boolean | undefined

    const posicionar = () => {
      if (!ancora.current || !caixa.current) return
      const campo = ancora.current.getBoundingClientRect()
      const alturaDaTela = window.visualViewport?.height ?? window.innerHeight
      const embaixo = alturaDaTela - campo.bottom - FOLGA - MARGEM
      const emCima = campo.top - FOLGA - MARGEM
      paraCima ??= embaixo < Math.min(alturaMaxima, caixa.current.scrollHeight) && emCima > embaixo
      const { width, left } = faixaDaLista(campo, window.innerWidth, larguraMinima)
      const estilo: CSSProperties = {
        width: `${width}px`,
        left: `${left}px`,
        top: paraCima ? 'auto' : `${campo.bottom + FOLGA}px`,
        bottom: paraCima ? `${window.innerHeight - campo.top + FOLGA}px` : 'auto',
        maxHeight: `${Math.max(alturaMinima, Math.min(alturaMaxima, paraCima ? emCima : embaixo))}px`,
      }
      Object.assign(caixa.current.style, estilo)
    }

    posicionar()
    window.addEventListener('resize', posicionar)
    window.addEventListener('scroll', posicionar, { capture: true, passive: true })
    window.visualViewport?.addEventListener('resize', posicionar)
    // Uma janela que abre junto com a lista ainda está subindo quando ela é medida.
    window.addEventListener('animationend', posicionar)
    // Uma faixa que chega ao alto da página empurra o campo, sem rolagem: só a área da tela muda de tamanho.
    const area = document.querySelector('main')
    const empurrao = area && new ResizeObserver(posicionar)
    empurrao?.observe(area!)
    return () => {
      empurrao?.disconnect()
      window.removeEventListener('resize', posicionar)
      window.removeEventListener('scroll', posicionar, { capture: true })
      window.visualViewport?.removeEventListener('resize', posicionar)
      window.removeEventListener('animationend', posicionar)
    }
  }, [ancora, larguraMinima, alturaMinima, alturaMaxima])

  const aoApertar = useEffectEvent((evento: PointerEvent) => {
    const alvo = evento.target as Node
    if (!ancora.current?.contains(alvo) && !caixa.current?.contains(alvo)) aoApertarFora?.()
  })
  useEffect(() => {
    const ouvir = (evento: PointerEvent) => aoApertar(evento)
    document.addEventListener('pointerdown', ouvir, true)
    return () => document.removeEventListener('pointerdown', ouvir, true)
  }, [])

  return (
    <>
      {/* Para o leitor de tela a lista fica aqui, dentro da janela aberta; o que está fora dela ele não lê. */}
      <span aria-owns={id} className="sr-only" />
      {createPortal(
        // biome-ignore lint/a11y: a caixa só impede que a escolha conte também como clique na linha ou no cartão do campo.
        <div
          ref={caixa}
          id={id}
          onClick={evento => evento.stopPropagation()}
          className="camada-lista fixed flex animate-surgir flex-col overflow-hidden rounded-lg border border-slate-200 bg-white text-sm shadow-xl"
        >
          {children}
        </div>,
        document.body,
      )}
    </>
  )
}
