/*
 * Writes the pieces of the vehicle illustration as SVG and CSS text: gradients, wheels, the
 * entrance animation and the painted band. The pieces meet by name, not by reference: the wheels
 * fill themselves with url(#pneu), url(#aro) and others, so the output of gradientesDoDesenho has
 * to be in the same document, and the animation finds its targets by class. Wheels take sizes
 * already in image points, while faixaDaPintura converts the mould's metres itself.
 */
import { caminhoSuave, type Ponto, poligonoArredondado } from './caminhos'
import type { FaixaDaPintura } from './identidade'
import { ALTURA, type MoldeDoVeiculo, type TipoDeRoda } from './moldes'

const parada = (onde: number, cor: string, opacidade = 1): string =>
  `<stop offset="${onde}" stop-color="${cor}" stop-opacity="${opacidade}"/>`

const vertical = (id: string, ...paradas: string[]): string =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${paradas.join('')}</linearGradient>`
/**
 * With no position given, SVG centres the gradient on the shape and ends it at the edge, so
 * offsets read as shares of the radius.
 */
const radial = (id: string, ...paradas: string[]): string =>
  `<radialGradient id="${id}">${paradas.join('')}</radialGradient>`

/** Num carro escuro, a mesma luz faria manchas brancas. */
export function gradientesDoDesenho(carroEscuro: boolean): string {
  // Dims only the white stops laid over the paint: 0.5 becomes 0.275 and 0.7 becomes 0.385. The
  // black ones keep their strength.
  const luz = carroEscuro ? 0.55 : 1
  // The clara filter at the end forces red, green and blue to 1 and keeps alpha, which turns
  // whatever uses it into a white silhouette.
  return [
    vertical('luz', parada(0, '#fff', 0.5 * luz), parada(0.45, '#fff', 0), parada(1, '#000', 0.28)),
    vertical(
      'horizonte',
      parada(0, '#fff', 0),
      parada(0.5, '#fff', 0.34 * luz),
      parada(0.56, '#000', 0.1),
      parada(1, '#000', 0),
    ),
    vertical('brilho', parada(0, '#fff', 0.7 * luz), parada(1, '#fff', 0)),
    vertical('vidro', parada(0, '#3b4a5c'), parada(0.5, '#1d2733'), parada(1, '#33404f')),
    vertical('plastico', parada(0, '#3a4048'), parada(1, '#1c2025')),
    radial('pneu', parada(0.7, '#2a2d31'), parada(1, '#121315')),
    radial('aro', parada(0, '#f3f5f7'), parada(1, '#aab1ba')),
    vertical('raio', parada(0, '#f4f6f8'), parada(1, '#b6bdc6')),
    radial('freio', parada(0.4, '#8d949c'), parada(1, '#5f666e')),
    radial('caixa', parada(0.8, '#0c0d0f'), parada(1, '#23262a')),
    radial('sombra', parada(0, '#000', 0.3), parada(1, '#000', 0)),
    radial('contato', parada(0, '#000', 0.55), parada(1, '#000', 0)),
    vertical('farol', parada(0, '#fff'), parada(1, '#c9d8e8')),
    vertical('lanterna', parada(0, '#f2545b'), parada(1, '#9d1520')),
    '<filter id="clara"><feColorMatrix values="0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 0 0 0 1 0"/></filter>',
  ].join('')
}

/**
 * Rim radius as a share of the tyre's: a 100-point tyre gets a 62-point alloy rim, while 0.8
 * leaves a thin tyre.
 */
const ARO_DO_PNEU: Readonly<Record<TipoDeRoda, number>> = { liga: 0.62, aco: 0.58, raiada: 0.8, moto: 0.8 }

/**
 * Has no centre on purpose: it is drawn around the origin, and the group in rodaDesenhada moves it
 * into place.
 */
const disco = (raio: number, cheio: string, resto = ''): string =>
  `<circle r="${raio.toFixed(1)}" fill="${cheio}" ${resto}/>`
/**
 * Each copy is drawn pointing up and receives its own angle: 5 gives 0, 72, 144, 216 and 288
 * degrees. Zero gives an empty string.
 */
const naVolta = (raios: number, desenhar: (angulo: number, i: number) => string): string =>
  Array.from({ length: raios }, (_, i) => desenhar((360 * i) / raios, i)).join('')

/**
 * Later strings paint over earlier ones, so the hub comes last to cover the inner ends.
 */
function roda(aro: number, raios: number, tipo: TipoDeRoda): string {
  const cubo = disco(aro * 0.16, '#8b929a')
  if (tipo === 'aco')
    return (
      disco(aro, '#d5dae0') +
      disco(aro * 0.72, '#b9c0c8') +
      naVolta(raios, a => `<circle cy="${-aro * 0.52}" r="${aro * 0.09}" fill="#3a3f45" transform="rotate(${a})"/>`) +
      cubo
    )
  // The stroke is centred on 0.95 of the rim and 0.1 wide, so it spans 0.9 to 1 and hides the
  // outer ends of the spokes.
  const anel = disco(aro * 0.95, 'none', `stroke="url(#aro)" stroke-width="${(aro * 0.1).toFixed(1)}"`)
  if (tipo === 'raiada') {
    // Cada raio cai para o lado contrário do anterior.
    const fio = (a: number, i: number) => {
      // Even spokes lean left and odd ones right. With an odd count the last and the first are
      // both even and lean the same way, so an even count keeps the crossing regular.
      const seno = Math.sin(i % 2 ? 0.35 : -0.35)
      const cosseno = Math.cos(0.35)
      const ponta = `${(aro * 0.95 * seno).toFixed(1)} ${(-aro * 0.95 * cosseno).toFixed(1)}`
      return `<path d="M0 ${-aro * 0.12}L${ponta}" stroke="#c8ced5" stroke-width="1.4" transform="rotate(${a})"/>`
    }
    return disco(aro, '#1a1c1f') + naVolta(raios, fio) + anel + cubo
  }
  // Half the spoke's width near the hub; at the rim it shrinks to 60%. On a 50-point alloy rim
  // that is 13 points wide narrowing to 7.8.
  const largo = aro * (tipo === 'moto' ? 0.07 : 0.13)
  const raio = `M${-largo} ${-aro * 0.2}L${-largo * 0.6} ${-aro * 0.94}H${largo * 0.6}L${largo} ${-aro * 0.2}Z`
  return (
    disco(aro, '#1a1c1f') +
    disco(aro * 0.62, 'url(#freio)') +
    (tipo === 'moto'
      ? ''
      : `<rect x="${aro * 0.3}" y="${-aro * 0.3}" width="${aro * 0.28}" height="${aro * 0.6}" rx="4" fill="#7c2d2d"/>`) +
    naVolta(raios, a => `<path d="${raio}" fill="url(#raio)" transform="rotate(${a})"/>`) +
    anel +
    cubo
  )
}

/** O pneu fica; o que está dentro dele gira quando o carro entra. */
export function rodaDesenhada(x: number, y: number, raioDoPneu: number, raios: number, tipo: TipoDeRoda): string {
  // The highlight ends at (±0.6r, -0.7r), about 0.92r from the hub, which is why its arc uses that
  // radius and follows the tyre. The translate sits on an outer group because a CSS transform
  // replaces the element's own transform attribute: animating that group would throw the wheel to
  // the origin.
  const r = raioDoPneu
  return (
    `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)})">` +
    disco(r, 'url(#pneu)') +
    disco(r * 0.86, 'none', 'stroke="#3c4046" stroke-width="1"') +
    `<path d="M${-r * 0.6} ${-r * 0.7}A${r * 0.92} ${r * 0.92} 0 0 1 ${r * 0.6} ${-r * 0.7}" fill="none" stroke="#fff" stroke-opacity="0.14" stroke-width="3"/>` +
    `<g class="aro">${roda(r * ARO_DO_PNEU[tipo], raios, tipo)}</g></g>`
  )
}

