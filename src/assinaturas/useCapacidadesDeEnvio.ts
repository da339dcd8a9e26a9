import { useEffect, useState } from 'react'
import { clienteDeAssinaturas } from './cliente'
import type { CapacidadesDeEnvio } from './tipos'

const DE_NOVO_EM_MS = 5_000

/** O que este ambiente consegue enviar; nulo enquanto o servidor não diz. */
export function useCapacidadesDeEnvio(): CapacidadesDeEnvio | null {
  const [capacidades, setCapacidades] = useState<CapacidadesDeEnvio | null>(null)
  useEffect(() => {
    let aberta = true
    let relogio: ReturnType<typeof setTimeout>
    // Sem isto não se envia nada, e recarregar a página perderia o que se montou nela.
    function perguntar() {
      clienteDeAssinaturas.capacidades().then(
        vieram => aberta && setCapacidades(vieram),
        erro => {
          console.warn('[assinaturas] não consegui saber o que este ambiente envia', erro)
          if (aberta) relogio = setTimeout(perguntar, DE_NOVO_EM_MS)
        },
      )
    }
    perguntar()
    return () => {
      aberta = false
      clearTimeout(relogio)
    }
  }, [])
  return capacidades
}
