/*
 * Builds the triangles of the car from the cross-sections in `../forma`, split by part.
 * `malhaDasPartes` lays a grid of slices over a surface, asks `parteDe` who owns each cell and
 * gives every part its own vertices, plus the seam lines between parts. `malhaDaLataria` and
 * `malhaDaCabine` feed it the body and the cabin, and `faixaNaLataria` cuts a strip lying just
 * above the body. They share one order, x rising and `t` going from the left side over the top to
 * the right, and the outward side of the triangles depends on it.
 */
import type { PontoNoCarro } from '../../tipos'
import { altoDaLataria, baixoDaLataria, FORMA, meiaLargura, secaoDaCabine, secaoDaLataria } from '../forma'
import { parteDoLado } from '../vistas'

const { cortes, meioComprimento, ombro, vidro, calha, colunaB } = FORMA

/** Uma fatia do carro: `aberta` encolhe-a até fechar a ponta. */
interface Estacao {
  x: number
  aberta: number
}

interface Superficie {
  estacoes: readonly Estacao[]
  divisoes: number
  /**
   * `t` runs from 0 to 1 across the slice: the left side, with negative z, is below 0.5 and the
   * right side above it.
   */
  ponto: (estacao: Estacao, t: number) => PontoNoCarro
  parteDe: (centro: PontoNoCarro, t: number) => string
}

export interface MalhaDaParte {
  posicoes: number[]
  indices: number[]
}

/** Mais fatias nas pontas, onde o carro se curva. */
function distribuicaoSuave(de: number, ate: number, partes: number): number[] {
  return Array.from({ length: partes + 1 }, (_, i) => {
    // The cosine packs slices at the ends and the straight share keeps them from getting too thin
    // there. The first tenth of the steps covers about 0.051 of the length.
    const r = i / partes
    return de + (ate - de) * (0.35 * r + 0.65 * (0.5 - 0.5 * Math.cos(Math.PI * r)))
  })
}

const menos = (a: PontoNoCarro, b: PontoNoCarro): PontoNoCarro => [a[0] - b[0], a[1] - b[1], a[2] - b[2]]
const vezes = ([ax, ay, az]: PontoNoCarro, [bx, by, bz]: PontoNoCarro): PontoNoCarro => [
  ay * bz - az * by,
  az * bx - ax * bz,
  ax * by - ay * bx,
]

/** O ponto um pouco para fora da superfície, ou ele mesmo onde ela não tem um lado de fora. */
export function levantar(ponto: PontoNoCarro, aoLongo: PontoNoCarro, atraves: PontoNoCarro, quanto: number) {
  // The order of the product matters: across times along points out of the car, while the reverse
  // would sink the point into it.
  const normal = vezes(atraves, aoLongo)
  const quadrado = normal.reduce((soma, eixo) => soma + eixo * eixo, 0)
  // At a closed tip the neighbours coincide and the normal is zero; the factor 0 avoids dividing
  // by it.
  const fator = quadrado < 1e-12 ? 0 : quanto / Math.sqrt(quadrado)
  return ponto.map((eixo, i) => eixo + normal[i]! * fator) as PontoNoCarro
}

const LEVANTE_DA_COSTURA = 0.003

