/*
 * Holds the side profile of each vehicle shape in metres and turns it into a mould that can also
 * place those metres on a 1000 by 440 image. MEDIDAS has the raw shapes, molde adds the id, the
 * scale and the px and py converters, and MOLDES keeps the results, built once when the module
 * loads. moldeDoVeiculo then picks one of these shared objects, so a caller that changed a mould
 * would change it for every vehicle using it. Coordinates stay in metres until someone passes them
 * through px or py.
 */
import type { Veiculo } from '../../tipos'
import type { Ponto } from './caminhos'

export type TipoDeRoda = 'liga' | 'aco' | 'raiada' | 'moto'

/**
 * Both x and raio are in metres, like the body, and need the mould's conversion before drawing.
 */
interface Roda {
  x: number
  raio: number
  /**
   * How many times the wheel's motif repeats around the hub: spokes for most types, but round
   * holes for 'aco', so the van's 8 means eight holes.
   */
  raios: number
  tipo: TipoDeRoda
}

/** O lado de um veículo com a frente à direita, em metros a partir da traseira e do chão. */
interface Medidas {
  nome: string
  /**
   * Decides both the scale and the centring in molde, and where the wing stripes start in
   * faixaDaPintura, so it has to agree with the front end of corpo.
   */
  comprimento: number
  /**
   * On the cars the points go from the bottom of the tail, over the roof, to the bottom of the
   * nose. The motorcycle's list runs forward along the top and comes back underneath.
   */
  corpo: readonly Ponto[]
  /**
   * Positions in corpo, not coordinates. Adding or removing a body point shifts them: the sedan
   * has 13 points, so its last one is 12, while the hatch has 12 and ends at 11. The suv sets no
   * quinas and keeps the hatch's [0, 11], which fits because its body also has 12 points.
   */
  quinas: readonly number[]
  /**
   * One outline per window; the motorcycle has an empty list, so readers must accept zero windows.
   */
  janelas: readonly (readonly Ponto[])[]
  /** A linha do ombro, de trás para a frente: a listra segue por baixo dela. */
  ombro: readonly Ponto[]
  /** Onde a faixa em asa acaba. */
  asa: Ponto
  /**
   * Rear wheel first, then the front one, in the order that the rodas helper produces.
   */
  rodas: readonly Roda[]
  farol: readonly Ponto[]
  lanterna: readonly Ponto[]
  /** As divisas das portas, de cima a baixo. */
  portas: readonly (readonly [Ponto, Ponto])[]
  macanetas: readonly Ponto[]
  /** O garfo, o guidão e a balança de uma moto. */
  hastes?: readonly (readonly [Ponto, Ponto])[]
}

/**
 * Size of the image in its own points; the stripe thicknesses in pecas.ts are shares of ALTURA,
 * not of the vehicle.
 */
export const LARGURA = 1000
export const ALTURA = 440
/**
 * Height zero in metres lands on this image row, which leaves 40 points below the wheels.
 */
const CHAO = 400
/**
 * Margin kept at each end of a vehicle at least 3 m long; a shorter one gets more.
 */
const FOLGA = 40

export interface MoldeDoVeiculo extends Medidas {
  id: string
  generico: boolean
  /** De metros para pontos da imagem. */
  px: (x: number) => number
  py: (y: number) => number
  /**
   * Points per metre. Use it for lengths such as a wheel radius, because px would also add the
   * left margin: 0.32 m on the hatch is about 74.5 points.
   */
  escala: number
}

/**
 * Both wheels share radius, spokes and type; rodas(0.72, 3.18) gives two 0.32 m 'liga' wheels with
 * 5 spokes.
 */
const rodas = (traseira: number, dianteira: number, raio = 0.32, tipo: TipoDeRoda = 'liga', raios = 5): Roda[] =>
  [traseira, dianteira].map(x => ({ x, raio, raios, tipo }))

/**
 * The other shapes spread this one and override what differs, so a field left out there silently
 * takes the hatch's value, and a change here can reach them.
 */
