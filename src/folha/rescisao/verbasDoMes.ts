/*
 * Builds the lines a settlement pays and deducts for the month of departure: salary balance,
 * overtime, absences, manual entries and family allowance. The salary lines come first, because
 * their net total limits how much the salary deductions among the entries may take. What exceeds
 * that limit becomes a second line that touches only the net pay. The line ids carry the position
 * of the entry, and by them the module can later tell which entries a finished settlement already
 * covers. Notices for the user are pushed into the array the caller passes in.
 */
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { decimalDosCentavos, formatarCentavos } from '@/data/texto/dinheiro'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { emAvos } from '../salario/avosDoMes'
import {
  desconto,
  type EntradaDaRescisao,
  type LancamentoDaSaida,
  provento,
  saldoDasVerbas,
  type TermoDeRescisao,
  type VerbaDoTermo,
} from './termo'

const DA_PREVIA = 'Lançado na Prévia da Folha (Lançamentos do mês) — quem sai no mês recebe e desconta pelo termo'

/**
 * The position keeps two entries of the same nature apart. The id can be found again only while
 * the entries keep their order.
 */
const idNoTermo = (natureza: string, posicao: number): string => `lanc-${natureza}-${posicao}`
/** O que do desconto passa do salário do mês. */
const idDoResto = (id: string): string => `${id}-resto`

/**
 * The stored input must be the one that produced these lines, or the positions in the ids will not
 * match.
 */
interface Termo {
  origem: { calculo: EntradaDaRescisao }
  termo: TermoDeRescisao
}

/**
 * Both the calculation and the later lookup number the entries by this order, so it cannot change
 * in one of them alone.
 */
const lancamentosDaEntrada = ({ variaveisDoMes, lancadosDepois = [] }: EntradaDaRescisao): LancamentoDaSaida[] => [
  ...(variaveisDoMes?.lancamentos ?? []),
  ...lancadosDepois,
]

/** Os lançamentos que o termo já paga ou desconta. */
export const lancamentosNoTermo = ({ origem, termo }: Termo): string[] =>
  lancamentosDaEntrada(origem.calculo).flatMap(({ id, natureza }, posicao) => {
    // Hour entries get no line of their own, so no id would match: they count as covered because
    // the overtime and night totals include them.
    const somadoNasHoras = ehNatureza(natureza) && !NATUREZAS_DO_LANCAMENTO[natureza].efeito
    const noTermo = idNoTermo(natureza, posicao)
    // When nothing was left of the salary, the main line is worth zero and does not exist. Only
    // the excess line then shows that the entry was handled.
    return somadoNasHoras || termo.verbas.some(verba => [noTermo, idDoResto(noTermo)].includes(verba.id)) ? id : []
  })

/**
 * Read as a pair: why the amount stays out, then what to do with it.
 */
const PREMIO_FORA_DO_TERMO = ['o prêmio é tributado', 'Pague em recibo à parte, com o contador.']
/** Pago o acerto, a diferença volta à lista do mês dela: também em recibo, pagava-se duas vezes. */
const DIFERENCA_FORA_DO_TERMO = [
  'esta diferença é tributada',
  'Depois do acerto, pague-a numa folha complementar, em "Corrigir sem reabrir".',
]

const comVirgula = (centavos: number) => decimalDosCentavos(centavos).replace('.', ',')

