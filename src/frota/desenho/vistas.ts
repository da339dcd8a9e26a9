/*
 * Draws the car flat from five sides, using the curves and measures in FORMA, and converts between
 * a spot on a drawing and a point on the car. On the car, x grows towards the front from the
 * middle, y upwards from the ground, and z is negative on the left. Every view has its own lugar,
 * which turns those metres into centimetres from the top left corner. pontoDoToque and noDesenho
 * repeat the same conversions backwards and forwards, so a change to one lugar has to be made in
 * both. The views are built once, when the module loads.
 */
import { noIntervalo } from '@/data/texto/numeros'
import { PARTES_DO_VEICULO, type ParteId } from '../regras/partesDoVeiculo'
import type { PontoNoCarro } from '../tipos'
import { type Contorno, circulo, entreCurvas, poligono, retangulo, traco } from './contornos'
import {
  altoDaLataria,
  baixoDaLataria,
  FORMA,
  linhaDeCintura,
  meiaLargura,
  meiaLarguraNaAltura,
  secaoDaCabine,
  teto,
} from './forma'
import type { AreaDaParte, Enfeite, PontoNoDesenho, VistaDoCarro, VistaId } from './tipos'

const { cortes, meioComprimento, alturaLateral, meiaLarguraDeCima, ombro, vidro, calha, retrovisor } = FORMA
/** Dos para-choques para dentro, vistos de cima. */
const FIM_DO_PARACHOQUE = 2.04
/**
 * Gap in metres between the glass and the bodywork, 1.2 units in the drawing.
 */
const FOLGA_DO_VIDRO = 0.012

type Lado = 'esquerda' | 'direita'
const LADOS: readonly Lado[] = ['esquerda', 'direita']
/**
 * Multiplying a distance from the centre line by this puts it on the right side of z for that
 * lado, so shapes are written once and mirrored.
 */
const sinal = (lado: Lado): -1 | 1 => (lado === 'esquerda' ? -1 : 1)

/** O nome de uma parte leva o lado no gênero dela: "farol_esquerdo", "porta_dianteira_esquerda". */
export const parteDoLado = (parte: string, lado: Lado): ParteId => {
  // Tries the feminine name first: "porta_dianteira_esquerda" exists and stays, while
  // "farol_esquerda" does not and becomes "farol_esquerdo". The cast checks nothing, so a misspelt
  // part fails later, when area reads its grupo while the module loads.
  const feminina = `${parte}_${lado}`
  return (feminina in PARTES_DO_VEICULO ? feminina : feminina.replace(/a$/, 'o')) as ParteId
}

const area = (parteId: ParteId, { d, caixa }: Contorno, aro?: Contorno): AreaDaParte => ({
  parteId,
  d,
  caixa,
  ...(aro && { dAro: aro.d }),
  grupo: PARTES_DO_VEICULO[parteId].grupo,
})
/**
 * Drops parts whose outline came out empty, so a part can be absent from a view and
 * lugarDoAlfinete has to cope with that.
 */
const comArea = (areas: AreaDaParte[]): AreaDaParte[] => areas.filter(({ d }) => d)

const noVidro = (x: number) => secaoDaCabine(x, vidro)

