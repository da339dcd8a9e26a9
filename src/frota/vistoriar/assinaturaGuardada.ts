import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'

/** Fica só neste aparelho, e só serve a quem a desenhou. */
const chaveDe = (orgId: string, uid: string) => `tarvo.vistoria.assinatura:${orgId}:${uid}`

export function lerAssinaturaGuardada(orgId: string, uid: string): string | null {
  const guardada = lerDoAparelho(chaveDe(orgId, uid))
  return guardada?.startsWith('data:image/') ? guardada : null
}

export const guardarAssinatura = (orgId: string, uid: string, desenho: string | null): void =>
  guardarNoAparelho(chaveDe(orgId, uid), desenho)
