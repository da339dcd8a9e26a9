/*
 * Draws a decorative set of rings and planets around a central mark, hidden from assistive
 * technology and deaf to the pointer. Sizes are written for the large centre, and one scale factor
 * taken from the chosen centre shrinks rings and planets together. A planet is a dot inside a box
 * as wide as its ring, and its angle and lap time go to the stylesheet as custom properties.
 */
import './animacao.css'
import type { CSSProperties } from 'react'

const CENTRO = { grande: 104, pequeno: 68 }
const MENOR_PLANETA = 7

/** Medidas para o centro grande; as órbitas encolhem com ele. */
const ORBITAS = [118, 176, 240, 312]

/**
 * The orbita value is an index into ORBITAS and must stay inside it, because circulo asserts that
 * the entry exists. React uses fase as the key, so two planets can't share one.
 */
interface Planeta {
  orbita: number
  tamanho: number
  voltaS: number
  fase: number
  cor: string
}

/**
 * Planets on the same orbit have the same voltaS, so the gap between their phases holds: 20 and
 * 170 on orbit 1 stay 150 degrees apart.
 */
const PLANETAS: readonly Planeta[] = [
  { orbita: 0, tamanho: 12, voltaS: 26, fase: 215, cor: '#fcd34d' },
  { orbita: 1, tamanho: 20, voltaS: 44, fase: 20, cor: 'var(--color-marca-300)' },
  { orbita: 1, tamanho: 9, voltaS: 44, fase: 170, cor: '#f8fafc' },
  { orbita: 2, tamanho: 15, voltaS: 70, fase: 305, cor: '#6ee7b7' },
  { orbita: 2, tamanho: 26, voltaS: 70, fase: 120, cor: 'var(--color-marca-500)' },
  { orbita: 3, tamanho: 11, voltaS: 104, fase: 250, cor: '#fda4af' },
  { orbita: 3, tamanho: 17, voltaS: 104, fase: 55, cor: 'var(--color-marca-200)' },
]

const Marca = () => (
  <svg
    aria-hidden
    viewBox="116 106 320 300"
    fill="none"
    stroke="currentColor"
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    <path strokeWidth={30} d="M366 203a122 122 0 1 0 4 94" />
    <path strokeWidth={30} d="M256 186v72l44 30" />
    <path strokeWidth={34} d="m330 232 32 32 62-68" />
  </svg>
)

/** O enfeite da entrada: planetas em volta da marca. Ocupa a caixa em que está, sem aumentá-la. */
export function AnimacaoDaEntrada({ grande = false }: { grande?: boolean }) {
  const centro = grande ? CENTRO.grande : CENTRO.pequeno
  const escala = centro / CENTRO.grande
  // Diameter in pixels: orbit 0 gives 2 × 118 = 236 with the large centre and about 154 with the
  // small one, scaled by 68 / 104.
  const circulo = (orbita: number) => 2 * ORBITAS[orbita]! * escala
  return (
    <div aria-hidden className="pointer-events-none absolute inset-0 *:absolute *:top-1/2 *:left-1/2 *:-translate-1/2">
      {ORBITAS.map((raio, i) => (
        <div
          key={raio}
          className="rounded-full border border-white/12"
          style={{ width: circulo(i), height: circulo(i) }}
        />
      ))}
      {PLANETAS.map(({ orbita, tamanho, voltaS, fase, cor }) => {
        // Small planets stop shrinking at 7 pixels: size 9 at the small scale rounds to 6 and is
        // raised to 7. The negative top margin of half this side centres the dot on the ring's
        // line.
        const lado = Math.max(MENOR_PLANETA, Math.round(tamanho * escala))
        return (
          <div
            key={fase}
            className="orbita"
            style={
              {
                width: circulo(orbita),
                height: circulo(orbita),
                '--fase': `${fase}deg`,
                '--volta': `${voltaS}s`,
              } as CSSProperties
            }
          >
            <div
              className="mx-auto rounded-full shadow-[inset_-0.15em_-0.15em_0.4em_rgb(2_6_23/0.45)]"
              style={{ width: lado, height: lado, marginTop: -lado / 2, background: cor, fontSize: lado }}
            />
          </div>
        )
      })}
      <div
        className="grid place-items-center rounded-full bg-linear-to-br from-marca-400 to-marca-700 text-white shadow-[0_0_5rem_0.5rem_color-mix(in_oklab,var(--color-marca-400)_55%,transparent)]"
        style={{ width: centro, height: centro, padding: centro * 0.2 }}
      >
        <Marca />
      </div>
    </div>
  )
}
