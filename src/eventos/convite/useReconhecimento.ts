/*
 * Opens the camera, reads a face from the video over several passes and hands one descriptor to
 * the caller. The camera and the models load in parallel, and the loop starts only when both are
 * ready. One AbortSignal, fired on unmount, ends the whole chain without calling back.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { useCallback, useEffect, useRef, useState } from 'react'
import { dicaSemRosto } from '@/data/rosto/enquadramentoFacial'
import { getFaceDescriptor } from '@/data/rosto/face'
import { congelar } from '@/data/rosto/quadro'
import { abrirCamera, mostrarCamera, NAO_ABRIU, porQueSemModelos } from '@/data/rosto/useCapturaSelfie'

const PASSO_MS = 160
const LEITURAS = 3
const FALTAS_QUE_RECOMECAM = 3
/** Quem só apareceu de relance é identificado com o que se viu. */
const PRAZO_S = 12
const SEM_CAMERA = 'Não foi possível acessar a câmera. Libere a permissão da câmera no navegador e tente de novo.'

async function lerRosto(
  video: HTMLVideoElement,
  dizer: (frase: string) => void,
  sinal: AbortSignal,
): Promise<Float32Array | null> {
  const comeco = Date.now()
  let [comRosto, semRosto]: [number, number] = [0, 0]
  let ultimo: Float32Array | null = null
  for (; !sinal.aborted; await esperar(PASSO_MS)) {
    // The precise reading is saved for the third face reading, or for when three misses in a row
    // suggest the quick one is not enough.
    const preciso = comRosto >= 2 || semRosto >= FALTAS_QUE_RECOMECAM
    const rosto = await getFaceDescriptor(congelar(video), preciso)
    const segundos = (Date.now() - comeco) / 1000
    if (rosto) {
      ultimo = rosto.descriptor
      semRosto = 0
      if (++comRosto >= LEITURAS) return ultimo
      dizer(comRosto >= 2 ? 'Segure firme… lendo seu rosto' : 'Rosto encontrado — não se mexa')
    } else {
      // One or two misses are forgiven: face, miss, face, face still returns on the fourth pass.
      // Three in a row restart the count but keep ultimo, which the deadline below can still
      // return. With no face ever seen, the loop runs until aborted.
      if (++semRosto >= FALTAS_QUE_RECOMECAM) comRosto = 0
      dizer(dicaSemRosto(segundos) ?? 'Mostre o rosto para a câmera, em local iluminado')
    }
    if (ultimo && segundos >= PRAZO_S) return ultimo
  }
  return null
}

/** A leitura rápida de quem já tem o rosto cadastrado: sem as exigências de um cadastro novo. */
export function useReconhecimento(aoLer: (descriptor: number[]) => void, aoFalhar: (frase: string) => void) {
  const videoRef = useRef<HTMLVideoElement>(null)
  const [mensagem, setMensagem] = useState('Preparando a câmera...')
  // Holds the latest callbacks so that ler keeps one identity; depending on them directly would
  // restart the camera whenever the caller passed new functions.
  const retornos = useRef({ aoLer, aoFalhar })
  useEffect(() => {
    retornos.current = { aoLer, aoFalhar }
  })
  const ler = useCallback(async (sinal: AbortSignal) => {
    const [camera, porQue] = await Promise.all([abrirCamera(sinal), porQueSemModelos()])
    const video = videoRef.current
    if (!video || sinal.aborted) return
    if (porQue) return retornos.current.aoFalhar(porQue)
    if (!(await mostrarCamera(video, camera))) return retornos.current.aoFalhar(NAO_ABRIU)
    const descriptor = await lerRosto(video, setMensagem, sinal)
    if (descriptor && !sinal.aborted) retornos.current.aoLer(Array.from(descriptor))
  }, [])
  useEffect(() => {
    const controle = new AbortController()
    ler(controle.signal).catch(() => !controle.signal.aborted && retornos.current.aoFalhar(SEM_CAMERA))
    return () => controle.abort()
  }, [ler])
  return { videoRef, mensagem }
}
