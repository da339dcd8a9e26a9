/*
 * Works out how much a launched rubrica is worth, in whole centavos, from what was typed and the
 * person's salary data. The rubrica's mode picks one calculation from a table, and that
 * calculation returns either an error message or an unrounded amount with its explanation. The
 * exported function then does the shared part once: rounding, refusing zero, and building the
 * record that goes with the entry. Bad input comes back as text in erro, not as an exception.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { lerHoras, lerQuantidade, quantidadeEmTexto } from '@/data/texto/quantidade'
import { valorDaHora } from '@/folha/adicionais/valorDaHora'
import { ehInteiroPositivo } from '@/folha/lancamentos/naturezas'
import type { RubricaDoLancamento } from '@/folha/lancamentos/tipos'
import {
  type CalculoDaRubrica,
  ehPercentualDoSalario,
  type ModoDaRubrica,
  type OpcaoDeLancamento,
  UNIDADES_DA_RUBRICA,
} from './rubricasLancaveis'

export interface DigitadoNaRubrica {
  quantidade?: string | number | null
  valorDigitadoCentavos?: number | null
  percentual?: string | number | null
}

interface Entrada extends DigitadoNaRubrica {
  salarioCentavos?: number | null
  baseDaHoraCentavos?: number | null
  divisorHoras?: number | null
}

/** Os centavos ainda com fração: arredonda-se uma vez só, no fim. */
type Conta = Pick<RubricaDoLancamento, 'quantidade' | 'fator' | 'referencia'> & { centavos: number; seDerZero: string }
type Opcao = CalculoDaRubrica & Pick<OpcaoDeLancamento, 'rubrica' | 'valorPadraoCentavos'>
/**
 * A string is the message for the person; a Conta still has to pass the rounding and the zero
 * check.
 */
type Calcular = (opcao: Opcao, entrada: Entrada) => Conta | string

const CONFIRA_O_SALARIO = 'Confira o salário na ficha ou lance em valor.'

/**
 * Only exactly 1 takes the form from the units map; any other amount, 0,5 included, shows the key
 * itself, as in "2,5 dias × ...".
 */
const vezes = (quantidade: number, unidade: keyof typeof UNIDADES_DA_RUBRICA, unitario: number) =>
  `${quantidadeEmTexto(quantidade)} ${quantidade === 1 ? UNIDADES_DA_RUBRICA[unidade] : unidade} × ${formatarCentavos(unitario)}`

/**
 * With an hour worth 1000 centavos and an extra of 50, 10 hours give 10 × 1000 × 1.5 = 15000
 * centavos. Exactly 300 hours still pass.
 */
const porHoras: Calcular = ({ adicionalPct }, { quantidade, baseDaHoraCentavos, divisorHoras }) => {
  const horas = lerHoras(quantidade)
  if (horas === null) return 'Digite as horas (ex.: 10, 3,5 ou 3:30).'
  if (horas > 300) return 'Mais de 300 horas num mês — confira a digitação.'
  const hora = valorDaHora(baseDaHoraCentavos ?? 0, divisorHoras ?? 0)
  // Written as a negation so that NaN is refused along with zero and negative values.
  if (!(hora > 0)) return `A ficha da pessoa não tem salário: o valor da hora não tem base. ${CONFIRA_O_SALARIO}`
  const adicional = adicionalPct ? ` a ${percentualEmTexto(adicionalPct)}` : ''
  return {
    centavos: horas * hora * (1 + (adicionalPct ?? 0) / 100),
    seDerZero: 'As horas dão zero reais.',
    quantidade: horas,
    ...(adicionalPct && { fator: adicionalPct }),
    referencia: `${quantidadeEmTexto(horas)} h${adicional} (hora de ${formatarCentavos(hora)})`,
  }
}

const porDias: Calcular = ({ valorUnitarioCentavos }, { quantidade, salarioCentavos }) => {
  const dias = lerQuantidade(quantidade)
  if (dias === null) return 'Digite os dias (ex.: 10 ou 2,5).'
  if (dias > 31) return 'Mais de 31 dias num mês — confira a digitação.'
  // The rubrica's own daily value wins over the salary. Otherwise a salary of 300000 centavos
  // gives 10000 a day, and 2.5 days give 25000. The day keeps its fraction here, since rounding it
  // first would multiply the error by the number of days.
  const dia = valorUnitarioCentavos || (ehInteiroPositivo(salarioCentavos) && salarioCentavos / 30)
  if (!dia) return `A ficha da pessoa não tem salário: o dia (1/30 do salário) não tem base. ${CONFIRA_O_SALARIO}`
  return {
    centavos: dias * dia,
    seDerZero: 'Os dias dão zero reais.',
    quantidade: dias,
    referencia: vezes(dias, 'dias', dia) + (valorUnitarioCentavos ? '' : ' (1/30 do salário)'),
  }
}

