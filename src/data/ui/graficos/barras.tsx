/*
 * Draws proportional bars as styled HTML elements, with widths in percent so they follow their
 * container. The two lists work alike: a first pass finds the largest amount, and a second gives
 * each row a width relative to it, with a floor that keeps small amounts visible. The ceiling bar
 * takes a ready percentage instead and changes its own scale once that passes 100. Nothing here
 * holds state, so the drawing depends on the props alone.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'
import { formatarCentavosCurto } from '../../texto/dinheiro'
import { SemDados } from './moldura'
import { PALETA_FINANCEIRA } from './paleta'

export interface LinhaDeBarra {
  rotulo: string
  /**
   * May be negative: the bar then grows with the absolute value, and the sign shows only in the
   * colours and in the formatted text.
   */
  valor: number
  /** No lugar do valor formatado. */
  texto?: string
  cor?: string
  apoio?: ReactNode
}

interface PropsDaLista {
  linhas: readonly LinhaDeBarra[]
  formatar?: (valor: number) => string
}

export function ListaDeBarras({ linhas, formatar = formatarCentavosCurto }: PropsDaLista) {
  if (linhas.length === 0) return <SemDados>Nada a mostrar.</SemDados>
  // The floor of 1 keeps the division below from being 0 / 0 when the values are all zero. With
  // 200 and -50, maior is 200 and the bars take 100% and 25%. A non-zero value gets at least 1.5%,
  // while an exact zero gets no bar.
  const maior = Math.max(1, ...linhas.map(({ valor }) => Math.abs(valor)))
  return (
    <ul className="flex flex-col gap-2.5">
      {linhas.map(({ rotulo, valor, texto, cor, apoio }, i) => (
        <li key={i} className="min-w-0">
          <div className="flex items-baseline justify-between gap-3 text-sm">
            <span title={rotulo} className="min-w-0 truncate text-slate-700">
              {rotulo}
            </span>
            <span
              className={juntarClasses(
                'shrink-0 font-medium tabular-nums',
                valor < 0 ? 'text-red-700' : 'text-slate-900',
              )}
            >
              {texto ?? formatar(valor)}
            </span>
          </div>
          <div className="mt-1 h-1.5 overflow-hidden rounded-full bg-slate-100">
            <div
              className="h-full rounded-full"
              style={{
                width: valor === 0 ? 0 : `${Math.max(1.5, (Math.abs(valor) / maior) * 100)}%`,
                backgroundColor: cor ?? (valor < 0 ? PALETA_FINANCEIRA.gasto : PALETA_FINANCEIRA.resultado),
              }}
            />
          </div>
          {apoio && <p className="mt-0.5 text-xs text-slate-600">{apoio}</p>}
        </li>
      ))}
    </ul>
  )
}

interface PropsDoTeto {
  pct: number
  cor?: string
  fundo?: string
}

const LISTRAS = `repeating-linear-gradient(-45deg, ${PALETA_FINANCEIRA.gasto} 0 3px, #fecaca 3px 6px)`

/** Quanto do teto já foi; o que passa dele aparece listrado depois da marca. */
export function BarraDoTeto({ pct, cor = PALETA_FINANCEIRA.resultado, fundo = '#e2e8f0' }: PropsDoTeto) {
  // A negative percentage counts as zero, both in the width and in the text.
  const parte = Math.max(0, pct)
  const passou = parte > 100
  // Above 100 the full width stands for parte rather than for the ceiling, so the ceiling mark
  // moves left. With pct 150, teto is 100 / 150 * 100, about 66.7: the plain colour fills up to
  // there and the stripes take the remaining third.
  const teto = passou ? (100 / parte) * 100 : 100
  const texto = `${Math.round(parte)}% do teto`
  return (
    <div
      role="img"
      aria-label={texto}
      title={passou ? texto : undefined}
      className="relative h-2 w-full overflow-hidden rounded-full"
      style={{ backgroundColor: fundo }}
    >
      <div className="absolute inset-y-0 left-0" style={{ width: `${passou ? teto : parte}%`, backgroundColor: cor }} />
      {passou && (
        <>
          <div className="absolute inset-y-0 right-0" style={{ left: `${teto}%`, backgroundImage: LISTRAS }} />
          <div className="absolute inset-y-0 -ml-px w-0.5 bg-slate-900" style={{ left: `${teto}%` }} />
        </>
      )}
    </div>
  )
}

export interface DegrauDeCobranca {
  rotulo: string
  tom: 'lembrete' | 'vencimento' | 'atraso' | 'urgente' | 'pago'
  /** Quantas faturas estão neste degrau. */
  faturas: number
  valorCentavos: number
}

/**
 * Keyed by plain string, so a lookup with a tom outside this list gives undefined and
 * ReguaDeCobranca falls back to the neutral colour.
 */
const COR_DO_DEGRAU: Record<string, string> = {
  lembrete: PALETA_FINANCEIRA.receita,
  vencimento: PALETA_FINANCEIRA.atencao,
  atraso: '#ea7317',
  urgente: PALETA_FINANCEIRA.gasto,
  pago: PALETA_FINANCEIRA.resultado,
}

export function ReguaDeCobranca({ degraus }: { degraus: readonly DegrauDeCobranca[] }) {
  // Paid amounts stay out of the scale, otherwise a large paid total would shrink the bars of what
  // is still open.
  const aReceber = degraus.filter(({ tom }) => tom !== 'pago')
  // At least 1, so that steps worth zero don't divide by zero. With open steps of 1000 and 300 the
  // bars take 100% and 30%; a step worth 0 still gets the 6% minimum.
  const maior = Math.max(1, ...aReceber.map(({ valorCentavos }) => valorCentavos))
  return (
    <ol className="flex flex-col gap-2.5">
      {degraus.map(({ rotulo, tom, faturas, valorCentavos }, i) => {
        // A paid step isn't measured against the others: its bar is full width and faded, under a
        // dividing line, and only its text tells the amount.
        const pago = tom === 'pago'
        return (
          <li key={i} className={juntarClasses('min-w-0', pago && 'border-t border-slate-200 pt-2.5')}>
            <div className="flex items-baseline justify-between gap-3 text-sm">
              <span className="min-w-0 truncate text-slate-700">{rotulo}</span>
              <span className="shrink-0 font-medium text-slate-900 tabular-nums">
                {faturas} · {formatarCentavosCurto(valorCentavos)}
              </span>
            </div>
            <div className="mt-1 h-1.5 overflow-hidden rounded-full bg-slate-100">
              <div
                className="h-full rounded-full"
                style={{
                  width: pago ? '100%' : `${Math.max(6, (valorCentavos / maior) * 100)}%`,
                  backgroundColor: COR_DO_DEGRAU[tom] ?? PALETA_FINANCEIRA.neutro,
                  opacity: pago ? 0.35 : undefined,
                }}
              />
            </div>
          </li>
        )
      })}
    </ol>
  )
}
