import { esperar } from '@nuvem/cliente/tarefas'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { getFaceDescriptor, getFaceLandmarks } from '@/data/rosto/face'
import { eyeAspectRatio, noseTipX, type RostoNoQuadro } from '@/data/rosto/marcos'
import { congelar } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { reconferirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { registrarFalhaDoRelogio } from '../aparelhos/telemetria/telemetria'
import {
  type Atendimento,
  type GestoDoRosto,
  INICIO,
  identificar,
  type Passo,
  porQueNaoBateu,
  provarVida,
  type QuemSeAtende,
  type RostoLido,
} from './atendimento'

/** Quanto a tela procura um rosto, e quanto espera pelo toque de quem achou: ninguém bate por quem foi embora. */
const JANELA_MS = 25_000
const TEM_QUADRO = 2

const gestoDe = ({ landmarks, box }: RostoNoQuadro): GestoDoRosto => ({
  olhos: eyeAspectRatio(landmarks),
  narizX: noseTipX(landmarks),
  largura: box.width,
})

async function lerRosto(video: HTMLVideoElement): Promise<RostoLido | null> {
  const quadro = congelar(video)
  const rosto = await getFaceDescriptor(quadro)
  return (
    rosto && { ...gestoDe(rosto), descriptor: rosto.descriptor, capturaBoa: () => aceiteDaCaptura(quadro, rosto).ok }
  )
}

async function olhar(video: HTMLVideoElement, atendimento: Atendimento, quem: QuemSeAtende): Promise<Passo> {
  if (video.readyState < TEM_QUADRO) return { muda: {}, esperaMs: 200 }
  try {
    if (atendimento.estado !== 'liveness')
      return identificar(atendimento, await lerRosto(video), quem, performance.now())
    const rosto = await getFaceLandmarks(congelar(video))
    return provarVida(atendimento.prova!, rosto && gestoDe(rosto), performance.now())
  } catch (erro) {
    registrarFalhaDoRelogio('ia', erro)
    // Uma prova de vida em que o motor só falha nunca expiraria.
    return { muda: atendimento.estado === 'liveness' ? { ...INICIO, pessoa: undefined } : {}, esperaMs: 300 }
  }
}

interface Pedido {
  quem: QuemSeAtende
  comProvaDeVida: boolean
  /** Ninguém chegou a bater: com o que se diz a quem estava à frente da câmera. */
  aoDesistir: (porQue: string) => void
}

/** Liga a câmera e a olha até alguém se identificar. Quem o usa sai da tela ao desistir, e o atendimento se esquece. */
export function useAtendimento({ quem, comProvaDeVida, aoDesistir }: Pedido) {
  const [atendimento, mostrar] = useState(INICIO)
  const atual = useRef(INICIO)
  const mudar = useCallback((muda: Partial<Atendimento>) => {
    atual.current = { ...atual.current, ...muda }
    mostrar(atual.current)
  }, [])
  const { estado, escolha } = atendimento
  const procurando = estado !== 'confirm' && estado !== 'success'
  const { videoRef, ready, error } = useWebcam(procurando)
  const olhando = procurando && ready
  const deAgora = useEffectEvent(() => quem)
  const desistir = useEffectEvent(() => aoDesistir(porQueNaoBateu(atual.current, quem.recentes, !!error)))
  useEffect(() => void reconferirRelogio(), [])
  // Uma versão nova não recarrega a página a quem está batendo o ponto.
  useEffect(segurarAPagina, [])

  useEffect(() => {
    const video = videoRef.current
    if (!olhando || !video) return
    let parou = false
    const inicio = performance.now()
    const acompanhar = async () => {
      while (!parou) {
        if (atual.current.estado !== 'liveness' && performance.now() - inicio > JANELA_MS) return desistir()
        const { muda, esperaMs, falha } = await olhar(video, atual.current, deAgora())
        if (parou) return
        if (falha) registrarFalhaDoRelogio(falha[0], { codigo: falha[1] })
        mudar(muda.estado === 'liveness' && !comProvaDeVida ? { ...muda, estado: 'confirm' } : muda)
        if (atual.current.estado === 'confirm') return
        await esperar(esperaMs)
      }
    }
    void acompanhar()
    return () => {
      parou = true
    }
  }, [olhando, videoRef, comProvaDeVida, mudar])

  const esperaUmToque = estado === 'confirm' ? (escolha ?? estado) : error
  useEffect(() => {
    if (!esperaUmToque) return
    const relogio = setTimeout(() => desistir(), JANELA_MS)
    return () => clearTimeout(relogio)
  }, [esperaUmToque])

  useEffect(() => {
    if (error) registrarFalhaDoRelogio('camera', { codigo: 'camera_indisponivel', mensagem: error })
  }, [error])

  /** Falso para o segundo toque, que chega antes de a tela se redesenhar. */
  const comecarABatida = (): boolean => {
    if (atual.current.estado !== 'confirm') return false
    mudar({ estado: 'success' })
    return true
  }

  return { atendimento, mudar, comecarABatida, camera: { videoRef, procurando, erro: error } }
}