function vistaLateral(lado: Lado): VistaDoCarro {
  // The nose points left on the left side and right on the right side, as someone standing there
  // sees it. A point 1 m ahead of the middle falls 100 units to one side or the other. Height is
  // subtracted because the drawing grows downwards.
  const lugar = (x: number, y: number): PontoNoDesenho => [
    (lado === 'esquerda' ? meioComprimento - x : x + meioComprimento) * 100,
    (alturaLateral - y) * 100,
  ]
  const entre = (de: number, ate: number, cima: (x: number) => number, baixo: (x: number) => number) =>
    entreCurvas([de, ate], cima, baixo, lugar)
  const doLado = (parte: string) => parteDoLado(parte, lado)
  // Splits the body at the waistline: this takes what lies above it and embaixo what lies below,
  // which is how the bonnet and the wing share a stretch of x without overlapping.
  const noAlto = (parte: ParteId, de: number, ate: number) => area(parte, entre(de, ate, altoDaLataria, linhaDeCintura))
  const embaixo = (parte: ParteId, de: number, ate: number) =>
    area(parte, entre(de, ate, linhaDeCintura, baixoDaLataria))
  // The light is a band between y0 and y1, trimmed to the body, so where the bonnet drops below y1
  // the lamp follows the metal instead of floating above it.
  const luz = (parte: string, de: number, ate: number, [y0, y1]: readonly [number, number]) =>
    area(
      doLado(parte),
      entre(
        de,
        ate,
        x => Math.min(altoDaLataria(x), y1),
        x => Math.max(baixoDaLataria(x), y0),
      ),
    )
  // The lower edge is capped by the glass itself, so near the ends of the cabin, where the glass
  // comes down to the waistline, the window closes to nothing instead of turning inside out.
  const janela = (parte: string, de: number, ate: number) =>
    area(
      doLado(parte),
      entre(
        de,
        ate,
        x => noVidro(x).y,
        x => Math.min(linhaDeCintura(x) + FOLGA_DO_VIDRO, noVidro(x).y),
      ),
    )
  const { rodas, farol, lanterna } = FORMA
  // The outer circle is the tyre and the second one goes to dAro; rodas keeps metres, hence the
  // factor of 100.
  const roda = (eixo: 'dianteira' | 'traseira') => {
    const centro = lugar(rodas[eixo], rodas.centroY)
    return area(doLado(`roda_${eixo}`), circulo(centro, rodas.raio * 100, 48), circulo(centro, rodas.raioAro * 100, 40))
  }
  const raiosEMiolo = (eixo: 'dianteira' | 'traseira'): Enfeite[] => {
    const [cx, cy] = lugar(rodas[eixo], rodas.centroY)
    // Angles start at the top and go clockwise, because sine moves right and the cosine is
    // subtracted from a downward axis.
    const noRaio = (angulo: number, raio: number): PontoNoDesenho => [
      cx + raio * Math.sin(angulo),
      cy - raio * Math.cos(angulo),
    ]
    // Five spokes 72 degrees apart. They run from 5 units to 92% of the rim: raioAro * 92 is the
    // conversion to centimetres and the 0.92 in one step.
    const raios = [0, 1, 2, 3, 4].map(i => (2 * Math.PI * i) / 5)
    return [
      { d: raios.map(a => traco(noRaio(a, 5), noRaio(a, rodas.raioAro * 92))).join(''), tom: 'linha' },
      { d: circulo([cx, cy], 4.5, 24).d, tom: 'escuro' },
    ]
  }
  // corte is the rear edge of the door, so the handle sits 3 to 17 cm ahead of it, 7 cm below the
  // waistline. That is why the calls pass colunaB for the front door and portaT for the rear one.
  const macaneta = (corte: number): Enfeite => {
    const y = linhaDeCintura(corte) - 0.07
    return { d: retangulo(lugar(corte + 0.17, y), lugar(corte + 0.03, y - 0.032), 1.5).d, tom: 'escuro' }
  }
  // The wheels close the list of areas because they overlap the panels below the waistline;
  // painting the list in order leaves them on top.
  return {
    id: lado,
    titulo: lado === 'esquerda' ? 'Lado esquerdo (motorista)' : 'Lado direito (passageiro)',
    largura: meioComprimento * 200,
    altura: alturaLateral * 100,
    fundo: [{ d: entre(cortes.cabineTras, cortes.cabineFrente, teto, linhaDeCintura).d, tom: 'carroceria' }],
    areas: comArea([
      noAlto('capo', cortes.paralama, meioComprimento),
      noAlto('tampa_traseira', -meioComprimento, cortes.cabineTras),
      embaixo('parachoque_dianteiro', cortes.parachoqueD, meioComprimento),
      embaixo(doLado('paralama_dianteiro'), cortes.paralama, cortes.parachoqueD),
      embaixo(doLado('porta_dianteira'), cortes.colunaB, cortes.paralama),
      embaixo(doLado('porta_traseira'), cortes.portaT, cortes.colunaB),
      embaixo(doLado('lateral_traseira'), cortes.parachoqueT, cortes.portaT),
      embaixo('parachoque_traseiro', -meioComprimento, cortes.parachoqueT),
      luz('farol', farol.x, meioComprimento, farol.y),
      luz('lanterna', -meioComprimento, lanterna.x, lanterna.y),
      janela('vidro_dianteiro', FORMA.colunaB[1], cortes.cabineFrente - 0.02),
      janela('vidro_traseiro', cortes.cabineTras + 0.16, FORMA.colunaB[0]),
      area(
        doLado('retrovisor'),
        retangulo(lugar(retrovisor.x[0], retrovisor.y[0]), lugar(retrovisor.x[1], retrovisor.y[1]), 3.5),
      ),
      roda('dianteira'),
      roda('traseira'),
    ]),
    frente: [
      ...raiosEMiolo('dianteira'),
      ...raiosEMiolo('traseira'),
      macaneta(cortes.colunaB),
      macaneta(cortes.portaT),
      { d: entre(...FORMA.colunaB, x => noVidro(x).y, linhaDeCintura).d, tom: 'escuro' },
    ],
  }
}

