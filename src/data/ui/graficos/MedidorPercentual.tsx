/*
 * Draws a percentage as a three-quarter ring, with the number in the centre and the label raised
 * into the opening below. The largest side comes from the caller or the surface, a hook fits it to
 * the container, and the stroke, radius and text sizes follow from the fitted side. The default
 * tone is taken from pct as received, before it is limited for drawing.
 */
import type { ReactNode } from 'react'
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
  tomDoPercentual,
} from './estiloDoGrafico'
import { useLadoQueCabe } from './useLadoQueCabe'

interface Props {
  pct: number
  rotulo: string
  apoio?: ReactNode
  tom?: TomDoGrafico
  estilo: EstiloDoGrafico
  /** O maior lado do desenho, em pixels. */
  tamanho?: number | undefined
}

/**
 * This and COMECO must change together. A circle starts at three o'clock and runs clockwise, so a
 * turn of 135 degrees starts it at the lower left, and 270 degrees later it ends at the lower
 * right, with the opening centred at the bottom.
 */
const PARTE_DA_VOLTA = 0.75
const COMECO = 135
/** Na televisão, já sem a parte dele que sobe para o vão do arco. */
const ALTURA_DO_ROTULO = 26

export function MedidorPercentual({ pct, rotulo, apoio, tom = tomDoPercentual(pct), estilo, tamanho }: Props) {
  const maior = tamanho ?? pelaSuperficie(estilo, { tv: 270, escura: 240, clara: 160 })
  const [caixa, lado] = useLadoQueCabe(maior, 130, { embaixo: ALTURA_DO_ROTULO })
  // NaN and both infinities become 0, while a finite 120 is drawn and written as 100.
  const valor = Number.isFinite(pct) ? noIntervalo(pct, 0, 100) : 0
  const centro = lado / 2
  const traco = Math.max(10, lado * (estilo.tema ? 0.075 : 0.11))
  // Half the stroke lies outside the radius, so it is subtracted along with 2 spare pixels. A side
  // of 160 without a theme gives a stroke of 17.6 and a radius of 69.2.
  const raio = centro - traco / 2 - 2
  const volta = 2 * Math.PI * raio
  // The value is a share of this arc, not of the full turn: 50 fills 37.5% of the circle. At 0 the
  // value circle is left out, because round caps would still paint a dot.
  const arco = volta * PARTE_DA_VOLTA
  const cor = corDoTom(tom, estilo)
  return (
    <div ref={caixa} className="flex min-w-0 flex-col items-center gap-1">
      <svg role="img" aria-label={`${rotulo}: ${Math.round(valor)}%`} width={lado} height={lado}>
        <g fill="none" strokeWidth={traco} strokeLinecap="round" transform={`rotate(${COMECO} ${centro} ${centro})`}>
          <circle cx={centro} cy={centro} r={raio} stroke={corDoTrilho(estilo)} strokeDasharray={`${arco} ${volta}`} />
          {valor > 0 && (
            <circle
              data-valor
              cx={centro}
              cy={centro}
              r={raio}
              stroke={cor}
              strokeDasharray={`${(arco * valor) / 100} ${volta}`}
              className="transition-[stroke-dasharray] duration-600 starting:[stroke-dasharray:0_10000]"
            />
          )}
        </g>
        <g textAnchor="middle">
          <text
            x={centro}
            y={centro + lado * 0.03}
            fontSize={lado * 0.26}
            fontWeight={600}
            fill={estilo.tema && !ehAlerta(tom) ? corPrincipal(estilo) : cor}
            className="tabular-nums"
          >
            {Math.round(valor)}%
          </text>
          {apoio && (
            <text x={centro} y={centro + lado * 0.19} fontSize={lado * 0.085} fill={corDeApoio(estilo)}>
              {apoio}
            </text>
          )}
        </g>
      </svg>
      <p
        className={`text-center ${pelaSuperficie(estilo, { tv: 'text-xl', escura: 'text-lg', clara: 'text-sm' })}`}
        // O arco não se fecha embaixo: o rótulo sobe para o vão.
        style={{ color: corDeApoio(estilo), marginTop: -lado * 0.1 }}
      >
        {rotulo}
      </p>
    </div>
  )
}
