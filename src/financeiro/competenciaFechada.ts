import { mesBr } from '@/data/calendario/textos'

interface Pedido {
  /** Um dia ou um mês. */
  competencia: string | null | undefined
  fechadoAte: string | null | undefined
  acao: 'criar' | 'editar' | 'cancelar' | 'pagar' | 'conciliar'
}

/** Num mês que o financeiro já fechou, só se paga e se concilia. */
export function podeMexerNaCompetencia({ competencia, fechadoAte, acao }: Pedido): {
  ok: boolean
  motivo: string | null
} {
  const mes = competencia?.slice(0, 7)
  if (!mes || !fechadoAte || mes > fechadoAte.slice(0, 7) || acao === 'pagar' || acao === 'conciliar')
    return { ok: true, motivo: null }
  return {
    ok: false,
    motivo: `A competência ${mesBr(mes)} está FECHADA (relatórios já entregues). Para mexer, reabra o mês no Painel Financeiro — a reabertura fica registrada.`,
  }
}
