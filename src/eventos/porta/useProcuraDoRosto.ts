import { esperar } from '@nuvem/cliente/tarefas'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { getFaceDescriptor } from '@/data/rosto/face'
import type { ResultadoDoMatch } from '@/data/rosto/matchFace'
import { congelar } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { reconferirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { COMECO_DA_PROCURA, type ListasDeRostos, olharRosto } from './reconhecer'

const ENTRE_PASSADAS_MS = 120
/** Quadros sem reconhecer ninguém que valem por uma tentativa. */
const QUADROS_DE_UMA_TENTATIVA = 12
const TENTATIVAS = 5
/** Quanto a câmera espera por um rosto. */
const SEM_ROSTO_MS = 25_000

export interface RostoAchado {
  achado: ResultadoDoMatch
  leitura: Float32Array
  capturaBoa: boolean
}

interface Pedido extends ListasDeRostos {
  excluidos: ReadonlySet<string>
  recentes: ReadonlyMap<string, number>
  aoAchar: (rosto: RostoAchado) => void
  /** A pessoa está ali, e nenhuma tentativa a reconheceu. */
  aoEsgotar: () => void
  aoDescansar: () => void
  /** Alguém que a câmera não reconheceu foi embora. */
  aoLargarSemNinguem: () => void
}

/** Liga a câmera e a olha enquanto a tela existir. Quem a usa sai da tela, ou recusa o achado e ela continua. */
export function useProcuraDoRosto(pedido: Pedido) {
  const { videoRef, ready, error } = useWebcam()
  const [linha, mostrar] = useState(COMECO_DA_PROCURA.linha)
  const procura = useRef(COMECO_DA_PROCURA)
  const deAgora = useEffectEvent(() => pedido)
  const achar = useEffectEvent(pedido.aoAchar)
  const esgotar = useEffectEvent(pedido.aoEsgotar)
  /** Quem se identifica de outro jeito não conta como rosto não reconhecido: só quem foi embora. */
  const largar = () => {
    if (procura.current.semNinguem >= QUADROS_DE_UMA_TENTATIVA) pedido.aoLargarSemNinguem()
    pedido.aoDescansar()
  }
  const descansar = useEffectEvent(largar)
  useEffect(() => void reconferirRelogio(), [])

  useEffect(() => {
    const video = videoRef.current
    if (!ready || !video) return
    let [parou, vistoEm] = [false, performance.now()]
    const passar = async () => {
      const quadro = congelar(video)
      const rosto = await getFaceDescriptor(quadro)
      if (parou) return
      if (rosto) vistoEm = performance.now()
      const { daNoite, todos, excluidos, recentes } = deAgora()
      const olhar = { daNoite, todos, excluidos, recentes, agora: performance.now() }
      const passo = olharRosto(procura.current, rosto?.descriptor ?? null, olhar)
      procura.current = passo.procura
      mostrar(passo.procura.linha)
      if (passo.achado && rosto)
        achar({ achado: passo.achado, leitura: rosto.descriptor, capturaBoa: aceiteDaCaptura(quadro, rosto).ok })
      else if (passo.procura.semNinguem >= TENTATIVAS * QUADROS_DE_UMA_TENTATIVA) esgotar()
    }
    const olhar = async () => {
      while (!parou && performance.now() - vistoEm < SEM_ROSTO_MS) {
        await passar().catch(() => {})
        await esperar(ENTRE_PASSADAS_MS)
      }
      if (!parou) descansar()
    }
    void olhar()
    return () => {
      parou = true
    }
  }, [ready, videoRef])

  return { videoRef, linha: error ?? linha, largar }
}
