import { dadosDemais } from '../../comum/escrita'
import { TAMANHO_MAXIMO_DO_DOCUMENTO } from '../../comum/valores'

/** Menos do que isto nunca passa do limite, tenha cada um o tamanho que tiver. */
export const CABEM_SEMPRE = 16
/** Em bytes. Uma gravação das maiores, de milhares de pessoas, abre a terça parte. */
const MAXIMO_ABERTO = CABEM_SEMPRE * TAMANHO_MAXIMO_DO_DOCUMENTO
/** Para conferir os turnos de centenas de pessoas, leem-se também as fichas e os outros turnos delas. */
const MAXIMO_CONSULTADO = 4 * MAXIMO_ABERTO
const MAXIMO_PERCORRIDO = 200_000

export const bytesDe = (linhas: readonly { texto: string }[]): number =>
  linhas.reduce((soma, { texto }) => soma + Buffer.byteLength(texto), 0)

/**
 * O que a gravação de uma pessoa faz o servidor abrir: poucos kB citam registros de muitos megas, e enquanto se abrem ninguém mais
 * grava. O que o próprio servidor grava não tem limite.
 */
export class Abertos {
  #bytes = 0
  #consultados = 0
  #itens = 0

  /** O que ela própria cita; diz-se antes de se abrir. */
  abrir(bytes: number): void {
    this.#bytes += bytes
    if (this.#bytes > MAXIMO_ABERTO) throw dadosDemais()
  }

  /** O que as regras leem por causa dela. */
  consultar(bytes: number): void {
    this.#consultados += bytes
    if (this.#consultados > MAXIMO_CONSULTADO) throw dadosDemais()
  }

  readonly percorrer = (itens: number): void => {
    this.#itens += itens
    if (this.#itens > MAXIMO_PERCORRIDO) throw dadosDemais()
  }
}
