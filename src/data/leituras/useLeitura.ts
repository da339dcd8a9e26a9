import { useEffect, useEffectEvent, useState } from 'react'

/** Lê de novo quando a chave muda; a nula não lê. */
export function useLeitura<T>(chave: string | null, ler: () => Promise<T>) {
  const [lido, setLido] = useState<{ chave: string; valor?: T; erro?: Error }>()
  const lerAgora = useEffectEvent(ler)
  useEffect(() => {
    if (chave === null) return
    let vale = true
    lerAgora().then(
      valor => vale && setLido({ chave, valor }),
      erro => vale && setLido({ chave, erro }),
    )
    return () => {
      vale = false
    }
  }, [chave])
  return { atual: lido?.chave === chave ? lido : undefined, anterior: lido }
}
