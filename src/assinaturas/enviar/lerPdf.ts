import { leitorDePdfComWorker } from '@/data/pdf/leitor'
import { estaCortado, type PdfLido } from '../envelope/pdf'

/** O que se sabe de um PDF antes de o enviar; o que o leitor não abre não tem páginas. */
export async function lerPdf(bytes: Uint8Array): Promise<PdfLido> {
  const leitor = await leitorDePdfComWorker()
  // O leitor toma posse dos bytes que recebe.
  const abertura = leitor.getDocument({ data: bytes.slice() })
  const lido = { paginas: 0, comSenha: false, cortado: estaCortado(bytes) }
  try {
    return { ...lido, paginas: (await abertura.promise).numPages }
  } catch (erro) {
    const motivo = erro instanceof Error ? erro.name : ''
    if (motivo === 'PasswordException') return { ...lido, comSenha: true }
    if (motivo === 'InvalidPDFException' || motivo === 'FormatError') return lido
    throw erro
  } finally {
    await abertura.destroy()
  }
}
