import { MarcaDeEscrita } from '@nuvem/comum/valores'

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

/** O que as pessoas gravam deixa uma entrada na trilha, que o servidor escreve no mesmo commit. */
export const CONTA = { conta: true } as const

/** O que toda criação e toda mescla de uma coleção levam ao registro, além do que a tela grava. */
const CAMPOS_EXTRAS: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {}

export const camposExtrasDaColecao = (colecao: string): Readonly<Record<string, unknown>> =>
  Object.hasOwn(CAMPOS_EXTRAS, colecao) ? CAMPOS_EXTRAS[colecao]! : {}
