/*
 * Collects the warnings shown to whoever adds an entry to a person's monthly payroll.
 * avisosDoLancamento compares the new entry with the person's active entries, with hours already
 * paid and with the month's totals, and returns the texts that apply in a fixed order. The nature
 * of the entry, looked up through naturezaDe, decides which checks make sense. Nothing here
 * changes or rejects the entry.
 */
import { mesAnterior } from '@/data/calendario/dias'
import type { HorasJaPagas } from './horasJaPagas'
import { contaComoSalario } from './lancamentosDoMes'
import { naturezaDe, type QuantiaLancada, textoDasHoras } from './textos'
import type { LancamentoDaPrevia } from './tipos'

/**
 * Minutes per day worked, used as a monthly average: with 20 days the warning needs more than
 * 2,400 minutes, so exactly 40 hours passes.
 */
const EXTRA_POR_DIA_MIN = 120
/** OJ 18 da SDC do TST: a pessoa tem de receber ao menos 30% do salário. */
const DESCONTOS_ATE_PCT = 70

type Lancado = QuantiaLancada & Pick<LancamentoDaPrevia, 'referencia'>

export interface MesDaPessoa {
  /**
   * The key used to spot repeats has no competencia in it, so this list must hold just the month
   * being launched, and not the new entry itself, which would match its own key.
   */
  ativosDaPessoa: readonly Lancado[]
  diasTrabalhados: number
  /**
   * The fields ending in Depois are totals that already count the new entry; the warnings speak of
   * how the month ends up with it.
   */
  minutosExtrasDepois: number
  horasJaPagas: readonly HorasJaPagas[]
  brutoDepoisCentavos: number
  descontosDepoisCentavos: number
}

/** Dois lançamentos da mesma pessoa com a mesma chave são, ao que tudo indica, o mesmo. A diferença de outro mês é outra. */
export const chaveDaQuantia = (lancado: Lancado): string => {
  // The first amount present wins: the zeroed item, then minutes, then centavos. 240 minutes of
  // horaExtraMes without referencia give "horaExtraMes|240|". The description is left out, so two
  // entries that differ only in it count as equal.
  const { natureza, verbaZerada, quantidadeMinutos, valorCentavos, referencia } = lancado
  return `${natureza}|${verbaZerada ?? quantidadeMinutos ?? valorCentavos}|${referencia ?? ''}`
}

/** O salário de dezembro que se acerta em janeiro ainda é do mês que a lei deixa somar. */
function ehDeOutroAno({ competencia, referencia, ...lancado }: Lancado & Pick<LancamentoDaPrevia, 'competencia'>) {
  // Only salary earnings with a referencia qualify. In a January payroll, December of the year
  // before is let through as the previous month, while November triggers the warning; in a
  // February payroll, December triggers it too.
  const { efeito, lado } = naturezaDe(lancado)
  if (!referencia || efeito !== 'salario' || lado !== 'provento') return false
  return referencia.slice(0, 4) < competencia.slice(0, 4) && referencia !== mesAnterior(competencia)
}

function avisoDoRepetido(novo: QuantiaLancada): string {
  const { rotulo, unidade } = naturezaDe(novo)
  // Must come before the hours text: zerar is also a unit, and would otherwise be described as an
  // amount of hours.
  if (unidade === 'zerar')
    return 'Este desconto já está zerado neste mês para esta pessoa — lançar de novo não muda nada.'
  const qual = unidade ? `${rotulo}, ${textoDasHoras(novo.quantidadeMinutos ?? 0)}` : rotulo
  return `Já existe um lançamento igual (${qual}) nesta folha para esta pessoa. Se for outro, siga; se for o mesmo, não lance de novo — contaria duas vezes.`
}

function avisosDasHorasJaPagas(novo: Lancado, jaPagas: MesDaPessoa['horasJaPagas']): string[] {
  if (naturezaDe(novo).unidade !== 'horas') return []
  // Any hour-based nature other than the night premium is treated as overtime here. The two texts
  // must equal the values of deQue exactly, or no warning matches.
  const lancadas = novo.natureza === 'adicionalNoturnoMes' ? 'adicional noturno' : 'hora extra'
  return jaPagas.flatMap(({ deQue, tambem }) =>
    deQue === lancadas
      ? `Neste mês já se pagam ${tambem}. Se são as mesmas horas, não lance: a pessoa receberia duas vezes.`
      : [],
  )
}

/** Nenhum aviso impede o lançamento: quem lança decide. */
export function avisosDoLancamento(
  novo: Lancado & Pick<LancamentoDaPrevia, 'competencia' | 'recorrente' | 'ate'>,
  mes: MesDaPessoa,
): string[] {
  const { natureza, verbaZerada } = novo
  const { diasTrabalhados: dias, minutosExtrasDepois: extras, brutoDepoisCentavos: bruto } = mes
  // The final filter removes only false. Each condition therefore has to give a real boolean: dias
  // > 0 rather than dias, since a bare 0 would stay in the list as if it were a warning. The
  // discount test multiplies instead of dividing, to stay in whole centavos: on 200,000 gross,
  // 140,000 passes and 140,001 warns. With zero gross that test is skipped.
  return [
    mes.ativosDaPessoa.some(ativo => chaveDaQuantia(ativo) === chaveDaQuantia(novo)) && avisoDoRepetido(novo),
    ...avisosDasHorasJaPagas(novo, mes.horasJaPagas),
    ehDeOutroAno(novo) &&
      'É de um ano anterior: a lei tributa este valor à parte, e a folha soma-o ao salário do mês. Confira o imposto com a contabilidade.',
    contaComoSalario(novo) &&
      'Repete sem fim: conta como salário, também nas férias, no 13º, no aviso e na hora extra, e segue os dias pagos.',
    verbaZerada === 'adiantamentoQuinzenal' &&
      'Só deixe de descontar o adiantamento se ele NÃO foi pago neste mês — se foi, a pessoa recebe duas vezes.',
    (natureza === 'horaExtraMes' || natureza === 'horaExtraMesDomFer') &&
      dias > 0 &&
      extras > dias * EXTRA_POR_DIA_MIN &&
      `Com este lançamento, o mês fica com ${textoDasHoras(extras)} de extra em ${dias} dia(s) trabalhado(s) — mais de 2 h por dia em média. A CLT (art. 59) limita a 2 h por dia, com exceções (art. 61, 12×36): confira se está certo.`,
    (natureza === 'descontoAvulso' || natureza === 'descontoSalarial') &&
      'Desconto no salário só com autorização escrita da pessoa, previsão em convenção, ou dano com dolo (CLT art. 462). Guarde o documento que autoriza.',
    bruto > 0 &&
      mes.descontosDepoisCentavos * 100 > bruto * DESCONTOS_ATE_PCT &&
      `Os descontos do mês passam de ${DESCONTOS_ATE_PCT}% do bruto. A Justiça costuma considerar abusivo descontar tanto do salário — confira se tudo é devido neste mês.`,
  ].filter(aviso => aviso !== false)
}
