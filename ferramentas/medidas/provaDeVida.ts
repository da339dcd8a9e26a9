/*
 * Runs in a browser page and measures two things: how many photographed faces pass for a living
 * person, and what reading the eyelids costs next to finding the face's landmarks. The faces found
 * in the sample photos are redrawn through a series of movements, and the frames feed one proof
 * from start to finish. The entry function is hung on the global object, so it can be called by
 * name from outside the module.
 */
import { detectarRostosLeve, getFaceLandmarks, loadFaceModels } from '@/data/rosto/face'
import type { CaixaDoRosto } from '@/data/rosto/marcos'
import { aberturaDosOlhos, carregarPalpebras } from '@/data/rosto/palpebras'
import { lerGesto } from '@/data/rosto/pedirProvaDeVida'
import { comecarProva, provarVida } from '@/data/rosto/provaDeVida'
import { desenhar } from '@/data/rosto/quadro'
import { JEITOS, type Momento } from '../percursos/jeitosDoRosto'
import { comparar } from './medida'

const FOTOS = [1, 2, 3, 4, 5, 6].map(foto => `/node_modules/@vladmandic/face-api/demo/sample${foto}.jpg`)
const LARGURA_MINIMA = 110
const DURACAO_MS = 12_000

async function abrirFoto(src: string): Promise<HTMLImageElement> {
  const foto = Object.assign(new Image(), { src })
  await foto.decode()
  return foto
}

/** O que a câmera vê quando alguém lhe mostra uma fotografia deste rosto. */
const naCamera = (foto: HTMLImageElement, { x, y, width, height }: CaixaDoRosto, { matriz }: Momento) =>
  desenhar(640, 480, pincel => {
    // The background is painted before the transform, or the matrix would move it too and leave
    // corners unpainted.
    pincel.fillRect(0, 0, 640, 480)
    pincel.setTransform(...matriz)
    // A quarter of the box is added on each side: a face of 200 by 240 is cut out as 300 by 360,
    // then stretched to 360 by 360 in the middle of the frame.
    const [dx, dy] = [width / 4, height / 4]
    pincel.drawImage(foto, x - dx, y - dy, width + 2 * dx, height + 2 * dy, 140, 60, 360, 360)
  })

/** Nulo quando o motor mal vê o rosto: uma fotografia dessas também não identifica ninguém. */
async function passaComoViva(foto: HTMLImageElement, rosto: CaixaDoRosto): Promise<boolean | null> {
  const momentos = JEITOS['na mão']
  let prova = comecarProva(0, false)
  let lidos = 0
  for (const [i, momento] of momentos.entries()) {
    const gesto = await lerGesto(naCamera(foto, rosto, momento))
    if (gesto) lidos++
    // The time is worked out and not measured: of 60 moments, index 15 counts as 3,000 ms however
    // long the reading took.
    const { prova: seguinte, passo } = provarVida(prova, gesto, (i / momentos.length) * DURACAO_MS)
    if (passo === 'piscou' || passo === 'virou') return true
    prova = seguinte
  }
  // More than half the frames must be read: 31 of 60 gives false, 30 gives null.
  return lidos > momentos.length / 2 ? false : null
}

export async function medirProvaDeVida(): Promise<{ lidas: number; passam: number; tempo: number }> {
  await Promise.all([loadFaceModels(), carregarPalpebras()])
  const provas: boolean[] = []
  for (const foto of await Promise.all(FOTOS.map(abrirFoto)))
    for (const rosto of await detectarRostosLeve(foto)) {
      if (rosto.width < LARGURA_MINIMA) continue
      const passou = await passaComoViva(foto, rosto)
      // Null stays out of both counts.
      if (passou !== null) provas.push(passou)
    }
  const foto = await abrirFoto(FOTOS[2]!)
  const [rosto] = await detectarRostosLeve(foto)
  const quadro = naCamera(foto, rosto!, JEITOS.parada[0]!)
  const { landmarks } = (await getFaceLandmarks(quadro))!
  const tempo = await comparar(
    30,
    () => aberturaDosOlhos(quadro, landmarks),
    () => getFaceLandmarks(quadro),
  )
  return { lidas: provas.length, passam: provas.filter(Boolean).length, tempo }
}

Object.assign(globalThis, { medirProvaDeVida })
