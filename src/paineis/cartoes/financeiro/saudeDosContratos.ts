/*
 * Grades each contract by its margin and writes the warnings that go with the grade.
 * saudeDosContratos settles the target once and hands that same number to the grading, the alerts
 * and the coverage sentence, so the three cannot disagree. Every line gets exactly one level,
 * which makes the four counts add up to the number of lines. The alerts are independent of one
 * another except for the first, which picks the most pressing problem.
 */
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavosCurto } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import {
  ALVO_PADRAO_PCT,
  type LinhaDaMargemDoContrato,
  type MargemPorContrato,
} from '@/financeiro/margens/margemPorContrato'

export type NivelDoContrato = 'prejuizo' | 'apertado' | 'sem-receita' | 'saudavel'

/**
 * Only the fields read here, so a caller can pass a line without the rest of the margin record.
 */
type LinhaDaMargem = Pick<
  LinhaDaMargemDoContrato,
  | 'receitaCentavos'
  | 'custoDiretoCentavos'
  | 'custoDeFolhaCentavos'
  | 'resultadoCentavos'
  | 'resultadoPct'
  | 'implantacaoPrevistaCentavos'
  | 'mesesParaPagarImplantacao'
>

/**
 * Returns from zero to three sentences. The target is compared strictly: a margin of 10 against 10
 * raises nothing, 9.9 does.
 */
export function alertasDoContrato(linha: LinhaDaMargem, alvoPct = ALVO_PADRAO_PCT): string[] {
  const { receitaCentavos, custoDiretoCentavos, custoDeFolhaCentavos, resultadoCentavos, resultadoPct } = linha
  const { implantacaoPrevistaCentavos: implantacao, mesesParaPagarImplantacao } = linha
  // Without revenue the percentage says nothing about the contract, so the target comparison is
  // skipped.
  const semReceita = receitaCentavos <= 0
  // The first slot yields at most one sentence, in order of urgency: cost without an invoice,
  // loss, thin margin. The payroll and setup alerts are then added on their own. Conditions that
  // fail leave false in the array, and the final filter drops it.
  return [
    semReceita && custoDiretoCentavos > 0
      ? `${formatarCentavosCurto(custoDiretoCentavos)} de custo e NENHUMA fatura no período — ou a nota não saiu, ou não diz de qual contrato é`
      : resultadoCentavos < 0
        ? `prejuízo de ${formatarCentavosCurto(-resultadoCentavos)} (${percentualEmTexto(resultadoPct)})`
        : !semReceita &&
          resultadoPct < alvoPct &&
          `sobra ${percentualEmTexto(resultadoPct)}, abaixo do alvo de ${percentualEmTexto(alvoPct)} — uma falta coberta com hora extra já come isso`,
    custoDiretoCentavos > 0 &&
      custoDeFolhaCentavos === 0 &&
      'o custo deste contrato não tem folha nenhuma — a margem está alta porque falta custo, não porque sobra dinheiro',
    !!implantacao &&
      mesesParaPagarImplantacao === null &&
      `implantação de ${formatarCentavosCurto(implantacao)} que, neste ritmo, o contrato NÃO devolve`,
  ].filter(alerta => typeof alerta === 'string')
}

/** Sem receita vem primeiro: todo contrato assim também teria prejuízo, e o que ele pede é uma fatura. */
const nivelDe = ({ receitaCentavos, resultadoCentavos, resultadoPct }: LinhaDaMargem, alvo: number): NivelDoContrato =>
  receitaCentavos <= 0
    ? 'sem-receita'
    : resultadoCentavos < 0
      ? 'prejuizo'
      : resultadoPct < alvo
        ? 'apertado'
        : 'saudavel'

const NOMES_A_VISTA = 3

function coberturaDe({ custoSemContratoCentavos, postosSemContrato }: MargemPorContrato, alvoPct: number): string {
  // With no cost left out there is nothing to warn about, so the sentence explains the target
  // instead.
  if (custoSemContratoCentavos <= 0)
    return `Alvo de margem: ${percentualEmTexto(alvoPct)}. Abaixo disso o contrato entra como apertado.`
  const nomes = postosSemContrato.slice(0, NOMES_A_VISTA).join(', ')
  // With four names the first three appear, followed by an ellipsis; with none, the parentheses
  // disappear too.
  const lista = nomes && ` (${nomes}${postosSemContrato.length > NOMES_A_VISTA ? '…' : ''})`
  const postos = pluralizar(postosSemContrato.length, 'posto', 'postos')
  return `${formatarCentavosCurto(custoSemContratoCentavos)} de custo em ${postos} sem contrato na ficha ficaram FORA desta conta${lista} — aponte o contrato em Postos.`
}

export function saudeDosContratos(margem: MargemPorContrato, alvo?: unknown) {
  // The setting arrives untyped: text, NaN and negative numbers fall back to the default, while
  // zero is a valid target.
  const alvoPct = typeof alvo === 'number' && alvo >= 0 ? alvo : ALVO_PADRAO_PCT
  const linhas = margem.linhas.map(linha => ({
    ...linha,
    nivel: nivelDe(linha, alvoPct),
    alertas: alertasDoContrato(linha, alvoPct),
  }))
  const quantos = (qual: NivelDoContrato) => linhas.filter(({ nivel }) => nivel === qual).length
  return {
    linhas,
    alvoPct,
    prejuizo: quantos('prejuizo'),
    apertados: quantos('apertado'),
    semReceita: quantos('sem-receita'),
    saudaveis: quantos('saudavel'),
    cobertura: coberturaDe(margem, alvoPct),
  }
}
