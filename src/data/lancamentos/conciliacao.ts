import type { Dia } from '../calendario/dias'

/** A marca que uma linha do extrato deixa no título que ela baixou ou confirmou. */
export interface CarimboDaConciliacao {
  fitid: string
  em: Dia
  memo: string
  contaId?: string
  /** `ajusteCentavos`: positivo é desconto; negativo, juros. */
  rateio?: { titulos: number; totalCentavos: number; parteCentavos: number; ajusteCentavos?: number }
  /** Como estava cada campo que a baixa mudou, para poder desfazê-la; nulo onde não havia nada. */
  antes?: Record<string, unknown>
  /** O título nasceu do que sobrou da linha, depois de ela pagar outros. */
  daSobra?: true
  /** A linha só confirmou a baixa que alguém tinha lançado neste dia. */
  baixaEm?: Dia
}

export interface MarcasDaConciliacao {
  conciliacao?: CarimboDaConciliacao
  conciliacoesAnteriores?: CarimboDaConciliacao[]
  /** Os meses das linhas que já o carimbaram. */
  mesesConciliados?: string[]
  criadoPelaLinha?: string
}
