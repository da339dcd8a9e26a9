/*
 * Calculates a holiday receipt in integer centavos and freezes it once paid. `reciboDeFerias` runs
 * the whole path: `calcularFerias` gives the amounts, the INSS base is split by month of rest,
 * taxes follow, and the discounts take what is left of the net. `valoresCongeladosDasFerias`
 * copies the result for storage, and `memoriaDosValoresCongelados` prints it again through the
 * same line builder, without recalculating. The functions keep no state; the tax tables come in as
 * `baseLegal`.
 */
import {
  type DiasNaCompetencia,
  datasDasFerias,
  diasPorCompetencia,
  prazoLegalDePagamentoDasFerias,
} from '@/cadastro/prazos/periodosDasFerias'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { pluralizar } from '@/data/texto/basico'
import { inteiroPositivo, repartirProporcional } from '@/data/texto/numeros'
import type { ParametrosNoturno } from '../adicionais/adicionalNoturno'
import type { ParametrosHoraExtra } from '../adicionais/horaExtra'
import { separarAPensao } from '../familia/pensao'
import { deducoesForaDoSalario, type FichaDoIrrf, fichaDoIrrf } from '../tabelas/deducoesDaFicha'
import { inssDoEmpregado } from '../tabelas/inss'
import { irrfDoMes } from '../tabelas/irrf'

export interface LinhaDoRecibo {
  rotulo: string
  centavos: number
}

export interface EntradaDasFerias {
  /** O que a pessoa ganha por mês no dia em que as férias começam. */
  remuneracaoBaseCentavos: number
  /** Média do noturno e das horas extras do período aquisitivo (CLT, art. 142, § 6º). */
  mediaVariaveisCentavos: number
  diasGozados: number
  diasAbono: number
  /** Dias do gozo que caem depois do prazo de concessão. */
  diasEmDobro?: number
  /** Todas em dobro; só vale sem `diasEmDobro`. */
  emDobro?: boolean
  adiantar13: boolean
}

export interface CalculoDeFerias {
  feriasCentavos: number
  tercoCentavos: number
  abonoCentavos: number
  adiantamento13Centavos: number
  dobraCentavos: number
  brutoCentavos: number
  /**
   * Leaves out the sold days, their third and the 13th advance, but includes the doubled amount.
   */
  baseTributavelCentavos: number
  memoria: LinhaDoRecibo[]
}

/** Mês comercial, seja qual for o mês. */
const DIAS_DO_MES = 30

/**
 * Optional amounts take no line when they are zero.
 */
const linhaSeHouver = (rotulo: string, centavos: number): LinhaDoRecibo[] =>
  centavos > 0 ? [{ rotulo, centavos }] : []

/**
 * Both a fresh calculation and the frozen values fit this type, which lets them share the printed
 * lines.
 */
type Verbas = Omit<CalculoDeFerias, 'memoria' | 'brutoCentavos' | 'baseTributavelCentavos'>

const linhasDasVerbas = (verbas: Verbas, gozados: number, vendidos: number, dobra: string): LinhaDoRecibo[] => [
  { rotulo: `Férias — ${pluralizar(gozados, 'dia', 'dias')}`, centavos: verbas.feriasCentavos },
  ...linhaSeHouver(dobra, verbas.dobraCentavos),
  ...linhaSeHouver(`Abono pecuniário — ${pluralizar(vendidos, 'dia vendido', 'dias vendidos')}`, verbas.abonoCentavos),
  { rotulo: '1/3 constitucional', centavos: verbas.tercoCentavos },
  ...linhaSeHouver('1ª parcela do 13º (adiantada)', verbas.adiantamento13Centavos),
]

/**
 * Every third in the receipt goes through this one rounding, so a part taken out of a total
 * matches the part declared elsewhere. 100_000 gives 33_333.
 */
export const tercoDe = (centavos: number): number => Math.round(centavos / 3)