function vistaDeCima(): VistaDoCarro {
  // Here the drawing's vertical axis is z, with the nose to the left, so the car's left side ends
  // up at the bottom.
  const lugar = (x: number, z: number): PontoNoDesenho => [(meioComprimento - x) * 100, (meiaLarguraDeCima - z) * 100]
  // For parts that cross the centre line: the same curve serves as one edge and, negated, as the
  // other.
  const simetrica = (de: number, ate: number, z: (x: number) => number) => entreCurvas([de, ate], z, x => -z(x), lugar)
  // Where the side turns into the top, as a share of the half width; the bonnet and boot end here
  // and the side strips begin.
  const noOmbro = (x: number) => meiaLargura(x) * ombro
  // The sections are read here on their negative z side, so the sign is flipped to get a half
  // width.
  const naCalha = (x: number) => -secaoDaCabine(x, calha).z
  const doLado = (lado: Lado): AreaDaParte[] => {
    const s = sinal(lado)
    // fora and dentro are positive distances from the centre line; s sends the strip to its side,
    // so the curves below need no left or right version.
    const faixa = (
      parte: string,
      de: number,
      ate: number,
      fora: (x: number) => number,
      dentro: (x: number) => number,
    ) =>
      area(
        parteDoLado(parte, lado),
        entreCurvas([de, ate], fora, dentro, (x, z) => lugar(x, s * z)),
      )
    // From above, doors and wings show only as the narrow strip between the shoulder and the
    // widest line of the body.
    const lateral = (parte: string, de: number, ate: number) => faixa(parte, de, ate, meiaLargura, noOmbro)
    const janela = (parte: string, de: number, ate: number) =>
      faixa(
        parte,
        de,
        ate,
        x => noOmbro(x) - FOLGA_DO_VIDRO,
        x => -noVidro(x).z,
      )
    // comeco is the share of the half width where the lamp begins: 0.62 leaves the middle 62% of
    // the nose free.
    const luz = (parte: string, de: number, ate: number, comeco: number) =>
      faixa(parte, de, ate, meiaLargura, x => meiaLargura(x) * comeco)
    const [x0, x1] = retrovisor.x
    // Starts slightly inside the body, at 97% of the half width by the mirror's middle, so no gap
    // opens between the two.
    const encosto = meiaLargura((x0 + x1) / 2) * 0.97
    return [
      lateral('paralama_dianteiro', cortes.paralama, FIM_DO_PARACHOQUE),
      lateral('porta_dianteira', cortes.colunaB, cortes.paralama),
      lateral('porta_traseira', cortes.portaT, cortes.colunaB),
      lateral('lateral_traseira', -FIM_DO_PARACHOQUE, cortes.portaT),
      janela('vidro_dianteiro', FORMA.colunaB[1], cortes.cabineFrente - 0.02),
      janela('vidro_traseiro', cortes.cabineTras + 0.16, FORMA.colunaB[0]),
      area(
        parteDoLado('retrovisor', lado),
        retangulo(lugar(x0, s * encosto), lugar(x1, s * (encosto + retrovisor.saida)), 4),
      ),
      luz('farol', 1.9, 2.05, 0.62),
      luz('lanterna', -2.05, -1.94, 0.6),
    ]
  }
  return {
    id: 'cima',
    titulo: 'Vista de cima',
    largura: meioComprimento * 200,
    altura: meiaLarguraDeCima * 200,
    fundo: [{ d: simetrica(cortes.cabineTras, cortes.cabineFrente, noOmbro).d, tom: 'carroceria' }],
    areas: comArea([
      area('parachoque_dianteiro', simetrica(FIM_DO_PARACHOQUE, meioComprimento, meiaLargura)),
      area('parachoque_traseiro', simetrica(-meioComprimento, -FIM_DO_PARACHOQUE, meiaLargura)),
      area('capo', simetrica(cortes.paralama, FIM_DO_PARACHOQUE, noOmbro)),
      area('tampa_traseira', simetrica(-FIM_DO_PARACHOQUE, cortes.cabineTras, noOmbro)),
      area('parabrisa', simetrica(cortes.parabrisaTopo, cortes.cabineFrente - 0.01, naCalha)),
      area('teto', simetrica(cortes.vigiaTopo, cortes.parabrisaTopo, naCalha)),
      area('vigia', simetrica(cortes.cabineTras + 0.01, cortes.vigiaTopo, naCalha)),
      ...LADOS.flatMap(doLado),
    ]),
    frente: [],
  }
}

