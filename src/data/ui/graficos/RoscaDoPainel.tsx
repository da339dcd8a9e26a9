/*
 * Draws a ring with a legend, reducing a long list to at most five slices. juntarFatias filters,
 * sorts and colours the slices first, and the total, ring and legend all read its result, so they
 * agree on order and colour. Each slice is a whole circle whose dash pattern reveals just its
 * share, shifted by the slices before it. If no positive value remains, a message takes the place
 * of both ring and legend.
 */
import { juntarClasses } from '../../texto/basico'
import { corDeApoio, corDoTom, corPrincipal, type EstiloDoGrafico, pelaSuperficie } from './estiloDoGrafico'
import { NadaAMostrar } from './NadaAMostrar'
import { corDaSerie } from './paleta'
import { useLadoQueCabe } from './useLadoQueCabe'

export interface FatiaDoPainel {
  rotulo: string
  valor: number
  cor?: string
}

interface Props {
  fatias: readonly FatiaDoPainel[]
  rotuloCentro?: string
  estilo: EstiloDoGrafico
}

/**
 * A fifth slice is already folded away, even when it is the only one left over.
 */
const FATIAS_INTEIRAS = 4
/** A de uma legenda como "chegaram atrasados", com o vão que a separa do desenho. */
const LARGURA_DA_LEGENDA = 260

const somar = (fatias: readonly FatiaDoPainel[]): number => fatias.reduce((soma, { valor }) => soma + valor, 0)

/** As maiores, cada uma com a cor dela, e as outras numa fatia só. */
export function juntarFatias(fatias: readonly FatiaDoPainel[], estilo: EstiloDoGrafico): Required<FatiaDoPainel>[] {
  // Dropping zero, negative and non-finite values here keeps them out of the total and the legend
  // count. The filter also creates a new array, so the sort leaves the caller's list in its order.
  const emOrdem = fatias.filter(({ valor }) => Number.isFinite(valor) && valor > 0).sort((a, b) => b.valor - a.valor)
  // Default colours follow the rank after sorting, so a slice without its own colour can change
  // colour when the values change.
  const inteiras = emOrdem
    .slice(0, FATIAS_INTEIRAS)
    .map((fatia, i) => ({ ...fatia, cor: fatia.cor ?? corDaSerie(i, estilo) }))
  const outras = emOrdem.slice(FATIAS_INTEIRAS)
  if (!outras.length) return inteiras
  // Values of 50, 20, 10, 8, 5 and 3 keep the first four and end with "outros (2)" worth 8, so the
  // total does not change.
  return [...inteiras, { rotulo: `outros (${outras.length})`, valor: somar(outras), cor: corDoTom('neutro', estilo) }]
}

export function RoscaDoPainel({ fatias, rotuloCentro, estilo }: Props) {
  const maior = pelaSuperficie(estilo, { tv: 250, escura: 220, clara: 150 })
  // The presence of a theme is what selects the television proportions below.
  const naTv = estilo.tema !== undefined
  // Numa célula da televisão, que não cresce, a legenda que passasse para baixo sumiria.
  const [caixa, lado] = useLadoQueCabe(maior, 100, { aoLado: naTv ? LARGURA_DA_LEGENDA : 0 })
  const desenhadas = juntarFatias(fatias, estilo)
  const total = somar(desenhadas)
  const centro = lado / 2
  const traco = Math.max(12, lado * (naTv ? 0.12 : 0.17))
  // The stroke is centred on the radius, so half of it and 2 more pixels come off to keep the ring
  // inside its square.
  const raio = centro - traco / 2 - 2
  const volta = 2 * Math.PI * raio
  // Pixels removed from the end of each slice to separate it from the next. A slice shorter than
  // this gets a dash of zero length, not a negative one, which would be invalid.
  const vao = naTv ? 3 : 2
  // On a circumference of 400, slices of 60 and 40 start at 0 and 240. The result is negated in
  // the dash offset to move the dash forward. The division is reached only in the branch where the
  // total is positive.
  const inicioDe = (posicao: number) => (somar(desenhadas.slice(0, posicao)) / total) * volta

  return (
    <div ref={caixa} className="flex min-w-0 flex-wrap items-center justify-center gap-x-6 gap-y-3">
      {total <= 0 ? (
        <NadaAMostrar estilo={estilo} altura={lado} />
      ) : (
        <>
          <svg
            role="img"
            aria-label={`${desenhadas.length} fatias, total ${total}`}
            width={lado}
            height={lado}
            className="shrink-0"
          >
            <g fill="none" strokeWidth={traco} transform={`rotate(-90 ${centro} ${centro})`}>
              {desenhadas.map(({ valor, cor }, i) => (
                <circle
                  key={i}
                  cx={centro}
                  cy={centro}
                  r={raio}
                  stroke={cor}
                  strokeDasharray={`${Math.max(0, (valor / total) * volta - vao)} ${volta}`}
                  strokeDashoffset={-inicioDe(i)}
                />
              ))}
            </g>
            {rotuloCentro && (
              <text
                x={centro}
                y={centro + lado * 0.05}
                textAnchor="middle"
                fontSize={lado * 0.19}
                fontWeight={600}
                fill={corPrincipal(estilo)}
                className="tabular-nums"
              >
                {rotuloCentro}
              </text>
            )}
          </svg>
          <ul
            className={juntarClasses(
              'flex min-w-[10em] flex-1 flex-col gap-1.5',
              pelaSuperficie(estilo, { tv: 'text-xl', escura: 'text-lg', clara: 'text-sm' }),
            )}
          >
            {desenhadas.map(({ rotulo, valor, cor }, i) => (
              <li key={i} className="flex items-center gap-2">
                <span
                  aria-hidden
                  className={juntarClasses('size-[0.7em] shrink-0', naTv ? 'rounded-full' : 'rounded-xs')}
                  style={{ backgroundColor: cor }}
                />
                <span className="min-w-0 flex-1 truncate" style={{ color: corDeApoio(estilo) }}>
                  {rotulo}
                </span>
                <b className="tabular-nums" style={{ color: corPrincipal(estilo) }}>
                  {valor}
                </b>
              </li>
            ))}
          </ul>
        </>
      )}
    </div>
  )
}
