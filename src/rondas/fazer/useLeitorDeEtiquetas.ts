/*
 * Runs the device's tag reader while `ligado` is true and passes accepted reads to `aoEncostar`.
 * The effect owns the reader: its cleanup stops it, and `religarEtiquetas` bumps `tentativa` so
 * that it stops and starts again, which also gives a way out of an error. Going through an effect
 * event, a new `aoEncostar` from the caller takes effect without restarting the reader.
 */
import { lerEtiquetas } from '@nuvem/cliente/aparelho'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

const ETIQUETA_REPETIDA_MS = 3_000

interface EstadoDoLeitor {
  estado: 'parada' | 'ligada' | 'erro'
  motivo?: string
}

/** O leitor de etiquetas do aparelho. A que fica encostada é lida muitas vezes, e conta uma. */
export function useLeitorDeEtiquetas(ligado: boolean, aoEncostar: (identificador: string) => void) {
  const [etiquetas, setEtiquetas] = useState<EstadoDoLeitor>({ estado: 'parada' })
  const [tentativa, setTentativa] = useState(0)
  const ultima = useRef({ identificador: '', lidaEm: 0 })

  const encostar = useEffectEvent((identificador: string, lidaEm: number) => {
    const anterior = ultima.current
    // A dropped read leaves `ultima` as it was, so the interval runs from the last accepted one:
    // after 10000, the same tag is dropped at 12999 and passes at 13000. A different tag passes at
    // once.
    if (anterior.identificador === identificador && lidaEm - anterior.lidaEm < ETIQUETA_REPETIDA_MS) return
    ultima.current = { identificador, lidaEm }
    aoEncostar(identificador)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa liga o leitor de novo
  useEffect(() => {
    if (!ligado) return
    setEtiquetas({ estado: 'ligada' })
    const parar = lerEtiquetas(
      ({ identificador, lidaEm }) => {
        setEtiquetas({ estado: 'ligada' })
        encostar(identificador, lidaEm)
      },
      erro => setEtiquetas({ estado: 'erro', motivo: erro.message || 'Não foi possível ligar a leitura de NFC.' }),
    )
    return () => {
      parar()
      setEtiquetas({ estado: 'parada' })
    }
  }, [ligado, tentativa])

  return { etiquetas, religarEtiquetas: () => setTentativa(n => n + 1) }
}
