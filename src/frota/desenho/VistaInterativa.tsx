/*
 * Draws one flat view of the car in SVG, with parts that can be chosen by touch or keyboard and
 * numbered pins over them. A touch is converted from screen to drawing coordinates before it goes
 * to the caller, who holds the choice and the tones. Scenery and pins ignore the pointer, so they
 * don't get in the way of the parts.
 */
import type { KeyboardEvent, MouseEvent } from 'react'
import { PARTES_DO_VEICULO } from '../regras/partesDoVeiculo'
import { COR_DA_ESCOLHIDA, CORES_DOS_ENFEITES, CORES_DOS_TONS, coresDaArea } from './cores'
import { GOTA } from './folha'
import type { AreaDaParte, CarroParaTocar, Enfeite, PontoNoDesenho, TomDaParte, VistaDoCarro } from './tipos'
import { lugarDoAlfinete, pontoDoToque } from './vistas'

/**
 * Left at the sides and below; the top has the larger one.
 */
const FOLGA = 10
/** Um alfinete no alto do carro sai por cima dele. */
const FOLGA_DO_ALFINETE = 22

const ESTADO: Readonly<Record<TomDaParte, string>> = {
  nao: 'não conferida',
  ok: 'sem avaria',
  avaria: 'com avaria',
  nova: 'com avaria',
  existente: 'com avaria',
}

/**
 * The matrix takes the drawing to the screen, so its inverse brings the touch back, whatever size
 * the SVG is shown at. Null if the browser gives no matrix.
 */
function lugarDoToque({ currentTarget, clientX, clientY }: MouseEvent<SVGGElement>): PontoNoDesenho | null {
  const matriz = currentTarget.ownerSVGElement?.getScreenCTM()
  if (!matriz) return null
  const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(matriz.inverse())
  return [x, y]
}

/**
 * The path itself is the key, so a list can't repeat one.
 */
const Enfeites = ({ partes }: { partes: readonly Enfeite[] }) => (
  <g className="pointer-events-none" stroke="#64748b" strokeLinecap="round">
    {partes.map(({ d, tom }) => (
      <path key={d} d={d} fill={CORES_DOS_ENFEITES[tom]} strokeWidth={tom === 'linha' ? 1.4 : 0.8} />
    ))}
  </g>
)

interface PropsDaVista extends CarroParaTocar {
  vista: VistaDoCarro
}

export function VistaInterativa({ vista, tons, escolhida, aoEscolher, previstas, alfinetes }: PropsDaVista) {
  const { id, titulo, largura, altura, fundo, areas, frente } = vista
  // Without a list every part can be touched; with an empty one, none can.
  const sePodeTocar = ({ parteId }: AreaDaParte) => !previstas || previstas.includes(parteId)

  const parte = (area: AreaDaParte) => {
    const { parteId, d, dAro } = area
    const cores = coresDaArea(area, { tons })
    const aEscolhida = parteId === escolhida
    // In a part with `dAro` the outer path is the tyre, and the rim is painted over it.
    const caminhos = (
      <>
        <path
          d={d}
          fill={dAro ? cores.pneu : cores.fundo}
          stroke={aEscolhida ? COR_DA_ESCOLHIDA : cores.borda}
          strokeWidth={aEscolhida ? 3.2 : 1.1}
        />
        {dAro && <path d={dAro} fill={cores.aro} stroke={cores.borda} strokeWidth={0.8} />}
      </>
    )
    // Stays visible but faded, with no button role and no place in the tab order.
    if (!sePodeTocar(area))
      return (
        <g key={parteId} opacity={0.3} className="pointer-events-none">
          {caminhos}
        </g>
      )
    return (
      // biome-ignore lint/a11y/useSemanticElements: dentro de um desenho não há botões.
      <g
        key={parteId}
        role="button"
        tabIndex={0}
        aria-label={`${PARTES_DO_VEICULO[parteId]?.nome ?? parteId} — ${ESTADO[tons[parteId] ?? 'nao']}`}
        aria-pressed={aEscolhida}
        className="cursor-pointer transition-[filter] hover:brightness-95"
        onClick={(evento: MouseEvent<SVGGElement>) => {
          const toque = lugarDoToque(evento)
          // Without a position the part is still chosen, with null for the point.
          aoEscolher(parteId, toque && pontoDoToque(id, toque))
        }}
        onKeyDown={(evento: KeyboardEvent) => {
          if (evento.key !== 'Enter' && evento.key !== ' ') return
          // Keeps the space bar from scrolling the page.
          evento.preventDefault()
          // The keyboard has no point to give.
          aoEscolher(parteId, null)
        }}
      >
        {caminhos}
      </g>
    )
  }

  // SVG paints in order: shadow, back scenery, parts, front scenery, and the pins over everything.
  // The margins widen the box: a 400 by 200 view becomes 420 by 232, starting at -10 and -22.
  return (
    // biome-ignore lint/a11y/useSemanticElements: um "fieldset" não cabe num desenho.
    <svg
      role="group"
      aria-label={titulo}
      viewBox={`${-FOLGA} ${-FOLGA_DO_ALFINETE} ${largura + 2 * FOLGA} ${altura + FOLGA_DO_ALFINETE + FOLGA}`}
      className="block h-auto w-full select-none"
    >
      <ellipse cx={largura / 2} cy={altura} rx={largura * 0.47} ry={5} fill="#0f172a" opacity={0.1} />
      <Enfeites partes={fundo} />
      {areas.map(parte)}
      <Enfeites partes={frente} />
      <g className="pointer-events-none">
        {alfinetes.map(({ parteId, ponto, numero, tom }) => {
          // A part with no place in this view gets no pin.
          const lugar = lugarDoAlfinete(vista, parteId, ponto)
          return (
            lugar && (
              <g key={parteId} transform={`translate(${lugar.join(' ')})`}>
                <path d={GOTA} fill={CORES_DOS_TONS[tom].alfinete} stroke="#fff" strokeWidth={1.6} />
                <text y={-11.5} textAnchor="middle" fontSize={10} fontWeight={700} fill="#fff">
                  {numero}
                </text>
              </g>
            )
          )
        })}
      </g>
    </svg>
  )
}
