/**
 * Limits for e-mailing a report, used by both form and server; a null refusal means accepted.
 */
export const MAXIMO_DE_DESTINATARIOS = 5
export const MAXIMO_DO_RECADO = 2_000

export function recusaDosDestinatarios(para: readonly string[]): string | null {
  if (!para.length) return 'Diga para quem mandar: pelo menos um e-mail.'
  return para.length > MAXIMO_DE_DESTINATARIOS ? `No máximo ${MAXIMO_DE_DESTINATARIOS} destinatários por envio.` : null
}
