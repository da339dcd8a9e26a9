/*
 * Draws a list of labelled values as horizontal bars, each with its formatted number and an
 * optional note. Widths are percentages of a common full value, given by the caller or taken from
 * the largest row. Colours come from the style: a theme paints ordinary rows, while alert tones
 * keep their own colour. The bars wait until the container has been measured, though the labels
 * and numbers appear at once.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'
import { noIntervalo } from '../../texto/numeros'
import {
  corDeApoio,
  corDoTom,
  corDoTrilho,
  corPrincipal,
  type EstiloDoGrafico,
  ehAlerta,
  pelaSuperficie,
  type TomDoGrafico,
} from './estiloDoGrafico'
import { NadaAMostrar } from './NadaAMostrar'
import { useLarguraDoConteiner } from './useLarguraDoConteiner'

export interface BarraDoPainel {
  rotulo: string
  valor: number
  tom?: TomDoGrafico
  cor?: string
  apoio?: ReactNode
}

interface Props {
  linhas: readonly BarraDoPainel[]
  estilo: EstiloDoGrafico
  /** O valor da barra cheia; sem ele, o maior da lista. */
  maximo?: number
  formatar?: (valor: number) => string
}

/**
 * Used for bar lengths only: NaN, infinities and negatives count as zero. In the text, a negative
 * is still formatted and a non-finite value becomes a dash.
 */
const ouZero = (valor: number): number => (Number.isFinite(valor) ? Math.max(0, valor) : 0)

/**
 * The row's own `cor` wins, then the theme's highlight for tones that are not alerts, then the
 * colour of the tone.
 */
function corDaBarra({ tom = 'neutro', cor }: BarraDoPainel, estilo: EstiloDoGrafico): string {
  if (cor) return cor
  return estilo.tema && !ehAlerta(tom) ? estilo.tema.destaque : corDoTom(tom, estilo)
}

/**
 * Under a theme, zero is dimmed even in an alert row, and ordinary numbers take the main text
 * colour even if the row sets `cor`. Alerts, and every row without a theme, match their bar.
 */
function corDoValor(linha: BarraDoPainel, estilo: EstiloDoGrafico): string {
  if (estilo.tema && linha.valor === 0) return estilo.tema.texto3
  return estilo.tema && !ehAlerta(linha.tom ?? 'neutro') ? corPrincipal(estilo) : corDaBarra(linha, estilo)
}

export function BarrasHorizontais({ linhas, estilo, maximo, formatar = String }: Props) {
  // Must stay above the early return, or the hook order would change when the list goes from empty
  // to filled.
  const [caixa, largura] = useLarguraDoConteiner<HTMLUListElement>()
  if (!linhas.length) return <NadaAMostrar estilo={estilo} />
  // The floor of 1 avoids dividing by zero when all rows are zero, and also means that values 0.2
  // and 0.5 fill 20% and 50%. A given `maximo` skips the floor: with 50, a value of 80 is held at
  // 100%, and with 0 the bars stay empty.
  const cheia = maximo ?? Math.max(1, ...linhas.map(({ valor }) => ouZero(valor)))
  return (
    <ul
      ref={caixa}
      className={juntarClasses(
        'flex min-w-0 flex-col gap-[0.75em]',
        pelaSuperficie(estilo, { tv: 'text-xl', escura: 'text-lg', clara: 'text-sm' }),
      )}
    >
      {linhas.map((linha, i) => (
        <li key={i} className="flex min-w-0 flex-col gap-[0.25em]">
          {/* Onde não cabe tudo é o apoio que desce: sem o nome, ninguém saberia de quem é a barra. */}
          <div className="flex flex-wrap items-baseline gap-x-2">
            <span className="min-w-[8em] flex-1 truncate" title={linha.rotulo} style={{ color: corPrincipal(estilo) }}>
              {linha.rotulo}
            </span>
            <span
              className={juntarClasses('tabular-nums', !(estilo.tema && linha.valor === 0) && 'font-semibold')}
              style={{ color: corDoValor(linha, estilo) }}
            >
              {Number.isFinite(linha.valor) ? formatar(linha.valor) : '—'}
            </span>
            {linha.apoio && (
              <span className="ml-auto" style={{ color: corDeApoio(estilo) }}>
                {linha.apoio}
              </span>
            )}
          </div>
          <div className="h-[0.5em] overflow-hidden rounded-full" style={{ backgroundColor: corDoTrilho(estilo) }}>
            {largura > 0 && (
              <div
                data-barra
                className="h-full rounded-full transition-[width] duration-600 starting:w-0!"
                style={{
                  width: `${cheia > 0 ? noIntervalo((ouZero(linha.valor) / cheia) * 100, 0, 100) : 0}%`,
                  backgroundColor: corDaBarra(linha, estilo),
                }}
              />
            )}
          </div>
        </li>
      ))}
    </ul>
  )
}
