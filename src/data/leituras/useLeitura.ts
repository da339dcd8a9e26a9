import { useEffect, useEffectEvent, useState } from 'react'
import { useNovaChamada } from './lerDeNovo'

/** Lê de novo quando a chave muda; a nula não lê. `ultimoValor` é o da última leitura que deu certo, seja qual for a chave. */
export function useLeitura<T>(chave: string | null, ler: () => Promise<T>) {
  const [lido, setLido] = useState<{
    chave: string
    vez: number
    valor?: T
    erro?: Error
    ultimoValor?: T | undefined
  }>()
  const vez = useNovaChamada(lido?.erro)
  const lerAgora = useEffectEvent(ler)
  useEffect(() => {
    if (chave === null) return
    let vale = true
    lerAgora().then(
      valor => vale && setLido({ chave, vez, valor, ultimoValor: valor }),
      erro => vale && setLido(antes => ({ chave, vez, erro, ultimoValor: antes?.ultimoValor })),
    )
    return () => {
      vale = false
    }
  }, [chave, vez])
  return {
    atual: lido?.chave === chave && lido.vez === vez ? lido : undefined,
    anterior: lido,
    ultimoValor: lido?.ultimoValor,
  }
}
