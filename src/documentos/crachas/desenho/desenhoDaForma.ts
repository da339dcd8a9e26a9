/*
 * Turns a shape element into an SVG string: a line, a diagonal band or, for other values of forma,
 * a wave. Width is scaled by proporcao and height is not. Each branch computes points in that
 * space and passes them to a helper that either fills them or draws just their outline.
 */
import type { ElementoDoCracha } from '../tipos'

type Ponto = readonly [x: number, y: number]

const TRECHOS_DA_ONDA = 64
const COR = '#1e3a8a'

const curto = (n: number) => String(Math.round(n * 1_000) / 1_000)
const emTraco = (pontos: readonly Ponto[]) => pontos.map(([x, y]) => `${curto(x)},${curto(y)}`).join(' ')

const porAi = (largura: number, altura: (x: number) => number): Ponto[] =>
  Array.from({ length: TRECHOS_DA_ONDA + 1 }, (_, i) => {
    const x = (largura * i) / TRECHOS_DA_ONDA
    return [x, altura(x)] as const
  })

/** Linha, onda ou diagonal: um desenho em unidades do cartão, esticado até a caixa. */
export function desenhoDaForma(elemento: ElementoDoCracha, proporcao: number): string {
  const { forma, amplitude, ondas, inverter, contorno, tracejado, espessuraBorda, corBorda } = elemento
  const cor = elemento.preenchimento ?? COR
  // The minimum keeps the viewBox from collapsing and the wave from dividing by zero.
  const largura = Math.max(0.01, elemento.largura * proporcao)
  const altura = Math.max(0.01, elemento.altura)
  // A thickness of 0 takes the default of the shape.
  const traco = (padrao: number) => Math.max(0.05, espessuraBorda || padrao)
  const svg = (dentro: string) =>
    `<svg viewBox="0 0 ${curto(largura)} ${curto(altura)}" preserveAspectRatio="none" aria-hidden="true">${dentro}</svg>`
  const borda =
    espessuraBorda > 0 && corBorda
      ? ` stroke="${corBorda}" stroke-width="${espessuraBorda}" stroke-linejoin="round"`
      : ''
  const cheia = (pontos: readonly Ponto[]) => svg(`<polygon points="${emTraco(pontos)}" fill="${cor}"${borda}/>`)
  const soORisco = (qual: 'polyline' | 'polygon', pontos: readonly Ponto[]) =>
    svg(
      `<${qual} points="${emTraco(pontos)}" fill="none" stroke="${cor}" stroke-width="${traco(0.8)}" stroke-linejoin="round"/>`,
    )

  if (forma === 'linha') {
    const grossura = traco(0.6)
    const tracos = tracejado ? ` stroke-dasharray="${curto(grossura * 3)} ${curto(grossura * 2)}"` : ''
    const meio = curto(altura / 2)
    return svg(
      `<line x1="0" y1="${meio}" x2="${curto(largura)}" y2="${meio}" stroke="${cor}" stroke-width="${grossura}"${tracos}/>`,
    )
  }

  if (forma === 'diagonal') {
    // With height 20 and amplitude 25 the short side ends at 15; inverter moves it from right to
    // left.
    const subida = altura * (1 - Math.min(1, Math.max(0, amplitude / 100)))
    const pontos: Ponto[] = [
      [0, 0],
      [largura, 0],
      [largura, inverter ? altura : subida],
      [0, inverter ? subida : altura],
    ]
    return contorno ? soORisco('polygon', pontos) : cheia(pontos)
  }

  const seno = (x: number) => Math.sin((2 * Math.PI * ondas * x) / largura)
  if (contorno) {
    // Leaves room for the stroke: at height 10 and amplitude 100, the swing is 9.2, so the line is
    // not cut at the edges.
    const balanco = Math.max(0, Math.min(altura - traco(0.8), (altura * amplitude) / 100))
    const sentido = inverter ? -1 : 1
    return soORisco(
      'polyline',
      porAi(largura, x => altura / 2 - (balanco / 2) * sentido * seno(x)),
    )
  }
  const faixa = (altura * amplitude) / 100
  // Reversed so that the outline continues from the right corner back to the left without crossing
  // itself.
  const crista = porAi(largura, x => {
    const h = altura - faixa / 2 - (faixa / 2) * seno(x)
    return inverter ? altura - h : h
  }).reverse()
  const reta = inverter ? altura : 0
  return cheia([[0, reta], [largura, reta], ...crista])
}
