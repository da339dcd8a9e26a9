/*
 * Places one card on the wall by turning its grid position into pixels, and passes the height, the
 * number of rows that fit and the company down through contexts. After the card draws, an observer
 * checks whether it shows a company seal; if not, the block lays one over the corner.
 */
import {
  type CSSProperties,
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ContextoDoSelo, SeloDaEmpresa } from '@/data/ui/graficos/SeloDaEmpresa'
import { DesenhoDaPeca } from '../inicio/CelulaDoCartao'
import { linhasQueCabem } from '../quadro/chao/linhasQueCabem'
import { geometriaDoBloco, type MetricasDaGrade } from '../quadro/grade/metricas'
import { AlturaDoBloco, LinhasDoBloco } from '../quadro/moldura/contextos'
import type { PosicaoNaParede } from '../quadro/tipos'

/** Se o cartão desenhou alguma coisa e não diz de que empresa é. */
function useFaltaOSelo(cartao: RefObject<HTMLElement | null>, empresa: string | null): boolean {
  const [falta, setFalta] = useState(false)
  useEffect(() => {
    const elemento = cartao.current
    // Without a company there is no seal to miss, and no observer is started.
    if (!empresa || !elemento) return setFalta(false)
    // An empty card does not count as missing its seal.
    const conferir = () => setFalta(!!elemento.firstElementChild && !elemento.querySelector('[data-selo]'))
    conferir()
    // Cards can fill in or empty out after mounting, so one check is not enough. The extra seal is
    // rendered outside the observed element; inside it, the seal would satisfy its own check and
    // flicker on and off.
    const vigia = new MutationObserver(conferir)
    vigia.observe(elemento, { childList: true, subtree: true })
    return () => vigia.disconnect()
  }, [cartao, empresa])
  return falta
}

interface Props {
  peca: PosicaoNaParede
  metricas: MetricasDaGrade
  /** O nome da empresa a que o cartão está preso. */
  empresa: string | null
  className?: string
  style?: CSSProperties
  /**
   * Passing this also makes the card's content inert, so presses reach the block rather than
   * buttons inside the card.
   */
  aoPressionar?: (evento: PointerEvent<HTMLDivElement>) => void
  selecionado?: boolean
  /** Por cima do cartão. */
  children?: ReactNode
}

/** Um cartão no seu lugar da parede, na televisão e no editor dela. */
export function BlocoDaTv({ peca, metricas, empresa, className, style, aoPressionar, selecionado, children }: Props) {
  const cartao = useRef<HTMLDivElement>(null)
  const { left, top, width, height } = geometriaDoBloco(peca, metricas)
  // The box keeps the exact height, while the content works with whole pixels.
  const altura = Math.round(height)
  const faltaOSelo = useFaltaOSelo(cartao, empresa)
  const lugar: CSSProperties & Record<'--altura-da-celula', string> = {
    transform: `translate(${left}px, ${top}px)`,
    width,
    height,
    '--altura-da-celula': `${altura}px`,
  }
  return (
    <div
      data-selecionado={selecionado || undefined}
      className={juntarClasses(
        'absolute top-0 left-0 transition-[transform,width,height] duration-500 motion-reduce:transition-none',
        className,
      )}
      style={{ ...lugar, ...style }}
      onPointerDown={aoPressionar}
    >
      <ContextoDoSelo value={empresa}>
        <LinhasDoBloco value={linhasQueCabem(altura, 'tv')}>
          <AlturaDoBloco value={altura}>
            <div ref={cartao} data-bloco={peca.id} inert={!!aoPressionar} className="h-full *:h-full">
              <DesenhoDaPeca pecaId={peca.id} />
            </div>
          </AlturaDoBloco>
        </LinhasDoBloco>
        {faltaOSelo && (
          <span className="pointer-events-none absolute right-3 bottom-3 rounded-full bg-(--tv-cartao) text-(--tv-texto2)">
            <SeloDaEmpresa className="max-w-full" />
          </span>
        )}
      </ContextoDoSelo>
      {children}
    </div>
  )
}
