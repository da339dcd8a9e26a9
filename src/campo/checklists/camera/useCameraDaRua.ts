/*
 * Opens the camera on the requested side, plays it in a video element and offers still capture,
 * torch control and video recording. The effect owns the stream kept in camera: it opens one on
 * mount and whenever lado changes, and stops it on cleanup. The returned functions read the refs
 * when called, so they act on the current stream; the caller must attach videoRef and wait for
 * pronta before capturing.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { useEffect, useRef, useState } from 'react'
import { lerComoDataUrl, tamanhoReduzido } from '@/data/aparelho/fotos'
import { TAMANHO_MAXIMO_DO_VIDEO } from '@/data/fotos/limites'
import { desligarCamera } from '@/data/rosto/useWebcam'
import type { VideoGravado } from './tipos'

const LADO_MAXIMO_DA_CAPTURA = 1_600
/**
 * Both requested from the recorder and used to derive the time limit: a limit of 10,000,000 bytes
 * would allow 64 seconds.
 */
const BITS_POR_SEGUNDO = 1_000_000
/** O som e o embrulho do arquivo levam o resto. */
export const SEGUNDOS_DO_VIDEO = Math.floor((TAMANHO_MAXIMO_DO_VIDEO * 8 * 0.8) / BITS_POR_SEGUNDO)

/**
 * In order of preference; the first one the browser supports is used.
 */
const FORMATOS = ['video/mp4;codecs=avc1', 'video/mp4', 'video/webm;codecs=vp8', 'video/webm']

const SEM_CAMERA = 'Não consegui abrir a câmera — verifique a permissão.'

export type LadoDaCamera = 'user' | 'environment'

interface ComLanterna extends MediaTrackCapabilities {
  torch?: boolean
}

export function useCameraDaRua(lado: LadoDaCamera) {
  const videoRef = useRef<HTMLVideoElement>(null)
  const camera = useRef<MediaStream>(undefined)
  const [pronta, setPronta] = useState(false)
  const [temLanterna, setTemLanterna] = useState(false)
  const [erro, setErro] = useState('')

  useEffect(() => {
    let saiu = false
    const ligar = async () => {
      const aberta = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: { ideal: lado }, width: { ideal: 1920 }, height: { ideal: 1080 } },
      })
      // Cleanup may have run while permission was pending, when camera.current was still empty, so
      // this late stream has to be stopped here.
      if (saiu) return desligarCamera(aberta)
      camera.current = aberta
      const video = videoRef.current
      if (video) video.srcObject = aberta
      await video?.play()
      if (saiu) return
      setTemLanterna((aberta.getVideoTracks()[0]?.getCapabilities?.() as ComLanterna | undefined)?.torch === true)
      setPronta(true)
    }
    setErro('')
    // Failures after leaving are dropped; the others, including a failed play, show the same
    // message.
    ligar().catch(() => saiu || setErro(SEM_CAMERA))
    return () => {
      saiu = true
      desligarCamera(camera.current)
      camera.current = undefined
      setPronta(false)
    }
  }, [lado])

  /** O quadro que está na tela, num JPEG. */
  function capturar(): string {
    vibrar(30)
    const video = videoRef.current!
    const tela = document.createElement('canvas')
    ;[tela.width, tela.height] = tamanhoReduzido(video.videoWidth, video.videoHeight, LADO_MAXIMO_DA_CAPTURA)
    const pincel = tela.getContext('2d')
    if (!pincel) throw new Error('Sem suporte a desenho neste aparelho.')
    // Mirrors the front camera: after the shift and the flip, x lands on width - x.
    if (lado === 'user') {
      pincel.translate(tela.width, 0)
      pincel.scale(-1, 1)
    }
    pincel.drawImage(video, 0, 0, tela.width, tela.height)
    return tela.toDataURL('image/jpeg', 0.9)
  }

  const acenderLanterna = (acesa: boolean): Promise<void> | undefined =>
    camera.current?.getVideoTracks()[0]?.applyConstraints({ advanced: [{ torch: acesa } as MediaTrackConstraintSet] })

  /** Começa a gravar; quem chama para com a função devolvida, ou o vídeo para sozinho no tamanho máximo. */
  async function gravarVideo(aoTerminar: (video: VideoGravado) => void, aoFalhar: (erro: Error) => void) {
    const imagem = camera.current
    if (!imagem || !globalThis.MediaRecorder) throw new Error('este aparelho não grava vídeo')
    // A refused microphone does not stop the recording; it goes on without sound and comSom is
    // false.
    const som = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => undefined)
    const mimeType = FORMATOS.find(formato => MediaRecorder.isTypeSupported(formato))
    const gravador = new MediaRecorder(
      new MediaStream([...imagem.getVideoTracks(), ...(som?.getAudioTracks() ?? [])]),
      {
        mimeType,
        videoBitsPerSecond: BITS_POR_SEGUNDO,
        audioBitsPerSecond: 48_000,
      },
    )
    const partes: Blob[] = []
    let bytes = 0
    // The timer, the size check and the caller can all reach this, and stopping an inactive
    // recorder throws.
    const parar = () => {
      if (gravador.state !== 'inactive') gravador.stop()
    }
    const relogio = setTimeout(parar, SEGUNDOS_DO_VIDEO * 1_000)
    gravador.ondataavailable = ({ data }) => {
      bytes += data.size
      // Há aparelho que não obedece à qualidade pedida.
      if (bytes < TAMANHO_MAXIMO_DO_VIDEO) partes.push(data)
      if (bytes > TAMANHO_MAXIMO_DO_VIDEO * 0.9) parar()
    }
    // The stop event follows the last chunk, so partes is complete. Only the microphone is turned
    // off; the preview still needs the camera.
    gravador.onstop = () => {
      clearTimeout(relogio)
      desligarCamera(som)
      lerComoDataUrl(new Blob(partes, { type: gravador.mimeType || mimeType }))
        .then(dataUrl => aoTerminar({ dataUrl, comSom: !!som }))
        .catch(aoFalhar)
    }
    // Asks for a chunk every second; without this the size would be known only at the end.
    gravador.start(1_000)
    return parar
  }

  return { videoRef, pronta, erro, temLanterna, capturar, acenderLanterna, gravarVideo }
}
