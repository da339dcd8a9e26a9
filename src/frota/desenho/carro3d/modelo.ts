/*
 * Assembles the car as a three.js group and keeps, for each part id, the meshes that can be
 * touched and the materials that can be repainted. `montarCarro` takes the body, cabin and lights
 * from `./malha`, adds mirrors, wheels, grille and plates from simple shapes, and returns `pintar`
 * to recolour one part. What a piece is made of, its `PapelDaPeca`, decides both its material and
 * how it shows a tone. `largarPecas` releases the group at the end.
 */
import {
  BufferGeometry,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  LineBasicMaterial,
  LineSegments,
  type Material,
  Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  RingGeometry,
} from 'three'
import { RoundedBoxGeometry } from 'three/addons/geometries/RoundedBoxGeometry.js'
import { PARTES_DO_VEICULO, type ParteId } from '../../regras/partesDoVeiculo'
import { FORMA, meiaLargura } from '../forma'
import type { TomDaParte } from '../tipos'
import { parteDoLado } from '../vistas'
import { faixaNaLataria, type MalhaDaParte, malhaDaCabine, malhaDaLataria } from './malha'
import { texturaDaPlaca } from './texturas'

/**
 * `pintura` is the base colour, `brilho` and `forca` the light the piece gives off, and `alfinete`
 * the colour of its pin.
 */
interface TintaDoTom {
  pintura: string
  brilho: string
  forca: number
  alfinete: string
}

export const TINTAS: Readonly<Record<TomDaParte, TintaDoTom>> = {
  nao: { pintura: '#e6eaf0', brilho: '#000000', forca: 0, alfinete: '#475569' },
  ok: { pintura: '#6fd9ad', brilho: '#10b981', forca: 0.45, alfinete: '#059669' },
  avaria: { pintura: '#F47272', brilho: '#ef4444', forca: 0.6, alfinete: '#dc2626' },
  nova: { pintura: '#ef4444', brilho: '#ef4444', forca: 0.6, alfinete: '#b91c1c' },
  existente: { pintura: '#f6c453', brilho: '#f59e0b', forca: 0.5, alfinete: '#b45309' },
}

type PapelDaPeca =
  'pintura' | 'vidro' | 'farol' | 'lanterna' | 'aro' | 'pneu' | 'espelho' | 'carroceria' | 'coluna' | 'grade' | 'escuro'
export type Realce = 'escolhida' | 'passando' | 'nenhum'

/**
 * These colours apply only to a part still in `nao`; one that has a tone glows in its own colour
 * when highlighted, so the tone stays readable.
 */
const COR_DO_REALCE = { escolhida: '#4f46e5', passando: '#818cf8' }
const FORCA_DO_REALCE = { escolhida: 0.32, passando: 0.2 }

const liso = (color: string, roughness: number, metalness = 0): MeshStandardMaterial =>
  new MeshStandardMaterial({ color, roughness, metalness })
const pintado = (): MeshPhysicalMaterial =>
  new MeshPhysicalMaterial({
    color: TINTAS.nao.pintura,
    roughness: 0.38,
    metalness: 0.1,
    clearcoat: 0.7,
    side: DoubleSide,
  })
/**
 * `BRILHO_DA_LUZ` is declared further down, which works because this runs only when a material is
 * made.
 */
const aceso = (color: string, brilho: string): MeshStandardMaterial =>
  new MeshStandardMaterial({ color, roughness: 0.2, emissive: brilho, emissiveIntensity: BRILHO_DA_LUZ })

/** Uma luz por conferir já tem o seu brilho, fraco. */
const BRILHO_DA_LUZ = 0.25
const LUZES: Partial<Record<PapelDaPeca, { cor: string; brilho: string }>> = {
  farol: { cor: '#f8fafc', brilho: '#dbeafe' },
  lanterna: { cor: '#b91c1c', brilho: '#ef4444' },
}
const COR_DO_ARO = '#cbd5e1'

/**
 * Functions and not ready materials: each piece needs its own, or painting one door would paint
 * all of them.
 */
const MATERIAIS: Readonly<Record<PapelDaPeca, () => MeshStandardMaterial>> = {
  pintura: pintado,
  carroceria: pintado,
  vidro: () =>
    new MeshStandardMaterial({
      color: '#1e293b',
      roughness: 0.08,
      metalness: 0.3,
      transparent: true,
      opacity: 0.84,
      side: DoubleSide,
    }),
  farol: () => aceso(LUZES.farol!.cor, LUZES.farol!.brilho),
  lanterna: () => aceso(LUZES.lanterna!.cor, LUZES.lanterna!.brilho),
  aro: () => liso(COR_DO_ARO, 0.25, 0.8),
  pneu: () => liso('#1f2937', 0.9),
  espelho: () => liso('#94a3b8', 0.05, 1),
  coluna: () => liso('#111827', 0.4),
  grade: () => liso('#111827', 0.6),
  escuro: () => liso('#0f172a', 0.8),
}
function materialDoPapel(papel: PapelDaPeca): MeshStandardMaterial {
  const material = MATERIAIS[papel]()
  // Um pouco para trás: o contorno da parte escolhida passa por cima dela.
  material.polygonOffset = true
  material.polygonOffsetFactor = 2
  material.polygonOffsetUnits = 2
  return material
}

