/*
 * Builds the glossary from the lists in verbetes and offers two ways to use it: searching it and
 * marking acronyms inside a text. montarGlossario checks the three lists in order and returns both
 * the accepted entries and the problems found. It runs once when the module loads, and its entries
 * feed the search default and the map that marcarSiglas looks words up in. A refused entry
 * disappears without an error; the problems are visible just to whoever reads that second result.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import { ehChaveDaTela } from '../catalogo'
import { siglas, siglasMistas, termos } from './verbetes'

export interface Verbete {
  termo: string
  significado: string
  tipo: 'sigla' | 'termo'
  tela: string | null
}

const POR_EXTENSO =
  'um|uma|dois|duas|tr[eê]s|quatro|cinco|seis|sete|oito|nove|dez|onze|doze|treze|(?:qua|ca)torze|quinze|dezesseis|dezessete|dezoito|dezenove|vinte|trinta|quarenta|cinquenta|meio'
/**
 * Needs a number next to the percent sign, the currency or the words, so "algum por cento" passes
 * unflagged, as does "alíquota de cada município, pela LC 116", where no digit follows "de". There
 * is no g flag, so repeated calls to test keep no position between them.
 */
const NUMERO_FISCAL = new RegExp(
  String.raw`\d\s*%|%\s*\d|R\$\s*\d|(?:\d|\b(?:${POR_EXTENSO}))\s*por cento|al[ií]quota\s+(?:de|é|e|igual a|fixa de)\s+\d`,
  'i',
)

/** Um número escrito no glossário envelheceria sem ninguém ver. */
export const temNumeroFiscal = (texto: string): boolean => NUMERO_FISCAL.test(texto)

const problemaDaSigla = ({ termo, significado }: Verbete) =>
  /^[A-Z]{2,10}$/.test(termo) && significado.length >= 3
    ? null
    : `sigla "${termo}" fora do formato (2 a 10 maiúsculas) ou sem significado`

function problemaDaSiglaMista({ termo, significado }: Verbete): string | null {
  // The hyphen may join parts but not open, close or double: "NFS-e" passes, "NFS-" does not.
  if (!/^\p{L}[\p{L}\d]*(-[\p{L}\d]+)*$/u.test(termo) || termo.length > 24)
    return `"${termo}" fora do formato (letras, números e hífen)`
  // Refuses a word with no capital, or whose single capital is the first letter and which has no
  // digit. "Lei" falls here; "eSocial" passes because its capital comes later.
  if (!/\p{Lu}/u.test(termo) || /^\p{Lu}[^\p{Lu}\d]*$/u.test(termo))
    return `"${termo}" não é sigla (palavra comum capitalizada)`
  return significado.length < 3 ? `"${termo}" sem significado` : null
}

/**
 * Product terms are free in spelling, so just the lengths count: "iss" with a meaning of 15
 * characters passes here and can still be refused as a repeat.
 */
const problemaDoTermo = ({ termo, significado }: Verbete) =>
  termo.length >= 2 && significado.length >= 10 ? null : `termo do produto sem nome ou sem significado (${termo})`

const comoSiglas = (lista: Record<string, string>): Verbete[] =>
  Object.entries(lista).map(([termo, texto]) => ({ termo, significado: texto.trim(), tipo: 'sigla', tela: null }))

/**
 * The order of the lists decides who wins a repeat: simple acronyms, then mixed ones, then terms.
 * Keys are compared in lower case, so "iss" collides with "ISS".
 */
export function montarGlossario(
  simples: Record<string, string>,
  mistas: Record<string, string>,
  daCentral: readonly Omit<Verbete, 'tipo'>[],
): { verbetes: Verbete[]; problemas: string[] } {
  const comoTermos = daCentral.map(({ termo, significado, tela }): Verbete => {
    return { termo: termo.trim(), significado: significado.trim(), tipo: 'termo', tela }
  })
  const problemas: string[] = []
  const aceitos = new Map<string, { verbete: Verbete; origem: string }>()
  for (const [origem, lista, conferir] of [
    ['siglas', comoSiglas(simples), problemaDaSigla],
    ['siglasMistas', comoSiglas(mistas), problemaDaSiglaMista],
    ['termos da Central', comoTermos, problemaDoTermo],
  ] as const)
    for (const verbete of lista) {
      const { termo, significado, tela } = verbete
      const chave = termo.toLocaleLowerCase('pt-BR')
      const primeiro = aceitos.get(chave)
      // An entry refused for its format does not reserve its key, so a later well-formed one with
      // the same spelling can still enter.
      const recusa = conferir(verbete) ?? (primeiro && `"${termo}" repetido (${primeiro.origem} e ${origem})`)
      if (recusa) {
        problemas.push(recusa)
        continue
      }
      // From here on a problem is a report and not a refusal: the entry is already in.
      aceitos.set(chave, { verbete, origem })
      if (temNumeroFiscal(significado))
        problemas.push(`"${termo}" carrega número fiscal no verbete — o número vem da Base`)
      if (tela && !ehChaveDaTela(tela)) problemas.push(`"${termo}" aponta uma tela que não existe (${tela})`)
    }
  const verbetes = [...aceitos.values()].map(({ verbete }) => verbete)
  return { verbetes: verbetes.sort((a, b) => compararTexto(a.termo, b.termo)), problemas }
}

export const verbetesDoGlossario = montarGlossario(siglas, siglasMistas, termos).verbetes

/**
 * Keyed by the exact spelling, so "iss" in a text is not marked. Terms stay out, which is why
 * "Trava" gets no balloon.
 */
const siglasPorTermo: ReadonlyMap<string, Verbete> = new Map(
  verbetesDoGlossario.filter(({ tipo }) => tipo === 'sigla').map(verbete => [verbete.termo, verbete]),
)

export function buscarNoGlossario(busca: string, verbetes: readonly Verbete[] = verbetesDoGlossario): Verbete[] {
  const procurado = normalizarTexto(busca).trim()
  // The position of the first true test is the rank: 0 for equal, 1 for a prefix, 2 for the term,
  // 3 for the meaning, and -1 for no match. An empty search is a prefix of any term, so all tie at
  // 1 and the stable sort keeps their order.
  const grau = ({ termo, significado }: Verbete) =>
    [
      normalizarTexto(termo) === procurado,
      normalizarTexto(termo).startsWith(procurado),
      textoCasa(busca, termo),
      textoCasa(busca, significado),
    ].indexOf(true)
  return verbetes.filter(verbete => grau(verbete) >= 0).sort((a, b) => grau(a) - grau(b))
}

/**
 * Takes hyphens inside a word but not at its end, so "NFS-e" is one word and "ISS-" yields "ISS".
 * The g flag is required by matchAll.
 */
const PALAVRA = /[\p{L}\d_-]*[\p{L}\d_]/gu

export function marcarSiglas(texto: string, mapa = siglasPorTermo): { texto: string; verbete?: Verbete }[] {
  const pedacos: { texto: string; verbete?: Verbete }[] = []
  let lidoAte = 0
  for (const { 0: palavra, index } of texto.matchAll(PALAVRA)) {
    const verbete = mapa.get(palavra)
    if (!verbete || pedacos.some(pedaco => pedaco.verbete === verbete)) continue
    pedacos.push({ texto: texto.slice(lidoAte, index) }, { texto: palavra, verbete })
    lidoAte = index + palavra.length
  }
  // Joined again, the pieces give back the whole text; the filter removes the empty ones, such as
  // the one before an acronym that opens it.
  return [...pedacos, { texto: texto.slice(lidoAte) }].filter(pedaco => pedaco.texto)
}
