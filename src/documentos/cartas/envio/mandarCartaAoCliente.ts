import { noServidor } from '@nuvem/cliente/funcoes'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { cabeNoEmail, textoDoPdfGrande } from '@/data/pdf/limiteDoAnexo'

const enviarCartaAoCliente = noServidor<typeof import('../servidor/enviarCartaAoCliente.funcao')>(
  'enviarCartaAoCliente',
  { refaz: 'caminho' },
)

interface CartaEmPdf {
  cartaId: string
  pdf: Blob
  uid: string | undefined
}

export async function mandarCartaAoCliente({ cartaId, pdf, uid }: CartaEmPdf) {
  if (!uid) throw new Error('Entre no sistema de novo para mandar a carta.')
  if (!pdf.size) throw new Error('O PDF da carta saiu vazio — tente de novo.')
  if (!cabeNoEmail(pdf.size)) throw new Error(textoDoPdfGrande(pdf.size))
  return enviarCartaAoCliente({ cartaId, caminho: await subirPdfParaEnvio(uid, pdf) })
}
