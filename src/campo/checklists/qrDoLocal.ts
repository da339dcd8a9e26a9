const COMECO = 'checklist-local'

export interface QrDoLocal {
  orgId: string
  modeloId: string
  /** Só o servidor sabe conferi-la. */
  prova: string
}

/** O que a placa do local diz ao telefone. */
export const textoDoQrDoLocal = ({ orgId, modeloId, prova }: QrDoLocal): string =>
  [COMECO, orgId, modeloId, prova].join(':')

/** Nulo para qualquer outro código. */
export function lerQrDoLocal(texto: unknown): QrDoLocal | null {
  if (typeof texto !== 'string') return null
  const [comeco, orgId, modeloId, prova, ...resto] = texto.trim().split(':')
  return comeco === COMECO && orgId && modeloId && prova && !resto.length ? { orgId, modeloId, prova } : null
}