const HATCH: Medidas = {
  nome: 'hatch',
  comprimento: 3.95,
  corpo: [
    [0.06, 0.26],
    [0.03, 0.62],
    [0.1, 0.98],
    [0.34, 1.36],
    [0.7, 1.47],
    [1.5, 1.51],
    [2.2, 1.42],
    [2.84, 1.04],
    [3.5, 0.9],
    [3.84, 0.72],
    [3.92, 0.46],
    [3.86, 0.24],
  ],
  quinas: [0, 11],
  janelas: [
    [
      [0.42, 1.04],
      [0.58, 1.33],
      [1.5, 1.41],
      [1.5, 1.02],
    ],
    [
      [1.58, 1.02],
      [1.58, 1.41],
      [2.14, 1.34],
      [2.62, 1.01],
    ],
  ],
  ombro: [
    [0.1, 0.94],
    [1.5, 0.97],
    [2.8, 0.95],
    [3.7, 0.8],
  ],
  asa: [1.1, 0.66],
  rodas: rodas(0.72, 3.18),
  farol: [
    [3.45, 0.84],
    [3.8, 0.72],
    [3.86, 0.62],
    [3.5, 0.68],
  ],
  lanterna: [
    [0.07, 0.96],
    [0.3, 0.94],
    [0.26, 0.76],
    [0.05, 0.72],
  ],
  portas: [
    [
      [1.54, 1.42],
      [1.54, 0.28],
    ],
    [
      [2.66, 0.98],
      [2.6, 0.28],
    ],
  ],
  macanetas: [
    [1.3, 0.88],
    [2.3, 0.88],
  ],
}

/**
 * generico and hatch are the same measurements under two ids; molde tells them apart through its
 * generico flag. In the motorcycle, the first and third hastes start at the wheel centres, (1.7,
 * 0.31) and (0.34, 0.31), so moving a wheel or changing its radius means moving them too.
 */
