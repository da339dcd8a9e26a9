import { esperar } from '@nuvem/cliente/tarefas'
import { faceDistance } from './descritor'
import { avaliarCaptura, criarGuiaDoRosto, type Enquadramento, mediaDeDuasLeituras } from './enquadramentoFacial'
import { getFaceDescriptor, getFaceLandmarks } from './face'
import { descriptorV2SeHouver } from './faceV2'
import type { RostoNoQuadro } from './marcos'
import { congelar, type Quadro, retratoDaSelfie } from './quadro'
import { aceiteDaCaptura, medirCaptura, OLHOS_ABERTOS_MIN } from './qualidadeFoto'

export interface CapturaDaSelfie {
  /** A média das duas leituras, que vão em `amostras`. */
  descriptor: Float32Array
  amostras: Float32Array[]
  descriptorV2: number[] | null
  retrato: string | null
}

export interface GuiaDaSelfie {
  mensagem: string
  situacao: Enquadramento['situacao']
  /** De 0 a 100. */
  progresso: number
}

const QUADROS_BONS = 3
const FALTAS_ATE_INSISTIR = 3
const PASSO_MS = 150
/** O quadro seguinte já traria outra frase, e ninguém saberia por que começou de novo. */
const LER_A_RECUSA_MS = 1_500

/** O que ainda falta num rosto já enquadrado; nada, quando o quadro serve. */
function defeitoDoQuadro(quadro: Quadro, rosto: RostoNoQuadro): Enquadramento | null {
  const medidas = medirCaptura(quadro, rosto)
  if (!medidas) return null
  const { pode, instrucao } = avaliarCaptura(medidas)
  if (pode && medidas.olhos >= OLHOS_ABERTOS_MIN) return null
  const pedido = pode ? 'Olhe para a câmera com os olhos bem abertos' : instrucao
  return { situacao: 'descentralizado', instrucao: pedido, pode: false }
}

/** A captura, ou a frase que diz por que é preciso começar de novo. */
async function lerSelfie(video: HTMLVideoElement): Promise<CapturaDaSelfie | string> {
  const quadro = congelar(video)
  const primeira = await getFaceDescriptor(quadro, true)
  const segunda = primeira && (await getFaceDescriptor(congelar(video), true))
  const amostras = primeira && segunda && ([primeira.descriptor, segunda.descriptor] as const)
  const descriptor = amostras && mediaDeDuasLeituras(...amostras, faceDistance(...amostras))
  if (!descriptor) return 'Quase lá — melhore a luz e segure firme'
  const { ok, motivo } = aceiteDaCaptura(quadro, primeira)
  if (!ok) return motivo
  const descriptorV2 = await descriptorV2SeHouver(quadro, primeira.landmarks.positions)
  return { descriptor, amostras: [...amostras], descriptorV2, retrato: retratoDaSelfie(quadro) }
}

/** Diz à pessoa o que corrigir até o rosto servir. Nulo quando foi parada antes. */
export async function guiarSelfie(
  video: HTMLVideoElement,
  mostrar: (guia: GuiaDaSelfie) => void,
  sinal: AbortSignal,
): Promise<CapturaDaSelfie | null> {
  const enquadrar = criarGuiaDoRosto()
  let [faltas, bons] = [0, 0]
  for (; !sinal.aborted; await esperar(PASSO_MS)) {
    const quadro = congelar(video)
    const rosto = await getFaceLandmarks(quadro, faltas >= FALTAS_ATE_INSISTIR)
    if (sinal.aborted) break
    faltas = rosto ? 0 : faltas + 1
    const enquadramento = enquadrar(rosto?.box, quadro.width, quadro.height)
    const { situacao, instrucao, pode } =
      (rosto && enquadramento.pode && defeitoDoQuadro(quadro, rosto)) || enquadramento
    bons = pode ? bons + 1 : 0
    if (bons < QUADROS_BONS) {
      mostrar({ situacao, mensagem: instrucao, progresso: Math.round((bons / QUADROS_BONS) * 100) })
      continue
    }
    mostrar({ situacao, mensagem: 'Lendo seu rosto… não se mexa', progresso: 100 })
    const lida = await lerSelfie(video)
    if (sinal.aborted) break
    if (typeof lida !== 'string') return lida
    bons = 0
    mostrar({ situacao, mensagem: lida, progresso: 0 })
    await esperar(LER_A_RECUSA_MS)
  }
  return null
}
