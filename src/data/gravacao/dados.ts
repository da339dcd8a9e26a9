import { aplicarEscrita } from '@nuvem/comum/escrita'
import { codificar, type Dados, type DadosCrus, MarcaDeEscrita } from '@nuvem/comum/valores'

const ehObjetoSimples = (valor: unknown): valor is Record<string, unknown> =>
  typeof valor === 'object' && valor !== null && Object.getPrototypeOf(valor) === Object.prototype

export const ehApagar = (valor: unknown): boolean => valor instanceof MarcaDeEscrita && valor.marca.$m === 'apagar'

function limpar(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.filter(item => item !== undefined).map(limpar)
  // Datas, instantes e marcas de escrita passam inteiros.
  return ehObjetoSimples(valor) ? semIndefinidos(valor) : valor
}

/** Uma cópia sem os campos que ficaram sem valor; o nulo é valor, e fica. */
export const semIndefinidos = (dados: object): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(dados).flatMap(([campo, valor]) => (valor === undefined ? [] : [[campo, limpar(valor)]])),
  )

/** O que toda criação e toda mescla de uma coleção levam ao registro, além do que a tela grava. */
const CAMPOS_EXTRAS: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {}

export const camposExtrasDaColecao = (colecao: string): Readonly<Record<string, unknown>> =>
  Object.hasOwn(CAMPOS_EXTRAS, colecao) ? CAMPOS_EXTRAS[colecao]! : {}

/**
 * Os campos gravados como ficam no registro: quem junta campos junta mapa com mapa, e a trilha compara o mapa inteiro, e
 * não só o pedaço gravado.
 */
export function comoFica(antes: Dados | null, dados: object): object {
  if (!antes) return dados
  const crus = codificar(semIndefinidos(dados)) as DadosCrus
  const ficou = aplicarEscrita(codificar(antes) as DadosCrus, { op: 'mesclar', caminho: '', dados: crus }, Date.now())
  return Object.fromEntries(Object.keys(crus).map(campo => [campo, ficou?.[campo] ?? null]))
}
