/*
 * Passes the pages of a list on a card of fixed height and finds out how many rows fit. Rendered
 * inside the card's body, it leaves a hidden mark there and reaches the body and the header from
 * it. Watching the body, it asks the list's window for one row fewer while the content overflows,
 * and for a fresh start when the body grows. The page itself lives in that window; only the pause
 * and the place of the buttons are kept here.
 */
import { ChevronLeft, ChevronRight, Pause, Play } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { JanelaDaLista } from './useJanelaDaLista'

export const segundosPorPagina = 10

const SOBRA_PX = 2
const CRESCEU_PX = 4
const PAROU_DE_CRESCER_MS = 150
const BOTAO = 'rounded-md p-1 hover:bg-(--tv-trilho)'

type Marca = RefObject<HTMLElement | null>
const corpoDe = (marca: Marca) => marca.current?.closest('[data-corpo]') ?? null

/** Tira linhas da página até o corpo do cartão deixar de transbordar; se ele cresce, começa de novo com todas. */
function useCaber(marca: Marca, { porPagina, encolher, recomecar }: JanelaDaLista) {
  // Stops at one row, since a single row taller than the card would otherwise ask for cuts without
  // end. As effect events, both functions see the latest window without the observers being
  // rebuilt.
  const tirarUma = useEffectEvent(() => porPagina > 1 && encolher())
  const comTodas = useEffectEvent(recomecar)
  useEffect(() => {
    const corpo = corpoDe(marca)
    if (!corpo) return
    let vista = corpo.clientHeight
    let crescendo: ReturnType<typeof setTimeout> | undefined
    const conferir = () => {
      clearTimeout(crescendo)
      // With a reference of 300, a height of 304 is still noise and 305 is growth.
      if (corpo.clientHeight > vista + CRESCEU_PX) {
        // Os cartões crescem aos poucos para o lugar de um vizinho quieto: só no fim se sabe quantas linhas cabem.
        crescendo = setTimeout(() => {
          vista = corpo.clientHeight
          comTodas()
          // If the restart leaves the same rows on the page, no observer fires, so the check is
          // asked for here.
          requestAnimationFrame(conferir)
        }, PAROU_DE_CRESCER_MS)
        return
      }
      // The reference only goes down: 303 after 300 keeps 300, so growth in small steps still adds
      // up and is noticed.
      vista = Math.min(vista, corpo.clientHeight)
      // Takes one row per check. The row leaving the page changes the content, which wakes the
      // observer and checks again until the rest fits.
      if (corpo.scrollHeight - corpo.clientHeight > SOBRA_PX) tirarUma()
    }
    const tamanho = new ResizeObserver(conferir)
    const conteudo = new MutationObserver(conferir)
    tamanho.observe(corpo)
    conteudo.observe(corpo, { childList: true, subtree: true, characterData: true })
    return () => {
      clearTimeout(crescendo)
      tamanho.disconnect()
      conteudo.disconnect()
    }
  }, [marca])
}

function useDeslizar(marca: Marca, pagina: number) {
  // Starts at the current page, so the first drawing does not slide; only a change of page does.
  const vista = useRef(pagina)
  useEffect(() => {
    if (vista.current === pagina) return
    vista.current = pagina
    if (window.matchMedia('(prefers-reduced-motion: reduce)').matches) return
    corpoDe(marca)?.animate(
      [
        { opacity: 0, transform: 'translateX(28px)' },
        { opacity: 1, transform: 'none' },
      ],
      { duration: 450, easing: 'ease-out' },
    )
  }, [marca, pagina])
}

export function PaginadorDaTv({ de }: { de: JanelaDaLista }) {
  const { pagina, paginas, irPara } = de
  const marca = useRef<HTMLSpanElement>(null)
  const [lugar, setLugar] = useState<Element | null>(null)
  const [passando, setPassando] = useState(true)
  useCaber(marca, de)
  useDeslizar(marca, pagina)
  // The mark is in the page only after the first drawing, so the slot is looked up then. Until it
  // is found, the buttons are not drawn.
  useEffect(() => setLugar(marca.current?.closest('[data-cartao]')?.querySelector('[data-paginas]') ?? null), [])

  // Adding the page count avoids -1: from page 0 of 3 it is (0 + 3 - 1) % 3 = 2, the last one.
  const anterior = (pagina + paginas - 1) % paginas
  const proxima = (pagina + 1) % paginas
  // The next page is a dependency, so the clock starts over when the page changes, and one reached
  // by hand gets its full time too.
  useEffect(() => {
    if (!passando || paginas < 2) return
    // Também com o mouse esquecido em cima: para quem lê há o botão de parar.
    const relogio = setInterval(() => irPara(proxima), segundosPorPagina * 1000)
    return () => clearInterval(relogio)
  }, [passando, paginas, proxima, irPara])

  const Icone = passando ? Pause : Play
  const controles = paginas > 1 && (
    <span className="flex items-center gap-1 text-base text-(--tv-texto2) tabular-nums">
      <button type="button" aria-label="Página anterior" className={BOTAO} onClick={() => irPara(anterior)}>
        <ChevronLeft aria-hidden size={20} />
      </button>
      {pagina + 1}/{paginas}
      <button type="button" aria-label="Próxima página" className={BOTAO} onClick={() => irPara(proxima)}>
        <ChevronRight aria-hidden size={20} />
      </button>
      <button
        type="button"
        aria-label={passando ? 'Parar de passar sozinho' : 'Passar sozinho'}
        title={
          passando
            ? `Passa sozinho a cada ${segundosPorPagina} s — clique para parar nesta página`
            : 'Parado nesta página — clique para voltar a passar sozinho'
        }
        className={passando ? BOTAO : `${BOTAO} text-(--tv-atencao)`}
        onClick={() => setPassando(!passando)}
      >
        <Icone aria-hidden size={18} />
      </button>
    </span>
  )
  // The mark stays even with a single page and no buttons, because the measuring starts from it.
  return (
    <>
      <span ref={marca} hidden />
      {lugar && controles && createPortal(controles, lugar)}
    </>
  )
}
