export async function sha256Hex(conteudo: string | ArrayBuffer): Promise<string> {
  const bytes = typeof conteudo === 'string' ? new TextEncoder().encode(conteudo) : conteudo
  const resumo = await crypto.subtle.digest('SHA-256', bytes)
  return Array.from(new Uint8Array(resumo), byte => byte.toString(16).padStart(2, '0')).join('')
}

const TAMANHO_DO_ID = 20

/** O id de um registro que se cria do que se leu: mandado por dois ao mesmo tempo, ou outra vez depois de uma queda, é o mesmo. */
export const idDoConteudo = async (...partes: unknown[]): Promise<string> =>
  (await sha256Hex(JSON.stringify(partes))).slice(0, TAMANHO_DO_ID)
