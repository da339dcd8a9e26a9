/*
 * Shows one figure with its label and optional icon and supporting text. The size of the figure is
 * left to CSS, which combines two custom properties computed here with the width of the card. The
 * tone appears in a different place on each surface: a strip at the top for alerts when there is a
 * theme, a dot beside the label on a light card without one, and the figure itself on a dark card
 * without one.
 */
import type { CSSProperties, ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'
import {
  corDeApoio,
  corDoTom,
  corPrincipal,
  type EstiloDoGrafico,
  ehAlerta,
  pelaSuperficie,
  type TomDoGrafico,
} from './estiloDoGrafico'
import { SeloDaEmpresa } from './SeloDaEmpresa'

interface Props {
  valor: string | number
  rotulo: string
  apoio?: ReactNode
  tom?: TomDoGrafico
  estilo: EstiloDoGrafico
  icone?: ReactNode
}

const MOLDURA = {
  tv: 'rounded-xl border border-(--tv-borda) px-(--tv-px) py-(--tv-py) text-xl',
  escura: 'rounded-xl border border-white/10 bg-white/5 p-5 text-lg',
  clara: 'cartao text-sm',
}

export function CartaoDeIndicador({ valor, rotulo, apoio, tom = 'neutro', estilo, icone }: Props) {
  const { tema, escuro } = estilo
  // The floor of 4 keeps a value such as 7 from being sized as if one character could fill the
  // card.
  const letras = Math.max(4, String(valor).length)
  // One cqi is 1% of the container width. Eight characters give 160 / 8 = 20, so a 200-pixel
  // container allows 40 pixels, and --teto then caps the result.
  const medidas = { '--cabe': (160 / letras).toFixed(2), '--teto': escuro ? '3rem' : '1.25rem' } as CSSProperties
  return (
    <div
      className={juntarClasses(
        '@container relative flex min-w-0 flex-col gap-1 overflow-hidden',
        pelaSuperficie(estilo, MOLDURA),
      )}
      style={{ ...medidas, backgroundColor: tema?.cartao }}
    >
      {tema && ehAlerta(tom) && (
        <span aria-hidden className="absolute inset-x-0 top-0 h-1" style={{ backgroundColor: corDoTom(tom, estilo) }} />
      )}
      <div className="flex items-center gap-2" style={{ color: corDeApoio(estilo) }}>
        {icone && (
          <span aria-hidden className="shrink-0 [&_svg]:size-[1.2em]" style={{ color: tema?.texto3 }}>
            {icone}
          </span>
        )}
        {!escuro && !tema && tom !== 'neutro' && (
          <span
            aria-hidden
            className="size-2 shrink-0 rounded-full"
            style={{ backgroundColor: corDoTom(tom, estilo) }}
          />
        )}
        <span className="min-w-0 flex-auto truncate">{rotulo}</span>
        <SeloDaEmpresa />
      </div>
      <p
        className="text-[length:min(var(--teto),calc(var(--cabe)*1cqi))] leading-tight font-semibold whitespace-nowrap tabular-nums"
        style={{ color: tom === 'neutro' || tema || !escuro ? corPrincipal(estilo) : corDoTom(tom, estilo) }}
      >
        {valor}
      </p>
      {apoio && (
        // Numa caixa estreita seriam quatro linhas, e empurrariam o número para fora da célula.
        <p className="@max-[9rem]:hidden" style={{ color: tema?.texto3 ?? corDeApoio(estilo) }}>
          {apoio}
        </p>
      )}
    </div>
  )
}
