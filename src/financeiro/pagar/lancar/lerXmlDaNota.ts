/*
 * Reads the XML of a Brazilian product or service invoice into one common shape, with amounts in
 * cents. The text is first cleaned of comments, processing instructions and CDATA wrappers, then
 * the kind of document is recognised by the elements it contains, and the matching reader extracts
 * the fields. Elements are found by regular expression instead of an XML parser, so scope matters:
 * supplier data is looked up inside the supplier's own element where there is one. If nothing is
 * recognised, the text is unescaped and tried once more.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { escaparHtml } from '@/data/papel/html'
import { limparDocumento } from '@/data/texto/documento'
import { resolverEntidades } from '@/data/texto/entidades'

export type LeituraDaNota =
  | {
      ok: true
      tipo: 'nfe' | 'nfse'
      fornecedorNome: string | null
      fornecedorCnpj: string | null
      valorCentavos: number
      /** O que a nota de serviço diz que chega ao fornecedor. */
      liquidoCentavos: number | null
      dataEmissaoISO: Dia | null
      numero: string | null
      chave: string | null
    }
  | { ok: false; motivo: string }

const falha = (motivo: string): LeituraDaNota => ({ ok: false, motivo })

/** Um comentário não é da nota, nem o assina quem a emitiu; num CDATA, o que parece um elemento é só texto. */
const soOQueVale = (xml: string): string =>
  xml.replace(/<!--.*?(?:-->|$)|<\?.*?(?:\?>|$)|<!\[CDATA\[(.*?)(?:\]\]>|$)/gs, (_, texto?: string) =>
    escaparHtml(texto),
  )

/** Cada prefeitura usa um prefixo: o elemento acha-se só pelo nome. */
function elemento(xml: string, nome: string): string | null {
  // The name must be followed by a space or the closing bracket, so asking for vNF does not match
  // a longer name that starts the same way. Names go into the pattern unescaped and have to be
  // plain words.
  const abre = new RegExp(`<(?:[\\w.-]+:)?${nome}(?:\\s[^<>]*)?>`).exec(xml)
  if (!abre) return null
  const resto = xml.slice(abre.index + abre[0].length)
  // Stops at the first closing tag of that name, so an element nested in another of the same name
  // would cut the outer one short. Without a closing tag the result is null.
  const fim = resto.search(new RegExp(`</(?:[\\w.-]+:)?${nome}\\s*>`))
  return fim < 0 ? null : resto.slice(0, fim).trim()
}

/**
 * Entities are resolved after the element is cut out, so an escaped bracket in the text cannot be
 * taken for a tag. Empty text becomes null, which lets callers chain alternatives with ??.
 */
const textoDe = (xml: string, nome: string): string | null =>
  resolverEntidades(elemento(xml, nome) ?? '').trim() || null

function centavosDe(xml: string, nome: string): number | null {
  const decimal = textoDe(xml, nome) ?? ''
  // Shifting the decimal point through the exponent avoids a floating-point product: 1.005 becomes
  // 1.005e2 = 100.5 and rounds to 101, while 1.005 * 100 falls just below 100.5 and would round to
  // 100. A value with thousands separators, such as 1.234,56, fails the pattern and gives null.
  return /^\d{1,13}([.,]\d+)?$/.test(decimal) ? Math.round(Number(`${decimal.replace(',', '.')}e2`)) : null
}

function diaDe(xml: string, nome: string): Dia | null {
  // Cutting at ten characters drops time and offset without converting them:
  // 2024-05-31T23:30:00-03:00 stays on 31 May.
  const dia = textoDe(xml, nome)?.slice(0, 10)
  return ehDiaIso(dia) ? dia : null
}

