/*
 * Photographs a person identified by number, so that the record carries proof of who came. Once
 * the webcam is ready, a loop freezes a frame, looks for a face and updates the on-screen guide,
 * and delivers the photo after enough good frames in a row. A manual button appears after some
 * seconds, and with no camera the person may go on without a photo.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { useEffect, useEffectEvent, useState } from 'react'
import { criarGuiaDoRosto, type Enquadramento } from '@/data/rosto/enquadramentoFacial'
import { getFaceLandmarks } from '@/data/rosto/face'
import { congelar } from '@/data/rosto/quadro'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Dito } from '@/data/ui/avisos/Dito'
import { BotaoDoRelogio } from '@/ponto/bater/relogio/pecas'
import { capturarFotoDaPorta } from './fotoProva'
import { SEM_TOQUE_MS, useFazerSozinho } from './useFazerSozinho'

/**
 * Counted after each look ends, so slow detection never piles up calls.
 */
const PASSO_MS = 220
/**
 * After three misses in a row, the next search is made with the second argument of
 * getFaceLandmarks set to true.
 */
const FALTAS_ATE_INSISTIR = 3
/**
 * At least two pauses of 220 ms separate the first good frame from the third, so a face just
 * passing by isn't photographed.
 */
const QUADROS_BONS = 3
const TIRAR_ASSIM_MESMO_MS = 6_000

export interface FotoTirada {
  foto: string | null
  /** A mesma imagem, para comparar o rosto. */
  quadro: HTMLCanvasElement | null
}

interface Props {
  aoFotografar: (tirada: FotoTirada, manual: boolean) => void
  aoCancelar: () => void
  aoDescansar: () => void
}

/** A foto de quem entra pelo CPF: tira-se sozinha quando o rosto cabe no oval. */
export function CapturaDaFotoDaPorta({ aoFotografar, aoCancelar, aoDescansar }: Props) {
  const { videoRef, ready, error } = useWebcam()
  const [guia, mostrar] = useState<Enquadramento>()
  const [demorou, setDemorou] = useState(false)
  useFazerSozinho(aoDescansar, SEM_TOQUE_MS)
  // An effect event sees the current aoFotografar without being a dependency, so a parent render
  // doesn't restart the loop. If no photo comes out, quadro is null as well.
  const entregar = useEffectEvent((manual: boolean) => {
    const video = videoRef.current
    const foto = capturarFotoDaPorta(video)
    aoFotografar({ foto, quadro: foto && video ? congelar(video) : null }, manual)
  })

  useEffect(() => {
    const video = videoRef.current
    if (!ready || !video) return
    let parou = false
    const enquadrar = criarGuiaDoRosto()
    const olhar = async () => {
      let [faltas, bons] = [0, 0]
      for (; !parou; await esperar(PASSO_MS)) {
        const quadro = congelar(video)
        const rosto = await getFaceLandmarks(quadro, faltas >= FALTAS_ATE_INSISTIR).catch(() => null)
        // Detection may end after the screen is gone; without this check it could still deliver a
        // photo.
        if (parou) return
        faltas = rosto ? 0 : faltas + 1
        const enquadramento = enquadrar(rosto?.box, quadro.width, quadro.height)
        mostrar(enquadramento)
        // One bad frame sets the count back to zero: good, good, bad, good gives 1, not 3.
        bons = enquadramento.pode ? bons + 1 : 0
        if (bons >= QUADROS_BONS) return entregar(false)
      }
    }
    void olhar()
    // The trailing true is handed to setDemorou when the timer fires.
    const relogio = setTimeout(setDemorou, TIRAR_ASSIM_MESMO_MS, true)
    return () => {
      parou = true
      clearTimeout(relogio)
    }
  }, [ready, videoRef])

  return (
    <>
      <div>
        <h1 className="text-2xl font-semibold">Agora olhe para a câmera</h1>
        <p className="text-(--textoSuave)">
          Encaixe o rosto no oval. Quando ficar <b className="text-emerald-500">verde</b>, a foto é tirada sozinha.
        </p>
      </div>
      <div className="w-full max-w-[min(40rem,60cqh)]">
        <VisorDoRosto videoRef={videoRef} situacao={guia?.situacao} />
      </div>
      <Dito className="max-w-2xl text-xl font-medium text-balance">
        {error
          ? 'A câmera não está ligada neste aparelho. O registro sai sem foto e sinalizado para a coordenação.'
          : (guia?.instrucao ?? 'Olhe para a câmera')}
      </Dito>
      <div className="flex flex-wrap justify-center gap-3">
        <BotaoDoRelogio onClick={aoCancelar}>Voltar</BotaoDoRelogio>
        {error ? (
          <BotaoDoRelogio onClick={() => aoFotografar({ foto: null, quadro: null }, true)}>
            Continuar sem foto
          </BotaoDoRelogio>
        ) : (
          demorou && <BotaoDoRelogio onClick={() => entregar(true)}>Tirar a foto assim mesmo</BotaoDoRelogio>
        )}
      </div>
    </>
  )
}
