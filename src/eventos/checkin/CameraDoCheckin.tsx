/*
 * Watches the camera and reports recognised faces for check-in. A loop freezes a frame, extracts a
 * face descriptor and passes it to `olharNoCheckin` together with the state left by the previous
 * pass. A match goes to the parent only when no entry is being registered.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { getFaceDescriptor } from '@/data/rosto/face'
import type { CandidatoDoRosto } from '@/data/rosto/matchFace'
import { congelar } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Dito } from '@/data/ui/avisos/Dito'
import { COMECO_DA_PROCURA } from '../porta/reconhecer'
import type { RostoAchado } from '../porta/useProcuraDoRosto'
import { olharNoCheckin } from './olharNoCheckin'

const ENTRE_PASSADAS_MS = 350

interface Props {
  candidatos: readonly CandidatoDoRosto[]
  /** Uma entrada está sendo registrada: quem aparecer agora espera. */
  ocupada: boolean
  aoIdentificar: (rosto: RostoAchado) => void
}

/** Olha quem está diante da câmera enquanto estiver na tela. */
export function CameraDoCheckin({ candidatos, ocupada, aoIdentificar }: Props) {
  const { videoRef, ready, error } = useWebcam()
  const [linha, mostrar] = useState(COMECO_DA_PROCURA.linha)
  // Kept in a ref because each pass continues from the last; only the line of text needs a render.
  const procura = useRef(COMECO_DA_PROCURA)
  // Created once and changed in place; it notes when each person was last reported.
  const [recentes] = useState(() => new Map<string, number>())

  // Sees the latest `candidatos` and `ocupada` without restarting the loop.
  const passar = useEffectEvent(async (video: HTMLVideoElement, parou: () => boolean) => {
    const quadro = congelar(video)
    const rosto = await getFaceDescriptor(quadro)
    // The component may have left the screen while the descriptor was computed.
    if (parou()) return
    const agora = performance.now()
    const passo = olharNoCheckin(procura.current, rosto?.descriptor ?? null, { candidatos, recentes, agora })
    procura.current = passo.procura
    mostrar(passo.procura.linha)
    // Returns before touching `recentes`, so someone seen while another entry is under way is not
    // marked as reported.
    if (!passo.achado || !rosto || ocupada) return
    recentes.set(passo.achado.candidate.funcionarioId, agora)
    const capturaBoa = aceiteDaCaptura(quadro, rosto).ok
    aoIdentificar({ achado: passo.achado, leitura: rosto.descriptor, capturaBoa })
  })

  useEffect(() => {
    const video = videoRef.current
    if (!ready || !video) return
    let parou = false
    const olhar = async () => {
      while (!parou) {
        // A failed pass is dropped so that the loop goes on to the next frame. Awaiting it keeps
        // passes from overlapping.
        await passar(video, () => parou).catch(() => {})
        await esperar(ENTRE_PASSADAS_MS)
      }
    }
    void olhar()
    return () => {
      parou = true
    }
  }, [ready, videoRef])

  return (
    <div className="flex flex-col gap-2">
      <VisorDoRosto videoRef={videoRef} />
      <Dito className="min-h-6 text-center font-medium text-slate-800">{error ?? linha}</Dito>
    </div>
  )
}
