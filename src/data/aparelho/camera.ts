export interface QuadroDaCamera {
  /** A imagem deste instante, para outros leitores olharem. */
  tela: HTMLCanvasElement
  qr: string | null
}

/** Devolver `false` para de olhar; a imagem continua na tela. */
type AoOlhar = (quadro: QuadroDaCamera) => boolean | Promise<boolean>

/** Quem vai ler um código sem sinal tem de já ter o decifrador no aparelho. */
export const prepararLeitor = () => import('jsqr')

/**
 * Mostra a câmera de trás no vídeo e procura um QR em cada quadro. Devolve como desligar, que vale também enquanto a
 * câmera ainda está abrindo.
 */
export function olharPelaCamera(video: HTMLVideoElement, aoOlhar: AoOlhar, aoFalhar: (erro: unknown) => void) {
  let ligada = true
  let proximo = 0
  let camera: MediaStream | undefined

  const desligar = () => {
    ligada = false
    cancelAnimationFrame(proximo)
    for (const trilha of camera?.getTracks() ?? []) trilha.stop()
  }

  const abrir = async () => {
    const tela = document.createElement('canvas')
    const pincel = tela.getContext('2d', { willReadFrequently: true })
    const { default: decifrar } = await prepararLeitor()
    if (!ligada) return
    if (!pincel || !navigator.mediaDevices) throw new Error('aparelho sem câmera')
    camera = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
    // Desligada enquanto a pessoa respondia se deixa usar a câmera.
    if (!ligada) return desligar()
    video.srcObject = camera
    await video.play()

    const olhar = async () => {
      const { videoWidth, videoHeight, readyState } = video
      let segue = true
      if (readyState >= HTMLMediaElement.HAVE_ENOUGH_DATA && videoWidth) {
        tela.width = videoWidth
        tela.height = videoHeight
        pincel.drawImage(video, 0, 0)
        const { data } = pincel.getImageData(0, 0, videoWidth, videoHeight)
        segue = await aoOlhar({ tela, qr: decifrar(data, videoWidth, videoHeight)?.data || null })
      }
      if (segue && ligada) proximo = requestAnimationFrame(() => void olhar().catch(falhar))
    }
    await olhar()
  }

  const falhar = (erro: unknown) => {
    if (!ligada) return
    desligar()
    console.warn('[leitor]', erro)
    aoFalhar(erro)
  }
  abrir().catch(falhar)
  return desligar
}
