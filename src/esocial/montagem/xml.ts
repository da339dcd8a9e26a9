/** Um valor que não pôde ser escrito no evento. */
export class ErroDeCampo extends Error {
  override name = 'ErroDeCampo'
  constructor(
    readonly campo: string,
    mensagem: string,
  ) {
    super(mensagem)
  }
}

/** Nulo é o elemento opcional que não vai. */
export type FilhosXml = readonly (ElementoXml | null)[]

/**
 * An element has either filhos or texto. When filhos is present, the text is not written.
 */
export interface ElementoXml {
  nome: string
  atributos: Readonly<Record<string, string>>
  filhos?: FilhosXml
  /** Nulo, o elemento não é escrito. */
  texto?: string | null
}

/**
 * No colon is accepted, so prefixed names are refused; the namespace goes in as an xmlns attribute
 * instead.
 */
const NOME_DE_ELEMENTO = /^[A-Za-z_][A-Za-z0-9_]*$/

export function elementoXml(
  nome: string,
  valor?: FilhosXml | string | number | null,
  atributos: ElementoXml['atributos'] = {},
): ElementoXml {
  if (!NOME_DE_ELEMENTO.test(nome)) throw new ErroDeCampo(nome, `nome de elemento inválido: ${nome}`)
  // An empty list still makes an element, written as an opening and a closing tag; only null text
  // makes it disappear.
  if (Array.isArray(valor)) return { nome, atributos, filhos: valor }
  // Without this, NaN or Infinity would be written in the event as a word.
  if (typeof valor === 'number' && !Number.isFinite(valor)) throw new ErroDeCampo(nome, `número inválido em ${nome}`)
  // Zero becomes "0" and an empty string stays as empty text, so both are written. Only null and
  // undefined mean an absent element.
  return { nome, atributos, texto: valor === null || valor === undefined ? null : String(valor) }
}

const ESCAPES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/**
 * The pattern may match only characters that are keys of ESCAPES. A single pass keeps the & of an
 * inserted entity from being escaped again.
 */
const escapar = (texto: string, perigosos: RegExp) => texto.replace(perigosos, sinal => ESCAPES[sinal]!)

/** Numa linha só e sem declaração: o texto assinado entra como está no lote. */
export function textoDoXml(elemento: ElementoXml | null): string {
  // Compared strictly with null because an element with children has texto undefined and must go
  // on.
  if (!elemento || elemento.texto === null) return ''
  const { nome, atributos, filhos, texto = '' } = elemento
  // Values sit between double quotes, so the quote is escaped here, while element text escapes >
  // instead.
  const naAbertura = Object.entries(atributos).map(([chave, valor]) => ` ${chave}="${escapar(valor, /[&<"]/g)}"`)
  const dentro = filhos ? filhos.map(textoDoXml).join('') : escapar(texto, /[&<>]/g)
  return `<${nome}${naAbertura.join('')}>${dentro}</${nome}>`
}

/**
 * The root name is part of the address, so each kind of event has its own namespace.
 */
export const namespaceDoEvento = (raiz: string): string => `http://www.esocial.gov.br/schema/evt/${raiz}/v_S_01_03_00`

/**
 * The Id goes on the event element and the namespace on the outer eSocial element, from which the
 * children inherit it.
 */
export const documentoXmlDoEvento = (namespace: string, raiz: string, id: string, filhos: FilhosXml): string =>
  textoDoXml(elementoXml('eSocial', [elementoXml(raiz, filhos, { Id: id })], { xmlns: namespace }))
