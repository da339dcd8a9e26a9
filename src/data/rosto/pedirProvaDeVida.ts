import { esperar } from '@nuvem/cliente/tarefas'
import { type Descritor, faceDistance } from './descritor'
import { getFaceDescriptor, getFaceLandmarks } from './face'
import { LIMIAR_IDENTIDADE } from './faceLimiar'
import { viradaDaCabeca } from './marcos'
import { aberturaDosOlhos, palpebrasProntas, prepararPalpebras } from './palpebras'
import { comecarProva, type GestoDoRosto, provarVida } from './provaDeVida'
import { congelar } from './quadro'

const PISQUE = 'Pisque os olhos devagar'
const VIRE = 'Vire o rosto para o lado e volte'
const ENTRE_QUADROS_MS = 130

export async function lerGesto(quadro: HTMLCanvasElement): Promise<GestoDoRosto | null> {
  const rosto = await getFaceLandmarks(quadro)
  if (!rosto) return null
  const { box: caixa, landmarks } = rosto
  return { caixa, virada: viradaDaCabeca(landmarks), abertura: await aberturaDosOlhos(quadro, landmarks) }
}

async function ehDe(deQuem: Descritor, quadro: HTMLCanvasElement): Promise<boolean> {
  const rosto = await getFaceDescriptor(quadro)
  return !!rosto && faceDistance(rosto.descriptor, deQuem) <= LIMIAR_IDENTIDADE
}

/** "recomecar": a pessoa saiu da frente da câmera, ou já lá está outra. */
export type DesfechoDaProva = 'provou' | 'recomecar' | 'expirou'

/**
 * Olha a câmera até a pessoa reconhecida provar que está ali, e não uma fotografia dela. `deQuem` é a leitura que a
 * reconheceu: quem fecha os olhos, e quem acaba a prova, tem de ser a mesma pessoa. `dizer` recebe o que se lhe pede.
 */
export async function pedirProvaDeVida(
  video: HTMLVideoElement,
  deQuem: Descritor,
  dizer: (pedido: string) => void,
  sinal: AbortSignal,
): Promise<DesfechoDaProva> {
  prepararPalpebras()
  let prova = comecarProva(performance.now(), !palpebrasProntas())
  let dito = ''
  for (; !sinal.aborted; await esperar(ENTRE_QUADROS_MS)) {
    const pedido = prova.virar ? VIRE : PISQUE
    if (pedido !== dito) dizer(pedido)
    dito = pedido
    const quadro = congelar(video)
    const { prova: seguinte, passo } = provarVida(prova, await lerGesto(quadro), performance.now())
    prova = seguinte
    if (passo === 'expirou') return passo
    if (passo === 'sumiu') return 'recomecar'
    if (passo === 'segue') continue
    const aMesma = await ehDe(deQuem, quadro)
    if (aMesma && passo !== 'fechou') return 'provou'
    // Muito de lado, um rosto já mal se reconhece: o de quem volta à frente ainda pode servir.
    if (!aMesma && passo !== 'virou') return 'recomecar'
  }
  return 'recomecar'
}
