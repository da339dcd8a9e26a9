import { novoDocumento } from '@/data/leituras/referencias'
import { sha256Hex } from '@/data/texto/sha256'
import type { ModeloDeAssinatura } from '../tipos'

export const MODELOS = 'assinaturas_modelos'

export interface PdfNovo {
  /** O id do modelo que nasce com este PDF. */
  modeloId: string
  bytes: Uint8Array<ArrayBuffer>
  pdf: NonNullable<ModeloDeAssinatura['pdf']>
}

/** O servidor tira o id do documento do fim do caminho: é sempre o do modelo. */
const caminhoDoPdf = (orgId: string, modeloId: string): string => `orgs/${orgId}/assinaturas/modelos/${modeloId}.pdf`

/** Um PDF fica com o modelo com que chegou: o que já saiu com o anterior continua a ser o que se enviou. */
export async function pdfDeModeloNovo(
  orgId: string,
  bytes: Uint8Array<ArrayBuffer>,
  paginas: number,
): Promise<PdfNovo> {
  const modeloId = novoDocumento(MODELOS).id
  const hash = await sha256Hex(bytes.buffer)
  return { modeloId, bytes, pdf: { caminho: caminhoDoPdf(orgId, modeloId), paginas, hash } }
}
