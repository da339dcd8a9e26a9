/*
 * Draws one tab with an optional count, while the parent holds which tab is active. Only the
 * active one has tabIndex 0, so Tab stops once in the group and the arrows do the rest. They find
 * the sibling tabs in the DOM and move focus alone; selecting still takes a click.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import { juntarClasses } from '../../texto/basico'
import { estiloDaAba } from './estiloDasAbas'

export type TomDaAba = 'bom' | 'ruim' | 'atencao' | 'neutro'

const COR_DA_CONTAGEM: Partial<Record<TomDaAba, string>> = {
  ruim: 'bg-red-100 text-red-800',
  atencao: 'bg-amber-100 text-amber-900',
}

/** As setas andam entre as abas, e o Tab segue para o que a escolhida mostra. */
function andarEntreAbas({ key, currentTarget }: KeyboardEvent<HTMLButtonElement>): void {
  // Any other key gives undefined and leaves the focus where it is.
  const passo = { ArrowRight: 1, ArrowLeft: -1 }[key]
  const abas = [...(currentTarget.parentElement?.querySelectorAll<HTMLElement>('[role="tab"]') ?? [])]
  // It wraps at both ends: with three tabs, right from index 2 gives 3 % 3 = 0, and left from 0
  // gives -1, which at() reads as the last.
  if (passo) abas.at((abas.indexOf(currentTarget) + passo) % abas.length)?.focus()
}

interface PropsDaAba {
  ativa: boolean
  onClick: () => void
  children: ReactNode
  contagem?: number
  tom?: TomDaAba
}

export function AbaComContagem({ ativa, onClick, children, contagem, tom = 'neutro' }: PropsDaAba) {
  const botao = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (ativa) botao.current?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' })
  }, [ativa])
  return (
    <button
      ref={botao}
      type="button"
      role="tab"
      aria-selected={ativa}
      tabIndex={ativa ? 0 : -1}
      onClick={onClick}
      onKeyDown={andarEntreAbas}
      className={estiloDaAba(ativa)}
    >
      {children}
      {!!contagem && (
        <span
          className={juntarClasses(
            'rounded-full px-1.5 text-xs tabular-nums',
            COR_DA_CONTAGEM[tom] ?? 'bg-slate-200 text-slate-700',
          )}
        >
          {contagem}
        </span>
      )}
    </button>
  )
}
