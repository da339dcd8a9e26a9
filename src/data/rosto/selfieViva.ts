import { prepararPalpebras } from './palpebras'
import { pedirProvaDeVida } from './pedirProvaDeVida'
import { type CapturaDaSelfie, type GuiaDaSelfie, guiarSelfie } from './selfieGuiada'

/** A selfie de quem depois prova que está ali, e não uma fotografia. A frase diz que não o provou a tempo. */
export async function guiarSelfieViva(
  video: HTMLVideoElement,
  mostrar: (guia: GuiaDaSelfie) => void,
  sinal: AbortSignal,
): Promise<CapturaDaSelfie | string | null> {
  prepararPalpebras()
  const pedir = (mensagem: string) => mostrar({ situacao: 'ok', mensagem, progresso: 100 })
  for (;;) {
    const lida = await guiarSelfie(video, mostrar, sinal)
    if (!lida) return null
    const desfecho = await pedirProvaDeVida(video, lida.descriptor, pedir, sinal)
    if (desfecho === 'provou') return lida
    if (desfecho === 'expirou') return 'Não vi você piscar. Tente de novo.'
  }
}
