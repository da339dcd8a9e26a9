import type { Dia, Mes } from '@/data/calendario/dias'

export interface LinhaDoAdiantamento {
  funcionarioId: string
  funcionarioNome: string
  pct: number
  /** O salário do mês, na proporção dos dias de vínculo. */
  baseCentavos: number
  centavos: number
}

export interface ForaDoAdiantamento {
  funcionarioId: string
  funcionarioNome: string
  motivo: string
}

export interface PlanoDoAdiantamento {
  linhas: LinhaDoAdiantamento[]
  fora: ForaDoAdiantamento[]
  totalCentavos: number
  erro: string | null
}

/** Coleção `adiantamentos_fechados`: o que uma empresa de fato adiantou num mês. */
export interface AdiantamentoFechado extends Omit<PlanoDoAdiantamento, 'erro'> {
  competencia: Mes
  empresaId: string
  dataPagamento: Dia
  /** O primeiro dia do pagamento, do que já se tinha pago quando se reabriu: o novo pode ser outro. */
  pagoDesde?: Dia
  fechadoPor: string
  fechadoEm: string
  reabertoEm: string | null
  reabertoPor: string | null
  motivoReabertura: string | null
}

export interface AdiantamentoPago {
  centavos: number
  pct: number
  dataPagamento: Dia
}