/** A seção mais larga da cabine, e as do corpo que se veem de frente e de trás. */
const MEIO_DA_CABINE = -0.1
/**
 * Positions along the car, in metres from the middle, where the body is cut to obtain its outline
 * for each end view.
 */
const SECAO_QUE_SE_VE = { frente: 1.3, tras: -1.6 } as const

/** O vidro da frente ou de trás: o alto da cabine, fechado logo acima da linha de cintura. */
function painelDeVidro(lugar: (z: number, y: number) => PontoNoDesenho): Contorno {
  // Samples the cabin's arc from calha to 1 - calha, leaving out both gutters: with a calha of 0.1
  // it would go from 0.1 to 0.9 in steps of 0.02.
  const arco = Array.from({ length: 41 }, (_, i) => secaoDaCabine(MEIO_DA_CABINE, calha + ((1 - 2 * calha) * i) / 40))
  const base = linhaDeCintura(MEIO_DA_CABINE) + 0.04
  const meiaBase = -secaoDaCabine(MEIO_DA_CABINE, 0).z * 0.88
  // The arc runs from negative to positive z, so the base has to return from positive to negative
  // or the outline would cross. Narrowing to 94% and lowering by 3.5 cm leaves a rim of cabin
  // around the glass.
  return poligono([
    ...arco.map(({ y, z }) => lugar(z * 0.94, y - 0.035)),
    lugar(meiaBase, base),
    lugar(-meiaBase, base),
  ])
}

