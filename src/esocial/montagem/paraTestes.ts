import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { XmlDocument, XmlValidateError, XsdValidator } from 'libxml2-wasm'
import { xmlRegisterFsInputProviders } from 'libxml2-wasm/lib/nodejs.mjs'
import { type TestContext, test } from 'vitest'

const DADOS = resolve('../shared/dados')
const validadores = new Map<string, XsdValidator>()

/** Um teste que precisa dos esquemas oficiais; sem eles, diz que foi pulado e por quê. */
export const testeComEsquemas = (nome: string, corpo: (contexto: TestContext) => unknown): void =>
  test(nome, async contexto => {
    contexto.skip(!existsSync(`${DADOS}/esocial`), `os esquemas oficiais não estão em ${DADOS}`)
    await corpo(contexto)
  })

function validadorDe(esquema: string): XsdValidator {
  if (!validadores.size) xmlRegisterFsInputProviders()
  const url = `${DADOS}/${esquema}`
  if (!validadores.has(url))
    validadores.set(url, XsdValidator.fromDoc(XmlDocument.fromBuffer(readFileSync(url), { url })))
  return validadores.get(url)!
}

/** O que o esquema reprova no documento; `esquema` é o caminho dentro dos dados oficiais. */
export function errosNoEsquema(xml: string, esquema: string): string[] {
  const documento = XmlDocument.fromString(xml)
  try {
    validadorDe(esquema).validate(documento)
    return []
  } catch (erro) {
    if (erro instanceof XmlValidateError) return erro.details.map(({ message }) => message.trim())
    throw erro
  } finally {
    documento.dispose()
  }
}

const ASSINATURA_VAZIA =
  '<Signature xmlns="http://www.w3.org/2000/09/xmldsig#"><SignedInfo><CanonicalizationMethod Algorithm="x"/>' +
  '<SignatureMethod Algorithm="x"/><Reference URI=""><DigestMethod Algorithm="x"/><DigestValue/></Reference>' +
  '</SignedInfo><SignatureValue/></Signature>'

/** Confere um evento do eSocial com o esquema dele. O esquema exige assinatura: quem vem sem ela ganha uma vazia. */
export function errosDoEvento(xml: string): string[] {
  const assinado = xml.includes('<Signature') ? xml : xml.replace(/<\/eSocial>$/, `${ASSINATURA_VAZIA}$&`)
  return errosNoEsquema(assinado, `esocial/eventos/${/<(evt\w+)/.exec(xml)?.[1]}.xsd`)
}
