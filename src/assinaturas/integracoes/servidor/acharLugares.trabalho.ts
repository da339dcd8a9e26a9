import type { PdfStream } from '@libpdf/core'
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

/** O leitor copia várias vezes o que lê; o texto de um contrato, com as letras, são poucos MB. */
const O_MAIS_QUE_SE_LE = 64 * 2 ** 20
const VAZIO = new Uint8Array()

function semFiltros(fluxo: PdfStream): Uint8Array {
  try {
    return fluxo.getDecodedData()
  } catch {
    return VAZIO
  }
}

/** O leitor do texto não conta o que abre: recebe só as páginas, já abertas, e sem as figuras, que não lê. */
async function soComTexto(bytes: Uint8Array): Promise<Uint8Array | null> {
  const { PDF } = await import('@libpdf/core')
  const { abrindoAte, abrirPdfDeFora, ehFigura, fluxosDe } = await import('../../servidor/pdfDeFora')
  const origem = await abrirPdfDeFora(bytes)
  if (!origem || origem.isEncrypted) return null
  return abrindoAte(O_MAIS_QUE_SE_LE, async () => {
    const pdf = PDF.create()
    await pdf.copyPagesFrom(origem, [...origem.getPages().keys()], { includeAnnotations: false })
    for (const fluxo of new Set(Array.from(fluxosDe(pdf), ({ fluxo }) => fluxo))) {
      fluxo.setData(ehFigura(fluxo) ? VAZIO : semFiltros(fluxo))
      // Os nomes curtos dos filtros, que só ele conhece.
      for (const chave of ['F', 'DP']) fluxo.delete(chave)
    }
    return pdf.save({ compressStreams: false })
  })
}

/** Onde cada um assina, como na tela de enviar. De um PDF que não se lê, quem fala é a criação. */
export default trabalho(async ({ documentos, pessoas }: Pedido): Promise<CampoDeAssinatura[]> => {
  const leitor = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const campos: CampoDeAssinatura[] = []
  for (const { id, bytes } of documentos) {
    const aberto = await soComTexto(bytes).catch(() => null)
    const paginas = aberto ? await textoDoPdf(leitor, aberto, SO_ERROS).catch(() => []) : []
    campos.push(...posicionarCampos(paginas, id, pessoas, campos, novoId).campos)
  }
  return campos
})
