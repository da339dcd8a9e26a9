import { noServidor } from '@nuvem/cliente/funcoes'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { cabeNoEmail, textoDoPdfGrande } from '@/data/pdf/limiteDoAnexo'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { recusaDosDestinatarios } from './destinatarios'

export interface PedidoDeEnvioDoRelatorio {
  html: string
  /** O tipo do papel. */
  relatorio: string
  recorte: readonly string[]
  para: string[]
  recado?: string
}

const enviarRelatorioFinanceiro = noServidor<typeof import('./servidor/enviarRelatorioFinanceiro.funcao')>(
  'enviarRelatorioFinanceiro',
  { prazoMs: 130_000, refaz: 'caminho' },
)

export async function enviarRelatorioPorEmail({ html, ...pedido }: PedidoDeEnvioDoRelatorio, uid: string | undefined) {
  if (!uid) throw new Error('Entre no sistema de novo para mandar o relatório.')
  const recusa = recusaDosDestinatarios(pedido.para)
  if (recusa) throw new Error(recusa)
  const pdf = await pdfParaEnvio(html)
  if (!pdf.size) throw new Error('O PDF do relatório saiu vazio — tente de novo.')
  if (!cabeNoEmail(pdf.size)) throw new Error(`${textoDoPdfGrande(pdf.size)} Recorte o período ou os filtros.`)
  const caminho = await subirPdfParaEnvio(uid, pdf)
  return enviarRelatorioFinanceiro({ ...pedido, recorte: [...pedido.recorte], caminho })
}
