/*
 * Runs one person's turn at the camera, from looking for a face to the tap that starts the punch.
 * A loop takes one step at a time through olhar, merges the result into the state, and stops on
 * confirmation, on giving up or when its effect is cleaned up. The state lives twice: a ref that
 * the loop and the taps read at once, and React state for drawing, both written by mudar. Once the
 * camera is off, a timer takes over the task of giving up.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { getFaceDescriptor } from '@/data/rosto/face'
import { pedirProvaDeVida } from '@/data/rosto/pedirProvaDeVida'
import { congelar } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { reconferirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { registrarFalhaDoRelogio } from '../aparelhos/telemetria/telemetria'
import {
  type Atendimento,
  depoisDaProva,
  type FalhaNoAtendimento,
  INICIO,
  identificar,
  type Passo,
  PROCURA_DE_NOVO,
  porQueNaoBateu,
  type QuemSeAtende,
  type RostoLido,
} from './atendimento'

/** Quanto a tela procura um rosto, e quanto espera pelo toque de quem achou: ninguém bate por quem foi embora. */
const JANELA_MS = 25_000
const TEM_QUADRO = 2

/**
 * The descriptor and the quality check use the same frozen frame, so the verdict is about the very
 * image that was read. Quality is computed only if capturaBoa is called.
 */
async function lerRosto(video: HTMLVideoElement): Promise<RostoLido | null> {
  const quadro = congelar(video)
  const rosto = await getFaceDescriptor(quadro)
  return rosto && { descriptor: rosto.descriptor, capturaBoa: () => aceiteDaCaptura(quadro, rosto).ok }
}

const contarFalha = (falha: FalhaNoAtendimento | undefined): void => {
  if (falha) registrarFalhaDoRelogio(falha[0], { codigo: falha[1] })
}

interface Olhar {
  atendimento: Atendimento
  quem: QuemSeAtende
  dizer: (linha: string) => void
  sinal: AbortSignal
}

/**
 * One step of the loop: it returns what changes and how long to wait, and changes no state itself.
 * The time given to identificar is taken after the face has been read, since arguments are
 * evaluated in order.
 */
async function olhar(video: HTMLVideoElement, { atendimento, quem, dizer, sinal }: Olhar): Promise<Passo> {
  if (video.readyState < TEM_QUADRO) return { muda: {}, esperaMs: 200 }
  const { estado, leitura } = atendimento
  const provando = estado === 'liveness' && leitura
  try {
    if (provando) return depoisDaProva(await pedirProvaDeVida(video, leitura, dizer, sinal))
    return identificar(atendimento, await lerRosto(video), quem, performance.now())
  } catch (erro) {
    // A failed read does not end the loop. It is reported and tried again after 300 ms, and a
    // failed proof goes back to searching.
    registrarFalhaDoRelogio('ia', erro)
    return { muda: provando ? PROCURA_DE_NOVO : {}, esperaMs: 300 }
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
  // The loop outlives many renders and would see an old state in its closure; the ref gives it the
  // current one.
  const atual = useRef(INICIO)
  // The ref is written first, so whoever calls next sees the change before any redraw. The
  // function stays the same between renders, so it does not restart the loop.
  const mudar = useCallback((muda: Partial<Atendimento>) => {
    atual.current = { ...atual.current, ...muda }
    mostrar(atual.current)
  }, [])
  const { estado, escolha } = atendimento
  // In confirm and success the camera is no longer asked for, which also ends the search effect.
  const procurando = estado !== 'confirm' && estado !== 'success'
  const { videoRef, ready, error } = useWebcam(procurando)
  const olhando = procurando && ready
  // Reads the latest lists at each step without being a dependency; as one, every new list would
  // restart the search and its 25 seconds.
  const deAgora = useEffectEvent(() => quem)
  const desistir = useEffectEvent(() => {
    const { frase, falha } = porQueNaoBateu(atual.current, quem.recentes, !!error)
    contarFalha(falha)
    aoDesistir(frase)
  })
  useEffect(() => void reconferirRelogio(), [])
  // Uma versão nova não recarrega a página a quem está batendo o ponto.
  useEffect(segurarAPagina, [])

  useEffect(() => {
    const video = videoRef.current
    if (!olhando || !video) return
    const parar = new AbortController()
    const { signal: sinal } = parar
    const inicio = performance.now()
    const acompanhar = async () => {
      while (!sinal.aborted) {
        // A proof under way is not cut by the window: one begun at 24 s may finish, and the limit
        // is checked again once the state leaves liveness.
        if (atual.current.estado !== 'liveness' && performance.now() - inicio > JANELA_MS) return desistir()
        const { muda, esperaMs, falha } = await olhar(video, {
          atendimento: atual.current,
          quem: deAgora(),
          dizer: linha => mudar({ linha }),
          sinal,
        })
        // The effect may have been cleaned up during the await; a late result must not touch the
        // next person's state.
        if (sinal.aborted) return
        contarFalha(falha)
        // Where no proof of life is asked, the state that would begin it becomes confirm.
        mudar(muda.estado === 'liveness' && !comProvaDeVida ? { ...muda, estado: 'confirm' } : muda)
        if (atual.current.estado === 'confirm') return
        await esperar(esperaMs)
      }
    }
    void acompanhar()
    return () => parar.abort()
  }, [olhando, videoRef, comProvaDeVida, mudar])

  // Also the key that restarts the wait: a new choice gives another 25 seconds, and success leaves
  // it empty unless the camera failed. A camera error waits the same time before giving up.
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
    // Asks the ref, because the drawn state still says confirm until the next render.
    if (atual.current.estado !== 'confirm') return false
    mudar({ estado: 'success' })
    return true
  }

  return { atendimento, mudar, comecarABatida, camera: { videoRef, procurando, erro: error } }
}
