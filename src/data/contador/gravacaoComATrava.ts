/*
 * Takes out of a write the fields the accountant holds and tells which of them the write would
 * have changed. protegerCamposTravados gets the protected paths for the collection, simulates the
 * write over the stored record, compares both sides at each path, and then filters the data. Whole
 * maps go through protegerMapa, because a map can mix protected and free subfields. Nothing is
 * saved here: the caller receives the reduced data and the list.
 */
import { comoMapa, ehMapa } from '@nuvem/comum/valores'
import type { ModoDoItem } from '../gravacao/contador'
import { alcanceDoRegistro, alcancesDaCentral, caminhosDosCampos, camposProtegidos } from './mapeamentos'

export const EVENTO_CAMPOS_MANTIDOS = 'central-contabil:campos-mantidos'

type Campos = Record<string, unknown>

export interface PedidoDeGravacao {
  colecao: string
  doc: string | null
  modo: ModoDoItem
  antes?: object | null
  dados: object
  ehApagar?: (valor: unknown) => boolean
  apagar?: () => unknown
}

/**
 * The returned doc is the one of the scope, not the id received. The lock is looked up by exact
 * equality on that doc, so a record id in its place could match no entry.
 */
export function destinoDaTrava(colecao: string, id: string | null): { colecao: string; doc: string | null } | null {
  const alcance = alcanceDoRegistro(colecao, id)
  return alcance ? { colecao, doc: alcancesDaCentral[alcance].doc } : null
}

const so = (mapa: Campos, fica: (nome: string, valor: unknown) => boolean): Campos =>
  Object.fromEntries(Object.entries(mapa).filter(([nome, valor]) => fica(nome, valor)))
const vazio = (mapa: Campos) => !Object.keys(mapa).length

/**
 * Objects with their own isEqual use it; the rest compare as JSON, where key order counts. A value
 * that cannot be serialised counts as different.
 */
function mesmoValor(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!a || !b || typeof a !== 'object' || typeof b !== 'object') return false
  try {
    return 'isEqual' in a && typeof a.isEqual === 'function' ? a.isEqual(b) : JSON.stringify(a) === JSON.stringify(b)
  } catch {
    return false
  }
}

/**
 * Simulates the record after the write. A dotted key changes one subfield of its map; a whole map
 * replaces the stored one, except a non-empty map under 'mesclar', which joins it. With {a: 1, b:
 * 2} stored, merging {b: 3} gives {a: 1, b: 3}, while 'atualizar' gives {b: 3}.
 */
function depoisDaGravacao({ modo, antes, dados, ehApagar = () => false }: PedidoDeGravacao): Campos {
  const semApagados = (mapa: Campos) => so(mapa, (_, valor) => !ehApagar(valor))
  const depois: Campos = modo === 'criar' ? {} : { ...antes }
  for (const [chave, valor] of Object.entries(dados)) {
    const [nome, ...resto] = chave.split('.') as [string, ...string[]]
    if (resto.length) depois[nome] = semApagados({ ...comoMapa(depois[nome]), [resto.join('.')]: valor })
    else if (!ehMapa(valor)) depois[nome] = valor
    else depois[nome] = semApagados({ ...(modo === 'mesclar' && !vazio(valor) && comoMapa(depois[nome])), ...valor })
  }
  return semApagados(depois)
}

/**
 * A unique symbol cannot be confused with a payload value, so null and undefined still pass as
 * data.
 */
const SAI = Symbol('sai da gravação')

function protegerMapa(valor: unknown, guardado: Campos, protegidos: string[], { modo, apagar }: PedidoDeGravacao) {
  const doContador = so(guardado, nome => protegidos.includes(nome))
  const livres = (mapa: Campos) => so(mapa, nome => !protegidos.includes(nome))
  // An update replaces the whole map, so the stored protected subfields are put back over the free
  // ones received.
  if (modo === 'atualizar')
    return ehMapa(valor) || !vazio(doContador) ? { ...livres(comoMapa(valor)), ...doContador } : valor
  if (modo === 'mesclar' && vazio(comoMapa(valor)) && !vazio(doContador)) {
    if (!apagar)
      throw new Error('a gravação apagaria campos do contador e não sei apagar só os outros (falta `apagar`)')
    const marcas = Object.fromEntries(Object.keys(livres(guardado)).map(nome => [nome, apagar()]))
    // Mesclar um mapa vazio limparia também os campos do contador.
    return vazio(marcas) ? SAI : marcas
  }
  if (!ehMapa(valor)) return valor
  // A map left empty by the filter would clear the stored one when merged, so the key leaves the
  // write instead.
  return modo === 'mesclar' && !vazio(valor) && vazio(livres(valor)) ? SAI : livres(valor)
}

/** `mantidos` são os campos do contador que a gravação mudaria. */
export function protegerCamposTravados(pedido: PedidoDeGravacao): { dados: Campos; mantidos: string[] } {
  const protegidos = camposProtegidos(pedido.colecao, pedido.doc)
  const caminhos = caminhosDosCampos(protegidos)
  const antes = { ...pedido.antes } as Campos
  const depois = depoisDaGravacao(pedido)
  const mantidos = caminhos.filter(caminho => {
    const [nome, subcampo] = caminho.split('.') as [string, string?]
    const em = (registro: Campos) => (subcampo ? comoMapa(registro[nome])[subcampo] : registro[nome])
    return !mesmoValor(em(antes), em(depois))
  })
  // Drops a protected path and what lies below it: 'retencoes.seguirLei' also takes out
  // 'retencoes.seguirLei.pccPct'. The plain key 'retencoes' stays and is filtered inside.
  const dados = Object.entries(pedido.dados)
    .filter(([chave]) => !caminhos.some(caminho => chave === caminho || chave.startsWith(`${caminho}.`)))
    .map(([chave, valor]) =>
      Object.hasOwn(protegidos.mapas, chave)
        ? [chave, protegerMapa(valor, comoMapa(antes[chave]), protegidos.mapas[chave]!, pedido)]
        : [chave, valor],
    )
  return { dados: Object.fromEntries(dados.filter(([, valor]) => valor !== SAI)), mantidos: mantidos.sort() }
}
