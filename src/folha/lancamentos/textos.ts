/*
 * Turns a launch into the phrases people read: its label, its amount, how it repeats, and the
 * sentence that confirms it. Everything starts from naturezaDe, whose unidade decides whether the
 * amount is money, hours or a zeroed item. The longer phrases are built from the shorter ones, so
 * a change in textoDaQuantia or rotuloDoLancamento also reaches resumoDoLancamento and
 * textoDoLancado.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { lerHoras } from '@/data/texto/quantidade'
import { type DescricaoDaNatureza, NATUREZAS_DO_LANCAMENTO, VERBAS_QUE_SE_ZERAM } from './naturezas'
import type { CorpoDoLancamento, LancamentoDaConta } from './tipos'

export type QuantiaLancada = Pick<
  LancamentoDaConta,
  'natureza' | 'valorCentavos' | 'quantidadeMinutos' | 'verbaZerada' | 'rubrica'
>

/** O gravado pode ser de uma natureza que o catálogo já não tem. */
export const naturezaDe = ({ natureza }: Pick<LancamentoDaConta, 'natureza'>): DescricaoDaNatureza =>
  NATUREZAS_DO_LANCAMENTO[natureza] ?? { rotulo: natureza }

/**
 * Null from lerHoras stays null instead of becoming zero minutes; 1.5 hours become 90.
 */
export function minutosDigitados(digitado: unknown): number | null {
  const horas = lerHoras(digitado)
  return horas === null ? null : Math.round(horas * 60)
}

/**
 * 65 minutes become "1:05 h": the padding keeps 5 minutes from reading as 50.
 */
export const textoDasHoras = (minutos: number): string =>
  `${Math.floor(minutos / 60)}:${String(minutos % 60).padStart(2, '0')} h`

export function textoDaQuantia(lancamento: QuantiaLancada): string {
  const { unidade } = naturezaDe(lancamento)
  if (unidade === 'zerar') return 'zerado'
  return unidade ? textoDasHoras(lancamento.quantidadeMinutos ?? 0) : formatarCentavos(lancamento.valorCentavos)
}

export function rotuloDoLancamento(lancamento: QuantiaLancada): string {
  const { rubrica, verbaZerada } = lancamento
  if (rubrica) return `${rubrica.codRubr} — ${rubrica.nome}`
  // A verbaZerada missing from VERBAS_QUE_SE_ZERAM falls back to the label of the natureza.
  return (verbaZerada && VERBAS_QUE_SE_ZERAM[verbaZerada]) || naturezaDe(lancamento).rotulo
}

export function resumoDoLancamento(lancamento: QuantiaLancada): string {
  const conta = lancamento.rubrica?.referencia
  return `${rotuloDoLancamento(lancamento)} · ${textoDaQuantia(lancamento)}${conta ? ` (${conta})` : ''}`
}

export function textoDaRepeticao({ recorrente, competencia, ate }: CorpoDoLancamento): string {
  if (!recorrente) return `só em ${mesBr(competencia)}`
  return ate ? `todo mês de ${mesBr(competencia)} a ${mesBr(ate)}` : `todo mês desde ${mesBr(competencia)}`
}

export function textoDoLancado(corpo: CorpoDoLancamento): string {
  const { unidade } = naturezaDe(corpo)
  // The label alone is enough for a zeroed one; a natureza without unidade is taken as money.
  const quantia = { zerar: '', horas: ` (${textoDaQuantia(corpo)})`, valor: ` de ${textoDaQuantia(corpo)}` }
  return `${rotuloDoLancamento(corpo)}${quantia[unidade ?? 'valor']} — ${corpo.funcionarioNome}, ${textoDaRepeticao(corpo)}. A Prévia já recalculou.`
}
