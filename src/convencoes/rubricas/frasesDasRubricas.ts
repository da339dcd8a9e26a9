/*
 * Writes the sentences that explain a rubric to the payroll staff: how it is used, how it is
 * calculated, a worked example, and why some cannot be launched yet. The amounts in the examples
 * come from the payroll functions `modoDeCalculo`, `valorDoLancamento` and `valorDaHora`, so the
 * text follows the calculation instead of repeating its rules. A link to a payroll verba takes
 * precedence over a release for launching wherever both are looked at.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { valorDaHora } from '@/folha/adicionais/valorDaHora'
import { ehVerbaDaFolha } from '@/folha/verbas'
import type { JeitoDaRubrica } from './jeitoSugerido'
import { liberacaoDaRubrica } from './liberarRubrica'
import { nomeDaVerba, type RubricaDaEmpresa } from './rubricaDaEmpresa'
import { type CalculoDaRubrica, classeDeLancamento, modoDeCalculo, type RubricaLancavel } from './rubricasLancaveis'
import { valorDoLancamento } from './valorDoLancamento'

export const USOS_DA_RUBRICA = {
  verba: 'Sai como verba do sistema',
  lancavel: 'Lançável na Prévia',
  naoUsada: 'Não usada',
}

/**
 * The verba is tested first, so a rubric that is both linked and released reports 'verba' and
 * mentions the launch in an extra sentence. A release alone is not enough to be launchable:
 * `classeDeLancamento` looks at the present data, and when it refuses, the use remains 'lancavel'
 * but the sentence gives the reason.
 */
export function usoDaRubrica(
  linha: RubricaDaEmpresa,
  liberadas: readonly RubricaLancavel[] | undefined,
): { uso: keyof typeof USOS_DA_RUBRICA; verba: string | null; frase: string } {
  const [{ verba }, liberada] = [linha.dados, liberacaoDaRubrica(liberadas, linha)]
  if (ehVerbaDaFolha(verba)) {
    const tambem = liberada ? ' E também pode ser lançada à mão na Prévia.' : ''
    return {
      uso: 'verba',
      verba,
      frase: `Sai no contracheque como a verba "${nomeDaVerba(verba)}", calculada pelo sistema.${tambem}`,
    }
  }
  if (!liberada) return { uso: 'naoUsada', verba: null, frase: 'Não é usada: não sai em nenhum contracheque.' }
  const classe = classeDeLancamento(linha.dados)
  // Keeps the part of `comoEntra` before the first colon. split returns at least one piece even
  // when there is no colon, which is why the `!` holds.
  const frase = classe.lancavel
    ? `Lançável na Prévia (${classe.comoEntra.split(':')[0]!.toLowerCase()}).`
    : `Marcada para lançar, mas parou de valer: ${classe.motivo}`
  return { uso: 'lancavel', verba: null, frase }
}

/**
 * Returns null when the rubric is neither tied to a verba nor released, since there is no
 * calculation to describe.
 */
export function resumoDoCalculo({ dados }: RubricaDaEmpresa, liberada?: RubricaLancavel | null): string | null {
  if (ehVerbaDaFolha(dados.verba)) return `Calculada pelo sistema (${nomeDaVerba(dados.verba)})`
  if (!liberada) return null
  const { modo, adicionalPct, unidade, valorUnitarioCentavos, percentualPadrao } = modoDeCalculo(liberada)
  // A null unit value passes through `&&` unformatted, so the `??` under `dias` can fall back to
  // 'valor do dia'.
  const unitario = valorUnitarioCentavos && formatarCentavos(valorUnitarioCentavos)
  const fixo = liberada.valorPadraoCentavos ? ` de ${formatarCentavos(liberada.valorPadraoCentavos)}` : ''
  // All six phrases are built before `modo` picks one, so each expression has to evaluate without
  // throwing even when its fields belong to another mode.
  return {
    horas: `Horas × ${adicionalPct ? percentualEmTexto(adicionalPct) : 'valor da hora'}`,
    dias: `Dias × ${unitario ?? 'valor do dia'}`,
    percentual: `${percentualPadrao ? percentualEmTexto(percentualPadrao) : 'Percentual'} do salário`,
    fixo: `Valor fixo${fixo} todo mês`,
    quantidade: `${unidade} × ${unitario}`,
    informado: 'Valor informado',
  }[modo]
}

interface Exemplo {
  jeito: JeitoDaRubrica
  adicionalPct?: number | null
  percentual?: number | null
  valorUnitarioCentavos?: number | null
  valorCentavos?: number | null
}

export interface BaseDoExemplo {
  salarioCentavos: number
  baseDaHoraCentavos: number
  divisorHoras: number
}

/**
 * Runs the real launch calculation with a quantity of 10, meaning 10 hours or 10 days according to
 * the mode. The default value is cleared so that the result comes from the calculation and not
 * from a preset amount.
 */