function vistaDeFrenteOuTras(id: 'frente' | 'tras'): VistaDoCarro {
  const deFrente = id === 'frente'
  // Quem olha de frente vê o lado direito do carro à sua esquerda.
  const lugar = (z: number, y: number): PontoNoDesenho => [
    (meiaLarguraDeCima + (deFrente ? -z : z)) * 100,
    (alturaLateral - y) * 100,
  ]
  const x = SECAO_QUE_SE_VE[id]
  // The curve runs along height here, not length, so entreCurvas receives y first and the last
  // function swaps the pair for lugar. The same body is cut at different heights: up to the top
  // for the bonnet or boot, and up to the bumper line for the bumper.
  const corpo = (ate: number) =>
    entreCurvas(
      [baixoDaLataria(x), ate],
      y => meiaLarguraNaAltura(x, y),
      y => -meiaLarguraNaAltura(x, y),
      (y, z) => lugar(z, y),
    )
  // The whole arc this time, from one side to the other in 60 steps, as the background the glass
  // sits on.
  const cabine = Array.from({ length: 61 }, (_, i) => secaoDaCabine(MEIO_DA_CABINE, i / 60))
  const [y0, y1] = retrovisor.y
  const encosto = meiaLargura(0.8) * 0.96
  const doLado = (lado: Lado): AreaDaParte[] => {
    const s = sinal(lado)
    const { farol, lanterna } = FORMA
    const [dentro, fora] = farol.z
    // The headlamp is a slanted quadrilateral, its outer top corner 4 cm higher than the inner one
    // and its lower outer corner pulled in 3 cm; the rear lamp is a plain rounded box.
    const luz = deFrente
      ? area(
          parteDoLado('farol', lado),
          poligono([
            lugar(s * dentro, farol.y[1] - 0.04),
            lugar(s * fora, farol.y[1]),
            lugar(s * (fora - 0.03), farol.y[0]),
            lugar(s * dentro, farol.y[0]),
          ]),
        )
      : area(
          parteDoLado('lanterna', lado),
          retangulo(lugar(s * lanterna.z[0], lanterna.y[0]), lugar(s * lanterna.z[1], lanterna.y[1]), 3),
        )
    const espelho = retangulo(lugar(s * encosto, y0), lugar(s * (encosto + retrovisor.saida), y1), 4)
    return [luz, area(parteDoLado('retrovisor', lado), espelho)]
  }
  // Seen from the ends a wheel is only its tread: a box 22 cm wide, standing on the ground and 33
  // cm tall.
  const rodas = LADOS.map(lado =>
    area(
      parteDoLado(deFrente ? 'roda_dianteira' : 'roda_traseira', lado),
      retangulo(lugar(sinal(lado) * 0.64, 0), lugar(sinal(lado) * 0.86, 0.33), 5),
    ),
  )
  // Height of the lower edge of the plate, which is drawn 48 by 12 cm and centred.
  const placa = deFrente ? 0.44 : 0.5
  const escuro = (meia: number, [de, ate]: readonly [number, number], quina: number): Enfeite => ({
    d: retangulo(lugar(-meia, de), lugar(meia, ate), quina).d,
    tom: 'escuro',
  })
  // The bonnet or boot outline covers the whole body height, so the bumper has to come after it in
  // areas to lie over its lower part.
  return {
    id,
    titulo: deFrente ? 'Frente' : 'Traseira',
    largura: meiaLarguraDeCima * 200,
    altura: alturaLateral * 100,
    fundo: [
      { d: poligono(cabine.map(({ y, z }) => lugar(z, y))).d, tom: 'carroceria' },
      { d: corpo(altoDaLataria(x)).d, tom: 'carroceria' },
    ],
    areas: comArea([
      ...rodas,
      area(deFrente ? 'capo' : 'tampa_traseira', corpo(altoDaLataria(x))),
      area(
        deFrente ? 'parachoque_dianteiro' : 'parachoque_traseiro',
        corpo(deFrente ? FORMA.linhaDoParachoque.frente : FORMA.linhaDoParachoque.tras),
      ),
      area(deFrente ? 'parabrisa' : 'vigia', painelDeVidro(lugar)),
      ...LADOS.flatMap(doLado),
    ]),
    frente: [
      ...(deFrente ? [escuro(FORMA.grade.z, FORMA.grade.y, 5), escuro(FORMA.tomadaDeAr.z, FORMA.tomadaDeAr.y, 4)] : []),
      { d: retangulo(lugar(-0.24, placa), lugar(0.24, placa + 0.12), 2).d, tom: 'claro' },
    ],
  }
}

export const VISTAS_DO_CARRO: Readonly<Record<VistaId, VistaDoCarro>> = {
  esquerda: vistaLateral('esquerda'),
  direita: vistaLateral('direita'),
  cima: vistaDeCima(),
  frente: vistaDeFrenteOuTras('frente'),
  tras: vistaDeFrenteOuTras('tras'),
}
/**
 * Follows the order in which the keys are written above, so reordering that object reorders this
 * list.
 */
