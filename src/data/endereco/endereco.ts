/*
 * Reads a handwritten Brazilian address into fields, completes it from a postal code, and converts
 * street map items into ranked results. Parsing works on one array of comma-separated parts that
 * successive steps shrink: the postal code leaves the text first, then the state, then the house
 * number, and what remains is street, neighbourhood and city. That order matters, since each step
 * relies on the earlier ones having removed their piece. The query builders and the ranking then
 * use the parsed fields.
 */
import { soDigitos } from '../texto/basico'
import { PRAZO_DOS_SERVICOS_MS, SERVICO_DE_CEP } from './servicos'
import { ufValida } from './ufs'

/**
 * `rua` is always present but may be "", as when only a postal code was typed; the parser leaves
 * out the other fields when it does not find them.
 */
export type EnderecoDigitado = {
  rua: string
  numero?: string
  bairro?: string
  cidade?: string
  uf?: string
  cep?: string
}

export type RespostaDoCep = {
  logradouro?: string
  bairro?: string
  localidade?: string
  uf?: string
  ibge?: string
  erro?: boolean | string
}

export type PartesDoEndereco = {
  logradouro: string
  numero: string
  bairro: string
  cep: string
  municipio: string
  uf: string
}

/**
 * `numeroConfere` compares with the number asked for, while `temNumero` only says that the place
 * has one. `partes` is null when the source gave no address details.
 */
export type ResultadoDeEndereco = {
  label: string
  lat: number
  lng: number
  temNumero: boolean
  numeroConfere: boolean
  partes: PartesDoEndereco | null
}

/** Um item da busca em mapa de ruas, com os campos que se leem dele. */
export type ItemDoMapaDeRuas = {
  display_name: string
  lat: string | number
  lon: string | number
  address?: Partial<Record<string, string>>
}

/**
 * The number patterns and the word count below expect single spaces, so text goes through here
 * before they see it.
 */
const limpar = (texto: string) => texto.replace(/\s+/g, ' ').trim()
const contarPalavras = (texto: string) => texto.split(' ').filter(Boolean).length
/** Graus com 6 casas: uns dez centímetros no chão. */
export const arredondarGraus = (graus: number): number => Math.round(graus * 1e6) / 1e6

/**
 * The word boundaries stop it from matching eight digits inside a longer run; the dash is
 * optional.
 */
const CEP = /\b(\d{5})-?(\d{3})\b/
/**
 * The "n" must start the text or follow a space or comma, so the last letter of a word is not
 * taken for the mark. "nº 1500", "n. 12" and "n12" all match.
 */
const NUMERO_MARCADO = /(?:^|[\s,])n[º°.]?\s*(\d{1,6})\b/i
const SO_NUMERO = /^\d{1,6}$/
/**
 * The closing lookahead demands that the word end there: "apto 12" is a complement, but "Apipucos"
 * is not taken for "ap". `\b` would not do, because it treats accented letters as word ends.
 */
const COMPLEMENTO =
  /^(?:apto|apt|ap|apart|apartamento|casa|bloco|bl|fundos|sala|loja|lj|andar|cj|conj|conjunto|qd|quadra|lote|lt)(?![\p{L}\p{N}])/iu

/**
 * Takes the state off the end of `partes`, changing the array, so that it is not later read as the
 * city.
 */
function tirarUf(partes: string[]): string | undefined {
  const ultima = partes.at(-1) ?? ''
  const sozinha = ufValida(ultima)
  if (sozinha) {
    partes.pop()
    return sozinha
  }
  // "Recife/PE" gives "PE" and leaves "Recife" behind. When the two letters are not a valid state,
  // the part stays untouched.
  const noFim = /^(.*?)[\s/-]+([a-z]{2})$/i.exec(ultima)
  const uf = ufValida(noFim?.[2])
  if (!noFim || !uf) return undefined
  // The filter removes the part altogether if nothing but the state was in it.
  partes.splice(-1, 1, ...[limpar(noFim[1] ?? '')].filter(Boolean))
  return uf
}