function verbasDosLancamentos(lancamentos: readonly LancamentoDaSaida[], salario: number, avisos: string[]) {
  // Adds up the salary earnings before any deduction, so that an earning listed last still raises
  // the limit for a deduction listed first.
  const aMais = somaDe(lancamentos, ({ natureza, valorCentavos }) => {
    const { efeito, lado } = ehNatureza(natureza) ? NATUREZAS_DO_LANCAMENTO[natureza] : {}
    return efeito === 'salario' && lado === 'provento' ? valorCentavos : 0
  })
  // What the salary deductions may still take, shared among them in list order. With 1,000.00 of
  // salary and 200.00 of extra earnings, a deduction of 900.00 leaves 300.00. A second one of
  // 500.00 then takes 300.00, and its other 200.00 goes to the excess line.
  let sobra = Math.max(0, salario + aMais)
  return lancamentos.flatMap(({ natureza, valorCentavos, descricao, referencia: mes }, posicao): VerbaDoTermo[] => {
    // An unknown nature yields no line and no notice, and the lookup above does not report it as
    // covered.
    if (!ehNatureza(natureza)) return []
    const { rotulo, efeito, lado, pedeOrigem } = NATUREZAS_DO_LANCAMENTO[natureza]
    // Os lançamentos de horas já vêm somados à hora extra e ao noturno.
    if (!efeito || !lado) return []
    // Leaves a notice instead of a line, so the amount is not in the totals.
    if (efeito === 'premio') {
      const [oQue, saida] = pedeOrigem ? DIFERENCA_FORA_DO_TERMO : PREMIO_FORA_DO_TERMO
      avisos.push(
        `"${rotulo}" de R$ ${comVirgula(valorCentavos)} lançado no mês da saída não entrou no termo: ${oQue} só no IR, e o termo ainda não separa essa base. ${saida}`,
      )
      return []
    }
    // Other deductions go in whole and do not use up the limit.
    const doSalario = efeito === 'salario' && lado === 'desconto'
    const centavos = doSalario ? Math.min(valorCentavos, sobra) : valorCentavos
    if (doSalario) sobra -= centavos
    if (centavos < valorCentavos)
      avisos.push(
        `"${rotulo}": ${comVirgula(centavos)} saíram da base do mês; o resto é desconto do líquido (dentro do teto do art. 477).`,
      )
    const id = idNoTermo(natureza, posicao)
    const referencia = mesBr(mes) || descricao || 'mês da saída'
    return [
      ...(lado === 'desconto' ? desconto : provento)({
        id,
        rotulo,
        referencia,
        centavos,
        fonte: DA_PREVIA,
        natureza: efeito === 'salario' ? 'salarial' : 'liquido',
      }),
      ...desconto({
        id: idDoResto(id),
        referencia,
        centavos: valorCentavos - centavos,
        rotulo: `${rotulo} (o que passa do salário do mês)`,
        fonte: `${DA_PREVIA}; acima do salário do mês, sai só do líquido`,
      }),
    ]
  })
}

/** O que a folha pagaria e descontaria no mês da saída. */
export function verbasDoMes(entrada: EntradaDaRescisao, avisos: string[]): VerbaDoTermo[] {
  const { remuneracaoCentavos, remuneracaoDoMesCentavos, avosDeSalario, salarioFamiliaCentavos = 0 } = entrada
  // Balance and absences both use this pay, so that a day missed costs what a day worked is worth.
  const doMes = remuneracaoDoMesCentavos ?? remuneracaoCentavos
  // Without variables, because payroll already closed the month, the amounts become zero and zero
  // lines are dropped.
  const {
    horaExtraCentavos = 0,
    adicionalNoturnoCentavos = 0,
    faltas = 0,
    diferencaDeFeriasCentavos = 0,
  } = entrada.variaveisDoMes ?? {}
  // For a pay of 3,000.00 and 11 thirtieths, the balance is 1,100.00. Fifteen absences would cost
  // 1,500.00, but the line below stops at the balance, so absences never eat into overtime.
  const saldo = emAvos(doMes, avosDeSalario)
  const doPonto = { natureza: 'salarial', fonte: 'Apurado no ponto do mês da saída' } as const
  const salario = [
    ...provento({
      id: 'saldo',
      rotulo: 'Saldo de salário',
      referencia: `${avosDeSalario}/30 avos`,
      centavos: saldo,
      natureza: 'salarial',
      fonte: `Remuneração de ${formatarCentavos(doMes)} no ${doMes === remuneracaoCentavos ? 'dia' : 'mês'} da saída`,
    }),
    ...provento({ id: 'hora-extra', rotulo: 'Horas extras e DSR', centavos: horaExtraCentavos, ...doPonto }),
    ...provento({ id: 'noturno', rotulo: 'Adicional noturno', centavos: adicionalNoturnoCentavos, ...doPonto }),
    ...provento({
      id: 'ferias-dif',
      rotulo: 'Diferença de férias',
      referencia: 'com 1/3',
      centavos: diferencaDeFeriasCentavos,
      natureza: 'salarial',
      fonte: 'O que aumentou depois de o recibo das férias ser pago',
    }),
    ...desconto({
      id: 'faltas',
      rotulo: 'Faltas',
      referencia: pluralizar(faltas, 'dia', 'dias'),
      ...doPonto,
      centavos: Math.min(saldo, emAvos(doMes, faltas)),
    }),
  ]
  // The family allowance comes after the limit is worked out and does not raise it.
  return [
    ...salario,
    ...verbasDosLancamentos(lancamentosDaEntrada(entrada), saldoDasVerbas(salario), avisos),
    ...provento({ id: 'salario-familia', rotulo: 'Salário-família', centavos: salarioFamiliaCentavos }),
  ]
}
