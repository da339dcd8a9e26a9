/*
 * Searches the CID-10 table and looks up the description or chapter of a single code. Codes are
 * compared without punctuation or case, through an index built once per table object and shared by
 * the search and the description lookup. A search takes one of two paths, by code or by words, and
 * then adds the chapter to the results it keeps.
 */
import type { TabelaCid10 } from '@/data/tabelas/carregadas'
import { normalizarTexto, palavras } from '@/data/texto/basico'

export interface AchadoNaCid10 {
  codigo: string
  descricao: string
  capitulo: string | null
}

interface Verbete {
  codigo: string
  descricao: string
  compacto: string
  termos: string[]
}

const compactar = (codigo: unknown): string =>
  String(codigo ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')

/**
 * Keyed by the table object itself, so the index can be collected along with it. A table changed
 * in place after its first use would still be read through the old index.
 */
const indices = new WeakMap<TabelaCid10, Verbete[]>()

function verbetesDe(tabela: TabelaCid10): Verbete[] {
  const verbetes =
    indices.get(tabela) ??
    tabela.codigos.map(([codigo, descricao]) => ({
      codigo,
      descricao,
      compacto: compactar(codigo),
      termos: palavras(descricao),
    }))
  indices.set(tabela, verbetes)
  return verbetes
}

export function descricaoDoCid(tabela: TabelaCid10, codigo: unknown): string | null {
  const procurado = compactar(codigo)
  return verbetesDe(tabela).find(({ compacto }) => compacto === procurado)?.descricao ?? null
}

/**
 * "M54.5" becomes "M54" and is compared as text with both ends of each chapter included; this
 * works because a category is one letter and two digits.
 */
export function capituloDoCid({ capitulos }: TabelaCid10, codigo: unknown): string | null {
  const categoria = compactar(codigo).slice(0, 3)
  if (!/^[A-Z]\d\d$/.test(categoria)) return null
  return capitulos.find(([, de, ate]) => de <= categoria && categoria <= ate)?.[3] ?? null
}

const emOrdem = (a: Verbete, b: Verbete) => (a.compacto < b.compacto ? -1 : Number(a.compacto > b.compacto))

function peloTexto(verbetes: Verbete[], busca: string, preferidos?: ReadonlySet<string>): Verbete[] {
  const procuradas = palavras(busca)
  // Without this exit, `every` over no words would accept the whole table.
  const [primeira] = procuradas
  if (!primeira) return []
  // A preferred code scores at least 4 and any other at most 2, so preference beats word position.
  const nota = ({ termos, codigo }: Verbete) =>
    (termos[0]?.startsWith(primeira) ? 2 : 1) + (preferidos?.has(codigo) ? 3 : 0)
  const achados = verbetes
    .filter(({ termos }) => procuradas.every(procurada => termos.some(termo => termo.startsWith(procurada))))
    .sort((a, b) => nota(b) - nota(a) || a.descricao.length - b.descricao.length || emOrdem(a, b))
  if (achados.length) return achados
  const trecho = normalizarTexto(busca)
  return verbetes.filter(({ termos }) => termos.join(' ').includes(trecho))
}

/** Pelo começo do código ou pelo começo das palavras; sem achar, por um pedaço da descrição. */
export function buscarNaCid10(
  tabela: TabelaCid10,
  texto: string,
  limite = 30,
  preferidos?: ReadonlySet<string>,
): AchadoNaCid10[] {
  const busca = texto.trim()
  if (!busca) return []
  const comeco = compactar(busca)
  // "m 54,5" compacts to M545 and counts as a code. A lone "p" passes the first test but not the
  // second, so it is searched as a word.
  const ehCodigo = /^[A-Z]\d{0,3}$/.test(comeco) && /^[a-z]\d/i.test(busca.replace(/\s/g, ''))
  const verbetes = verbetesDe(tabela)
  const achados = ehCodigo
    ? verbetes.filter(({ compacto }) => compacto.startsWith(comeco)).sort(emOrdem)
    : peloTexto(verbetes, busca, preferidos)
  return achados
    .slice(0, limite)
    .map(({ codigo, descricao }) => ({ codigo, descricao, capitulo: capituloDoCid(tabela, codigo) }))
}