const porQuantidade: Calcular = ({ unidade, valorUnitarioCentavos }, entrada) => {
  // This is a fault in the rubrica's setup, not in the typing, so it is checked before the
  // quantity and the message points to the settings screen.
  if (!unidade || !valorUnitarioCentavos)
    return 'A rubrica está como "quantidade", mas sem unidade ou valor por unidade — corrija em Rubricas da empresa.'
  const quantidade = lerQuantidade(entrada.quantidade)
  if (quantidade === null) return `Digite a quantidade de ${unidade} (ex.: 10 ou 3,5).`
  if (quantidade > 1_000) return `Mais de 1.000 ${unidade} num mês — confira a digitação.`
  return {
    centavos: quantidade * valorUnitarioCentavos,
    seDerZero: 'A quantidade dá zero reais.',
    quantidade,
    referencia: vezes(quantidade, unidade, valorUnitarioCentavos),
  }
}

const porPercentual: Calcular = ({ percentualPadrao }, { percentual, salarioCentavos }) => {
  // Only a blank field falls back to the default percentage. A typed 0 counts as typed and goes to
  // the check below, instead of being silently swapped for the default.
  const fator = String(percentual ?? '').trim() ? lerQuantidade(percentual) : percentualPadrao
  if (!ehPercentualDoSalario(fator)) return 'Digite o percentual (maior que zero e até 100).'
  if (!ehInteiroPositivo(salarioCentavos))
    return `A ficha da pessoa não tem salário neste mês: o percentual não tem sobre o que ser calculado. ${CONFIRA_O_SALARIO}`
  // A salary of 300000 centavos at 10 percent gives 300000 × 10 / 100 = 30000.
  return {
    centavos: (salarioCentavos * fator) / 100,
    seDerZero: 'O percentual dá zero reais.',
    fator,
    referencia: `${percentualEmTexto(fator)} de ${formatarCentavos(salarioCentavos)}`,
  }
}

/**
 * Anything but a positive integer becomes 0, which makes valorDoLancamento answer with seDerZero;
 * the two modes without arithmetic need no error path of their own.
 */
const valorPronto = (centavos: unknown, seDerZero: string): Conta => ({
  centavos: ehInteiroPositivo(centavos) ? centavos : 0,
  seDerZero,
})

/**
 * Typed as a Record over the modes, so a new mode does not compile until it has a calculation
 * here.
 */
const CONTAS: Record<ModoDaRubrica, Calcular> = {
  horas: porHoras,
  dias: porDias,
  quantidade: porQuantidade,
  percentual: porPercentual,
  // A typed value replaces the default, while an empty or zero one falls back to it.
  fixo: ({ valorPadraoCentavos }, { valorDigitadoCentavos }) =>
    valorPronto(
      valorDigitadoCentavos || valorPadraoCentavos,
      'A rubrica está como "valor fixo", mas sem o valor — corrija em Rubricas da empresa.',
    ),
  informado: (_, { valorDigitadoCentavos }) => valorPronto(valorDigitadoCentavos, 'Digite um valor maior que zero.'),
}

export type ValorDoLancamento =
  | { valorCentavos: number; rubrica: RubricaDoLancamento; erro: null }
  | { valorCentavos: 0; rubrica: null; erro: string }

/**
 * In the result, erro tells the two cases apart: null comes with a value above zero and a rubrica,
 * a message comes with 0 and no rubrica.
 */
export function valorDoLancamento(opcao: Opcao, entrada: Entrada): ValorDoLancamento {
  const conta = CONTAS[opcao.modo](opcao, entrada)
  if (typeof conta === 'string') return { valorCentavos: 0, rubrica: null, erro: conta }
  const { centavos, seDerZero, quantidade, ...comoFoi } = conta
  // Doze algarismos: o meio centavo que a conta deixou em 0,4999… também sobe.
  const valorCentavos = Math.round(Number(centavos.toPrecision(12)))
  // Tested after rounding, so an amount under half a centavo is refused too.
  if (valorCentavos <= 0) return { valorCentavos: 0, rubrica: null, erro: seDerZero }
  // The calculation's explanation goes over the option's base fields. The quantity is cut to two
  // decimals only in the record: 3.3333 hours are stored as 3.33, but the money was computed from
  // the full number.
  const rubrica = {
    ...opcao.rubrica,
    ...comoFoi,
    ...(quantidade && { quantidade: Math.round(quantidade * 100) / 100 }),
  }
  return { valorCentavos, rubrica, erro: null }
}
