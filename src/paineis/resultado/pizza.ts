/*
 * Converts labelled amounts into pie slices and also writes a whole pie as an HTML string for
 * paper. `fatiasDaPizza` is the common base: it drops values that are not positive, rounds
 * percentages so they close at 100, and gives each slice its angles and SVG path. `pizzaEmHtml`
 * adds colours, legend and the white core, using the classes styled at the end.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { escaparHtml } from '@/data/papel/html'
import { formatarCentavos } from '@/data/texto/dinheiro'

export interface EntradaDaPizza {
  rotulo: string
  valor: number
}

export interface FatiaDaPizza extends EntradaDaPizza {
  /** Inteiro; as fatias somam 100. */
  pct: number
  /**
   * Degrees run clockwise from the top; each slice starts where the previous one ended.
   */
  iniDeg: number
  fimDeg: number
  /** A fatia, num quadro de 100 por 100. */
  path: string
}

const CENTRO = 50
const RAIO = 45
/**
 * Exported so the page and the paper cut the same hole in the ring.
 */
export const RAIO_DO_MIOLO = 20

function pontoEm(graus: number): string {
  // Subtracting 90 puts zero at the top instead of the right: 0 degrees gives `50.000 5.000`, and
  // 90 gives `95.000 50.000`. SVG's y axis points down, so growing angles go clockwise.
  const radianos = ((graus - 90) * Math.PI) / 180
  return `${(CENTRO + RAIO * Math.cos(radianos)).toFixed(3)} ${(CENTRO + RAIO * Math.sin(radianos)).toFixed(3)}`
}

/**
 * The large-arc flag turns 1 above 180 degrees; a 75% slice spans 270 and without it would draw
 * the short way round. A full 360 has the same start and end point, so the arc vanishes, which is
 * why a lone slice is drawn as a circle instead.
 */
const desenhar = (de: number, ate: number): string =>
  `M ${CENTRO} ${CENTRO} L ${pontoEm(de)} A ${RAIO} ${RAIO} 0 ${ate - de > 180 ? 1 : 0} 1 ${pontoEm(ate)} Z`

export function fatiasDaPizza(entradas: readonly EntradaDaPizza[]): FatiaDaPizza[] {
  const validas = entradas.filter(({ valor }) => valor > 0)
  const total = somaDe(validas, ({ valor }) => valor)
  // Also prevents the division by zero below.
  if (total <= 0) return []
  const exatas = validas.map(({ valor }) => (valor / total) * 100)
  // Three equal values give 33.33 each, floors adding to 99, so one point is missing; the
  // remainders tie, the sort keeps their order, and the result is 34, 33, 33.
  const faltam = 100 - somaDe(exatas, Math.floor)
  // Os pontos que faltam para cem vão a quem mais perdeu no arredondamento.
  const ganham = new Set(
    exatas
      .map((exata, i) => ({ i, resto: exata % 1 }))
      .sort((a, b) => b.resto - a.resto)
      .slice(0, faltam)
      .map(({ i }) => i),
  )
  let fimDeg = 0
  return validas.map((entrada, i) => {
    const iniDeg = fimDeg
    // Uses the exact share, not the rounded `pct`, so the drawing keeps true proportions and the
    // slices meet without gaps.
    fimDeg += (entrada.valor / total) * 360
    const pct = Math.floor(exatas[i]!) + (ganham.has(i) ? 1 : 0)
    return { ...entrada, pct, iniDeg, fimDeg, path: desenhar(iniDeg, fimDeg) }
  })
}

const CORES_DO_PAPEL = ['#1f6feb', '#0f9f6e', '#e8a013', '#94a3b8', '#8250df', '#dc4a3d']
/**
 * Starts over after the last colour: with six of them, position 6 takes the first again.
 */
const corNoPapel = (posicao: number) => CORES_DO_PAPEL[posicao % CORES_DO_PAPEL.length]!

/** A pizza de um papel, que sai para fora do sistema: as cores não vêm da página. */
export function pizzaEmHtml(entradas: readonly EntradaDaPizza[], titulo: string): string {
  const fatias = fatiasDaPizza(entradas)
  if (!fatias.length) return ''
  // The white core is added after these shapes because SVG paints in order, and a later slice
  // would cover it.
  const desenho =
    fatias.length === 1
      ? `<circle cx="${CENTRO}" cy="${CENTRO}" r="${RAIO}" fill="${corNoPapel(0)}"/>`
      : fatias.map(({ path }, i) => `<path d="${path}" fill="${corNoPapel(i)}"/>`).join('')
  const legenda = fatias
    .map(
      ({ rotulo, pct, valor }, i) =>
        `<li><span class="pino" style="background:${corNoPapel(i)}"></span><span>${escaparHtml(rotulo)}</span><b>${pct}%</b><span>${escaparHtml(formatarCentavos(valor))}</span></li>`,
    )
    .join('')
  return `<div class="pizza"><h3>${escaparHtml(titulo)}</h3><svg viewBox="0 0 100 100" aria-hidden="true">${desenho}<circle cx="${CENTRO}" cy="${CENTRO}" r="${RAIO_DO_MIOLO}" fill="#fff"/></svg><ul>${legenda}</ul></div>`
}

/**
 * The selectors match the markup written by `pizzaEmHtml`; `.pizzas` is the wrapper the report
 * puts around several of them. Renaming a class means changing both sides.
 */
export const ESTILO_DAS_PIZZAS = `
.pizzas { display: flex; flex-wrap: wrap; gap: 4mm 8mm; margin-bottom: 4mm; }
.pizza { flex: 1 1 70mm; display: grid; grid-template-columns: 28mm 1fr; gap: 2mm 4mm; align-items: center; break-inside: avoid; }
.pizza h3 { grid-column: 1 / -1; margin: 0; font-size: 10pt; }
.pizza ul { list-style: none; margin: 0; padding: 0; font-size: 8.5pt; }
.pizza li { display: grid; grid-template-columns: 3mm 1fr auto auto; gap: 2mm; align-items: center; padding: 0.4mm 0; }
.pizza .pino { width: 3mm; height: 3mm; border-radius: 50%; }`