const MEDIDAS = {
  generico: HATCH,
  hatch: HATCH,
  seda: {
    ...HATCH,
    nome: 'sedã',
    comprimento: 4.45,
    corpo: [
      [0.06, 0.26],
      [0.02, 0.6],
      [0.06, 0.94],
      [0.3, 1.03],
      [0.78, 1.06],
      [1.3, 1.38],
      [1.8, 1.46],
      [2.5, 1.42],
      [3.2, 1.04],
      [3.95, 0.9],
      [4.32, 0.72],
      [4.42, 0.46],
      [4.36, 0.24],
    ],
    quinas: [0, 12],
    janelas: [
      [
        [1, 1.05],
        [1.4, 1.32],
        [1.9, 1.37],
        [1.9, 1.03],
      ],
      [
        [1.98, 1.03],
        [1.98, 1.37],
        [2.46, 1.33],
        [2.98, 1.02],
      ],
    ],
    ombro: [
      [0.08, 0.92],
      [1.9, 0.97],
      [3.2, 0.95],
      [4.2, 0.8],
    ],
    asa: [1.3, 0.64],
    rodas: rodas(0.94, 3.6),
    farol: [
      [3.92, 0.84],
      [4.28, 0.72],
      [4.34, 0.62],
      [3.98, 0.68],
    ],
    lanterna: [
      [0.04, 0.94],
      [0.36, 0.94],
      [0.3, 0.78],
      [0.03, 0.74],
    ],
    portas: [
      [
        [1.94, 1.38],
        [1.94, 0.28],
      ],
      [
        [3.02, 0.99],
        [2.96, 0.28],
      ],
    ],
    macanetas: [
      [1.7, 0.88],
      [2.7, 0.88],
    ],
  },
  suv: {
    ...HATCH,
    nome: 'utilitário esportivo',
    comprimento: 4.3,
    corpo: [
      [0.06, 0.34],
      [0.03, 0.7],
      [0.08, 1.12],
      [0.26, 1.56],
      [0.6, 1.68],
      [1.7, 1.71],
      [2.4, 1.62],
      [3.02, 1.2],
      [3.8, 1.08],
      [4.18, 0.92],
      [4.26, 0.58],
      [4.2, 0.32],
    ],
    janelas: [
      [
        [0.36, 1.2],
        [0.5, 1.52],
        [1.68, 1.6],
        [1.68, 1.18],
      ],
      [
        [1.76, 1.18],
        [1.76, 1.6],
        [2.34, 1.53],
        [2.82, 1.17],
      ],
    ],
    ombro: [
      [0.08, 1.1],
      [1.7, 1.13],
      [3, 1.11],
      [4, 0.98],
    ],
    asa: [1.2, 0.8],
    rodas: rodas(0.86, 3.46, 0.37),
    farol: [
      [3.76, 1.02],
      [4.14, 0.92],
      [4.2, 0.8],
      [3.82, 0.86],
    ],
    lanterna: [
      [0.07, 1.12],
      [0.26, 1.1],
      [0.24, 0.86],
      [0.04, 0.84],
    ],
    portas: [
      [
        [1.72, 1.62],
        [1.72, 0.38],
      ],
      [
        [2.86, 1.14],
        [2.8, 0.38],
      ],
    ],
    macanetas: [
      [1.48, 1.03],
      [2.5, 1.03],
    ],
  },
  picape: {
    ...HATCH,
    nome: 'picape',
    comprimento: 5,
    corpo: [
      [0.06, 0.42],
      [0.04, 1.06],
      [1.86, 1.08],
      [2, 1.56],
      [2.3, 1.66],
      [2.9, 1.64],
      [3.56, 1.16],
      [4.5, 1.04],
      [4.88, 0.88],
      [4.96, 0.56],
      [4.9, 0.36],
    ],
    quinas: [0, 1, 2, 10],
    janelas: [
      [
        [2.12, 1.14],
        [2.2, 1.52],
        [2.84, 1.54],
        [3.34, 1.14],
      ],
    ],
    ombro: [
      [0.06, 1.02],
      [2, 1.04],
      [3.6, 1.06],
      [4.7, 0.94],
    ],
    asa: [1.6, 0.78],
    rodas: rodas(1.02, 4.02, 0.39, 'liga', 6),
    farol: [
      [4.48, 0.98],
      [4.84, 0.88],
      [4.9, 0.74],
      [4.52, 0.8],
    ],
    lanterna: [
      [0.05, 1.04],
      [0.18, 1.04],
      [0.18, 0.72],
      [0.05, 0.72],
    ],
    portas: [
      [
        [2.06, 1.5],
        [2.04, 0.42],
      ],
      [
        [3.38, 1.1],
        [3.3, 0.42],
      ],
    ],
    macanetas: [[2.24, 0.96]],
  },
  van: {
    ...HATCH,
    nome: 'van',
    comprimento: 5,
    corpo: [
      [0.05, 0.36],
      [0.03, 1],
      [0.07, 1.8],
      [0.26, 2.02],
      [0.9, 2.07],
      [2.4, 2.08],
      [3.4, 2.02],
      [4.1, 1.34],
      [4.66, 1.1],
      [4.92, 0.86],
      [4.96, 0.52],
      [4.9, 0.32],
    ],
    quinas: [0, 11],
    janelas: [
      [
        [3.02, 1.32],
        [3.02, 1.84],
        [3.36, 1.82],
        [3.86, 1.3],
      ],
    ],
    ombro: [
      [0.05, 1.2],
      [2.4, 1.24],
      [4.1, 1.2],
      [4.8, 0.98],
    ],
    asa: [1.5, 0.9],
    rodas: rodas(1.02, 4.06, 0.36, 'aco', 8),
    farol: [
      [4.5, 1.08],
      [4.82, 0.94],
      [4.88, 0.76],
      [4.56, 0.84],
    ],
    lanterna: [
      [0.04, 1.5],
      [0.16, 1.5],
      [0.16, 1.1],
      [0.04, 1.1],
    ],
    portas: [
      [
        [1.6, 1.96],
        [1.6, 0.42],
      ],
      [
        [2.94, 1.96],
        [2.94, 0.42],
      ],
      [
        [3.9, 1.26],
        [3.84, 0.42],
      ],
    ],
    macanetas: [
      [2.72, 1.1],
      [3.14, 1.1],
    ],
  },
  moto: {
    ...HATCH,
    nome: 'motocicleta',
    comprimento: 2.05,
    corpo: [
      [0.16, 0.78],
      [0.3, 0.86],
      [0.72, 0.76],
      [0.92, 0.98],
      [1.24, 1.02],
      [1.42, 0.9],
      [1.36, 0.66],
      [1.16, 0.42],
      [0.74, 0.4],
      [0.6, 0.62],
    ],
    quinas: [0, 2],
    janelas: [],
    ombro: [
      [0.72, 0.76],
      [1, 0.92],
      [1.4, 0.9],
    ],
    asa: [0.9, 0.68],
    rodas: rodas(0.34, 1.7, 0.31, 'moto', 5),
    farol: [
      [1.46, 1.0],
      [1.58, 0.96],
      [1.58, 0.84],
      [1.46, 0.84],
    ],
    lanterna: [
      [0.12, 0.82],
      [0.2, 0.84],
      [0.22, 0.76],
      [0.14, 0.74],
    ],
    portas: [],
    macanetas: [],
    hastes: [
      [
        [1.7, 0.31],
        [1.36, 1.12],
      ],
      [
        [1.36, 1.1],
        [1.2, 1.16],
      ],
      [
        [0.34, 0.31],
        [0.86, 0.46],
      ],
    ],
  },
} satisfies Record<string, Medidas>
/**
 * Comes from the keys above, which satisfies keeps literal; a type annotation of Record<string,
 * Medidas> would widen this to string.
 */
