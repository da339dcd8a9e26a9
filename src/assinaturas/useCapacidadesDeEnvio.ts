import { useEffect, useState } from 'react'
import { clienteDeAssinaturas } from './cliente'
import type { CapacidadesDeEnvio } from './tipos'

/** O que este ambiente consegue enviar; nulo enquanto o servidor não diz. */
export function useCapacidadesDeEnvio(): CapacidadesDeEnvio | null {
  const [capacidades, setCapacidades] = useState<CapacidadesDeEnvio | null>(null)
  useEffect(() => {
    let aberta = true
    clienteDeAssinaturas.capacidades().then(
      vieram => aberta && setCapacidades(vieram),
      erro => console.warn('[assinaturas] não consegui saber o que este ambiente envia', erro),
    )
    return () => {
      aberta = false
    }
  }, [])
  return capacidades
}