function papelDaParte(id: ParteId): PapelDaPeca {
  const { grupo } = PARTES_DO_VEICULO[id]
  if (grupo === 'vidro') return 'vidro'
  if (grupo !== 'luz') return 'pintura'
  // In the `luz` group, whatever does not start with `farol` becomes `lanterna`.
  return id.startsWith('farol') ? 'farol' : 'lanterna'
}

function geometria({ posicoes, indices }: MalhaDaParte): BufferGeometry {
  const nova = new BufferGeometry()
  nova.setAttribute('position', new Float32BufferAttribute(posicoes, 3))
  nova.setIndex(indices)
  // Each part has its own vertices, so normals are averaged inside it and the shading breaks at
  // the seam.
  nova.computeVertexNormals()
  return nova
}

interface MaterialDaParte {
  material: MeshStandardMaterial
  papel: PapelDaPeca
}

export interface ModeloDoCarro {
  raiz: Group
  /** Cada uma leva em `userData.parteId` a parte que é. */
  tocaveis: Mesh[]
  /**
   * A part may have more than one: a wheel has tyre and rim, a mirror has shell and glass.
   */
  materiais: ReadonlyMap<string, readonly MaterialDaParte[]>
  pintar: (parteId: string, tom: TomDaParte, realce: Realce) => void
}