/** Um número solto no meio do texto: "Rua 25 de Março 300 Centro" tem um só, o 300. */
function numeroNoMeio(rua: string): { rua: string; numero: string; resto: string } | undefined {
  // The lookahead leaves the following space unread, so that it can also open the next match when
  // two numbers are neighbours.
  const candidatos = [...rua.matchAll(/(?:^|\s)(\d{1,6})(?=\s)/g)].map(achado => {
    const numero = achado[1] ?? ''
    const fim = achado.index + achado[0].length
    return { rua: limpar(rua.slice(0, fim - numero.length)), numero, resto: rua.slice(fim) }
  })
  // The last fitting number wins. In "Rua 25 de Março 300 Centro", 25 fails because only one word
  // precedes it and "de" follows; 300 has four words before it and "Centro" after.
  return candidatos.findLast(
    ({ rua: antes, resto }) => contarPalavras(antes) >= 2 && resto.trim() !== '' && !/^\s+de\s/i.test(resto),
  )
}

// Cada modo de achar o número pode mexer nas partes: o que era número deixa de ser bairro ou cidade.
const MODOS_DE_ACHAR_O_NUMERO: ((texto: string, partes: string[]) => string | undefined)[] = [
  texto => NUMERO_MARCADO.exec(texto)?.[1],
  (_, partes) => {
    // A part made only of digits is removed as it is read. Index 0 is skipped because it is the
    // street.
    const onde = partes.findIndex((parte, i) => i > 0 && SO_NUMERO.test(parte))
    return onde > 0 ? partes.splice(onde, 1)[0] : undefined
  },
  (_, [rua = '']) => /^\S+(?: \S+)+ (\d{1,6})$/.exec(rua)?.[1],
  (_, partes) => {
    // "500-Consolação" yields 500 and leaves "Consolação" as the part, so the neighbourhood
    // survives.
    for (const [i, parte] of partes.entries()) {
      const achado = i > 0 && /^(\d{1,6})(?:\s*[-–]\s*|\s+)(\S.*)$/.exec(parte)
      if (!achado) continue
      partes[i] = achado[2] ?? ''
      return achado[1]
    }
  },
  (_, partes) => {
    // Tried only when no separator split the text. The single part becomes two, which lets
    // "Centro" be read as the city afterwards.
    const achado = partes.length === 1 ? numeroNoMeio(partes[0] ?? '') : undefined
    if (achado) partes.splice(0, 1, achado.rua, limpar(achado.resto))
    return achado?.numero
  },
]

function ruaSemONumero(rua: string, numero: string): string {
  // `numero` holds only digits, so it needs no escaping in the pattern. The marked form goes first
  // and skips the word count below, since "n. 12" cannot be part of the name.
  const semMarcado = rua.replace(new RegExp(`[\\s,]+n[º°.]?\\s*${numero}$`, 'i'), '')
  if (semMarcado !== rua) return semMarcado
  // O número que faz parte do nome fica: a casa 15 da "Rua 15" continua na "Rua 15".
  const semNumero = rua.replace(new RegExp(`[\\s,]+${numero}$`), '')
  // "Rua Augusta 500" leaves two words and loses the number; "Rua 15" would leave just "Rua", so
  // it stays whole.
  return contarPalavras(semNumero) >= 2 ? semNumero : rua
}

/** Lê um endereço escrito à mão, em uma linha. */
export function lerEnderecoDigitado(texto: string): EnderecoDigitado {
  const cep = CEP.exec(texto)
  // The postal code must go before the numbers are sought: a part "01310-100" would otherwise be
  // read as house number 01310.
  const semCep = limpar(cep ? texto.replace(CEP, ' ') : texto)
  // A dash splits only with spaces around it, so "500-Consolação" stays in one piece for the
  // number search.
  const partes = semCep
    .split(/,|\s-\s/)
    .map(limpar)
    .filter(Boolean)
  const uf = tirarUf(partes)
  let numero: string | undefined
  // `??=` stops calling once a number is found, so later modes neither override it nor touch
  // `partes`. The list therefore runs from the clearest sign to the loosest guess.
  for (const achar of MODOS_DE_ACHAR_O_NUMERO) numero ??= achar(semCep, partes)
  // Read only now, because the state and number steps change the array.
  const [rua = '', ...outras] = partes
  // Reversed, the last part is the city and the one before it the neighbourhood; a lone part is
  // the city. Leftover digits and complements are dropped first so they take neither place.
  const [cidade, bairro] = outras.filter(parte => !/^\d+$/.test(parte) && !COMPLEMENTO.test(parte)).reverse()
  return {
    rua: numero ? ruaSemONumero(rua, numero) : rua,
    ...(numero && { numero }),
    ...(bairro && { bairro }),
    ...(cidade && { cidade }),
    ...(uf && { uf }),
    ...(cep && { cep: `${cep[1]}-${cep[2]}` }),
  }
}

