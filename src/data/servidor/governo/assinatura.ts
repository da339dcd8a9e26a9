import { createPrivateKey } from 'node:crypto'
import { SignedXml } from 'xml-crypto'
import type { Certificado } from './certificado'

const CANONICA = 'http://www.w3.org/TR/2001/REC-xml-c14n-20010315'
const ENVELOPADA = 'http://www.w3.org/2000/09/xmldsig#enveloped-signature'
const ALGORITMOS = {
  sha1: { firma: 'http://www.w3.org/2000/09/xmldsig#rsa-sha1', resumo: 'http://www.w3.org/2000/09/xmldsig#sha1' },
  sha256: {
    firma: 'http://www.w3.org/2001/04/xmldsig-more#rsa-sha256',
    resumo: 'http://www.w3.org/2001/04/xmlenc#sha256',
  },
}

/**
 * Devolve o documento com a assinatura no fim da raiz; daí em diante o texto só se cola, nunca se reescreve. Sem
 * `atributoDoId` assina o documento inteiro, como o eSocial pede; com ele, o elemento que o traz ("id", na EFD-Reinf).
 */
export function criarAssinador(
  { chave, titular }: Pick<Certificado, 'chave' | 'titular'>,
  atributoDoId?: 'id' | 'Id',
  algoritmo: keyof typeof ALGORITMOS = 'sha256',
): (xml: string) => string {
  const privateKey = createPrivateKey(chave)
  const doTitular = `<X509Data><X509Certificate>${titular.replace(/-----[A-Z ]+-----|\s/g, '')}</X509Certificate></X509Data>`
  return xml => {
    const assinatura = new SignedXml({
      privateKey,
      signatureAlgorithm: ALGORITMOS[algoritmo].firma,
      canonicalizationAlgorithm: CANONICA,
      getKeyInfoContent: () => doTitular,
      idAttribute: atributoDoId,
    })
    assinatura.addReference({
      xpath: atributoDoId ? `/*/*[@${atributoDoId}]` : '/*',
      isEmptyUri: !atributoDoId,
      transforms: [ENVELOPADA, CANONICA],
      digestAlgorithm: ALGORITMOS[algoritmo].resumo,
    })
    assinatura.computeSignature(xml)
    return assinatura.getSignedXml()
  }
}
