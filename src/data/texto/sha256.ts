export async function sha256Hex(conteudo: string | ArrayBuffer): Promise<string> {
  const bytes = typeof conteudo === 'string' ? new TextEncoder().encode(conteudo) : conteudo
  const resumo = await crypto.subtle.digest('SHA-256', bytes)
  return Array.from(new Uint8Array(resumo), byte => byte.toString(16).padStart(2, '0')).join('')
}