/** Reparte uma superfície pelas partes do carro. As costuras são os riscos entre duas delas. */
function malhaDasPartes({ estacoes, divisoes, ponto, parteDe }: Superficie) {
  const grade = estacoes.map(estacao => Array.from({ length: divisoes + 1 }, (_, j) => ponto(estacao, j / divisoes)))
  const em = (i: number, j: number): PontoNoCarro => grade[i]![j]!
  const partes = new Map<string, MalhaDaParte & { postos: Map<number, number> }>()
  const vertice = (parte: ReturnType<typeof daParte>, i: number, j: number): number => {
    // One number per grid point: with 64 divisions, slice 2 and place 3 give 2 * 65 + 3 = 133.
    // Cells of the same part reuse the vertex, which smooths the shading. Different parts get
    // copies, so a part's border has a triangle on one side only, and that is what the outline of
    // the chosen part looks for.
    const chave = i * (divisoes + 1) + j
    const posto = parte.postos.get(chave)
    if (posto !== undefined) return posto
    const novo = parte.posicoes.length / 3
    parte.posicoes.push(...em(i, j))
    parte.postos.set(chave, novo)
    return novo
  }
  function daParte(id: string) {
    let parte = partes.get(id)
    if (!parte) {
      parte = { posicoes: [], indices: [], postos: new Map() }
      partes.set(id, parte)
    }
    return parte
  }
  // One row for each gap between slices, hence one fewer than the slices. The cell goes whole to
  // the owner of its centre.
  const donos = estacoes.slice(1).map((_, i) =>
    Array.from({ length: divisoes }, (_, j) => {
      const cantos = [em(i, j), em(i + 1, j), em(i, j + 1), em(i + 1, j + 1)]
      const centro = [0, 1, 2].map(eixo => cantos.reduce((soma, canto) => soma + canto[eixo]! / 4, 0)) as PontoNoCarro
      const id = parteDe(centro, (j + 0.5) / divisoes)
      const parte = daParte(id)
      const [a, b, c, d] = [
        vertice(parte, i, j),
        vertice(parte, i, j + 1),
        vertice(parte, i + 1, j),
        vertice(parte, i + 1, j + 1),
      ]
      // Both triangles share the diagonal b-c and turn the same way, facing out as in `levantar`.
      parte.indices.push(a, b, c, b, d, c)
      return id
    }),
  )
  const costuras: number[] = []
  const levantado = (i: number, j: number): PontoNoCarro => {
    // On the first and last slices a neighbour is missing, so the point itself takes its place.
    const aoLongo = menos(em(Math.min(i + 1, estacoes.length - 1), j), em(Math.max(i - 1, 0), j))
    const atraves = menos(em(i, Math.min(j + 1, divisoes)), em(i, Math.max(j - 1, 0)))
    return levantar(em(i, j), aoLongo, atraves, LEVANTE_DA_COSTURA)
  }
  const costurar = (de: readonly [number, number], ate: readonly [number, number]) => {
    const a = levantado(...de)
    const b = levantado(...ate)
    // A squared length: where the tip closes, the two ends fall together and the seam would be a
    // dot.
    if (menos(a, b).reduce((soma, eixo) => soma + eixo * eixo, 0) > 1e-10) costuras.push(...a, ...b)
  }
  for (const [i, fila] of donos.entries())
    for (const [j, id] of fila.entries()) {
      // Looking only ahead, to the next place and the next slice, draws each border once.
      if (j + 1 < divisoes && fila[j + 1] !== id) costurar([i, j + 1], [i + 1, j + 1])
      if (donos[i + 1] && donos[i + 1]![j] !== id) costurar([i + 1, j], [i + 1, j + 1])
    }
  return { partes: new Map<string, MalhaDaParte>(partes), costuras }
}

const doLado = (parte: string, z: number): string => parteDoLado(parte, z < 0 ? 'esquerda' : 'direita')

function parteDaLataria([x, , z]: PontoNoCarro, t: number): string {
  const { altura } = secaoDaLataria(x, t)
  // The tests go from front to back and each relies on the earlier ones having failed. Past the
  // front cut, a height of 0.6 is bumper and 0.7 is bonnet.
  if (x > cortes.parachoqueD) return altura < 0.66 ? 'parachoque_dianteiro' : 'capo'
  if (x < cortes.parachoqueT) return altura < 0.6 ? 'parachoque_traseiro' : 'tampa_traseira'
  if (Math.abs(z) <= ombro * meiaLargura(x)) {
    if (x > cortes.paralama) return 'capo'
    return x < cortes.cabineTras ? 'tampa_traseira' : 'enfeite_carroceria'
  }
  if (x > cortes.paralama) return doLado('paralama_dianteiro', z)
  if (x > cortes.colunaB) return doLado('porta_dianteira', z)
  return doLado(x > cortes.portaT ? 'porta_traseira' : 'lateral_traseira', z)
}

export function parteDaCabine([x]: PontoNoCarro, t: number): string {
  // Distance to the nearer lower edge, so both sides share the same limits: 0.1 and 0.9 both give
  // 0.1, and `lado` tells them apart.
  const beirada = Math.min(t, 1 - t)
  const lado = t < 0.5 ? -1 : 1
  if (beirada < vidro) {
    if (x >= colunaB[0] && x <= colunaB[1]) return 'enfeite_coluna'
    if (x > colunaB[1]) return x > cortes.cabineFrente - 0.03 ? 'enfeite_carroceria' : doLado('vidro_dianteiro', lado)
    return x < cortes.cabineTras + 0.16 ? 'enfeite_carroceria' : doLado('vidro_traseiro', lado)
  }
  if (beirada < calha) return 'enfeite_carroceria'
  if (x > cortes.parabrisaTopo) return 'parabrisa'
  return x < cortes.vigiaTopo ? 'vigia' : 'teto'
}

const inteira = (x: number): Estacao => ({ x, aberta: 1 })
/** A ponta do carro fecha-se sobre o meio da última fatia. */
const ponta = (x: number): Estacao[] =>
  [0.96, 0.8, 0.4, 0].map((aberta, i) => ({ x: x * (1 + 0.002 * (i + 1)), aberta }))

function pontoDaLataria({ x, aberta }: Estacao, t: number): PontoNoCarro {
  const { y, z } = secaoDaLataria(x, t)
  // Heights shrink towards the middle of the slice and widths towards 0. At `aberta` 0.4, 40% is
  // left; at 0 every `t` gives the same point and the shell is closed.
  const meio = (altoDaLataria(x) + baixoDaLataria(x)) / 2
  return [x, meio + (y - meio) * aberta, z * aberta]
}

