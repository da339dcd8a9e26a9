/** Fora de HTTPS o navegador não tem `randomUUID`. */
export const idNoAparelho = (prefixo: string): string => globalThis.crypto?.randomUUID?.() ?? `${prefixo}-${Date.now()}`