export function calcularFerias(entrada: EntradaDasFerias): CalculoDeFerias {
  const base = inteiroPositivo(entrada.remuneracaoBaseCentavos)
  // The average enters the days and the third; the 13th advance below uses `base` alone.
  const mensal = base + inteiroPositivo(entrada.mediaVariaveisCentavos)
  const gozados = inteiroPositivo(entrada.diasGozados)
  const vendidos = inteiroPositivo(entrada.diasAbono)
  // Multiplies before dividing and rounds once: 300_000 × 5 / 30 is 50_000.
  const valorDe = (dias: number) => Math.round((mensal * dias) / DIAS_DO_MES)
  const feriasCentavos = valorDe(gozados)
  const abonoCentavos = valorDe(vendidos)
  // Rounded once over both amounts, so the third of the days taken is this total less
  // `tercoDe(abonoCentavos)`, not a separate rounding.
  const tercoCentavos = tercoDe(feriasCentavos + abonoCentavos)

  // Any finite `diasEmDobro` wins over the flag, even zero, and it cannot pass the days taken.
  // With 30 days taken, 40 counts as 30.
  const emDobro = Number.isFinite(entrada.diasEmDobro)
    ? Math.min(gozados, inteiroPositivo(entrada.diasEmDobro))
    : entrada.emDobro
      ? gozados
      : 0
  const valorEmDobro = emDobro >= gozados ? feriasCentavos : valorDe(emDobro)
  // The doubled part brings its own third: 5 days of 300_000 give 50_000 + 16_667 = 66_667.
  const dobraCentavos = emDobro ? valorEmDobro + tercoDe(valorEmDobro) : 0

  const adiantamento13Centavos = entrada.adiantar13 ? Math.round(base / 2) : 0
  const verbas = { feriasCentavos, tercoCentavos, abonoCentavos, adiantamento13Centavos, dobraCentavos }
  // The label counts the late days only when some of the days were on time.
  const foraDoPrazo = emDobro < gozados ? ` — ${pluralizar(emDobro, 'dia', 'dias')} fora do prazo` : ''
  return {
    ...verbas,
    brutoCentavos: feriasCentavos + tercoCentavos + abonoCentavos + dobraCentavos + adiantamento13Centavos,
    baseTributavelCentavos: feriasCentavos + tercoCentavos - tercoDe(abonoCentavos) + dobraCentavos,
    memoria: linhasDasVerbas(
      verbas,
      gozados,
      vendidos,
      `Dobra do art. 137 (férias vencidas, com o terço${foraDoPrazo})`,
    ),
  }
}

/**
 * One month of rest with its share of the base and the INSS worked out on that share alone.
 */
export interface ImpostoNaCompetencia extends DiasNaCompetencia {
  baseInssCentavos: number
  inssCentavos: number
}

/** As férias não descontam a pensão. */
type FichaNasFerias = Omit<FichaDoIrrf, 'pensaoAlimenticiaCentavos'>

interface BasesDasFerias extends FichaNasFerias {
  /**
   * One entry for each month of rest, with its base already split.
   */
  partes: readonly (DiasNaCompetencia & { baseInssCentavos: number })[]
  baseIrrfCentavos: number
  brutoCentavos: number
  /** O mês em que o dinheiro sai. */
  competenciaIrrf: Mes
}

