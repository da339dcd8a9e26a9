/*
 * Draws one card with a label, a value and an optional line of support, coloured by tone.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { TomDaAba } from '@/data/ui/pagina/AbaComContagem'

/**
 * Typed as a Record over the tones, so a tone added to TomDaAba does not compile until it gets a
 * colour here.
 */
const COR_DO_VALOR: Record<TomDaAba, string> = {
  bom: 'text-emerald-700',
  ruim: 'text-red-700',
  atencao: 'text-amber-700',
  neutro: 'text-slate-900',
}

interface PropsDoCartao {
  rotulo: ReactNode
  valor: ReactNode
  tom?: TomDaAba
  apoio?: ReactNode
  aoClicar?: () => void
}

export function CartaoDaCentral({ rotulo, valor, tom = 'neutro', apoio, aoClicar }: PropsDoCartao) {
  const classes = 'cartao flex min-w-0 flex-col gap-0.5 text-left'
  const miolo = (
    <>
      <span className="text-xs font-medium text-slate-600">{rotulo}</span>
      <span className={juntarClasses('max-w-full truncate text-xl font-semibold tabular-nums', COR_DO_VALOR[tom])}>
        {valor}
      </span>
      {apoio && <span className="text-xs text-slate-600">{apoio}</span>}
    </>
  )
  // Only a card with something to do becomes a real button, reachable by keyboard; the others stay
  // a plain div with the same content and base classes.
  return aoClicar ? (
    <button type="button" onClick={aoClicar} className={juntarClasses(classes, 'transition-colors hover:bg-slate-50')}>
      {miolo}
    </button>
  ) : (
    <div className={classes}>{miolo}</div>
  )
}