export const VISTAS = Object.keys(VISTAS_DO_CARRO) as VistaId[]

/** O ponto do carro em que se tocou no desenho. */
export function pontoDoToque(vista: VistaId, [dx, dy]: PontoNoDesenho): PontoNoCarro {
  // A touch beyond the ends of the drawing is pulled back to the car's length instead of producing
  // a point in the air.
  const noCarro = (x: number) => noIntervalo(x, -meioComprimento, meioComprimento)
  const lateral = (z: number) => noIntervalo(z, -1.1, 1.1)
  // Depends on dy being a height, so the top view, where dy measures z, ignores it and asks
  // altoDoCarro.
  const y = noIntervalo(alturaLateral - dy / 100, 0, 1.6)
  // An end view shows no depth, so x is set near the bumper, at 97% of the half length.
  if (vista === 'frente') return [meioComprimento * 0.97, y, lateral(meiaLarguraDeCima - dx / 100)]
  if (vista === 'tras') return [-meioComprimento * 0.97, y, lateral(dx / 100 - meiaLarguraDeCima)]
  if (vista === 'cima') {
    const x = noCarro(meioComprimento - dx / 100)
    return [x, altoDoCarro(x), lateral(meiaLarguraDeCima - dy / 100)]
  }
  const x = noCarro(vista === 'esquerda' ? meioComprimento - dx / 100 : dx / 100 - meioComprimento)
  // A side view says nothing about z, so the point is placed just inside the body's surface at
  // that x. Only 'esquerda' and 'direita' get this far, which is what lets sinal accept vista.
  return [x, y, sinal(vista) * meiaLargura(x) * 0.97]
}

function altoDoCarro(x: number): number {
  // Towards the ends of the cabin the roof curve may be lower than the body, so the higher of the
  // two wins; outside the cabin only the body counts.
  const naCabine = x > cortes.cabineTras && x < cortes.cabineFrente
  return naCabine ? Math.max(altoDaLataria(x), teto(x)) : altoDaLataria(x)
}

/** O contrário de `pontoDoToque`, para pôr um alfinete. */
function noDesenho(vista: VistaId, [x, y, z]: PontoNoCarro): PontoNoDesenho {
  const altura = (alturaLateral - y) * 100
  // Each view drops the coordinate it cannot show, so a point touched on the side also has a place
  // in the top view. The signs must match each lugar: z is subtracted from the front and added
  // from behind.
  const lugares: Record<VistaId, PontoNoDesenho> = {
    esquerda: [(meioComprimento - x) * 100, altura],
    direita: [(x + meioComprimento) * 100, altura],
    cima: [(meioComprimento - x) * 100, (meiaLarguraDeCima - z) * 100],
    frente: [(meiaLarguraDeCima - z) * 100, altura],
    tras: [(meiaLarguraDeCima + z) * 100, altura],
  }
  return lugares[vista]
}

/** Onde a ponta do alfinete fica nesta vista: no ponto tocado, se ele cai na parte, ou no meio dela. */
export function lugarDoAlfinete(vista: VistaDoCarro, parteId: string, ponto?: PontoNoCarro): PontoNoDesenho | null {
  // Takes the first area with that id; a part this view does not show gives null, meaning no pin
  // here.
  const daParte = vista.areas.find(a => a.parteId === parteId)
  if (!daParte) return null
  const [x0, y0, x1, y1] = daParte.caixa
  // NaN makes every comparison below false, so a missing point takes the same path as one outside
  // the box: the centre. A caixa of [10, 20, 50, 40] gives [30, 30]. The test uses the box, not
  // the outline, so a point in a corner of the box but outside the part is kept.
  const [x, y] = ponto ? noDesenho(vista.id, ponto) : [Number.NaN, Number.NaN]
  return x >= x0 && x <= x1 && y >= y0 && y <= y1 ? [x, y] : [(x0 + x1) / 2, (y0 + y1) / 2]
}
