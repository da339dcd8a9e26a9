import { type TestContext, test } from 'vitest'
import { DADOS, errosNoEsquema, haEsquemas } from './esquemasDeTeste'

/** Um teste que precisa dos esquemas oficiais; sem eles, diz que foi pulado e por quê. */
export const testeComEsquemas = (nome: string, corpo: (contexto: TestContext) => unknown): void =>
  test(nome, async contexto => {
    contexto.skip(!haEsquemas('esocial'), `os esquemas oficiais não estão em ${DADOS}`)
    await corpo(contexto)
  })

const ASSINATURA_VAZIA =
  '<Signature xmlns="http://www.w3.org/2000/09/xmldsig#"><SignedInfo><CanonicalizationMethod Algorithm="x"/>' +
  '<SignatureMethod Algorithm="x"/><Reference URI=""><DigestMethod Algorithm="x"/><DigestValue/></Reference>' +
  '</SignedInfo><SignatureValue/></Signature>'

/** Confere um evento do eSocial com o esquema dele. O esquema exige assinatura: quem vem sem ela ganha uma vazia. */
export function errosDoEvento(xml: string): string[] {
  const assinado = xml.includes('<Signature') ? xml : xml.replace(/<\/eSocial>$/, `${ASSINATURA_VAZIA}$&`)
  return errosNoEsquema(assinado, `esocial/eventos/${/<(evt\w+)/.exec(xml)?.[1]}.xsd`)
}