export type DesenhoId = keyof typeof MEDIDAS

function molde([id, medidas]: [string, Medidas]): MoldeDoVeiculo {
  // Uma moto não fica do tamanho de um carro, mas ainda se reconhece.
  const escala = (LARGURA - 2 * FOLGA) / Math.max(medidas.comprimento, 3)
  // Space left on each side to centre the vehicle. The hatch scales by 920 / 3.95, about 232.9,
  // and leaves 40; the 2.05 m motorcycle uses 920 / 3, about 306.7, is 629 wide and leaves about
  // 186.
  const sobra = (LARGURA - medidas.comprimento * escala) / 2
  return {
    ...medidas,
    id,
    generico: id === 'generico',
    escala,
    px: x => sobra + x * escala,
    // Subtracts because image rows grow downwards: the hatch's roof at 1.51 m lands at about row
    // 48.
    py: y => CHAO - y * escala,
  }
}

/**
 * Object.fromEntries forgets the exact keys, so the cast restores them; it holds because the
 * entries come straight from MEDIDAS.
 */
export const MOLDES = Object.fromEntries(Object.entries(MEDIDAS).map(um => [um[0], molde(um)])) as Readonly<
  Record<DesenhoId, MoldeDoVeiculo>
>

/** O desenho escolhido no cadastro ou, sem escolha, o do tipo do veículo. */
export function moldeDoVeiculo({ desenhoId, tipo }: Pick<Veiculo, 'desenhoId' | 'tipo'>): MoldeDoVeiculo {
  // Checks own keys only, so an unknown id, or a name every object inherits such as "toString",
  // falls through to the vehicle type.
  if (Object.hasOwn(MOLDES, desenhoId)) return MOLDES[desenhoId as DesenhoId]
  // A utilitario gets the pickup; the suv shape is reached only by choosing it through desenhoId.
  return { carro: MOLDES.generico, utilitario: MOLDES.picape, van: MOLDES.van, moto: MOLDES.moto }[tipo]
}

/** Os que se escolhem no cadastro, pelo id. */
export const DESENHOS_DO_VEICULO: Readonly<Record<string, string>> = {
  hatch: 'Hatch',
  seda: 'Sedã',
  suv: 'Utilitário esportivo',
  picape: 'Picape',
  van: 'Van',
  moto: 'Motocicleta',
} satisfies Omit<Record<DesenhoId, string>, 'generico'>
