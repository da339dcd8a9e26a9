import { fromBER } from 'asn1js'

/**
 * A lista de revogados de uma autoridade tem dezenas de milhares de linhas, e há assinaturas que a trazem dentro: o que a
 * biblioteca lê sem que lho peçam não chega para ela. Cada nó ocupa pelo menos dois bytes.
 */
export function lerAsn1(bytes: Uint8Array<ArrayBuffer>): unknown {
  const { offset, result } = fromBER(bytes, { maxNodes: bytes.length, maxContentLength: bytes.length })
  if (offset < 0) throw new Error(result.error)
  return result
}
