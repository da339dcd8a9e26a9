/*
 * Accepts a returned PDF only if it is the delivered one plus a single new signature from someone
 * whose chain reaches a given root. The file is opened, the new signature located and the contents
 * compared before the cryptographic check, because a signature over an altered document can be
 * mathematically valid. The chain is examined last. Revocation addresses are returned, not
 * consulted here.
 */
import { recusa } from '@nuvem/comum/erros'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { EspecieDeCertificado, Raizes } from './cadeiaDeConfianca'
import type { DadosDoCertificado } from './certificadoDaPessoa'

export interface ParaConferir {
  /** O que se entregou para assinar. */
  antes: Uint8Array
  depois: Uint8Array
  raizes: Raizes
}

export interface AssinaturaConferida extends DadosDoCertificado {
  especie: EspecieDeCertificado
  /**
   * In DER, from the person to the root. `listas` is one shorter: entry i belongs to certificate
   * i, whose issuer is at i + 1.
   */
  cadeia: Uint8Array[]
  /** Para cada um da cadeia, onde se vê se ainda vale. */
  listas: string[][]
}

const RESUMOS_FORTES = new Set(['2.16.840.1.101.3.4.2.1', '2.16.840.1.101.3.4.2.2', '2.16.840.1.101.3.4.2.3'])
const NAO_SE_LE = 'Este arquivo não é um PDF que se possa ler.'
const NAO_CONFERE = 'A assinatura deste arquivo não confere. Baixe o documento de novo e assine sem mudar nada.'
const MUDANCAS = {
  conteudo: 'O documento foi mudado antes de assinar. Baixe de novo e assine sem mudar nada.',
  carimbo:
    'O carimbo da assinatura ficou por cima do texto. Baixe de novo, e ponha-o na última página, que está em branco para isso.',
}

/** Uma assinatura nova, sobre o arquivo inteiro, de alguém em quem se pode confiar, e mais nada. */
export default trabalho(
  async ({ antes, depois, raizes }: ParaConferir): Promise<AssinaturaConferida> => {
    const { PDF } = await import('@libpdf/core')
    const { abrirPdfDeFora } = await import('../../servidor/pdfDeFora')
    const { oQueMudou } = await import('./oQueMudou')
    const { acharAssinaturaNova } = await import('./acharAssinaturaNova')
    const { ContentInfo, SignedData } = await import('pkijs')
    const { conferirCadeia } = await import('./cadeiaDeConfianca')
    const { lerAsn1 } = await import('./lerAsn1')
    const { lerCertificado, listasDeRevogacaoDo } = await import('./certificadoDaPessoa')

    // The delivered file's length goes along so that the opening limit can take its size into
    // account.
    const assinado = await abrirPdfDeFora(depois, antes.length)
    if (!assinado) throw recusa(NAO_SE_LE)
    const original = await PDF.load(antes)
    const nova = acharAssinaturaNova(original, assinado, antes.length, depois)
    if ('problema' in nova) throw recusa(nova.problema)
    const mudou = oQueMudou(original, assinado)
    if (mudou) throw recusa(MUDANCAS[mudou])

    const lido = (() => {
      try {
        const dados = new SignedData({ schema: new ContentInfo({ schema: lerAsn1(nova.envelope) }).content })
        const [quem, outro] = dados.signerInfos
        // Exactly one signer is required because the verification below looks only at index 0; a
        // second one would go unchecked.
        return quem && !outro && RESUMOS_FORTES.has(quem.digestAlgorithm.algorithmId) ? dados : null
      } catch {
        return null
      }
    })()
    // An envelope that was not read, or a verification that throws, ends up empty and gets the
    // same refusal as a wrong signature.
    const conferido = await lido
      ?.verify({ signer: 0, data: nova.coberto.buffer as ArrayBuffer, checkChain: false, extendedMode: true })
      .catch(() => null)
    if (!conferido?.signatureVerified || !conferido.signerCertificate) throw recusa(NAO_CONFERE)

    const emDer = (certificado: { toSchema: (completo?: boolean) => { toBER: () => ArrayBuffer } }) =>
      new Uint8Array(certificado.toSchema(true).toBER())
    const dele = emDer(conferido.signerCertificate)
    // Entries without a subject are not certificates and are dropped. The rest only offer a path;
    // trust comes from `raizes`.
    const outros = (lido!.certificates ?? []).flatMap(um => ('subject' in um ? emDer(um) : []))
    const { especie, cadeia } = conferirCadeia([dele, ...outros], raizes)
    // The root is left out: a chain of person, intermediate and root yields two lists.
    return { ...lerCertificado(dele), especie, cadeia, listas: cadeia.slice(0, -1).map(listasDeRevogacaoDo) }
  },
  {
    prazoMs: 30_000,
    senao: () => {
      throw recusa(NAO_SE_LE)
    },
  },
)
