/*
 * Validates XML against the XSD files under DADOS for the tests. errosNoEsquema parses the
 * document, gets the compiled schema from a cache and returns the messages, with an empty list
 * meaning that it passed.
 */
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { XmlDocument, XmlValidateError, XsdValidator } from 'libxml2-wasm'
import { xmlRegisterFsInputProviders } from 'libxml2-wasm/lib/nodejs.mjs'

/**
 * Resolved from the working directory of the process, not from this folder.
 */
export const DADOS = resolve('../shared/dados')
const validadores = new Map<string, XsdValidator>()

export const haEsquemas = (pasta: string): boolean => existsSync(`${DADOS}/${pasta}`)

function validadorDe(esquema: string): XsdValidator {
  // Runs before the first schema is parsed, so that files it includes can be read from disk; the
  // empty cache serves as the flag.
  if (!validadores.size) xmlRegisterFsInputProviders()
  // Also given to the parser as the base address, from which relative includes are resolved.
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
    // Only a failed validation becomes a list; a missing or broken schema still makes the test
    // fail.
    if (erro instanceof XmlValidateError) return erro.details.map(({ message }) => message.trim())
    throw erro
  } finally {
    // The document lives in WebAssembly memory and has to be released by hand, on success or
    // failure.
    documento.dispose()
  }
}
