import { useEffect, useState } from 'react'

interface Lido<T> {
  pedido: string
  versao: T | null
  erro: Error | null
}

async function buscar<T>(endereco: string, signal: AbortSignal): Promise<T | null> {
  const resposta = await fetch(`${endereco}?seHouver`, { cache: 'no-store', signal })
  if (resposta.status === 204) return null
  if (!resposta.ok) throw new Error(`O servidor respondeu ${resposta.status}.`)
  return resposta.json()
}

/**
 * O JSON publicado junto com um programa, que diz a versão dele. Sem endereço, nada se pede; sem versão nem erro, nenhuma
 * foi publicada neste servidor.
 */
export function useManifesto<T>(endereco: string | null) {
  const [vez, setVez] = useState(0)
  const [lido, setLido] = useState<Lido<T> | null>(null)
  const pedido = `${vez} ${endereco}`
  useEffect(() => {
    if (!endereco) return
    const parada = new AbortController()
    buscar<T>(endereco, parada.signal).then(
      versao => setLido({ pedido, versao, erro: null }),
      erro => parada.signal.aborted || setLido({ pedido, versao: null, erro }),
    )
    return () => parada.abort()
  }, [endereco, pedido])
  const atual = lido?.pedido === pedido ? lido : null
  return {
    versao: atual?.versao ?? null,
    carregando: !!endereco && !atual,
    erro: atual?.erro ?? null,
    recarregar: () => setVez(vez + 1),
  }
}