/** Também os cortes são fatias: uma porta acaba onde acaba, e não na fatia mais perto. */
const comOsCortes = (xs: readonly number[]): number[] =>
  [...new Set([...xs, ...Object.values(cortes), ...colunaB])]
    .filter(x => x >= xs[0]! && x <= xs.at(-1)!)
    .sort((a, b) => a - b)

/**
 * The rear tip is reversed because `ponta` lists slices from the body outwards, while x must rise
 * along the whole list.
 */
export const malhaDaLataria = () =>
  malhaDasPartes({
    estacoes: [
      ...ponta(-meioComprimento).reverse(),
      ...comOsCortes(distribuicaoSuave(-meioComprimento, meioComprimento, 72)).map(inteira),
      ...ponta(meioComprimento),
    ],
    divisoes: 64,
    ponto: pontoDaLataria,
    parteDe: parteDaLataria,
  })

/**
 * No tips here: the cabin is open at both ends. The cuts that fall outside its length are dropped
 * by `comOsCortes`.
 */
export const malhaDaCabine = () =>
  malhaDasPartes({
    estacoes: comOsCortes(distribuicaoSuave(cortes.cabineTras, cortes.cabineFrente, 56)).map(inteira),
    divisoes: 72,
    ponto({ x }, t) {
      const { y, z } = secaoDaCabine(x, t)
      return [x, y, z]
    },
    parteDe: parteDaCabine,
  })

/** Onde uma função que só sobe, ou só desce, passa pelo valor. */
function bisseccao(funcao: (t: number) => number, valor: number): number {
  // Only the left half is searched, since over the whole slice the height goes up and comes down
  // again. Thirty halvings leave an error below 1e-9. A value that is never reached ends at 0 or
  // 0.5, without failing.
  let [de, ate] = [0, 0.5]
  const sobe = funcao(ate) > funcao(de)
  for (let i = 0; i < 30; i++) {
    const meio = (de + ate) / 2
    if (funcao(meio) < valor === sobe) de = meio
    else ate = meio
  }
  return (de + ate) / 2
}

interface FaixaDoCorpo {
  x: readonly [number, number]
  y: readonly [number, number]
  /**
   * Distances from the middle of the car, positive on both sides; `lado` gives the sign.
   */
  z: readonly [number, number]
  lado: -1 | 1
}

const PASSOS_DA_FAIXA = 48
const DIVISOES_DA_FAIXA = 18

/** Um pedaço colado por cima do corpo, como um farol; nulo quando não cabe nele. */
export function faixaNaLataria({ x: [x0, x1], y, z, lado }: FaixaDoCorpo): MalhaDaParte | null {
  const xs = Array.from({ length: PASSOS_DA_FAIXA + 1 }, (_, i) => x0 + ((x1 - x0) * i) / PASSOS_DA_FAIXA)
  const limites = xs.map((x): [number, number] | null => {
    const altura = (t: number) => secaoDaLataria(x, t).y
    const largura = (t: number) => Math.abs(secaoDaLataria(x, t).z)
    // From the lower outer corner to the upper inner one: `t` must satisfy the height and the
    // width at once. If nothing is left between them, this slice has no strip.
    const de = Math.max(bisseccao(altura, y[0]), bisseccao(largura, z[1]))
    const ate = Math.min(bisseccao(altura, y[1]), bisseccao(largura, z[0]))
    return ate > de ? [de, ate] : null
  })
  const primeiro = limites.find(limite => limite !== null)
  if (!primeiro) return null
  const ponto = (x: number, t: number): PontoNoCarro => {
    const secao = secaoDaLataria(x, t)
    return [x, secao.y, secao.z]
  }
  const posicoes = xs.flatMap((x, i) => {
    // A slice without a strip shrinks to a single point, so the grid keeps its size and the
    // indices below stay regular.
    const [de, ate] = limites[i] ?? [primeiro[0], primeiro[0]]
    return Array.from({ length: DIVISOES_DA_FAIXA + 1 }, (_, j) => {
      const t = de + ((ate - de) * j) / DIVISOES_DA_FAIXA
      const aqui = ponto(x, t)
      const fora = levantar(aqui, menos(ponto(x + 0.01, t), aqui), menos(ponto(x, t + 0.002), aqui), 0.0025)
      // Computed on the left half and mirrored for the right. Mirroring turns the triangles inside
      // out, which is why the indices below change order with `lado`.
      return [fora[0], fora[1], lado < 0 ? fora[2] : -fora[2]]
    }).flat()
  })
  const indices: number[] = []
  for (let i = 0; i < PASSOS_DA_FAIXA; i++)
    for (let j = 0; j < DIVISOES_DA_FAIXA; j++) {
      const a = i * (DIVISOES_DA_FAIXA + 1) + j
      const c = a + DIVISOES_DA_FAIXA + 1
      indices.push(...(lado < 0 ? [a, a + 1, c, a + 1, c + 1, c] : [a, c, a + 1, a + 1, c, c + 1]))
    }
  return { posicoes, indices }
}
