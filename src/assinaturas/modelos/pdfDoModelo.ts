import { novoDocumento } from '@/data/leituras/referencias'
import { sha256Hex } from '@/data/texto/sha256'
import { problemaDoPdf } from '../envelope/pdf'
import { problemaDoArquivo } from '../envelope/pedido'
import { lerPdf } from '../enviar/lerPdf'
import type { ModeloDeAssinatura } from '../tipos'

export const MODELOS = 'assinaturas_modelos'

export interface PdfEscolhido {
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
): Promise<PdfEscolhido> {
  const modeloId = novoDocumento(MODELOS).id
  const hash = await sha256Hex(bytes.buffer)
  return { modeloId, bytes, pdf: { caminho: caminhoDoPdf(orgId, modeloId), paginas, hash } }
}

/** O que há de errado com o arquivo vem numa frase. */
export async function lerPdfEscolhido(arquivo: File, orgId: string): Promise<PdfEscolhido | { erro: string }> {
  const problema = problemaDoArquivo(arquivo, 0)
  if (problema) return { erro: problema }
  try {
    const bytes = new Uint8Array(await arquivo.arrayBuffer())
    const lido = await lerPdf(bytes)
    const defeito = problemaDoPdf(arquivo.name, lido)
    return defeito ? { erro: defeito } : await pdfDeModeloNovo(orgId, bytes, lido.paginas)
  } catch (erro) {
    return { erro: `"${arquivo.name}" ${(erro instanceof Error && erro.message) || 'não pôde ser lido.'}` }
  }
}
