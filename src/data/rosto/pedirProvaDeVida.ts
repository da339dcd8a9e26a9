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
/** De lado, o rosto de alguém afasta-se mais do que se leu dele de frente. */
const LIMIAR_DE_LADO = 0.55

export async function lerGesto(quadro: HTMLCanvasElement): Promise<GestoDoRosto | null> {
  const rosto = await getFaceLandmarks(quadro)
  if (!rosto) return null
  const { box: caixa, landmarks } = rosto
  return { caixa, virada: viradaDaCabeca(landmarks), abertura: await aberturaDosOlhos(quadro, landmarks) }
}

async function ehDe(deQuem: Descritor, quadro: HTMLCanvasElement, limite = LIMIAR_IDENTIDADE): Promise<boolean> {
  const rosto = await getFaceDescriptor(quadro)
  return !!rosto && faceDistance(rosto.descriptor, deQuem) <= limite
}

/** "recomecar": a pessoa saiu da frente da câmera, ou já lá está outra. */
export type DesfechoDaProva = 'provou' | 'recomecar' | 'expirou'

/**
 * Olha a câmera até a pessoa reconhecida provar que está ali, e não uma fotografia dela. `deQuem` é a leitura que a
 * reconheceu: quem fecha os olhos e os abre, ou se vê de frente e de lado, tem de ser a mesma pessoa. `dizer` recebe o que
 * se lhe pede.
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
  /** A imagem de que se mede quanto a cabeça se virou. */
  let partida: HTMLCanvasElement | undefined
  for (; !sinal.aborted; await esperar(ENTRE_QUADROS_MS)) {
    const pedido = prova.virar ? VIRE : PISQUE
    if (pedido !== dito) dizer(pedido)
    dito = pedido
    const quadro = congelar(video)
    const { prova: seguinte, passo } = provarVida(prova, await lerGesto(quadro), performance.now())
    if (seguinte.virada !== prova.virada) partida = quadro
    prova = seguinte
    if (passo === 'expirou') return passo
    if (passo === 'sumiu') return 'recomecar'
    if (passo === 'segue') continue
    if (passo === 'virou') {
      // Quem se vira demais mal se reconhece: serve uma das imagens seguintes, ao voltar.
      if (!(await ehDe(deQuem, quadro, LIMIAR_DE_LADO))) continue
      if (partida && (await ehDe(deQuem, partida, LIMIAR_DE_LADO))) return 'provou'
      prova = comecarProva(prova.inicio, prova.virar)
      continue
    }
    if (!(await ehDe(deQuem, quadro))) return 'recomecar'
    if (passo === 'piscou') return 'provou'
  }
  return 'recomecar'
}
