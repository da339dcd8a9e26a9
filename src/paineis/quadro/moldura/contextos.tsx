import { createContext, type ReactNode, useContext } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { usePainel } from '../chao/usePainel'
import { mesDoPeriodo, type PeriodoDoPainel } from '../periodos'

// O que a página diz de cada cartão, e que a moldura e a lista dele leem. Nulo: não foi dito.

/** O título que a empresa deu a este cartão no seu painel. */
export const TituloProprioDoCartao = createContext<string | null>(null)
/** Quantas linhas cabem num cartão de altura fixa. */
export const LinhasDoBloco = createContext<number | null>(null)
/** A altura dele em pixels, só na televisão. */
export const AlturaDoBloco = createContext<number | null>(null)
/** Na televisão ninguém escolhe o mês: é sempre o corrente. */
const ContextoDoPeriodo = createContext<PeriodoDoPainel>('atual')

export const PeriodoDoCartao = ({ periodo, children }: { periodo: PeriodoDoPainel; children: ReactNode }) => (
  <ContextoDoPeriodo value={periodo}>{children}</ContextoDoPeriodo>
)

export const AlturaFixa = ({ linhas, children }: { linhas: number; children: ReactNode }) => (
  <LinhasDoBloco value={linhas}>{children}</LinhasDoBloco>
)

/** O mês que este cartão mostra. */
export const useMesDoCartao = (): Mes => mesDoPeriodo(useContext(ContextoDoPeriodo), usePainel().hoje)
