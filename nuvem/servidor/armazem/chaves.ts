import { ORDEM_DOS_TIPOS, tipoDoValor, valorNoCampo } from '../../comum/consulta'
import type { DadosCrus } from '../../comum/valores'

/**
 * Textos cuja ordem binária é a ordem de `compararValores`: o banco percorre uma faixa de chaves e encontra os
 * documentos já na ordem da consulta. Mudou o formato de uma chave? Suba o número, e os índices se refazem na partida.
 */
export const FORMATO_DAS_CHAVES = 1

/** Maior do que qualquer continuação de uma chave. */
export const TOPO = '\u{10ffff}'
export const FIM = '\u0001'
const ESCAPE = '\u0002'

/**
 * O PostgreSQL não indexa linhas de mais de 2.700 bytes, e o caminho pode levar 1.500. A chave longa é cortada e termina em ESCAPE, como nenhuma
 * inteira termina: entre chaves cortadas a ordem já não é certa.
 */
const TAMANHO_MAXIMO = 350

/**
 * Os bancos ordenam por ponto de código; o JavaScript, por unidade de 16 bits. Só discordam quando há um caractere
 * além dos primeiros 65.536 (um emoji): as unidades a partir de D800 passam a pontos que mantêm a ordem entre elas.
 */
export const textoOrdenavel = (s: string): string =>
  s.replace(/[\ud800-\uffff]/g, unidade => {
    const u = unidade.charCodeAt(0)
    return String.fromCodePoint(u < 0xe000 ? u + 0x800 : u + 0x2000)
  })

export const textoOriginal = (s: string): string =>
  s.replace(/[\u{e000}-\u{e7ff}\u{10000}-\u{11fff}]/gu, ponto => {
    const p = ponto.codePointAt(0)!
    return String.fromCharCode(p < 0x10000 ? p - 0x800 : p - 0x2000)
  })

const binario = new DataView(new ArrayBuffer(8))
const hex = (n: number) => n.toString(16).padStart(8, '0')

/** Os bits do número, com o sinal arranjado para que a ordem deles seja a dos números; -0 é 0. */
function chaveDoNumero(n: number): string {
  binario.setFloat64(0, n || 0)
  const alto = binario.getUint32(0)
  const baixo = binario.getUint32(4)
  const negativo = alto >>> 31
  const bits = negativo ? hex(~alto >>> 0) + hex(~baixo >>> 0) : hex((alto | 0x80000000) >>> 0) + hex(baixo)
  return bits.replace(/0+$/, '') + FIM
}

const ESCAPADOS = new RegExp(`[\0${FIM}${ESCAPE}]`, 'g')
const chaveDoTexto = (s: string): string =>
  textoOrdenavel(s).replace(ESCAPADOS, c => ESCAPE + String.fromCharCode(c.charCodeAt(0) + 1)) + FIM

/** O que uma chave de cada tipo traz na frente; nulo e ausente são o mesmo. */
export const prefixoDoTipo = (v: unknown): string => String(ORDEM_DOS_TIPOS[tipoDoValor(v)])

export function chaveDoValor(v: unknown): string {
  const prefixo = prefixoDoTipo(v)
  switch (tipoDoValor(v)) {
    case 'nulo':
      return prefixo
    case 'boolean':
      return prefixo + Number(v)
    case 'number':
      return prefixo + chaveDoNumero(v as number)
    case 'instante':
      return prefixo + chaveDoNumero((v as { $i: number }).$i)
    case 'string':
      return prefixo + chaveDoTexto(v as string)
    case 'lista':
      return prefixo + (v as unknown[]).map(chaveDoValor).join('') + FIM
    case 'mapa': {
      const entradas = Object.entries(v as object).sort(([a], [b]) => (a < b ? -1 : 1))
      return prefixo + entradas.map(chaveDoValor).join('') + FIM
    }
  }
}

/** Nunca deixa meio caractere no fim. */
const primeiros = (s: string, n: number): string => s.slice(0, /[\ud800-\udbff]/.test(s[n - 1] ?? '') ? n - 1 : n)

const guardada = (chave: string): string =>
  chave.length > TAMANHO_MAXIMO ? primeiros(chave, TAMANHO_MAXIMO) + ESCAPE : chave
export const foiCortada = (chave: string): boolean => chave.endsWith(ESCAPE)

export interface Limite {
  chave: string
  /** Falso: não coube inteira, e a faixa deixa entrar alguns a mais. */
  certo: boolean
}

/** Onde uma faixa começa ou acaba: antes da chave dada ou `depois` de todas as que começam por ela. */
export function limiteDaFaixa(chave: string, lado: 'de' | 'ate', depois: boolean): Limite {
  // Dois a menos do que se guarda: assim o corte nunca passa à frente de uma chave que a faixa tem de incluir.
  const certo = chave.length <= TAMANHO_MAXIMO - 2
  const cabe = certo ? chave : primeiros(chave, TAMANHO_MAXIMO - 2)
  return { chave: (certo ? depois : lado === 'ate') ? cabe + TOPO : cabe, certo }
}

/** "participantes[]" indexa cada item da lista; sem os colchetes, o valor inteiro. */
export const campoDosItens = (campo: string): string | null => (campo.endsWith('[]') ? campo.slice(0, -2) : null)

function chavesDoCampo(doc: { id: string; dados: DadosCrus }, campo: string): string[] {
  const lista = campoDosItens(campo)
  if (lista === null) return [chaveDoValor(valorNoCampo(doc, campo))]
  const itens = valorNoCampo(doc, lista)
  return Array.isArray(itens) ? itens.map(chaveDoValor) : []
}

/** As chaves de um documento num índice: uma só, ou uma por item quando o índice olha dentro de uma lista. */
export function chavesDoDocumento(campos: readonly string[], id: string, dados: DadosCrus | null): string[] {
  if (!dados) return []
  const doc = { id, dados }
  let chaves = ['']
  for (const campo of campos) {
    const doCampo = chavesDoCampo(doc, campo)
    chaves = chaves.flatMap(c => doCampo.map(d => c + d))
  }
  return [...new Set(chaves.map(guardada))]
}
