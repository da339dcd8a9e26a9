/** O ambiente em que a pessoa está. Lê-se no momento do uso: muda quando ela entra ou troca de ambiente. */
export let orgIdAtual = ''

export const lerOrgIdAtual = (): string => orgIdAtual

const ouvintes = new Set<() => void>()

/** Só o contexto de autenticação liga o ambiente, antes de qualquer leitura dele. */
export function ligarAmbiente(orgId: string): void {
  if (orgId === orgIdAtual) return
  orgIdAtual = orgId
  for (const avisar of [...ouvintes]) avisar()
}

export function aoTrocarDeAmbiente(avisar: () => void): () => void {
  ouvintes.add(avisar)
  return () => ouvintes.delete(avisar)
}
