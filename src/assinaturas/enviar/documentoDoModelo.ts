import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pdfDoDocumentoComLugares } from '@/data/pdf/pdfDoDocumento'
import { camposDasMarcas, marcasParaCampos } from '../campos/marcas'
import { montarPapelDoTexto } from '../campos/papelDoTexto'
import { novoIdLocal } from '../envelope/pedido'
import type { CampoDeAssinatura, ModeloDeAssinatura, PessoaDoEnvio } from '../tipos'
import { lerPdf } from './lerPdf'

interface PedidoDoPapel {
  modelo: ModeloDeAssinatura
  /** Só os que assinam, na ordem da lista. */
  participantes: readonly PessoaDoEnvio[]
  /** Os da ficha de quem recebe e os que se preencheram à mão. */
  valores: Readonly<Record<string, string | undefined>>
  marca: MarcaDoPapel
}

/** O papel de um modelo de texto, com os dados de quem o recebe. */
export const papelDoModelo = ({ modelo, participantes, valores, marca }: PedidoDoPapel) =>
  montarPapelDoTexto({
    texto: modelo.texto ?? { titulo: '', corpo: '' },
    modo: modelo.modo,
    valores,
    marca,
    signatarios: participantes.map(({ nome, papel, papelDoModelo: id }) => ({
      nome,
      papel,
      rotulo: modelo.papeis.find(doModelo => doModelo.id === id)?.rotulo ?? '',
    })),
  })

export interface PdfDoModelo {
  pdf: Blob
  bytes: Uint8Array
  paginas: number
  /** O lugar de cada pessoa, medido no papel. */
  campos: CampoDeAssinatura[]
  semPessoa: string[]
}

export async function pdfDoPapel(
  html: string,
  documentoId: string,
  participantes: readonly { id: string }[],
): Promise<PdfDoModelo> {
  const { blob, lugares } = await pdfDoDocumentoComLugares(html)
  const bytes = new Uint8Array(await blob.arrayBuffer())
  const { paginas } = await lerPdf(bytes)
  const marcas = camposDasMarcas(lugares)
  const { campos, semPessoa } = marcasParaCampos(marcas, documentoId, participantes, [], () => novoIdLocal('c'))
  return { pdf: blob, bytes, paginas, campos, semPessoa }
}