/** Completa com o CEP o que o texto não disse; o que ele disse fica. */
export function juntarComCep(endereco: EnderecoDigitado, resposta: RespostaDoCep | null): EnderecoDigitado {
  if (!resposta || resposta.erro) return endereco
  const bairro = endereco.bairro || resposta.bairro
  const cidade = endereco.cidade || resposta.localidade
  const uf = endereco.uf || resposta.uf
  // The spread comes first so that number and postal code carry over; the fields after it already
  // prefer what was typed.
  return {
    ...endereco,
    rua: endereco.rua.trim() || resposta.logradouro || '',
    ...(bairro && { bairro }),
    ...(cidade && { cidade }),
    ...(uf && { uf }),
  }
}

export const enderecoParaBusca = ({ rua, bairro, cidade, uf }: EnderecoDigitado): string =>
  [rua, bairro, cidade, uf].filter(Boolean).join(', ')

/** A resposta do serviço de CEP, ou nulo quando ele não existe ou não respondeu. */
export async function buscarCep(cep: string): Promise<RespostaDoCep | null> {
  const digitos = soDigitos(cep)
  if (digitos.length !== 8) return null
  try {
    const resposta = await fetch(`${SERVICO_DE_CEP}/ws/${digitos}/json/`, {
      signal: AbortSignal.timeout(PRAZO_DOS_SERVICOS_MS),
    })
    if (!resposta.ok) return null
    const dados: RespostaDoCep | null = await resposta.json()
    // An unknown postal code can arrive with a success status and `erro` in the body, so checking
    // `ok` is not enough.
    return dados?.erro ? null : dados
  } catch {
    return null
  }
}

const partesDoItem = (endereco: Partial<Record<string, string>>): PartesDoEndereco => {
  // The first non-empty field wins, so the order of the names is the order of preference: a place
  // without `city` falls back to `town`, and so on.
  const primeiro = (...campos: string[]) => campos.map(campo => endereco[campo]).find(Boolean) ?? ''
  return {
    logradouro: primeiro('road'),
    numero: primeiro('house_number'),
    bairro: primeiro('suburb', 'neighbourhood', 'quarter', 'city_district'),
    cep: primeiro('postcode'),
    municipio: primeiro('city', 'town', 'municipality', 'village'),
    uf: primeiro('ISO3166-2-lvl4').replace('BR-', ''),
  }
}

/** O número da casa é o pedido, sem olhar para letras e pontos. */
export const numeroConfere = (numero: string | undefined, pedido: string | undefined): boolean =>
  soDigitos(pedido) !== '' && soDigitos(numero) === soDigitos(pedido)

/** Primeiro os que têm o número pedido, depois os que têm algum; entre iguais, a ordem da fonte. */
export function comNumeroNaFrente(resultados: readonly ResultadoDeEndereco[]): ResultadoDeEndereco[] {
  // A matching number adds 2 and having one adds 1: 3 for the house asked for, 1 for another
  // number, 0 for none. The sort is stable and works on a copy.
  const ordem = (r: ResultadoDeEndereco) => Number(r.numeroConfere) * 2 + Number(r.temNumero)
  return resultados.toSorted((a, b) => ordem(b) - ordem(a))
}

export const resultadosDaBusca = (itens: readonly ItemDoMapaDeRuas[], numeroPedido?: string): ResultadoDeEndereco[] =>
  comNumeroNaFrente(
    itens.map(({ display_name, lat, lon, address }) => ({
      label: display_name,
      lat: arredondarGraus(Number(lat)),
      lng: arredondarGraus(Number(lon)),
      temNumero: Boolean(address?.house_number),
      numeroConfere: numeroConfere(address?.house_number, numeroPedido),
      partes: address ? partesDoItem(address) : null,
    })),
  )

/**
 * Shared by structured and free-text queries; the values are strings because they go into a query
 * string.
 */
export const FORMATO_DA_BUSCA = { countrycodes: 'br', format: 'json', addressdetails: '1', limit: '6' }

/**
 * Null tells the caller that there is no street to search by and that it should use free text.
 */
export function parametrosDaBusca({ rua, numero, cidade, uf, cep }: EnderecoDigitado): Record<string, string> | null {
  if (!rua) return null
  return {
    street: numero ? `${numero} ${rua}` : rua,
    ...(cidade && { city: cidade }),
    ...(uf && { state: uf }),
    ...(cep && { postalcode: cep }),
    ...FORMATO_DA_BUSCA,
  }
}
