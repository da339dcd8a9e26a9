/*
 * Works out what a vacation period pays and prepares the data for the printed receipt.
 * calcularPeriodoDeFerias takes the monthly pay on the day the period starts, adds the average of
 * the acquisition period, hands both to reciboDeFerias with the holiday calendar and the income
 * tax data, and gathers the warnings. dadosDoRecibo sits on top of it: a period already paid with
 * stored values prints those values, and otherwise it runs the calculation and turns an invalid
 * receipt into an error text. Neither function saves anything itself.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import {
  datasDasFerias,
  diasForaDoPrazo,
  mesesSemSalario,
  prazoLegalDePagamentoDasFerias,
} from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comSalarioMinimoEstimado } from '@/folha/adicionais/adicionaisDeRisco'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { falaDePensao } from '@/folha/familia/pensao'
import {
  type DescontoNasFerias,
  memoriaDosValoresCongelados,
  type ReciboDeFerias,
  reciboDeFerias,
  type ValoresCongeladosDasFerias,
} from '@/folha/ferias/recibo'
import { fichaDoIrrf } from '@/folha/tabelas/deducoesDaFicha'
import { avisoDaTabelaDoInss } from '@/folha/tabelas/inss'
import { avisoDaTabelaDoIrrf } from '@/folha/tabelas/irrf'
import type { Ferias } from '../tipos'
import { feriadosDeQuemSai } from './feriadosDeQuemSai'
import { pagasNaRescisao } from './lancamento'
import { mediaDasFerias, type TrabalhoDoAquisitivo } from './mediaDasFerias'
import type { DadosDoReciboDeFerias } from './papelDoRecibo'

/**
 * The receipt may come back with valido false and a motivo while still carrying the figures
 * reciboDeFerias returned, so check valido before using the amounts.
 */
export interface ContaDoPeriodo {
  recibo: ReciboDeFerias
  remuneracaoBaseCentavos: number
  mediaVariaveisCentavos: number
  /** As horas de que ela saiu, e com que regras. */
  daMedia: Required<Pick<ValoresCongeladosDasFerias, 'minutosDaMedia' | 'regrasDaMedia'>> &
    Pick<ValoresCongeladosDasFerias, 'mesesForaDaMedia'>
  /** O que conferir antes de pagar. */
  avisos: string[]
}

interface PeriodoAPagar {
  ferias: Ferias
  ficha: Funcionario
  parametros: Pick<
    ParametrosDoDp,
    'cargos' | 'risco' | 'noturno' | 'horaExtra' | 'feriadosExtras' | 'feriadosLocais' | 'localPadrao' | 'anteriores'
  >
  /** Sem ele a conta sai sem a média, sem o risco do posto e sem as gratificações, e avisa. */
  trabalho?: TrabalhoDoAquisitivo
  /** Os descontos dos meses que as férias deixam sem salário. */
  descontos?: readonly DescontoNasFerias[]
  /**
   * Day of payment, when known. Without it, the income tax data comes from the ficha as it stands
   * on the legal payment deadline.
   */
  pagamento?: Dia
}

