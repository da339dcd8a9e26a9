/**
 * Derives a six-digit code from a credential's secret and the current time, checks such a code,
 * and writes and reads the QR text that carries it. The secret is kept as base32 text, which
 * escreverSegredo produces and lerSegredo decodes into the HMAC key. codigoVale recomputes the
 * code, so both sides need the same secret and nearly equal clocks.
 */
const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
export const PASSO_DO_CODIGO_MS = 30_000
/** O relógio do celular de quem mostra pode estar um passo adiantado ou atrasado. */
const PASSOS_DE_FOLGA = 1
/**
 * The pattern in lerQrDaCredencial spells this prefix out again, so both must change together.
 */
const INICIO_DO_QR = 'TKT1'

/** Nulo para um segredo que não se lê. */
export function lerSegredo(texto: string | null | undefined): Uint8Array<ArrayBuffer> | null {
  const limpo = (texto ?? '').toUpperCase().replace(/\s/g, '').replace(/=+$/, '')
  if (!limpo) return null
  const bytes: number[] = []
  let [guardados, quantos] = [0, 0]
  for (const letra of limpo) {
    const valor = ALFABETO.indexOf(letra)
    if (valor < 0) return null
    // Up to 7 bits wait from before and 5 arrive, so 12 bits are enough. MY gives 01100 11000: the
    // byte 0x66, with two spare bits dropped.
    guardados = ((guardados << 5) | valor) & 0xfff
    quantos += 5
    if (quantos < 8) continue
    quantos -= 8
    bytes.push((guardados >> quantos) & 0xff)
  }
  return Uint8Array.from(bytes)
}

export const escreverSegredo = (bytes: Uint8Array): string => {
  let [texto, guardados, quantos] = ['', 0, 0]
  for (const byte of bytes) {
    guardados = ((guardados << 8) | byte) & 0xfff
    quantos += 8
    while (quantos >= 5) {
      quantos -= 5
      texto += ALFABETO[(guardados >> quantos) & 31]
    }
  }
  return quantos ? texto + ALFABETO[(guardados << (5 - quantos)) & 31] : texto
}

/** Os 6 algarismos que valem neste momento, pela regra dos códigos de uso único por tempo. */
export async function codigoDaCredencial(segredo: string | null | undefined, agora: number): Promise<string | null> {
  const bytes = lerSegredo(segredo)
  // A single letter decodes to no bytes, and an empty key is refused here.
  if (!bytes?.length) return null
  const chave = await crypto.subtle.importKey('raw', bytes, { name: 'HMAC', hash: 'SHA-1' }, false, ['sign'])
  const contador = new DataView(new ArrayBuffer(8))
  contador.setBigUint64(0, BigInt(Math.floor(agora / PASSO_DO_CODIGO_MS)))
  const resumo = new DataView(await crypto.subtle.sign('HMAC', chave, contador.buffer))
  // The offset is 0 to 15, so the four bytes read from it fit in the 20 of a SHA-1 digest.
  const onde = resumo.getUint8(resumo.byteLength - 1) & 0xf
  return String((resumo.getUint32(onde) & 0x7fffffff) % 1_000_000).padStart(6, '0')
}

export async function codigoVale(segredo: string, codigo: string, agora: number): Promise<boolean> {
  for (let passo = -PASSOS_DE_FOLGA; passo <= PASSOS_DE_FOLGA; passo++)
    if ((await codigoDaCredencial(segredo, agora + passo * PASSO_DO_CODIGO_MS)) === codigo) return true
  return false
}

export const textoDoQr = (credencialId: string, codigo: string): string =>
  [INICIO_DO_QR, credencialId, codigo].join(':')

export function lerQrDaCredencial(texto: string): { credencialId: string; codigo: string } | null {
  const [, credencialId, codigo] = /^TKT1:([^:\s/]{1,128}):(\d{6})$/.exec(texto.trim()) ?? []
  return credencialId && codigo ? { credencialId, codigo } : null
}
