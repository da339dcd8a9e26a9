/*
 * Lays out the number cards of a period, setting some of them against the period before. It
 * computes no totals: both summaries arrive ready, and here they are only formatted, rounded and
 * passed to `variacaoPct`. The three money cards come first and exist only when `veValores` is
 * true; the others hold counts and rates that everyone on the screen sees.
 */
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { type resumoDosEventos, variacaoPct } from './bi'
import { CartaoDeNumero } from './blocos'

/**
 * Follows whatever `resumoDosEventos` returns. The function is imported as a type only, so this
 * module never calls it.
 */
type Resumo = ReturnType<typeof resumoDosEventos>

interface Props {
  resumo: Resumo
  /** O do período anterior, com que se compara. */
  deAntes: Resumo
  /**
   * When false the money cards are not rendered at all, rather than masked.
   */
  veValores: boolean
}

/**
 * `invertido` goes on cost and on empty vacancies, the compared figures where a rise is bad news.
 * A subtitle guarded by `> 0 &&` becomes `false` at zero, so there is no average per event without
 * events held, and no forecast line without a forecast. That forecast is shown beside the cost,
 * not added to it here.
 */
export const NumerosDoPeriodo = ({ resumo, deAntes, veValores }: Props) => (
  <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
    {veValores && (
      <>
        <CartaoDeNumero
          titulo="Faturamento"
          valor={dinheiro(resumo.receita)}
          sub={resumo.eventosRealizados > 0 && `${dinheiro(resumo.ticketMedioEvento)} por evento`}
          delta={variacaoPct(resumo.receita, deAntes.receita)}
        />
        <CartaoDeNumero
          titulo="Custo"
          valor={dinheiro(resumo.custo)}
          sub={
            resumo.custoPrevisto > 0 &&
            `mais ${dinheiro(resumo.custoPrevisto)} de materiais das noites que não acabaram`
          }
          delta={variacaoPct(resumo.custo, deAntes.custo)}
          invertido
        />
        <CartaoDeNumero
          titulo="Lucro"
          valor={dinheiro(resumo.margem)}
          sub={`${Math.round(resumo.margemPct)}% da receita · ${dinheiro(resumo.margemPorDiaria)} por diária`}
          delta={variacaoPct(resumo.margem, deAntes.margem)}
        />
      </>
    )}
    <CartaoDeNumero
      titulo="Eventos"
      valor={resumo.eventos}
      sub={`${resumo.diarias} diárias de ${resumo.pessoasUnicas} pessoas`}
      delta={variacaoPct(resumo.eventos, deAntes.eventos)}
    />
    <CartaoDeNumero
      titulo="Comparecimento"
      valor={`${Math.round(resumo.taxaComparecimento)}%`}
      sub={`${resumo.faltas} falta(s) em ${resumo.escalados} escalas`}
    />
    <CartaoDeNumero
      titulo="Vagas vazias"
      valor={resumo.vagasVazias}
      sub={`de ${resumo.vagasOfertadas} contratadas`}
      delta={variacaoPct(resumo.vagasVazias, deAntes.vagasVazias)}
      invertido
    />
    <CartaoDeNumero titulo="Sem check-out" valor={resumo.semCheckout} sub="seguram o pagamento" />
    <CartaoDeNumero titulo="Substituições" valor={resumo.substituicoes} sub={`${resumo.foraDaEscala} fora da escala`} />
  </div>
)
