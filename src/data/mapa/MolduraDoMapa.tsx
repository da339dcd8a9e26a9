/*
 * Gives a map its box: a section for Leaflet to draw in, overlays on top and an optional button
 * that switches to full screen. Switching changes only the class and style of the same elements,
 * so the map is not recreated. The change of size reaches the map through a ResizeObserver, which
 * asks it to measure itself again.
 */
import type { Map as Mapa } from 'leaflet'
import { Maximize2, Minimize2 } from 'lucide-react'
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { juntarClasses } from '../texto/basico'
import { useCamada } from '../ui/janelas/camadas'
import { travarRolagem } from '../ui/janelas/travarRolagem'
import { Botao } from '../ui/pagina/Botao'
import './mapa.css'

interface PropsDaMoldura {
  /** O elemento em que o mapa é desenhado. */
  divRef: RefObject<HTMLDivElement | null>
  /** O mapa, para medir de novo quando a caixa muda. */
  mapaRef: RefObject<Pick<Mapa, 'invalidateSize'> | null>
  /**
   * A number is a height in pixels, set inline; 'acompanhamento' leaves the height to a CSS class.
   * Neither applies in full screen.
   */
  altura?: 'acompanhamento' | number
  semTelaCheia?: boolean
  /** O que aparece por cima do mapa. */
  children?: ReactNode
}

function useMedidaDoMapa({ divRef, mapaRef }: Pick<PropsDaMoldura, 'divRef' | 'mapaRef'>) {
  useEffect(() => {
    // Some environments have no ResizeObserver; the map still works there, but is not told about
    // size changes.
    if (!divRef.current || typeof ResizeObserver === 'undefined') return
    // The ref is read inside the callback, not when observing starts, because the map may be
    // created after the observer.
    const observador = new ResizeObserver(() => mapaRef.current?.invalidateSize())
    observador.observe(divRef.current)
    return () => observador.disconnect()
  }, [divRef, mapaRef])
}

/**
 * Draws nothing. It exists so that mounting and unmounting it switches the layer and the scroll
 * lock on and off together with full screen.
 */
function TelaCheia({ moldura, aoSair }: { moldura: RefObject<HTMLDivElement | null>; aoSair: () => void }) {
  useCamada(moldura, aoSair)
  // Passed directly as the effect, so what travarRolagem returns is taken by React as the cleanup.
  useEffect(travarRolagem, [])
  return null
}

export function MolduraDoMapa({ divRef, mapaRef, altura = 'acompanhamento', semTelaCheia, children }: PropsDaMoldura) {
  const moldura = useRef<HTMLDivElement>(null)
  const [cheia, setCheia] = useState(false)
  useMedidaDoMapa({ divRef, mapaRef })

  return (
    <div
      ref={moldura}
      data-mapa-moldura={cheia ? 'cheia' : 'normal'}
      style={!cheia && typeof altura === 'number' ? { height: altura } : undefined}
      className={juntarClasses(
        'isolate overflow-hidden bg-slate-100',
        cheia ? 'mapa-tela-cheia camada-janela' : 'relative rounded-lg border border-slate-200',
        !cheia && altura === 'acompanhamento' && 'mapa-de-acompanhamento',
      )}
    >
      <section ref={divRef} aria-label="Mapa" className="absolute inset-0 z-0" />
      {children}
      {!semTelaCheia && (
        <Botao
          variante="escritorio"
          className="absolute right-2.5 bottom-7 z-10"
          title={cheia ? 'Voltar ao tamanho normal (Esc)' : 'Abrir o mapa em tela cheia'}
          aria-label={cheia ? 'Fechar a tela cheia do mapa' : 'Abrir o mapa em tela cheia'}
          icone={cheia ? <Minimize2 aria-hidden size={16} /> : <Maximize2 aria-hidden size={16} />}
          onClick={() => setCheia(!cheia)}
        >
          {cheia && ' Fechar'}
        </Botao>
      )}
      {cheia && <TelaCheia moldura={moldura} aoSair={() => setCheia(false)} />}
    </div>
  )
}
