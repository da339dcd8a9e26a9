/*
 * Types for the props shared by the list: one bancada travels beside each line, so row, drawer and
 * forms use the same data and actions.
 */
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import type { LinhaNaTela } from './tipos'
import type { AcoesDaLinha } from './useAcoesDaLinha'
import type { DadosDaLista } from './useDadosDaLista'

/** O que toda peça da lista tem à mão. */
export interface Bancada {
  trabalho: ExtratoEmTrabalho
  dados: DadosDaLista
  acoes: AcoesDaLinha
}

export interface PropsDaLinha {
  linha: LinhaNaTela
  bancada: Bancada
}

export interface PropsDoFormulario extends PropsDaLinha {
  aoCancelar: () => void
}
