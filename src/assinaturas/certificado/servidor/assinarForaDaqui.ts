import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import type { QuemConfirmou } from '../../assinar/servidor/acaoDoLink'
import type { RespostaDoArquivoAssinado } from '../../contratos'
import { TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO } from '../../envelope/constantes'
import { ehDigital } from '../../envelope/metodos'
import { arquivoParaAssinar, receberAssinado, recusarQuemNaoPode } from './arquivoDigital'

/** O que a assinatura acrescenta ao arquivo. */
const FOLGA = 256 * 1024

/** O PDF que a pessoa baixa, para o assinar fora daqui. */
export async function entregarParaAssinar(quem: QuemConfirmou): Promise<Response> {
  recusarQuemNaoPode(quem.envelope, quem.signatario)
  recusarSe(!quem.signatario.metodos?.some(ehDigital) && 'Este documento não se assina com certificado.')
  const { bytes } = await arquivoParaAssinar(quem)
  recusarSe(
    bytes.length + FOLGA > TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO &&
      'O documento é grande demais para assinar fora daqui. Use o arquivo do certificado, ou fale com quem enviou.',
  )
  return new Response(new Uint8Array(bytes), {
    headers: {
      'content-type': 'application/pdf',
      'content-disposition': 'attachment; filename="documento-para-assinar.pdf"',
      'cache-control': 'no-store',
    },
  })
}

/** O PDF que volta, já assinado. */
export async function receberDeFora(quem: QuemConfirmou, bytes: Uint8Array): Promise<Response> {
  try {
    const feita = await receberAssinado(quem, bytes, 'certificado-programa')
    return Response.json({ ok: true, ...feita } satisfies RespostaDoArquivoAssinado)
  } catch (erro) {
    // A pessoa precisa ler o que há com o arquivo; uma falha daqui não é assunto dela.
    if (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition')
      return Response.json({ ok: false, erro: erro.message } satisfies RespostaDoArquivoAssinado)
    throw erro
  }
}
