/*
 * Measures a face found in a frame and turns the measures into a reason for refusal, or into none.
 * medirCaptura gathers light, sharpness, pose, size and eyes; motivoDaRecusa picks a single phrase
 * from them; aceiteDaCaptura joins the two. The guided selfie also uses medirCaptura on its own,
 * to correct the person before the final reading.
 */
import { emTresCasas } from './descritor'
import {
  avaliarCaptura,
  type DefeitoDaCaptura,
  LADO_DA_AMOSTRA_DE_IMAGEM as LADO,
  type MedidasDaImagem,
  medirImagem,
  type PoseDaCabeca,
  pontaDoNariz,
  poseDaCabeca,
} from './enquadramentoFacial'
import { centrosDosOlhos, contarPontosFora, eyeAspectRatio, pontosDoNariz, type RostoNoQuadro } from './marcos'
import { type Quadro, tamanhoDoQuadro } from './quadro'

/**
 * Inclusive, and shared with the live guide in selfieGuiada: changing it moves both what the
 * person is asked for and what is accepted.
 */
export const OLHOS_ABERTOS_MIN = 0.16
const LARGURA_MINIMA_DO_ROSTO_PX = 96

export interface MedidasDaCaptura extends MedidasDaImagem, PoseDaCabeca {
  pontosFora: number
  /**
   * In pixels of the original frame, not of the reduced sample.
   */
  larguraRostoPx: number
  olhos: number
}

export interface AceiteDaCaptura {
  ok: boolean
  motivo: string
  medidas: MedidasDaCaptura | null
}

/** Nulo quando não há o que medir, ou onde. */
export function medirCaptura(quadro: Quadro, { box, landmarks }: RostoNoQuadro): MedidasDaCaptura | null {
  const [largura, altura] = tamanhoDoQuadro(quadro)
  const tela = Object.assign(document.createElement('canvas'), { width: LADO, height: LADO })
  const pincel = tela.getContext('2d', { willReadFrequently: true })
  // Written as a negation so that a size of NaN is refused along with zero.
  if (!pincel || !(largura > 0 && altura > 0)) return null
  // Only the face box is drawn, stretched to a fixed square: the background stays out of the light
  // measures, and faces of any size are judged on the same number of pixels.
  pincel.drawImage(quadro, box.x, box.y, box.width, box.height, 0, 0, LADO, LADO)
  return {
    ...medirImagem(pincel.getImageData(0, 0, LADO, LADO)),
    ...poseDaCabeca(...centrosDosOlhos(landmarks), pontaDoNariz(pontosDoNariz(landmarks))),
    pontosFora: contarPontosFora(landmarks, largura, altura),
    larguraRostoPx: box.width,
    olhos: emTresCasas(eyeAspectRatio(landmarks)),
  }
}

/** Para quem fotografa outra pessoa; as instruções do enquadramento falam com quem está na câmera. */
const MOTIVOS: Record<DefeitoDaCaptura, string> = {
  estourado: 'Muita luz atrás da pessoa (contraluz) — vire de costas para a janela.',
  escuro: 'Imagem escura — procure um lugar mais claro.',
  tremido: 'Imagem tremida ou desfocada — segure firme e tente de novo.',
  torto: 'Cabeça inclinada — endireite a cabeça.',
  'de-lado': 'Rosto de lado — olhe de frente para a câmera.',
}

/** Vazio quando a captura serve. */
export function motivoDaRecusa(medidas: MedidasDaCaptura): string {
  // The first defect found is the only one told, so the order matters: cut, small, light or pose,
  // and eyes last.
  if (medidas.pontosFora > 0) return 'Rosto cortado na imagem — a cabeça inteira precisa aparecer.'
  if (medidas.larguraRostoPx < LARGURA_MINIMA_DO_ROSTO_PX)
    return 'Rosto muito pequeno na imagem — aproxime a câmera (ou use uma foto tirada mais de perto).'
  const { situacao } = avaliarCaptura(medidas)
  // Past this test situacao can only be a defect, and the Record type demands a phrase for each
  // one.
  if (situacao !== 'ok') return MOTIVOS[situacao]
  return medidas.olhos < OLHOS_ABERTOS_MIN
    ? 'Olhos fechados ou olhando para baixo — olhe de frente para a câmera, com os olhos bem abertos.'
    : ''
}

export function aceiteDaCaptura(quadro: Quadro, rosto: RostoNoQuadro): AceiteDaCaptura {
  const medidas = medirCaptura(quadro, rosto)
  // With nothing measured there is no reason to refuse: ok comes out true, and the null in medidas
  // is what tells this case apart.
  const motivo = medidas ? motivoDaRecusa(medidas) : ''
  return { ok: !motivo, motivo, medidas }
}