/** O INSS segue os meses do descanso, cada um com a sua tabela; o IRRF, o mês do pagamento. */
function impostosDasFerias(bases: BasesDasFerias, baseLegal: BaseParaCalculo) {
  const porCompetencia = bases.partes.map((parte): ImpostoNaCompetencia => {
    const baseInssCentavos = inteiroPositivo(parte.baseInssCentavos)
    // `parte.competencia` picks the table, so holidays that cross into a new year can use two
    // different ones.
    return { ...parte, baseInssCentavos, inssCentavos: inssDoEmpregado(baseInssCentavos, parte.competencia, baseLegal) }
  })
  // Comes before the income tax, which receives the INSS of all the months together even though it
  // is calculated in a single month.
  const inssCentavos = porCompetencia.reduce((soma, parte) => soma + parte.inssCentavos, 0)
  const { centavos: irrfCentavos, caminho: caminhoIrrf } = irrfDoMes(
    {
      competencia: bases.competenciaIrrf,
      brutoCentavos: bases.baseIrrfCentavos,
      inssCentavos,
      ...deducoesForaDoSalario(bases),
    },
    baseLegal,
  )
  // The net stops at zero, so the discounts that follow start from an amount they can safely
  // subtract from.
  const liquidoCentavos = Math.max(0, inteiroPositivo(bases.brutoCentavos) - inssCentavos - irrfCentavos)
  return { porCompetencia, inssCentavos, irrfCentavos, liquidoCentavos, caminhoIrrf }
}

export interface DescontoNasFerias {
  descricao: string
  valorCentavos: number
  /** O mês sem salário de que o desconto é. */
  competencia?: Mes
  verba?: string
  beneficioId?: string
  tipoDoBeneficio?: string
}

/** Os descontos entram em ordem enquanto houver líquido; um deles pode entrar pela metade. */
export function descontosQueCabem<D extends { valorCentavos: number }>(
  liquidoCentavos: number,
  descontos: readonly D[],
) {
  // What is still free to discount; it shrinks at each turn and does not go below zero, because
  // `parte` is capped by it.
  let sobra = inteiroPositivo(liquidoCentavos)
  const coube: D[] = []
  const naoCoube: D[] = []
  for (const desconto of descontos) {
    const valor = inteiroPositivo(desconto.valorCentavos)
    const parte = Math.min(valor, sobra)
    // Pushes copies, so the caller's discounts keep their full amounts.
    if (parte > 0) coube.push({ ...desconto, valorCentavos: parte })
    // The remainder keeps the other fields of the discount. With 150 left, a discount of 200
    // appears in both lists, as 150 and as 50; one of zero appears in neither.
    if (valor > parte) naoCoube.push({ ...desconto, valorCentavos: valor - parte })
    sobra -= parte
  }
  return { coube, naoCoube, total: coube.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0) }
}

/** Os feriados são os do lugar em que se paga. */
export interface PedidoDeRecibo extends EntradaDasFerias, FichaNasFerias, Calendario {
  inicioISO: Dia
  pagamentoISO?: Dia
  descontos: readonly DescontoNasFerias[]
}

/**
 * When `valido` is false, `motivo` says why, the dates are empty text and the taxes and net are
 * zero.
 */
export interface ReciboDeFerias {
  valido: boolean
  motivo?: string
  calculo: CalculoDeFerias
  inicioISO: Dia
  fimISO: Dia
  retornoISO: Dia
  pagarAteISO: Dia
  pagamentoISO: Dia
  competenciaIrrf: Mes
  baseInssCentavos: number
  baseIrrfCentavos: number
  porCompetencia: ImpostoNaCompetencia[]
  inssCentavos: number
  irrfCentavos: number
  /**
   * Already less the discounts in `descontos`.
   */
  liquidoCentavos: number
  caminhoIrrf: 'simplificado' | 'legais'
  dependentes: number
  descontos: DescontoNasFerias[]
  descontosQueNaoCouberam: DescontoNasFerias[]
}

/**
 * The date is checked first, so a request with both problems reports the date.
 */
function porQueNaoServe({ inicioISO, diasGozados }: PedidoDeRecibo): string | null {
  if (!ehDiaIso(inicioISO)) return 'data de início das férias ilegível'
  return inteiroPositivo(diasGozados) ? null : 'férias sem dias de gozo'
}