/** O carro inteiro, feito das mesmas medidas do desenho plano. */
export function montarCarro(placa: string): ModeloDoCarro {
  const raiz = new Group()
  const tocaveis: Mesh[] = []
  const materiais = new Map<string, MaterialDaParte[]>()

  function peca(forma: BufferGeometry, papel: PapelDaPeca, parteId?: ParteId): Mesh {
    const material = materialDoPapel(papel)
    const malha = new Mesh(forma, material)
    // Without an id the piece is drawn and still blocks the pointer, but is neither chosen nor
    // repainted.
    if (parteId) {
      malha.userData.parteId = parteId
      tocaveis.push(malha)
      materiais.set(parteId, [...(materiais.get(parteId) ?? []), { material, papel }])
    }
    raiz.add(malha)
    return malha
  }

  for (const { partes, costuras } of [malhaDaLataria(), malhaDaCabine()]) {
    for (const [id, malha] of partes) {
      if (id === 'enfeite_coluna') peca(geometria(malha), 'coluna')
      else if (id.startsWith('enfeite_')) peca(geometria(malha), 'carroceria')
      else peca(geometria(malha), papelDaParte(id as ParteId), id as ParteId)
    }
    // The seams come as pairs of points, one pair per stroke, which is what `LineSegments`
    // expects.
    const riscos = new BufferGeometry()
    riscos.setAttribute('position', new Float32BufferAttribute(costuras, 3))
    raiz.add(new LineSegments(riscos, new LineBasicMaterial({ color: '#334155' })))
  }

  const { farol, lanterna, retrovisor, rodas, meioComprimento, grade, tomadaDeAr } = FORMA
  for (const lado of ['esquerda', 'direita'] as const) {
    const sinal = lado === 'esquerda' ? -1 : 1
    const luzes = [
      ['farol', { x: [farol.x, meioComprimento], y: farol.y, z: farol.z }],
      ['lanterna', { x: [-meioComprimento, lanterna.x], y: lanterna.y, z: lanterna.z }],
    ] as const
    for (const [nome, faixa] of luzes) {
      // The outer limit becomes 1. Where the body is narrower than that, the width stops limiting
      // the strip on the outside and only the height does.
      const malha = faixaNaLataria({ ...faixa, z: [faixa.z[0], 1], lado: sinal })
      // With no strip the light has no mesh, and so cannot be touched.
      if (malha) peca(geometria(malha), nome, parteDoLado(nome, lado))
    }

    const [x0, x1] = retrovisor.x
    const [y0, y1] = retrovisor.y
    const x = (x0 + x1) / 2
    const y = (y0 + y1) / 2
    // The inner face ends up 0.03 inside the half width taken at x = 0.8, so no gap shows between
    // mirror and body.
    const z = sinal * (meiaLargura(0.8) + retrovisor.saida / 2 - 0.03)
    const espelho = parteDoLado('retrovisor', lado)
    peca(new RoundedBoxGeometry(x1 - x0, y1 - y0, retrovisor.saida, 3, 0.035), 'pintura', espelho).position.set(x, y, z)
    const vidro = peca(new PlaneGeometry(retrovisor.saida * 0.8, (y1 - y0) * 0.75), 'espelho', espelho)
    // Just behind the shell, by 0.002, to stay visible. A plane faces +z, and this rotation turns
    // it to -x, the rear.
    vidro.position.set(x0 - 0.002, y, z)
    vidro.rotation.y = -Math.PI / 2

    for (const eixo of ['dianteira', 'traseira'] as const) {
      const roda = parteDoLado(`roda_${eixo}`, lado)
      const fora = meiaLargura(rodas[eixo])
      // Places a piece on the axle. `z` is the distance from the middle of the car, and `sinal`
      // sends it to the right side or the left.
      const girada = (forma: BufferGeometry, papel: PapelDaPeca, z: number, parte?: ParteId) => {
        const malha = peca(forma, papel, parte)
        malha.position.set(rodas[eixo], rodas.centroY, sinal * z)
        return malha
      }
      // O corpo não tem caixas de roda: um anel escuro faz as vezes delas.
      const caixa = girada(new RingGeometry(rodas.raio, rodas.raio + 0.05, 48), 'escuro', fora + 0.01)
      // The ring is visible from its +z face only, so on the left it is turned around to face
      // outwards.
      caixa.rotation.y = sinal < 0 ? Math.PI : 0
      // Cylinders stand along y, and the quarter turn lays them along the axle. The layers build
      // outwards: the tyre ends at `fora` + 0.02, the rim at 0.028 and the spokes at 0.036, so
      // none hides the next.
      girada(new CylinderGeometry(rodas.raio, rodas.raio, 0.24, 48), 'pneu', fora - 0.1, roda).rotation.x = Math.PI / 2
      girada(new CylinderGeometry(rodas.raioAro, rodas.raioAro, 0.02, 40), 'aro', fora + 0.018, roda).rotation.x =
        Math.PI / 2
      for (let i = 0; i < 5; i++) {
        const raio = girada(new RoundedBoxGeometry(0.035, rodas.raioAro * 0.9, 0.012, 2, 0.005), 'escuro', fora + 0.03)
        // Five spokes, 72 degrees apart. Each is centred halfway along the rim's radius and is 0.9
        // of it long, so it goes from 0.05 to 0.95; the negative rotation points it along that
        // radius.
        const angulo = (i * 2 * Math.PI) / 5
        raio.rotation.z = -angulo
        raio.position.x += Math.sin(angulo) * rodas.raioAro * 0.5
        raio.position.y += Math.cos(angulo) * rodas.raioAro * 0.5
      }
    }
  }

  for (const { y, z } of [grade, tomadaDeAr]) {
    const boca = peca(new RoundedBoxGeometry(0.03, y[1] - y[0], z * 2, 3, 0.012), 'grade')
    boca.position.set(meioComprimento + 0.006, (y[0] + y[1]) / 2, 0)
  }
  // One texture for both plates. `largarPecas` will dispose of it twice, which does no harm.
  const imagem = texturaDaPlaca(placa)
  for (const [x, y, giro] of [
    [meioComprimento + 0.03, 0.5, Math.PI / 2],
    [-meioComprimento - 0.03, 0.56, -Math.PI / 2],
  ] as const) {
    const chapa = new Mesh(new PlaneGeometry(0.48, 0.12), new MeshStandardMaterial({ map: imagem, roughness: 0.6 }))
    chapa.position.set(x, y, 0)
    chapa.rotation.y = giro
    raiz.add(chapa)
  }

  // Writes colour and glow from scratch every time, so nothing of the previous tone or highlight
  // remains.
  function pintar(parteId: string, tom: TomDaParte, realce: Realce): void {
    const tinta = TINTAS[tom]
    for (const { material, papel } of materiais.get(parteId) ?? []) {
      const luz = LUZES[papel]
      const naoVista = tom === 'nao'
      if (papel === 'pintura') material.color.set(tinta.pintura)
      if (papel === 'aro') material.color.set(naoVista ? COR_DO_ARO : tinta.pintura)
      if (luz) material.color.set(naoVista ? luz.cor : tinta.pintura)
      // Glass keeps its dark colour, so the glow is its only way to show a tone. Painted pieces
      // change colour and need none.
      const brilha = !naoVista && (luz || papel === 'vidro')
      // An unchecked light keeps its own faint glow; for the other pieces black means none,
      // whatever the intensity.
      const apagada = naoVista && luz ? luz.brilho : '#000000'
      material.emissive.set(brilha ? tinta.brilho : apagada)
      material.emissiveIntensity = brilha ? tinta.forca : BRILHO_DA_LUZ
      if (realce === 'nenhum') continue
      // The highlight comes last and replaces the glow set above. A chosen part in `nao` gets the
      // highlight colour at 0.4; one in `avaria` keeps its red, at 0.32.
      material.emissive.set(naoVista ? COR_DO_REALCE[realce] : tinta.brilho)
      material.emissiveIntensity = naoVista && realce === 'escolhida' ? 0.4 : FORCA_DO_REALCE[realce]
    }
  }
  return { raiz, tocaveis, materiais, pintar }
}

/** Tudo o que a placa de vídeo guarda destas peças. */
export function largarPecas(raiz: Group): void {
  raiz.traverse(peca => {
    const { geometry, material } = peca as Partial<Mesh>
    geometry?.dispose()
    // `material` may be one, a list or, on the group and others without it, undefined; `flat`
    // makes a list of all three cases and `?.` skips the empty one.
    for (const um of [material].flat() as (Material & { map?: { dispose: () => void } | null })[]) {
      um?.map?.dispose()
      um?.dispose()
    }
  })
}
