import { esperar } from '@nuvem/cliente/tarefas'
import { useCallback, useEffect, useRef, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { segurarAPagina } from '../trabalho/trabalhoEmAndamento'
import { loadFaceModels } from './face'
import { prepararMotorV2 } from './faceV2'
import { type CapturaDaSelfie, type GuiaDaSelfie, guiarSelfie } from './selfieGuiada'
import type { guiarSelfieViva } from './selfieViva'
import { abrirCameraDaFrente, desligarCamera } from './useWebcam'

const SEM_GUIA: GuiaDaSelfie = { mensagem: '', situacao: 'longe', progresso: 0 }
export const NAO_ABRIU = 'A câmera não abriu direito. Feche outras abas/apps que usam a câmera e tente de novo.'
const SEM_ACESSO = 'Não foi possível acessar a câmera. Libere a permissão no navegador e tente de novo.'

/** A câmera se desliga com o sinal, mesmo a que só abre depois dele. Até lá, ninguém recarrega a página a quem está à frente dela. */
export async function abrirCamera(sinal: AbortSignal): Promise<MediaStream> {
  sinal.addEventListener('abort', segurarAPagina())
  const camera = await abrirCameraDaFrente({ width: { ideal: 640 } })
  if (sinal.aborted) desligarCamera(camera)
  else sinal.addEventListener('abort', () => desligarCamera(camera))
  return camera
}

/** Responde se a imagem chegou. */
export async function mostrarCamera(video: HTMLVideoElement, camera: MediaStream): Promise<boolean> {
  video.srcObject = camera
  video.play().catch(() => video.addEventListener('loadedmetadata', () => video.play().catch(() => {}), { once: true }))
  for (let espera = 0; espera < 40 && !video.videoWidth; espera++) await esperar(100)
  return video.videoWidth > 0
}

/** Vazio com a IA carregada. Quem ficou sem rede a meio da carga não tem permissão nenhuma de câmera a liberar. */
export const porQueSemModelos = (): Promise<string> =>
  loadFaceModels().then(
    () => '',
    falha => mensagemDeErro(falha, 'carregar a IA de reconhecimento'),
  )

/** O rosto que a pessoa mostra sozinha. Quem o desenha é `MolduraDaSelfie`; num aparelho de todos, `guiar` é `guiarSelfieViva`. */
export function useCapturaSelfie(
  aoCapturar: (captura: CapturaDaSelfie) => void,
  guiar: typeof guiarSelfieViva = guiarSelfie,
) {
  const videoRef = useRef<HTMLVideoElement>(null)
  const [guia, setGuia] = useState(SEM_GUIA)
  const [erro, setErro] = useState('')
  const atual = useRef<AbortController>(null)
  const entregar = useRef(aoCapturar)
  useEffect(() => {
    entregar.current = aoCapturar
  })

  const parar = useCallback(() => atual.current?.abort(), [])
  useEffect(() => parar, [parar])

  const iniciar = useCallback(async () => {
    parar()
    atual.current = new AbortController()
    const { signal: sinal } = atual.current
    const capturar = async () => {
      const [camera, porQue] = await Promise.all([abrirCamera(sinal), porQueSemModelos()])
      if (porQue) return porQue
      const video = videoRef.current
      if (!video || sinal.aborted) return null
      return (await mostrarCamera(video, camera)) ? guiar(video, setGuia, sinal) : NAO_ABRIU
    }
    setErro('')
    setGuia({ ...SEM_GUIA, mensagem: 'Abrindo a câmera…' })
    prepararMotorV2()
    const resultado = await capturar().catch(() => SEM_ACESSO)
    if (sinal.aborted) return
    parar()
    if (typeof resultado === 'string') {
      setGuia(SEM_GUIA)
      setErro(resultado)
    } else if (resultado) entregar.current(resultado)
  }, [parar, guiar])

  return { videoRef, ...guia, erro, iniciar, parar }
}
