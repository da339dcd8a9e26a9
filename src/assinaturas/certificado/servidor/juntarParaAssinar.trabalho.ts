import { createHash } from 'node:crypto'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { ArquivoParaJuntar } from '../../selar/servidor/juntarDocumentos'

/** Os documentos num arquivo só, que cada assinatura digital vai acrescentando. */
export default trabalho(async ({ titulo, arquivos }: { titulo: string; arquivos: ArquivoParaJuntar[] }) => {
  const { juntarDocumentos } = await import('../../selar/servidor/juntarDocumentos')
  const { pdf } = await juntarDocumentos(arquivos)
  pdf.setTitle(titulo)
  const bytes = await pdf.save()
  return { bytes, hash: createHash('sha256').update(bytes).digest('hex') }
})
