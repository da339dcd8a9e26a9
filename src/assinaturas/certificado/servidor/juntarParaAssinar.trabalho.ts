import { createHash } from 'node:crypto'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { TETO_DE_UM_ENVIO } from '../../envelope/constantes'
import type { ArquivoParaJuntar } from '../../selar/servidor/juntarDocumentos'

interface ParaJuntar {
  titulo: string
  /** Em nome de quem sai o PDF. */
  empresa: string
  arquivos: ArquivoParaJuntar[]
}

/** Os documentos num arquivo só, que cada assinatura digital vai acrescentando, e uma página para os carimbos delas. */
export default trabalho(async ({ titulo, empresa, arquivos }: ParaJuntar) => {
  const { juntarDocumentos } = await import('../../selar/servidor/juntarDocumentos')
  const { porLetras } = await import('@/data/pdf/servidor/letras')
  const { pdf } = await juntarDocumentos(arquivos)
  const { forte, comum } = await porLetras(pdf)
  const daqui = pdf.addPage({ size: 'a4' })
  daqui.drawText('Assinaturas digitais', { x: 48, y: 780, size: 16, font: forte })
  daqui.drawText('Se o programa de assinar pedir um lugar para o carimbo, ponha-o nesta página.', {
    x: 48,
    y: 758,
    size: 9,
    font: comum,
  })
  pdf.setMetadata({ title: titulo, author: empresa, creator: empresa })
  const bytes = await pdf.save({ subsetFonts: true })
  return { bytes, hash: createHash('sha256').update(bytes).digest('hex') }
}, TETO_DE_UM_ENVIO)