function lerNfe(xml: string): LeituraDaNota {
  const valorCentavos = centavosDe(xml, 'vNF')
  if (valorCentavos === null)
    return falha('o XML parece uma NF-e mas o valor total (vNF) não veio legível — confira se o arquivo está completo.')
  // The customer's block can use the same field names, so name and CNPJ are searched within the
  // issuer alone.
  const emitente = elemento(xml, 'emit') ?? ''
  return {
    ok: true,
    tipo: 'nfe',
    fornecedorNome: textoDe(emitente, 'xNome'),
    fornecedorCnpj: limparDocumento(textoDe(emitente, 'CNPJ')) || null,
    valorCentavos,
    liquidoCentavos: null,
    dataEmissaoISO: diaDe(xml, 'dhEmi') ?? diaDe(xml, 'dEmi'),
    numero: textoDe(xml, 'nNF'),
    chave: /\bId\s*=\s*["']NFe(\d{6}[\dA-Z]{12}\d{26})["']/i.exec(xml)?.[1] ?? null,
  }
}

const NFSE_SEM_VALOR = 'a NFS-e veio com o valor dos serviços ilegível — confira se o arquivo está completo.'

/** A do Emissor Nacional: o emitente é quem prestou, e o valor está na declaração que vem dentro. */
function lerNfseNacional(xml: string): LeituraDaNota {
  const valorCentavos = centavosDe(xml, 'vServ')
  if (valorCentavos === null) return falha(NFSE_SEM_VALOR)
  const emitente = elemento(xml, 'emit') ?? ''
  return {
    ok: true,
    tipo: 'nfse',
    fornecedorNome: textoDe(emitente, 'xNome'),
    fornecedorCnpj: limparDocumento(textoDe(emitente, 'CNPJ') ?? textoDe(emitente, 'CPF')) || null,
    valorCentavos,
    liquidoCentavos: centavosDe(xml, 'vLiq'),
    dataEmissaoISO: diaDe(xml, 'dhEmi') ?? diaDe(xml, 'dhProc'),
    numero: textoDe(xml, 'nNFSe'),
    chave: null,
  }
}

/**
 * With the customer's data removed, a search over the whole note cannot return the customer as the
 * supplier. If there is no customer element, an empty string is replaced by another and the text
 * stays as it was.
 */
const semOTomador = (xml: string) => xml.replace(elemento(xml, 'TomadorServico') ?? elemento(xml, 'Tomador') ?? '', '')

function lerNfse(xml: string): LeituraDaNota {
  const valorCentavos = centavosDe(xml, 'ValorServicos')
  if (valorCentavos === null) return falha(NFSE_SEM_VALOR)
  const prestador = elemento(xml, 'PrestadorServico') ?? elemento(xml, 'Prestador') ?? semOTomador(xml)
  // Há prefeituras que dizem o nome num lugar e o documento noutro.
  const declarado = elemento(xml, 'Prestador') ?? ''
  // São Paulo tem nomes só seus.
  const emSaoPaulo = elemento(xml, 'CPFCNPJPrestador') ?? ''
  // Order is priority: the first filled document wins. Case matters in the element search, which
  // is why CNPJ and Cnpj are separate lookups.
  const documentos = [
    textoDe(emSaoPaulo, 'CNPJ'),
    textoDe(emSaoPaulo, 'CPF'),
    textoDe(prestador, 'Cnpj'),
    textoDe(prestador, 'Cpf'),
    textoDe(declarado, 'Cnpj'),
    textoDe(declarado, 'Cpf'),
  ]
  return {
    ok: true,
    tipo: 'nfse',
    fornecedorNome: textoDe(xml, 'RazaoSocialPrestador') ?? textoDe(prestador, 'RazaoSocial'),
    fornecedorCnpj: limparDocumento(documentos.find(documento => documento)) || null,
    valorCentavos,
    liquidoCentavos: centavosDe(xml, 'ValorLiquidoNfse'),
    dataEmissaoISO: diaDe(xml, 'DataEmissaoNFe') ?? diaDe(xml, 'DataEmissao'),
    numero: textoDe(xml, 'NumeroNFe') ?? textoDe(xml, 'Numero'),
    chave: null,
  }
}

const OUTROS_DOCUMENTOS = {
  infCte: 'um CT-e, o conhecimento de um frete',
  infMDFe: 'um MDF-e, o manifesto de uma carga',
}

/** Nulo quando não é nota nenhuma. */
function lerDocumento(xml: string): LeituraDaNota | null {
  // The order of the tests below decides the reader. Freight documents are refused first, before
  // an issuer element could pass them off as an NF-e, and infNFSe comes before emit because the
  // national service note has an issuer too.
  const tem = (nome: string) => elemento(xml, nome) !== null
  const outro = Object.entries(OUTROS_DOCUMENTOS).find(([nome]) => tem(nome))?.[1]
  if (outro) return falha(`este XML é ${outro}, e não uma nota — digite os dados da conta à mão.`)
  if (tem('infNFSe')) return lerNfseNacional(xml)
  if (tem('emit') || tem('vNF')) return lerNfe(xml)
  return tem('ValorServicos') ? lerNfse(xml) : null
}

/**
 * The second attempt runs only when the first recognised nothing; a known document with an
 * unreadable amount keeps its own message. Unescaping can bring back comments and CDATA from the
 * embedded note, so the cleaning is repeated.
 */
export function lerXmlDaNota(texto: string): LeituraDaNota {
  const xml = soOQueVale(texto)
  if (!xml.includes('<')) return falha('isso não parece um XML — anexe o arquivo .xml que veio junto com a nota.')
  return (
    lerDocumento(xml) ??
    // Há prefeituras que entregam a nota inteira como texto, dentro da resposta delas.
    lerDocumento(soOQueVale(resolverEntidades(xml))) ??
    falha(
      'não reconheci este XML como NF-e nem NFS-e (não achei emitente nem valor) — confira se anexou o XML da nota, e não o do protocolo.',
    )
  )
}
