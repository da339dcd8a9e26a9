import { useEffect, useEffectEvent, useState } from 'react'

/** Lê de novo quando a chave muda; a nula não lê. `ultimoValor` é o da última leitura que deu certo, seja qual for a chave. */
export function useLeitura<T>(chave: string | null, ler: () => Promise<T>) {
  const [lido, setLido] = useState<{ chave: string; valor?: T; erro?: Error; ultimoValor?: T | undefined }>()
  const lerAgora = useEffectEvent(ler)
  useEffect(() => {
    if (chave === null) return
    let vale = true
    lerAgora().then(
      valor => vale && setLido({ chave, valor, ultimoValor: valor }),
      erro => vale && setLido(antes => ({ chave, erro, ultimoValor: antes?.ultimoValor })),
    )
    return () => {
      vale = false
    }
  }, [chave])
  return { atual: lido?.chave === chave ? lido : undefined, anterior: lido, ultimoValor: lido?.ultimoValor }
}