function dezDe(calculo: CalculoDaRubrica, base: BaseDoExemplo) {
  const opcao = { ...calculo, valorPadraoCentavos: null, rubrica: { codRubr: '', ideTabRubr: '', nome: '' } }
  const { valorCentavos, erro } = valorDoLancamento(opcao, { ...base, quantidade: 10 })
  return { valor: formatarCentavos(valorCentavos), erro }
}

export function exemploDoCalculo(
  { jeito, percentual, valorCentavos, ...exemplo }: Exemplo,
  base: BaseDoExemplo,
): string {
  // 'ponto', 'informado' and 'fixo' return before `modoDeCalculo` is called. They have no quantity
  // to multiply, and leaving early also narrows `jeito` to the modes that do reach the
  // calculation.
  if (jeito === 'ponto') return ''
  // Zero counts as not filled in, so the example asks for a value or leaves the proposal out.
  const proposto = valorCentavos ? formatarCentavos(valorCentavos) : null
  if (jeito === 'informado')
    return `Ao lançar, vocês digitam o valor daquela vez${proposto ? ` (já vem ${proposto}, e dá para trocar)` : ''}.`
  if (jeito === 'fixo')
    return proposto
      ? `Todo mês, ${proposto} para cada pessoa com o lançamento, até alguém encerrar.`
      : 'Diga o valor de todo mês para ver o exemplo.'

  const calculo = modoDeCalculo({ ...exemplo, modo: jeito, percentualPadrao: percentual })
  const { valor, erro } = dezDe(calculo, base)
  const para = `Para um salário de ${formatarCentavos(base.salarioCentavos)}`
  // For a percentage, an error is replaced by a request to fill it in. The hour and day modes
  // further down show the message from the calculation as it is.
  if (jeito === 'percentual')
    return erro ? 'Diga o percentual para ver o exemplo.' : `${para}, ${percentualEmTexto(percentual!)} = ${valor}.`
  if (erro) return erro
  // A unit value of its own makes the result independent of the salary, and the sentence says so.
  // Without one the day is a thirtieth of the salary: 300000 cents / 30 = 10000 cents.
  if (jeito === 'dias')
    return calculo.valorUnitarioCentavos
      ? `10 dias × ${formatarCentavos(calculo.valorUnitarioCentavos)} = ${valor}, para qualquer salário.`
      : `${para}, 10 dias = ${valor} (o dia vale 1/30 do salário: ${formatarCentavos(base.salarioCentavos / 30)}).`
  const adicional = calculo.adicionalPct ? ` a ${percentualEmTexto(calculo.adicionalPct)}` : ''
  // The hour is worked out from `baseDaHoraCentavos`, which the caller supplies separately from
  // the `salarioCentavos` that opens the sentence.
  const hora = formatarCentavos(valorDaHora(base.baseDaHoraCentavos, base.divisorHoras))
  return `${para}, 10 h${adicional} = ${valor} (a hora vale ${hora}: o salário ÷ ${quantidadeEmTexto(base.divisorHoras)} h, como na hora extra da folha).`
}

/**
 * Negative counts are raised to zero before the sum, and a total of zero gives null, so there is
 * no notice. With 1 informativa and 2 mistura the text opens with '3 rubricas ainda não podem ser
 * lançadas', then says '1 é informativa' and '2 têm uma mistura'.
 */
export function avisoDasNaoLancaveis(contagem: { informativas: number; mistura: number }): string | null {
  const informativas = Math.max(0, contagem.informativas)
  const mistura = Math.max(0, contagem.mistura)
  const total = informativas + mistura
  if (!total) return null
  const abertura =
    total === 1 ? '1 rubrica ainda não pode ser lançada' : `${total} rubricas ainda não podem ser lançadas`
  // Zero also picks the plural, which does no harm: with no informative rubrics, `dasDuas` is
  // empty and these words are not printed.
  const [sao, porque] =
    informativas === 1
      ? ['é informativa', 'serve só para informar ao governo e não soma nem desconta no contracheque']
      : ['são informativas', 'servem só para informar ao governo e não somam nem descontam no contracheque']
  if (!mistura) return `${abertura}: ${sao} — ${porque}.`
  const [tem, depois] =
    mistura === 1
      ? ['tem', 'corrigida, ela passa a poder ser lançada']
      : ['têm', 'corrigidas, elas passam a poder ser lançadas']
  const dasDuas = informativas ? `${informativas} ${sao} (${porque}) e ${mistura} ` : ''
  return `${abertura}: ${dasDuas}${tem} uma mistura de INSS, FGTS e imposto de renda que a folha ainda não calcula. O contador confere as incidências em eSocial → Rubricas; ${depois}.`
}
