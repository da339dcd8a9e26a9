import type { FaceDetection } from '@vladmandic/face-api'
import { type NomeDoModelo, PASTA_DOS_MODELOS, PROGRAMAS_DO_MOTOR } from './arquivosDosMotores'
import { comPrazo } from './comPrazo'
import { emTresCasas } from './descritor'
import { DEMOROU_A_CARREGAR, falhaDaCarga } from './falhaDaCarga'
import type { CaixaDoRosto, RostoNoQuadro } from './marcos'
import { cargaUnica, esquecerModelo, guardarNoAparelho, ligarMotor, trazerModelo } from './motor'
import { congelar, desenhar, type Quadro } from './quadro'

export interface DeteccaoDoRosto extends RostoNoQuadro {
  descriptor: Float32Array
}

export interface DeteccaoEmFoto extends DeteccaoDoRosto {
  score: number
  /** Qual das tentativas achou o rosto, de 1 a 5. */
  tentativas: number
}

type Ajuste = readonly [inputSize: number, scoreThreshold: number]

const RAPIDO: Ajuste = [320, 0.5]
const LEITURA_PRECISA: Ajuste = [416, 0.5]
const MARCOS_PRECISOS: Ajuste = [512, 0.25]
const LEVE: Ajuste = [224, 0.5]
const TENTATIVAS_EM_FOTO: readonly Ajuste[] = [
  [416, 0.5],
  [608, 0.4],
  [512, 0.3],
  [320, 0.3],
  [608, 0.15],
]
const PRAZO_DA_CARGA_MS = 60_000

const cargaDaRede = (rede: 'tinyFaceDetector' | 'faceLandmark68Net' | 'faceRecognitionNet', modelo: NomeDoModelo) =>
  cargaUnica(async () => {
    const [{ nets }, inteiro] = await Promise.all([ligarMotor(), trazerModelo(modelo)])
    try {
      await nets[rede].loadFromUri(PASTA_DOS_MODELOS)
    } catch (erro) {
      // Chegou tudo, e não serve: guardado, nunca mais serviria.
      if (inteiro) await esquecerModelo(modelo)
      throw erro
    }
  })

export const carregarSoODetector = cargaDaRede('tinyFaceDetector', 'tiny_face_detector')
const carregarMarcos = cargaDaRede('faceLandmark68Net', 'face_landmark_68')
const carregarReconhecimento = cargaDaRede('faceRecognitionNet', 'face_recognition')

async function carregarDetectorDoRosto(): Promise<void> {
  await Promise.all([carregarSoODetector(), carregarMarcos()])
}

/** A primeira passada de cada rede leva segundos: que não seja a de quem está na frente da câmera. */
async function aquecer(): Promise<void> {
  const { nets } = await ligarMotor()
  const tela = desenhar(640, 480, pincel => pincel.fillRect(0, 0, 640, 480))
  await detectarRostosLeve(tela)
  await nets.faceLandmark68Net.detectLandmarks(tela)
  await nets.faceRecognitionNet.computeFaceDescriptor(tela)
}

let prontos = false

export const modelosProntos = (): boolean => prontos

/** Acaba quando os modelos estão prontos, demorem o que demorarem. */
export const esperarPelosModelos = cargaUnica(async () => {
  await Promise.all([carregarDetectorDoRosto(), carregarReconhecimento()])
  await aquecer()
  prontos = true
  void guardarNoAparelho(Object.keys(PROGRAMAS_DO_MOTOR))
})

export const loadFaceModels = cargaUnica(async () => {
  try {
    await comPrazo(esperarPelosModelos(), PRAZO_DA_CARGA_MS, DEMOROU_A_CARREGAR)
  } catch (erro) {
    throw falhaDaCarga(erro)
  }
})

/**
 * A biblioteca espera que um vídeo sem o quadro seguinte se carregue, o que nunca se anuncia: uma câmera que engasga
 * prendia a leitura para sempre. Uma imagem parada lê-se logo.
 */
const parado = (quadro: Quadro): Quadro => ('videoWidth' in quadro ? congelar(quadro) : quadro)

const soACaixa = ({ x, y, width, height }: CaixaDoRosto): CaixaDoRosto => ({ x, y, width, height })

async function acharRostos(quadro: Quadro, [inputSize, scoreThreshold]: Ajuste) {
  const { nets } = await ligarMotor()
  return nets.tinyFaceDetector.locateFaces(quadro, { inputSize, scoreThreshold })
}

/** Quem está à frente da câmera: quem espera a vez atrás dele às vezes vê-se melhor, mas vê-se menor. */
const maisAFrente = (rostos: readonly FaceDetection[]): FaceDetection | undefined =>
  rostos.toSorted((a, b) => b.score * b.box.area - a.score * a.box.area)[0]

// Encadeadas, as tarefas da biblioteca não repassam falhas, e a espera ficaria sem fim: cada uma roda sozinha.
async function marcarRosto(quadro: Quadro, ajuste: Ajuste) {
  const { DetectSingleFaceLandmarksTask } = await ligarMotor()
  const detection = maisAFrente(await acharRostos(quadro, ajuste))
  return detection && new DetectSingleFaceLandmarksTask(Promise.resolve({ detection }), quadro, false).run()
}

async function lerRosto(quadro: Quadro, ajuste: Ajuste) {
  const { ComputeSingleFaceDescriptorTask } = await ligarMotor()
  const rosto = await marcarRosto(quadro, ajuste)
  const lido = rosto && (await new ComputeSingleFaceDescriptorTask(Promise.resolve(rosto), quadro).run())
  if (!lido) return null
  const { detection, landmarks, descriptor } = lido
  return { box: soACaixa(detection.box), landmarks, descriptor, score: emTresCasas(detection.score) }
}

export const getFaceDescriptor = async (quadro: Quadro, preciso = false): Promise<DeteccaoDoRosto | null> =>
  lerRosto(parado(quadro), preciso ? LEITURA_PRECISA : RAPIDO)

export async function getFaceLandmarks(quadro: Quadro, preciso = false): Promise<RostoNoQuadro | null> {
  const rosto = await marcarRosto(parado(quadro), preciso ? MARCOS_PRECISOS : RAPIDO)
  return rosto ? { box: soACaixa(rosto.detection.box), landmarks: rosto.landmarks } : null
}

/** Lento e insistente: só para fotos guardadas. */
export async function detectarRostoEmFoto(foto: HTMLImageElement | HTMLCanvasElement): Promise<DeteccaoEmFoto | null> {
  for (const [lugar, ajuste] of TENTATIVAS_EM_FOTO.entries()) {
    const rosto = await lerRosto(foto, ajuste).catch(() => null)
    if (rosto) return { ...rosto, tentativas: lugar + 1 }
  }
  return null
}

export async function detectarRostosLeve(quadro: Quadro, leve = false): Promise<(CaixaDoRosto & { score: number })[]> {
  const achados = await acharRostos(parado(quadro), leve ? LEVE : RAPIDO)
  return achados.map(({ box, score }) => ({ ...soACaixa(box), score }))
}
