/*
 * Finds the signature fields in the PDFs of one request, as a job with a 60-second limit.
 * Documents go one after another because each placement also receives the fields found in the
 * earlier ones.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { PessoaDoPosicionamento } from '../../campos/distribuirLinhas'
import { posicionarCampos } from '../../campos/posicionarCampos'
import { textoDoPdf } from '../../campos/textoDoPdf'
import type { CampoDeAssinatura } from '../../tipos'

interface Pedido {
  documentos: { id: string; bytes: Uint8Array }[]
  pessoas: PessoaDoPosicionamento[]
}

const SO_ERROS = { verbosity: 0 }

/** Onde cada um assina, como na tela de enviar. De um PDF que não se lê, quem fala é a criação. */
export default trabalho(
  async ({ documentos, pessoas }: Pedido): Promise<CampoDeAssinatura[]> => {
    const leitor = await import('pdfjs-dist/legacy/build/pdf.mjs')
    const { abrirPdfDeFora } = await import('../../servidor/pdfDeFora')
    const campos: CampoDeAssinatura[] = []
    for (const { id, bytes } of documentos) {
      // A file that does not open and one whose text cannot be read end alike, with no pages, so
      // one bad PDF does not stop the others.
      const paginas = (await abrirPdfDeFora(bytes)) ? await textoDoPdf(leitor, bytes, SO_ERROS).catch(() => []) : []
      campos.push(...posicionarCampos(paginas, id, pessoas, campos, novoId).campos)
    }
    return campos
  },
  { prazoMs: 60_000, senao: () => [] },
)
