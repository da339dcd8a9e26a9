import { type Dia, proximaCompetencia } from './dias'
import { mesBr } from './textos'

interface Pedido {
  /** Um dia ou um mês. */
  competencia: string | null | undefined
  fechadoAte: string | null | undefined
  acao: 'criar' | 'editar' | 'cancelar' | 'pagar' | 'conciliar'
}

export const competenciaFechada = (competencia: Pedido['competencia'], fechadoAte: Pedido['fechadoAte']): boolean =>
  !!competencia && !!fechadoAte && competencia.slice(0, 7) <= fechadoAte.slice(0, 7)

/** O próprio dia, ou o primeiro depois do que já fechou. */
export const diaEmMesAberto = (dia: Dia, fechadoAte: Pedido['fechadoAte']): Dia =>
  competenciaFechada(dia, fechadoAte) ? `${proximaCompetencia(fechadoAte!.slice(0, 7))}-01` : dia

/** Num mês que o financeiro já fechou, só se paga e se concilia. */
export function podeMexerNaCompetencia({ competencia, fechadoAte, acao }: Pedido): {
  ok: boolean
  motivo: string | null
} {
  const mes = competencia?.slice(0, 7)
  if (!competenciaFechada(mes, fechadoAte) || acao === 'pagar' || acao === 'conciliar')
    return { ok: true, motivo: null }
  return {
    ok: false,
    motivo: `A competência ${mesBr(mes)} está FECHADA (relatórios já entregues). Para mexer, reabra o mês no Painel Financeiro — a reabertura fica registrada.`,
  }
}
