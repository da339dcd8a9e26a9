/*
 * Finds items from typed text, for suggestions and for exact codes, and splits a name around the
 * match. Search and highlight both compare normalised text, so accents typed or left out do not
 * matter.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

type ItemProcurado = Pick<ItemDoAlmoxarifado, 'nome' | 'codigo' | 'codigoBarras' | 'marca' | 'ativo'>

const TETO = 8
const juntos = (...textos: (string | null | undefined)[]): string => normalizarTexto(textos.filter(Boolean).join(' '))

/** Os que se oferecem enquanto se digita, por nome. */
export function acharItens<I extends ItemProcurado>(itens: readonly I[], digitado: string, soAtivos = true): I[] {
  const texto = digitado.trim()
  const busca = normalizarTexto(texto)
  if (!busca) return []
  // An item without the ativo field counts as active; only an explicit false removes it.
  const candidatos = soAtivos ? itens.filter(({ ativo }) => ativo !== false) : itens
  // First pass: the text must begin a word of the name, code or brand, or equal the whole barcode.
  const peloComeco = candidatos.filter(
    ({ nome, codigo, marca, codigoBarras }) =>
      codigoBarras?.trim() === texto ||
      juntos(nome, codigo, marca)
        .split(/\s+/)
        .some(palavra => palavra.startsWith(busca)),
  )
  // The substring pass runs only when the first finds nothing, and leaves the brand out. "a de p"
  // reaches "bota de pvc" here.
  const achados = peloComeco.length
    ? peloComeco
    : candidatos.filter(({ nome, codigo }) => juntos(nome, codigo).includes(busca))
  return achados.toSorted((a, b) => compararTexto(a.nome, b.nome)).slice(0, TETO)
}

/** O do código do cadastro, como a etiqueta o mostra por baixo do desenho. */
export function itemDoCodigo<I extends ItemProcurado>(itens: readonly I[], digitado: string): I | undefined {
  const codigo = digitado.trim().toUpperCase()
  // A blank entry returns early, so it cannot match an item whose code is blank.
  return codigo ? itens.find(item => item.codigo?.trim().toUpperCase() === codigo) : undefined
}

/** O nome em três pedaços, com o que se procurou no meio. */
export function partesDoNome(nome: string, digitado: string): [antes: string, achado: string, depois: string] {
  // NFC makes an accented letter one character, because positions found in the normalised text are
  // used to cut this one: "protecao" is found at 10 and cut to 18, giving "proteção".
  const inteiro = nome.normalize('NFC')
  const busca = normalizarTexto(digitado.trim())
  const lugar = busca ? normalizarTexto(inteiro).indexOf(busca) : -1
  if (lugar < 0) return [inteiro, '', '']
  const fim = lugar + busca.length
  return [inteiro.slice(0, lugar), inteiro.slice(lugar, fim), inteiro.slice(fim)]
}