export function reciboDeFerias(pedido: PedidoDeRecibo, baseLegal: BaseParaCalculo): ReciboDeFerias {
  // Calculated even for a request that will be refused, so the invalid receipt still carries its
  // amounts.
  const calculo = calcularFerias(pedido)
  // The doubled amount stays out of this base but is part of the one for income tax. With 20 days
  // taken and 10 sold at 300_000, it is 200_000 + 100_000 − 33_333 = 266_667.
  const baseInssCentavos = calculo.feriasCentavos + calculo.tercoCentavos - tercoDe(calculo.abonoCentavos)
  const bases = { calculo, baseInssCentavos, baseIrrfCentavos: calculo.baseTributavelCentavos }
  const motivo = porQueNaoServe(pedido)
  // Leaves before any date calculation, which needs a readable start and at least one day.
  if (motivo)
    return {
      ...bases,
      valido: false,
      motivo,
      inicioISO: '',
      fimISO: '',
      retornoISO: '',
      pagarAteISO: '',
      pagamentoISO: '',
      competenciaIrrf: '',
      porCompetencia: [],
      inssCentavos: 0,
      irrfCentavos: 0,
      liquidoCentavos: 0,
      caminhoIrrf: 'legais',
      dependentes: 0,
      descontos: [],
      descontosQueNaoCouberam: [],
    }

  const { inicioISO } = pedido
  const { fimISO, retornoISO } = datasDasFerias(inicioISO, pedido.diasGozados)
  const pagarAteISO = prazoLegalDePagamentoDasFerias(inicioISO, pedido)
  // Without a readable payment date the legal deadline stands in, and it then also decides the
  // month of the income tax.
  const pagamentoISO = ehDiaIso(pedido.pagamentoISO) ? pedido.pagamentoISO : pagarAteISO
  const competenciaIrrf = pagamentoISO.slice(0, 7)
  const partes = diasPorCompetencia(inicioISO, fimISO)
  const pesos = Object.fromEntries(partes.map(({ competencia, dias }) => [competencia, dias]))
  // The days weigh the split, so that the month shares come from one total and are not rounded
  // each on its own. If no split is possible, the months get a zero base.
  const repartida = repartirProporcional(baseInssCentavos, pesos) ?? {}
  const { liquidoCentavos, ...impostos } = impostosDasFerias(
    {
      partes: partes.map(parte => ({ ...parte, baseInssCentavos: repartida[parte.competencia] ?? 0 })),
      baseIrrfCentavos: bases.baseIrrfCentavos,
      brutoCentavos: calculo.brutoCentavos,
      competenciaIrrf,
      ...fichaDoIrrf(pedido),
    },
    baseLegal,
  )
  // `descontosQueCabem` serves the list in order, so the order that comes out of `separarAPensao`
  // decides which discounts are left out when the net is short.
  const { coube, naoCoube, total } = descontosQueCabem(liquidoCentavos, separarAPensao(pedido.descontos).flat())
  return {
    ...bases,
    ...impostos,
    valido: true,
    inicioISO,
    fimISO,
    retornoISO,
    pagarAteISO,
    pagamentoISO,
    competenciaIrrf,
    dependentes: deducoesForaDoSalario(pedido).dependentes,
    liquidoCentavos: liquidoCentavos - total,
    descontos: coube,
    descontosQueNaoCouberam: naoCoube,
  }
}

/** O recibo como fica guardado quando as férias são pagas: daí em diante ninguém recalcula. */
export interface ValoresCongeladosDasFerias extends Omit<CalculoDeFerias, 'memoria'> {
  /**
   * The salary part and the average are kept apart because `mediaAMais` needs the two to rescale
   * the average later.
   */
  remuneracaoBaseCentavos: number
  mediaVariaveisCentavos: number
  inssCentavos: number
  irrfCentavos: number
  liquidoCentavos: number
  porCompetencia: ImpostoNaCompetencia[]
  pagamentoISO: Dia
  /** Os que o imposto do recibo deduziu. */
  dependentes?: number
  /** O pagamento pode registrar-se depois: é deste dia o salário que a conta leu. */
  calculadoEm?: Dia
  salarioCentavos?: number
  /** As horas extras e noturnas de que saiu a média, e as regras com que se contaram: mudá-las depois não muda o que se pagou. */
  minutosDaMedia?: number
  regrasDaMedia?: { noturno: ParametrosNoturno; extra: ParametrosHoraExtra }
  /** Os do aquisitivo em que a pessoa esteve sempre afastada. */
  mesesForaDaMedia?: readonly Mes[]
  /** A média com as horas que só chegaram depois. Só o servidor a escreve. */
  mediaDepoisCentavos?: number | null
  descontos: DescontoNasFerias[]
  /**
   * Months named by the discounts, without repeats, including those of discounts that did not fit.
   */
  descontosDosMeses: Mes[]
  descontosQueNaoCouberam: DescontoNasFerias[]
  reguaDaRemuneracao?: number
}

