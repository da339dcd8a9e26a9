/** No texto de uma trava, separa o porquê das saídas, que vêm ligadas por "; ou ". */
export const PARA_RESOLVER = 'Para resolver:'

export function lerParaResolver(texto: string | null | undefined): { porque: string; passos: string[] } | null {
  const [porque = '', ...resto] = (texto ?? '').split(PARA_RESOLVER)
  const passos = resto
    .join(PARA_RESOLVER)
    .trim()
    .replace(/\.$/, '')
    .split(/;\s+(?=ou\b)/)
    .map(passo => passo.trim())
    .filter(Boolean)
    .map(passo => passo.charAt(0).toUpperCase() + passo.slice(1))
  return passos.length ? { porque: porque.trim().replace(/[.\s]+$/, ''), passos } : null
}
