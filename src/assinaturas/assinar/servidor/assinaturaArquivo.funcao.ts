/*
 * Serves the PDFs of an envelope over a web address and passes files to and from digital signing
 * done elsewhere. The org and token come from the query string and the session from a header;
 * quemPede turns them into a confirmed signer before executar picks anything. A POST, or
 * digital=1, goes to the certificate module, imported on demand. Otherwise final=1 selects the
 * finished PDF, and doc selects one of the envelope's documents by id.
 */
import { Readable } from 'node:stream'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type ContextoPublico, enderecoWeb, type ProvaDoPedido } from '@nuvem/servidor/funcoes/funcao'
import { CABECALHO_DA_SESSAO, TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO } from '../../envelope/constantes'
import type { QuemConfirmou } from './acaoDoLink'
import { quemAbriu, quemConfirmou } from './quemChegou'

const naoHa = () => new ErroDaNuvem('not-found', 'Este arquivo ainda não está pronto.')

async function entregarPdf({ arquivos }: ContextoPublico, caminho: string | undefined): Promise<Response> {
  // The path is undefined when there is no final PDF yet or when doc matches no document. A path
  // that cannot be read ends in the same not-found, so the caller can't tell these cases apart.
  if (!caminho) throw naoHa()
  const guardado = await arquivos.ler(caminho).catch(() => {
    throw naoHa()
  })
  return new Response(Readable.toWeb(await arquivos.abrir(guardado)) as ReadableStream, {
    headers: {
      'content-type': 'application/pdf',
      'content-length': String(guardado.tamanho),
      'content-disposition': 'attachment',
      'cache-control': 'no-store',
    },
  })
}

async function quemPede({ url, headers }: ProvaDoPedido, contexto: ContextoPublico): Promise<QuemConfirmou> {
  const { searchParams } = new URL(url)
  const link = { orgId: searchParams.get('org') ?? '', token: searchParams.get('token') ?? '' }
  return quemConfirmou(await quemAbriu(contexto, link), headers.get(CABECALHO_DA_SESSAO) ?? '')
}

/** Os bytes do documento, a quem tem o link e confirmou o código. */
export default enderecoWeb({
  metodos: ['GET', 'POST'],
  corpoMaximo: TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO,
  quemManda: quemPede,
  async executar(pedido, contexto) {
    const { searchParams: consulta } = new URL(pedido.url)
    const quem = await quemPede(pedido, contexto)
    const { final, documentos = [] } = quem.envelope
    if (pedido.method === 'POST' || consulta.get('digital') === '1') {
      const { entregarParaAssinar, receberDeFora } = await import('../../certificado/servidor/assinarForaDaqui')
      return pedido.method === 'POST'
        ? receberDeFora(quem, new Uint8Array(await pedido.arrayBuffer()))
        : entregarParaAssinar(quem)
    }
    if (consulta.get('final') === '1') return entregarPdf(contexto, final?.caminho)
    return entregarPdf(contexto, documentos.find(({ id }) => id === consulta.get('doc'))?.caminho)
  },
})
