const PRAZO_MS = 10_000

/** Se o servidor responde mesmo: o navegador diz "com rede" também preso na porta de um wi-fi sem saída. */
export async function sondarConexao(): Promise<boolean> {
  if (navigator.onLine === false) return false
  const desistencia = new AbortController()
  const prazo = setTimeout(() => desistencia.abort(), PRAZO_MS)
  try {
    const pedido = { method: 'HEAD', cache: 'no-store', signal: desistencia.signal } as const
    return (await fetch(`/?conferir=${Date.now()}`, pedido)).ok
  } catch {
    return false
  } finally {
    clearTimeout(prazo)
  }
}
