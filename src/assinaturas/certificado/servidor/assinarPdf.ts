import { sign, X509Certificate } from 'node:crypto'
import { PDF, PdfArray, PdfDict, PdfName, PdfNumber, PdfRef, type Signer } from '@libpdf/core'
import type { NivelDoDocMdp } from '../../selar/docMdp'

export interface ChaveParaAssinar {
  /** Em PEM, como o `titular` e a `cadeia` das autoridades acima dele. */
  chave: string
  titular: string
  cadeia: string[]
}

const emDer = (pem: string): Uint8Array => new Uint8Array(new X509Certificate(pem).raw)

/** Diz, na assinatura que se está a pôr, o que se pode mudar depois dela. Só vale na primeira do documento. */
function certificar(pdf: PDF, nivel: number): void {
  const ler = pdf.getObject.bind(pdf)
  const catalogo = pdf.getCatalog()
  const campos = catalogo.getDict('AcroForm', ler)?.getArray('Fields', ler)
  const campo = campos && ler(campos.at(campos.length - 1) as PdfRef)
  const valor = campo instanceof PdfDict ? campo.get('V') : undefined
  const assinatura = valor instanceof PdfRef ? ler(valor) : undefined
  if (!(assinatura instanceof PdfDict)) throw new Error('a assinatura não está onde devia')
  const nome = PdfName.of
  assinatura.set(
    'Reference',
    PdfArray.of(
      PdfDict.of({
        Type: nome('SigRef'),
        TransformMethod: nome('DocMDP'),
        TransformParams: PdfDict.of({ Type: nome('TransformParams'), P: PdfNumber.of(nivel), V: nome('1.2') }),
      }),
    ),
  )
  catalogo.set('Perms', PdfDict.of({ DocMDP: valor as PdfRef }))
}

/** Acrescenta uma assinatura ao fim do arquivo: os bytes de antes ficam como estão. */
export async function assinarPdf(
  bytes: Uint8Array,
  signer: Omit<Signer, 'keyType' | 'signatureAlgorithm'>,
  { motivo, espaco = 12_288, docMdp = null }: { motivo: string; espaco?: number; docMdp?: NivelDoDocMdp },
): Promise<Uint8Array> {
  const pdf = await PDF.load(bytes)
  if (docMdp) {
    const gravar = pdf.save.bind(pdf)
    // A biblioteca não certifica, e grava antes de assinar: é a última hora de o dizer.
    pdf.save = opcoes => {
      pdf.save = gravar
      certificar(pdf, docMdp)
      return gravar(opcoes)
    }
  }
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
