/*
 * Gives each card format its size in wall cells and its width on the home panel, both read from
 * one table.
 */
import type { FormatoDoCartao } from './cartao'
import type { LarguraDaPeca } from './tipos'

interface Tamanho {
  /** Na parede, em células. */
  tv: { w: number; h: number }
  /** No painel inicial arrumado. */
  largura: LarguraDaPeca
}

/**
 * The Record type requires an entry for each format, so a new format does not compile until both
 * sizes are given.
 */
const FORMATOS: Readonly<Record<FormatoDoCartao, Tamanho>> = {
  numero: { tv: { w: 3, h: 1 }, largura: 'quarto' },
  medidor: { tv: { w: 3, h: 3 }, largura: 'terco' },
  grafico: { tv: { w: 4, h: 3 }, largura: 'metade' },
  lista: { tv: { w: 4, h: 3 }, largura: 'metade' },
  faixa: { tv: { w: 12, h: 1 }, largura: 'inteira' },
}

export const tamanhoDoFormato = (formato: FormatoDoCartao) => FORMATOS[formato].tv
export const larguraDoFormato = (formato: FormatoDoCartao): LarguraDaPeca => FORMATOS[formato].largura
