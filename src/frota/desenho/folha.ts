/*
 * Draws the car as SVG text, joining five views into one sheet. `folhaDoDesenho` computes where
 * each view goes, and `vistaEmSvg` turns it into a translated group: colours come from
 * `coresDaArea`, pin positions from `lugarDoAlfinete`. Nothing touches the DOM, so the result is a
 * plain string that the caller places where it needs.
 */
import { COR_DA_ESCOLHIDA, CORES_DOS_ENFEITES, CORES_DOS_TONS, coresDaArea, type ModoDasCores } from './cores'
import type { Enfeite, MarcasDoCarro, PontoNoDesenho, TomDaParte, VistaDoCarro } from './tipos'
import { lugarDoAlfinete, VISTAS_DO_CARRO } from './vistas'

/**
 * Everything is optional: with no options the car is drawn without marks, pins or a chosen part.
 */
export interface OpcoesDoDesenho extends ModoDasCores, Partial<MarcasDoCarro> {
  escolhida?: string | null
}

export interface OpcoesDaFolha extends OpcoesDoDesenho {
  titulos?: boolean
  larguraCss?: string
}

/** A gota de um alfinete com a ponta em 0,0. */
export const GOTA = 'M0 0C-2.5-5-9-8-9-14.5A9 9 0 0 1 9-14.5C9-8 2.5-5 0 0Z'

/**
 * The translation moves the tip of the drop onto the marked point; the number sits inside the
 * round head above it.
 */
const marcadorDoAlfinete = (x: number, y: number, numero: number, tom: TomDaParte): string =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)})">` +
  `<path d="${GOTA}" fill="${CORES_DOS_TONS[tom].alfinete}" stroke="#fff" stroke-width="1.6"/>` +
  `<text y="-11.5" text-anchor="middle" font-family="sans-serif" font-size="10" font-weight="700" fill="#fff">${numero}</text></g>`

const enfeite = ({ d, tom }: Enfeite, emBranco = false): string => {
  // Blank mode whitens only the bodywork; lines and dark details keep their colours so the car
  // stays readable.
  const cheio = emBranco && tom === 'carroceria' ? '#fff' : CORES_DOS_ENFEITES[tom]
  return `<path d="${d}" fill="${cheio}" stroke="#64748b" stroke-width="${tom === 'linha' ? 1.4 : 0.8}" stroke-linecap="round"/>`
}

/** Uma vista, como um grupo que se põe noutra imagem. */
function vistaEmSvg(
  vista: VistaDoCarro,
  { escolhida, alfinetes = [], ...modo }: OpcoesDoDesenho = {},
  [dx, dy]: PontoNoDesenho = [0, 0],
): string {
  // In a wheel, `d` is the tyre and `dAro` the rim painted over it; other areas have a single path
  // filled with `fundo`.
  const areas = vista.areas.map(area => {
    const { fundo, borda, aro, pneu } = coresDaArea(area, modo)
    // Being chosen changes only the outline, so the fill still shows the tone of the part.
    const aEscolhida = area.parteId === escolhida
    return (
      `<path d="${area.d}" fill="${area.dAro ? pneu : fundo}" stroke="${aEscolhida ? COR_DA_ESCOLHIDA : borda}" stroke-width="${aEscolhida ? 3 : 1.1}"/>` +
      (area.dAro ? `<path d="${area.dAro}" fill="${aro}" stroke="${borda}" stroke-width="0.8"/>` : '')
    )
  })
  const marcas = alfinetes.map(({ parteId, ponto, numero, tom }) => {
    // A null place means the pin does not show in this view, and it leaves an empty string. One
    // pin may therefore appear in several views or in none.
    const lugar = lugarDoAlfinete(vista, parteId, ponto)
    return lugar ? marcadorDoAlfinete(...lugar, numero, tom) : ''
  })
  // Later SVG elements cover earlier ones, so this order keeps pins above the front details, and
  // those above the areas.
  return [
    `<g transform="translate(${dx} ${dy})">`,
    ...vista.fundo.map(parte => enfeite(parte, modo.emBranco)),
    ...areas,
    ...vista.frente.map(parte => enfeite(parte)),
    ...marcas,
    '</g>',
  ].join('')
}

const ENTRE_COLUNAS = 26
const ENTRE_LINHAS = 14
/** O alfinete sai por cima do que marca, e a linha do chão passa dos lados. */
const MARGEM = 8

const titulo = (x: number, y: number, texto: string, ancora = 'middle'): string =>
  `<text x="${x}" y="${y}" text-anchor="${ancora}" font-family="sans-serif" font-size="11" fill="#475569">${texto}</text>`

/**
 * The bottom edge of the view is taken as the ground; the line runs 6 units past each side. Blank
 * mode drops the shadow but keeps the line.
 */
function chao(vista: VistaDoCarro, x: number, y: number, emBranco = false): string {
  const base = y + vista.altura
  const sombra = emBranco
    ? ''
    : `<ellipse cx="${x + vista.largura / 2}" cy="${base}" rx="${vista.largura * 0.47}" ry="5" fill="#0f172a" opacity="0.1"/>`
  return `${sombra}<path d="M${x - 6} ${base}H${x + vista.largura + 6}" stroke="#94a3b8" stroke-width="1"/>`
}

/** As cinco vistas do carro numa imagem só, como texto SVG: serve às telas e aos papéis. */
export function folhaDoDesenho({ titulos = true, larguraCss = '100%', ...opcoes }: OpcoesDaFolha = {}): string {
  const { esquerda, direita, cima, frente, tras } = VISTAS_DO_CARRO
  // Room above each row. With titles, the top view starts at 18 + 14 + 18 = 50 units plus the
  // height of the left view; without them, at 4 + 14 + 4 = 22 plus that height.
  const doTitulo = titulos ? 18 : 4
  const xDoMeio = frente.largura + ENTRE_COLUNAS
  const xDeTras = xDoMeio + cima.largura + ENTRE_COLUNAS
  const yDeCima = doTitulo + esquerda.altura + ENTRE_LINHAS + doTitulo
  // Centres the front and rear views on the top view: if they are 60 units shorter, they start 30
  // lower.
  const yDasPontas = yDeCima + (cima.altura - frente.altura) / 2
  const yDaDireita = yDeCima + cima.altura + ENTRE_LINHAS + doTitulo
  const lugares: [VistaDoCarro, number, number][] = [
    [esquerda, xDoMeio, doTitulo],
    [frente, 0, yDasPontas],
    [cima, xDoMeio, yDeCima],
    [tras, xDeTras, yDasPontas],
    [direita, xDoMeio, yDaDireita],
  ]
  // Only the side views get a ground line. They are recognised by identity, so `lugares` must hold
  // the very objects taken from `VISTAS_DO_CARRO`.
  const desenho = lugares.map(
    ([vista, x, y]) =>
      (titulos ? titulo(x + vista.largura / 2, y - 7, vista.titulo) : '') +
      (vista === esquerda || vista === direita ? chao(vista, x, y, opcoes.emBranco) : '') +
      vistaEmSvg(vista, opcoes, [x, y]),
  )
  const sentido = titulos ? titulo(xDoMeio - 4, yDeCima + cima.altura / 2 + 4, 'frente ◂', 'end') : ''
  const largura = xDeTras + tras.largura
  const altura = yDaDireita + direita.altura
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-MARGEM} ${-MARGEM} ${largura + 2 * MARGEM} ${altura + 2 * MARGEM}" ` +
    `style="width:${larguraCss};height:auto" role="img" aria-label="Desenho do veículo com as partes marcadas">` +
    `${desenho.join('')}${sentido}</svg>`
  )
}