/** O recibo de um período com o que a pessoa ganha por mês no dia em que ele começa, mais a média do aquisitivo. */
export function calcularPeriodoDeFerias(
  { ferias, ficha, parametros, trabalho, descontos = [], pagamento }: PeriodoAPagar,
  baseLegal: BaseParaCalculo,
): ContaDoPeriodo {
  const { riscoDoPosto, lancamentos = [] } = trabalho ?? {}
  const empresaId = empresaNoMes(ficha, ferias.inicio.slice(0, 7))
  // A function because the pay is worked out twice, with the estimated minimum wage and with the
  // parameters as received. The other inputs stay the same, so a difference between the totals can
  // only come from the estimate.
  const remuneracaoCom = (ajustes: typeof parametros) =>
    remuneracaoMensal({ ficha, ajustes, riscoDoPosto, lancamentos, empresaId }, ferias.inicio, baseLegal)
  // As férias de janeiro pagam-se em dezembro, quando o salário mínimo do ano pode ainda não ter saído.
  const remuneracao = remuneracaoCom(comSalarioMinimoEstimado(parametros, ferias.inicio, baseLegal))
  // Compares totals instead of asking whether the wage is published, so people whose pay does not
  // depend on it get no warning. For example, 2.100,00 with the estimate against 2.080,00 without
  // it gives true.
  const faltaOMinimo = remuneracao.centavos !== remuneracaoCom(parametros).centavos
  const remuneracaoBaseCentavos = remuneracao.centavos
  // Has to come after the monthly pay, which is one of its inputs. The parameters are taken as
  // they stood on the first day of the vacation, not as they are today.
  const media = mediaDasFerias({
    ferias,
    ficha,
    parametros: naData(parametros, ferias.inicio),
    trabalho,
    remuneracaoBaseCentavos,
  })
  const mediaVariaveisCentavos = media.centavos
  const { lotacoes = [], postos = [], semTrabalho: mesesForaDaMedia } = trabalho ?? {}
  // The calendar follows the person's posts up to 24 months past the first day. It feeds both the
  // payment deadline and the receipt below, so the two count the same holidays.
  const feriados = feriadosDeQuemSai(postos, parametros, ferias.inicio)(ficha, lotacoes)
  // The tax data is read from the ficha as of the payment day, not the first day off: a vacation
  // starting on 2027-01-08 and paid on 2026-12-30 uses the ficha of December.
  const recibo = reciboDeFerias(
    {
      remuneracaoBaseCentavos,
      mediaVariaveisCentavos,
      diasGozados: ferias.diasGozados,
      diasAbono: ferias.diasAbono,
      diasEmDobro: diasForaDoPrazo(ferias),
      adiantar13: ferias.adiantar13,
      inicioISO: ferias.inicio,
      pagamentoISO: pagamento,
      ...fichaDoIrrf(naData(ficha, pagamento || prazoLegalDePagamentoDasFerias(ferias.inicio, feriados))),
      ...feriados,
      descontos,
    },
    baseLegal,
  )
  // Payment on termination wins over the other reason. The missing salary is reported only when
  // the receipt is otherwise valid, so a motivo that reciboDeFerias already gave is not replaced.
  const motivo = pagasNaRescisao(ferias, ficha)
    ? 'estes dias já foram pagos na rescisão'
    : recibo.valido && !remuneracaoBaseCentavos && 'a ficha não tem salário'
  // Só os descontos da ficha vão no recibo: a pensão lançada na folha ficaria por reter, sem salário de onde a tirar.
  const semPensao = mesesSemSalario(recibo.inicioISO, recibo.fimISO).filter(
    mes =>
      !!naData(ficha, ultimoDiaDoMes(mes)).pensaoAlimenticiaCentavos &&
      !descontos.some(({ competencia, descricao }) => competencia === mes && falaDePensao(descricao)),
  )
  // Conditions that do not hold leave false in the list, and the filter in the return keeps just
  // the strings. The order here is the order in which the warnings are returned.
  const avisos = [
    ...semPensao.map(
      mes =>
        `A pensão alimentícia de ${mesBr(mes)} não está neste recibo, e esse mês não tem salário de que a tirar: combine com a pessoa como a pagar.`,
    ),
    !ehEmpregado(ficha) &&
      `O vínculo é "${ficha.vinculo}", e esta conta é a das férias da CLT, com o terço, o INSS e o IRRF.`,
    ...recibo.descontosQueNaoCouberam.map(
      ({ descricao, valorCentavos }) =>
        `"${descricao}": ${formatarCentavos(valorCentavos)} não couberam no recibo e ficam para a folha do mês seguinte.`,
    ),
    ...media.avisos,
    ...remuneracao.avisos,
    faltaOMinimo &&
      `O salário mínimo de ${ferias.inicio.slice(0, 4)} ainda não está na Base: a insalubridade destas férias usou o último publicado, e a folha do mês paga a diferença.`,
    avisoDaTabelaDoInss(recibo.porCompetencia.at(-1)?.competencia ?? '', baseLegal),
    avisoDaTabelaDoIrrf(recibo.competenciaIrrf, baseLegal),
  ]
  // A motivo found here overrides the receipt's validity on a copy, leaving its figures as they
  // were. mesesForaDaMedia is added only when there is at least one such month.
  return {
    recibo: motivo ? { ...recibo, valido: false, motivo } : recibo,
    remuneracaoBaseCentavos,
    mediaVariaveisCentavos,
    daMedia: {
      minutosDaMedia: media.minutos,
      regrasDaMedia: media.regras,
      ...(mesesForaDaMedia?.length && { mesesForaDaMedia }),
    },
    avisos: avisos.filter(aviso => typeof aviso === 'string'),
  }
}

/**
 * Fallback reason for an invalid receipt that brings no motivo of its own.
 */
export const INCOMPLETO = 'dados incompletos'

/** O que o papel do recibo imprime: o que foi pago, ou o que se pagaria hoje. */
export function dadosDoRecibo(
  pedido: PeriodoAPagar & { empresa: { nome?: string; cnpj?: string } | null },
  baseLegal: BaseParaCalculo,
): DadosDoReciboDeFerias | { erro: string } {
  const { ferias, ficha, empresa } = pedido
  const { inicio, diasGozados, diasAbono, aquisitivoDe, aquisitivoAte, valores, pagoEm } = ferias
  const datas = datasDasFerias(inicio, diasGozados)
  // The end date on the record wins, and the one derived from the start and the days taken fills
  // in when it is empty.
  const fim = ferias.fim || datas.fimISO
  const comum = {
    func: noContratoDoMes(ficha, inicio.slice(0, 7)),
    empresa,
    inicio,
    fim,
    retorno: datas.retornoISO,
    diasGozados,
    diasAbono,
    aquisitivoDe,
    aquisitivoAte,
  }
  // Both conditions matter: a period marked as paid but without stored values falls through to the
  // calculation and prints as not paid. Here nothing is recalculated, so later changes to the
  // ficha's salary do not alter the stored amounts.
  if (ferias.status === 'Paga' && valores)
    return {
      ...comum,
      ...valores,
      pagarAte: pagoEm || datas.pagarAteISO,
      pago: true,
      proventos: memoriaDosValoresCongelados(valores, diasGozados, diasAbono),
    }
  const { recibo, remuneracaoBaseCentavos, mediaVariaveisCentavos, avisos } = calcularPeriodoDeFerias(pedido, baseLegal)
  if (!recibo.valido) return { erro: `Não dá para montar o recibo: ${recibo.motivo ?? INCOMPLETO}.` }
  const { calculo, inssCentavos, irrfCentavos, liquidoCentavos, porCompetencia, descontos } = recibo
  return {
    ...comum,
    remuneracaoBaseCentavos,
    mediaVariaveisCentavos,
    pagarAte: recibo.pagarAteISO,
    pago: false,
    proventos: calculo.memoria,
    brutoCentavos: calculo.brutoCentavos,
    inssCentavos,
    irrfCentavos,
    liquidoCentavos,
    porCompetencia,
    descontos,
    avisos,
  }
}
