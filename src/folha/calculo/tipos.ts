import type { Dia, Mes } from '@/data/calendario/dias'
import type { PercentuaisDaHoraExtra } from '../adicionais/horaExtra'
import type { ComPartesPagas } from '../fechamento/partesDoPagamento'
import type { DescontoNasFerias, LinhaDoRecibo } from '../ferias/recibo'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import type { DeducoesDaPessoa, OutroPagamentoNoMes } from '../tabelas/irrf'
import type { GanhoDaConta } from './ganhosDaConta'

/** Um recibo de férias que toca o mês: os valores do recibo inteiro e a parte que cai nele. */
export interface ReciboDeFeriasDoMes {
  feriasId: string
  inicio: Dia
  fim: Dia
  pago: boolean
  pagarAte: Dia
  /** O dia em que foi pago, quando registrado. */
  pagoEm?: Dia | null
  /** O mês em que o eSocial soube deste recibo, se se pagou antes daquele em que as férias começam. */
  declaradoEm?: Mes
  /** O dia em que se fez a conta dele, se não foi esse. */
  calculadoEm?: Dia
  /** A folha fechou com a estimativa, e só depois elas se pagaram ou cancelaram. */
  mudouDepoisDeFechar?: boolean
  /** O da ficha, que essa conta leu. */
  salarioCentavos?: number
  diasGozados: number
  diasAbono: number
  diasNoMes: number
  /** Ainda sem a média das variáveis. */
  estimativa: boolean
  memoria: LinhaDoRecibo[]
  /** O ganho de um mês sobre o qual o recibo foi feito. */
  remuneracaoBaseCentavos?: number
  mediaVariaveisCentavos?: number
  /** A das horas que só chegaram depois de pago. */
  mediaDepoisCentavos?: number
  feriasCentavos: number
  tercoCentavos: number
  abonoCentavos?: number
  dobraCentavos?: number
  adiantamento13Centavos?: number
  brutoCentavos: number
  inssCentavos: number
  irrfCentavos: number
  descontos: DescontoNasFerias[]
  descontosQueNaoCouberam?: DescontoNasFerias[]
  liquidoCentavos: number
  baseInssNoMesCentavos: number
  inssNoMesCentavos: number
}

/** O que as complementares deste mês já pagaram quando ele se fechou de novo: dividem com a folha as faixas do INSS. */
export interface JaComplementado {
  baseInssCentavos: number
  inssCentavos: number
}

export interface FeriasDoResultado {
  recibos: ReciboDeFeriasDoMes[]
  /** A contribuição do mês sobre o salário e as férias juntos. */
  inssDoMesCentavos: number
  inssRetidoCentavos: number
  /** A parte das férias na base do INSS e do FGTS. */
  baseInssCentavos: number
  dias: number
}

export interface DescontoRecorrente {
  descricao: string
  referencia: string
  valorCentavos: number
  verba?: string
}

/** `valorCentavos` é o que entrou na conta: menos que o pedido num desconto que não coube, e no que só se paga pelos dias. */
export interface LancamentoAplicado extends LancamentoDaConta {
  pedidoCentavos: number
}

/** A folha de uma pessoa num mês. Dinheiro em centavos inteiros, nunca negativo. */
/** O que se pagou antes, só está na linha de uma folha que se fechou de novo com outro dia. */
export interface ResultadoDaFolha extends ComPartesPagas, Record<GanhoDaConta, number> {
  avosPagos: number
  motivoAvos: string | null
  avosFerias: number
  /** Os avos de contrato no mês, antes de tirar férias e afastamento. */
  avosDeVinculo: number
  /** Os avos de afastamento que a empresa não paga. */
  avosDeAfastamento: number
  /** O salário de um mês inteiro, com os adicionais de risco e as gratificações que contam como ele: a base da hora e do dia. */
  remuneracaoMensal: number
  /** As que contam como salário, pelos dias pagos: a soma delas em `lancamentos`. */
  gratificacao: number
  /** Os percentuais que valeram neste mês, digam a ficha e o posto o que disserem depois. */
  percentuais: { periculosidade: number; insalubridade: number; adiantamentoQuinzenal: number }
  horasNoturnasDePagamento: number
  horaExtraDomFer: number
  horaExtraPercentuais: PercentuaisDaHoraExtra
  minutosHoraExtra: number
  proventos: number
  salarioFamilia: number
  salarioFamiliaExplicacao: string
  inss: number
  irrf: number
  descontoVT: number
  vtDiasPagos: number
  /** Refeição e alimentação juntas. */
  descontoVR: number
  descontoVA: number
  diasComBeneficio: number
  descontoFaltas: number
  descontosRecorrentes: DescontoRecorrente[]
  /** A parte deles que faz parte de `descontoAdiado`. Quando algo não coube, só as folhas mais antigas não a dizem. */
  descontosQueNaoCouberam?: DescontoRecorrente[]
  adiantamentoQuinzenal: number
  /** A parte dele que faz parte de `descontoAdiado`; as folhas mais antigas não a dizem. */
  adiantamentoQueNaoCoube?: number
  descontoDoMesAnterior: number
  /** A parte do que o mês anterior deixou que também não coube neste, e faz parte de `descontoAdiado`. */
  descontoAnteriorQueNaoCoube?: number
  /** Recorrentes, quinzenal, o que sobrou do mês anterior e qualquer outro adiantamento. */
  adiantamentos: number
  descontos: number
  liquido: number
  /** O que não coube no líquido: desconta-se no mês seguinte. */
  descontoAdiado: number
  /** A parte dele que é da pensão de meses anteriores, que ainda não coube neste. */
  pensaoAtrasada?: number
  /** Sem a parte das férias, que está em `ferias.baseInssCentavos`. */
  baseInssCentavos: number
  baseIrrfCentavos: number
  /** O mês cuja tabela deu o IRRF: o do pagamento. */
  competenciaIrrf: Mes
  /** O que a ficha dizia ao fazer-se a conta. */
  deducoesDoIrrf: DeducoesDaPessoa
  /** O que o IRRF somou a esta folha. */
  outrosPagamentos?: OutroPagamentoNoMes[]
  jaComplementado?: JaComplementado
  /** O mês anterior paga-se no mesmo mês que este: mudou o dia do pagamento, ou a empresa. */
  pagaComAAnterior?: boolean
  /** Os dias de acidente de trabalho que o INSS paga: entram só na base do FGTS. */
  baseFgtsDoAcidente?: number
  /** A parte do salário e dos adicionais de risco que é salário-maternidade, e a de `inssPatronal` que a guia não cobra. */
  maternidade?: { centavos: number; inssPatronal: number }
  fgts: number
  inssPatronal: number
  inssPatronalEstimado: string
  provisoes: number
  custoVTEmpresa: number
  custoVREmpresa: number
  custoVAEmpresa: number
  custoBeneficios: number
  custoTotal: number
  ferias?: FeriasDoResultado
  /** Leia com `itensDosLancamentos`. */
  lancamentos: LancamentoAplicado[]
  avisos: string[]
}