/**
 * Car and wheels share duration and easing so they stop together, and the logo waits 1.6s, just
 * after that. The keyframes lead to the normal drawing, so with reduced motion everything simply
 * appears in place.
 */
export const animacaoDoDesenho = (): string =>
  '@media (prefers-reduced-motion: no-preference) {' +
  '.carro{animation:entrar 1.5s cubic-bezier(.2,.7,.3,1) both}' +
  '.aro{animation:girar 1.5s cubic-bezier(.2,.7,.3,1) both}' +
  '.logo{animation:pousar .6s 1.6s both;transform-box:fill-box;transform-origin:center}' +
  '@keyframes entrar{from{transform:translateX(-1100px)}}' +
  '@keyframes girar{from{transform:rotate(-1080deg)}}' +
  '@keyframes pousar{from{opacity:0;transform:scale(1.5)}70%{opacity:1;transform:scale(.97)}to{transform:scale(1)}}}'

/**
 * How far down from the top of the body each stripe starts, as a share of its height.
 */
const ALTURAS_DA_ASA = [0.36, 0.49, 0.62, 0.75, 0.88]

/** Cortada pelo corpo do carro, quem a desenha. */
export function faixaDaPintura(
  faixa: FaixaDaPintura,
  { comprimento, ombro, asa, px, py, corpo }: MoldeDoVeiculo,
  cor: string,
): string {
  if (faixa === 'listra') {
    const linha = (abaixo: number): Ponto[] => ombro.map(([x, y]) => [px(x), py(y) + ALTURA * abaixo])
    // The lower edge is reversed so the outline goes forward and comes back; otherwise it would
    // cross itself. The two edges sit 15.4 and 37.4 points below the shoulder, a band 22 points
    // thick on any vehicle.
    const pontos = [...linha(0.035), ...linha(0.085).reverse()]
    // The two ends of each edge, kept as corners: 0, 3, 4 and 7 for a four-point shoulder.
    const pontas = [0, ombro.length - 1, ombro.length, pontos.length - 1]
    return `<path d="${caminhoSuave(pontos, pontas)}" fill="${cor}"/>`
  }
  if (faixa !== 'asa') return ''
  const alto = Math.max(...corpo.map(([, y]) => y))
  const xDaPonta = px(asa[0])
  const yDaPonta = py(asa[1])
  // Starts 30 points past the nose so that the clip by the body cuts off the blunt ends.
  const frente = px(comprimento) + 30
  return ALTURAS_DA_ASA.map((altura, i) => {
    // The stripes get thinner downwards, from about 14.8 points to 8.9.
    const largura = ALTURA * 0.028 * (1.2 - 0.12 * i)
    const y = py(alto * (1 - altura))
    // A triangle, wide at the nose and closing to a point near asa; each next tip moves 14 points
    // forward and 5 down, so the tips fan out instead of piling up.
    const cunha: Ponto[] = [
      [frente, y - largura / 2],
      [frente, y + largura / 2],
      [xDaPonta + i * 14, yDaPonta + (i - 2) * 5],
    ]
    return `<path d="${poligonoArredondado(cunha, 1)}" fill="${cor}"/>`
  }).join('')
}
