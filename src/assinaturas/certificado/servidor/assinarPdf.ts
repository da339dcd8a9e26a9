import { sign, X509Certificate } from 'node:crypto'
import { PDF, type Signer } from '@libpdf/core'

export interface ChaveParaAssinar {
  /** Em PEM, como o `titular` e a `cadeia` das autoridades acima dele. */
  chave: string
  titular: string
  cadeia: string[]
}

const emDer = (pem: string): Uint8Array => new Uint8Array(new X509Certificate(pem).raw)

/** Acrescenta uma assinatura ao fim do arquivo: os bytes de antes ficam como estão. */
export async function assinarPdf(
  bytes: Uint8Array,
  signer: Omit<Signer, 'keyType' | 'signatureAlgorithm'>,
  { motivo, espaco = 12_288 }: { motivo: string; espaco?: number },
): Promise<Uint8Array> {
  const pdf = await PDF.load(bytes)
  const { bytes: assinado } = await pdf.sign({
    signer: { ...signer, keyType: 'RSA', signatureAlgorithm: 'RSASSA-PKCS1-v1_5' },
    reason: motivo,
    estimatedSize: espaco,
  })
  return assinado
}

export const assinadorDaChave = ({ chave, titular, cadeia }: ChaveParaAssinar) => ({
  certificate: emDer(titular),
  certificateChain: cadeia.map(emDer),
  sign: async (dados: Uint8Array) => new Uint8Array(sign('sha256', dados, chave)),
})
