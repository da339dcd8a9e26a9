import { randomBytes, X509Certificate } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { TETO_DE_UM_ENVIO } from '../../envelope/constantes'

export interface ParaPreparar {
  bytes: Uint8Array
  /** Em DER; o da pessoa, e depois as autoridades. */
  certificados: Uint8Array[]
  motivo: string
}

export interface AssinaturaPreparada {
  /** O arquivo já com o lugar da assinatura, e bytes ao acaso nele. */
  bytes: Uint8Array
  paraAssinar: Uint8Array
  /** Onde começa, no arquivo, a assinatura de verdade, escrita em hexadecimal. */
  lugar: number
}

/** A chave está com a pessoa: aqui fica tudo pronto, menos os bytes que só ela sabe fazer. */
export default trabalho(async ({ bytes, certificados, motivo }: ParaPreparar): Promise<AssinaturaPreparada> => {
  const { assinarPdf } = await import('./assinarPdf')
  const [certificate, ...certificateChain] = certificados
  const { asymmetricKeyType, asymmetricKeyDetails } = new X509Certificate(certificate!).publicKey
  if (asymmetricKeyType !== 'rsa') throw recusa('Só certificados com chave RSA podem assinar por aqui.')
  const emprestada = randomBytes(asymmetricKeyDetails!.modulusLength! / 8)
  let paraAssinar = new Uint8Array()
  const preparado = await assinarPdf(
    bytes,
    {
      certificate: certificate!,
      certificateChain,
      async sign(dados) {
        paraAssinar = new Uint8Array(dados)
        return new Uint8Array(emprestada)
      },
    },
    { motivo, espaco: 16_384 },
  )
  const escrito = Buffer.from(preparado.buffer, preparado.byteOffset, preparado.length)
  const hexadecimal = emprestada.toString('hex')
  const lugar = Math.max(escrito.lastIndexOf(hexadecimal), escrito.lastIndexOf(hexadecimal.toUpperCase()))
  if (lugar < 0) throw new Error('a assinatura emprestada não está no arquivo')
  return { bytes: preparado, paraAssinar, lugar }
}, TETO_DE_UM_ENVIO)
