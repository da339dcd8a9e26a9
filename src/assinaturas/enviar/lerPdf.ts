import { leitorDePdfComWorker } from '@/data/pdf/leitor'
import { motivoDoErro } from '@/sessao/erros/frases'
import { estaCortado, type PdfLido, problemaDoPdf, temAssinaturaDigital } from '../envelope/pdf'
import { problemaDoArquivo } from '../envelope/pedido'

interface PdfAberto extends PdfLido {
  /** Traz a assinatura digital de alguém. */
  jaAssinado: boolean
}

/** O que se sabe de um PDF antes de o enviar; o que o leitor não abre não tem páginas. */
export async function lerPdf(bytes: Uint8Array): Promise<PdfAberto> {
  const leitor = await leitorDePdfComWorker()
  // O leitor toma posse dos bytes que recebe.
  const abertura = leitor.getDocument({ data: bytes.slice() })
  const lido = { paginas: 0, comSenha: false, cortado: estaCortado(bytes), jaAssinado: temAssinaturaDigital(bytes) }
  try {
    const pdf = await abertura.promise
    const camadas = [...(await pdf.getOptionalContentConfig())]
    return { ...lido, paginas: pdf.numPages, comCamadasEscondidas: camadas.some(([, { visible }]) => !visible) }
  } catch (erro) {
    const motivo = erro instanceof Error ? erro.name : ''
    if (motivo === 'PasswordException') return { ...lido, comSenha: true }
    if (motivo === 'InvalidPDFException' || motivo === 'FormatError') return lido
    throw erro
  } finally {
    await abertura.destroy()
  }
}

export interface PdfEscolhido extends Pick<PdfAberto, 'paginas' | 'jaAssinado'> {
  bytes: Uint8Array<ArrayBuffer>
}

/** O PDF que alguém escolheu, ou a frase que diz por que ele não serve. */
export async function lerPdfEscolhido(arquivo: File, jaEscolhidos = 0): Promise<PdfEscolhido | { erro: string }> {
  const problema = problemaDoArquivo(arquivo, jaEscolhidos)
  if (problema) return { erro: problema }
  try {
    const bytes = new Uint8Array(await arquivo.arrayBuffer())
    const lido = await lerPdf(bytes)
    const defeito = problemaDoPdf(arquivo.name, lido)
    return defeito ? { erro: defeito } : { bytes, paginas: lido.paginas, jaAssinado: lido.jaAssinado }
  } catch (erro) {
    return { erro: `Não consegui ler "${arquivo.name}": ${motivoDoErro(erro)}.` }
  }
}
