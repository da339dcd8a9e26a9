/*
 * Opens the front camera for a screen and stops it when the screen goes away or `ativa` turns
 * false. The hook runs one effect per value of `ativa`: it asks for the stream, hands it to the
 * video element and then reports `ready`. Opening is asynchronous, so `saiu` and `camera` are
 * shared between the opening and the cleanup, whichever ends first.
 */
import { useEffect, useRef, useState } from 'react'

const FRASES: Readonly<Record<string, string>> = {
  NotAllowedError: 'Permissão de câmera negada. Libere a câmera no navegador.',
  NotFoundError: 'Nenhuma câmera encontrada neste dispositivo.',
}

export const abrirCameraDaFrente = async (tamanho: MediaTrackConstraints): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({ video: { facingMode: 'user', ...tamanho }, audio: false })

export function desligarCamera(camera: MediaStream | undefined): void {
  for (const trilha of camera?.getTracks() ?? []) trilha.stop()
}

/** A câmera da frente, ligada enquanto a tela existir e `ativa` valer. O vídeo tem de estar na tela nesse tempo. */
export function useWebcam(ativa = true) {
  const videoRef = useRef<HTMLVideoElement>(null)
  const [ready, setReady] = useState(false)
  const [error, setError] = useState<string | null>(null)

  useEffect(() => {
    if (!ativa) return
    let saiu = false
    let camera: MediaStream | undefined
    const ligar = async () => {
      camera = await abrirCameraDaFrente({ width: { ideal: 1280 }, height: { ideal: 720 } })
      // The permission may be granted after the cleanup ran, when `camera` was still undefined;
      // the late stream is stopped here or the camera would stay on.
      if (saiu) return desligarCamera(camera)
      const video = videoRef.current
      if (video) video.srcObject = camera
      await video?.play().catch(() => {})
      if (!saiu) setReady(true)
    }
    setError(null)
    ligar().catch((erro: Error) => saiu || setError(FRASES[erro.name] ?? 'Não foi possível acessar a câmera.'))
    return () => {
      saiu = true
      desligarCamera(camera)
      setReady(false)
    }
  }, [ativa])

  return { videoRef, ready, error }
}
