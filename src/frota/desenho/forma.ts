import { interpolacaoMonotona } from './interpolacao'

type Faixa = readonly [de: number, ate: number]

/** As medidas do carro que se desenha, em metros e no referencial dele (`PontoNoCarro`). */
export const FORMA = {
  meioComprimento: 2.2,
  /** Onde uma parte acaba e a seguinte começa, ao longo do carro. */
  cortes: {
    parachoqueD: 1.74,
    paralama: 0.9,
    colunaB: -0.06,
    portaT: -0.92,
    parachoqueT: -1.74,
    cabineFrente: 1.16,
    parabrisaTopo: 0.36,
    vigiaTopo: -0.98,
    cabineTras: -1.62,
  },
  colunaB: [-0.11, -0.01] as Faixa,
  farol: { x: 1.78, y: [0.58, 0.74] as Faixa, z: [0.42, 0.8] as Faixa },
  lanterna: { x: -1.9, y: [0.64, 0.82] as Faixa, z: [0.42, 0.8] as Faixa },
  retrovisor: { x: [0.7, 0.88] as Faixa, y: [0.9, 1.03] as Faixa, saida: 0.17 },
  rodas: { dianteira: 1.34, traseira: -1.32, centroY: 0.32, raio: 0.32, raioAro: 0.21 },
  /** Até onde vai o alto do carro, como fração da meia largura; daí para fora é o lado. */
  ombro: 0.86,
  linhaDoParachoque: { frente: 0.52, tras: 0.5 },
  grade: { y: [0.58, 0.69] as Faixa, z: 0.36 },
  tomadaDeAr: { y: [0.29, 0.37] as Faixa, z: 0.52 },
  /** Em que altura da cabine acaba o vidro do lado e começa o teto, como parâmetro de `secaoDaCabine`. */
  vidro: 0.25,
  calha: 0.29,
  alturaLateral: 1.52,
  meiaLarguraDeCima: 1.07,
} as const

/** Quanto mais perto de zero, mais quadrada é a seção. */
const QUINA_DA_LATARIA = 0.42
const QUINA_DA_CABINE = 0.55

const { cabineFrente, cabineTras, parabrisaTopo, vigiaTopo } = FORMA.cortes

export const meiaLargura = interpolacaoMonotona([
  [-2.2, 0.7],
  [-2.1, 0.8],
  [-1.7, 0.87],
  [-0.8, 0.89],
  [0.6, 0.89],
  [1.5, 0.87],
  [1.95, 0.81],
  [2.12, 0.74],
  [2.2, 0.66],
])

/** O alto do capô, do corpo sob a cabine e da tampa traseira. */
export const altoDaLataria = interpolacaoMonotona([
  [-2.2, 0.8],
  [-2.14, 0.93],
  [-1.9, 0.99],
  [-1.3, 1.02],
  [0.2, 0.99],
  [1.05, 0.95],
  [1.6, 0.87],
  [2, 0.79],
  [2.14, 0.75],
  [2.2, 0.7],
])

export const baixoDaLataria = interpolacaoMonotona([
  [-2.2, 0.4],
  [-2.05, 0.3],
  [-1.6, 0.22],
  [1.6, 0.2],
  [2.05, 0.22],
  [2.2, 0.25],
])

/** `t` vai de um lado ao outro do carro, por cima: 0 é a base à esquerda, 0,5 o meio do alto e 1 a base à direita. */
export function secaoDaLataria(x: number, t: number): { y: number; z: number; altura: number } {
  const altura = Math.sin(Math.PI * Math.min(1, Math.max(0, t))) ** QUINA_DA_LATARIA
  const cosseno = Math.cos(Math.PI * t)
  const baixo = baixoDaLataria(x)
  return {
    y: baixo + (altoDaLataria(x) - baixo) * altura,
    z: -Math.sign(cosseno) * meiaLargura(x) * Math.abs(cosseno) ** QUINA_DA_LATARIA,
    altura,
  }
}

/** Até onde a seção do corpo chega para o lado, a esta altura do chão. */
export function meiaLarguraNaAltura(x: number, y: number): number {
  const baixo = baixoDaLataria(x)
  const altura = Math.min(1, Math.max(0, (y - baixo) / (altoDaLataria(x) - baixo)))
  return meiaLargura(x) * (1 - altura ** (2 / QUINA_DA_LATARIA)) ** (QUINA_DA_LATARIA / 2)
}

/** Onde o lado do carro vira para cima: divide as portas do que está no alto, e é onde assenta a cabine. */
const ALTURA_DO_OMBRO = Math.sqrt(1 - FORMA.ombro ** (2 / QUINA_DA_LATARIA)) ** QUINA_DA_LATARIA
export const linhaDeCintura = (x: number): number => {
  const baixo = baixoDaLataria(x)
  return baixo + (altoDaLataria(x) - baixo) * ALTURA_DO_OMBRO
}

export const teto = interpolacaoMonotona([
  [cabineTras, altoDaLataria(cabineTras)],
  [vigiaTopo, 1.39],
  [-0.5, 1.47],
  [0, 1.475],
  [parabrisaTopo, 1.42],
  [cabineFrente, altoDaLataria(cabineFrente)],
])

/** Como `secaoDaLataria`, sobre a linha de cintura. */
export function secaoDaCabine(x: number, t: number): { y: number; z: number } {
  const cintura = linhaDeCintura(x)
  const cosseno = Math.cos(Math.PI * t)
  return {
    y: cintura + (teto(x) - cintura) * Math.sin(Math.PI * Math.min(1, Math.max(0, t))) ** QUINA_DA_CABINE,
    z: -Math.sign(cosseno) * meiaLargura(x) * FORMA.ombro * Math.abs(cosseno) ** QUINA_DA_CABINE,
  }
}
