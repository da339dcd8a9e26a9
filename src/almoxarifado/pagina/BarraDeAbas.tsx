/*
 * Draws the row of tabs, brings the open one into view and fades the right edge while more tabs
 * lie beyond it. The fade depends on a measurement taken on mount, on scroll and on window resize.
 */
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDaAba, FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import type { AbaDoAlmox, IdDaAba } from './abas'

/**
 * Leaves a strip before the open tab: one at 120 px scrolls the bar to 104.
 */
const RECUO = 16
/**
 * With 800 px of content, 500 visible and 297 scrolled, 3 remain and there is no fade; at 200
 * scrolled, 100 remain and there is.
 */
const SOBRA_QUE_NAO_CONTA = 4

interface Props {
  abas: readonly AbaDoAlmox[]
  aberta: IdDaAba
  irPara: (aba: IdDaAba) => void
}

export function BarraDeAbas({ abas, aberta, irPara }: Props) {
  const barra = useRef<HTMLElement>(null)
  const [temMais, setTemMais] = useState(false)

  const medir = useCallback(() => {
    const { scrollWidth = 0, clientWidth = 0, scrollLeft = 0 } = barra.current ?? {}
    setTemMais(scrollWidth - clientWidth - scrollLeft > SOBRA_QUE_NAO_CONTA)
  }, [])

  // A layout effect, so the bar moves before the browser paints. The floor of 0 covers the first
  // tab, whose offset may be less than RECUO.
  useLayoutEffect(() => {
    const botao = barra.current?.querySelector<HTMLElement>(`[data-aba="${aberta}"]`)
    if (barra.current && botao) barra.current.scrollLeft = Math.max(0, botao.offsetLeft - RECUO)
  }, [aberta])

  // medir has no dependencies and keeps its identity, so the listener removed is the one that was
  // added.
  useEffect(() => {
    medir()
    addEventListener('resize', medir)
    return () => removeEventListener('resize', medir)
  }, [medir])

  return (
    <nav
      ref={barra}
      tabIndex={-1}
      aria-label="Telas do almoxarifado"
      onScroll={medir}
      className={juntarClasses(
        FILA_DE_ABAS,
        temMais && '[mask-image:linear-gradient(to_right,black_calc(100%-2.5rem),transparent)]',
      )}
    >
      {abas.map(({ id, rotulo }) => (
        <button
          key={id}
          type="button"
          data-aba={id}
          aria-current={id === aberta ? 'page' : undefined}
          onClick={() => irPara(id)}
          className={estiloDaAba(id === aberta)}
        >
          {rotulo}
        </button>
      ))}
    </nav>
  )
}