export function valoresCongeladosDasFerias(
  recibo: ReciboDeFerias,
  remuneracaoBaseCentavos: number,
  mediaVariaveisCentavos: number,
  reguaDaRemuneracao?: number | null,
): ValoresCongeladosDasFerias {
  // The printed lines are not stored; they are rebuilt from the amounts.
  const { memoria: _, ...verbas } = recibo.calculo
  const { descontos, descontosQueNaoCouberam } = recibo
  // A discount without `competencia` turns into an empty list, which `flatMap` drops.
  const meses = [...descontos, ...descontosQueNaoCouberam].flatMap(({ competencia }) => competencia ?? [])
  // The lists are cloned, so later changes to the receipt do not reach the stored values.
  // `reguaDaRemuneracao` is left out altogether unless it is a finite number.
  return {
    ...verbas,
    remuneracaoBaseCentavos: inteiroPositivo(remuneracaoBaseCentavos),
    mediaVariaveisCentavos: inteiroPositivo(mediaVariaveisCentavos),
    inssCentavos: recibo.inssCentavos,
    irrfCentavos: recibo.irrfCentavos,
    liquidoCentavos: recibo.liquidoCentavos,
    porCompetencia: structuredClone(recibo.porCompetencia),
    pagamentoISO: recibo.pagamentoISO,
    dependentes: recibo.dependentes,
    descontos: structuredClone(descontos),
    descontosDosMeses: [...new Set(meses)],
    descontosQueNaoCouberam: structuredClone(descontosQueNaoCouberam),
    ...(typeof reguaDaRemuneracao === 'number' && Number.isFinite(reguaDaRemuneracao) && { reguaDaRemuneracao }),
  }
}

type MediaPaga = Partial<
  Pick<ValoresCongeladosDasFerias, 'remuneracaoBaseCentavos' | 'mediaVariaveisCentavos' | 'mediaDepoisCentavos'>
>

/** Quanto a média vale a mais do que se pagou: conta as horas que chegaram depois, e sobe com a remuneração, como cada hora. */
export function mediaAMais(paga: MediaPaga, remuneracaoCentavos: number): number {
  const { remuneracaoBaseCentavos: base = 0, mediaVariaveisCentavos: media = 0, mediaDepoisCentavos } = paga
  // Without a base there is no proportion to apply, and the division below would fail.
  if (!base) return 0
  // Hours that arrive later can only raise the average; a lower figure is ignored.
  const comAsHoras = Math.max(media, mediaDepoisCentavos ?? 0)
  // A lower salary counts as the old one, so the result is not negative. With a base of 270_000
  // and an average of 30_000, a salary of 540_000 doubles the average and returns the extra
  // 30_000.
  return Math.round((comAsHoras * Math.max(base, remuneracaoCentavos)) / base) - media
}

/**
 * The days come from the caller because the frozen values do not hold them. Nor do they hold how
 * many days were doubled, so that label has no count.
 */
export const memoriaDosValoresCongelados = (
  valores: ValoresCongeladosDasFerias,
  diasGozados: number,
  diasAbono: number,
): LinhaDoRecibo[] => linhasDasVerbas(valores, diasGozados, diasAbono, 'Dobra do art. 137 (férias vencidas)')
