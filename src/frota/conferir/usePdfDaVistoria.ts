/*
 * Builds the PDF of an inspection and delivers it. Photos, signatures and the PDF module load side
 * by side; then the sheet is laid out with brand, QR code and usage summary, and exported. It all
 * runs inside gravar, so a rejection at any step ends in the failure sentence.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { fotoParaOPapel } from '@/data/fotos/enderecos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { fraseDaFalha } from '../falhas'
import type { Vistoria } from '../tipos'
import { linkDoCarro } from '../usos/papeisDoCarro'
import type { ResumoDoUso } from '../usos/resumo'
import { lerAssinaturas } from '../usos/useRelatorioDoUso'
import { fotosDaVistoria } from './fotosDaVistoria'
import { nomeDoPdfDaVistoria, papelDaVistoria } from './papelDaVistoria'

export function usePdfDaVistoria() {
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const { gravar, gravando: montando } = useGravacao({ frase: fraseDaFalha('Não consegui gerar o PDF') })
  const baixar = (vistoria: Vistoria, uso: ResumoDoUso | null) =>
    gravar(async () => {
      const caminhos = fotosDaVistoria(vistoria)
      const [imagens, assinaturas, { exportarPdf }] = await Promise.all([
        Promise.all(caminhos.map(fotoParaOPapel)),
        lerAssinaturas([vistoria.id]),
        import('@/data/pdf/pdfDoDocumento'),
      ])
      // Images come back in the order of the paths, so the index joins the two. With paths A, B, C
      // and no image for B, the map holds A and C.
      const fotos = new Map(caminhos.flatMap((caminho, i) => (imagens[i] ? [[caminho, imagens[i]] as const] : [])))
      const qr = imagemDoQr(linkDoCarro(vistoria.veiculoId))
      const papel = papelDaVistoria({ vistoria, marca, fotos, qr, uso, assinaturas, emitidoEm: agoraEmISO() })
      const entrega = await exportarPdf(montarPapel(papel), nomeDoPdfDaVistoria(vistoria))
      // Any other outcome returns null, without claiming a download.
      return entrega === 'baixado' ? 'PDF baixado — está na pasta de downloads.' : null
    })
  return { baixar, montando }
}
