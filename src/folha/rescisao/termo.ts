import type { Dia, Mes } from '@/data/calendario/dias'
import type { AfastamentoNoAno } from '../decimo/avos'
import type { DeducoesDaPessoa, OutroPagamentoNoMes } from '../tabelas/irrf'
import type { TipoDeDesligamento } from './tiposDeDesligamento'

export interface LancamentoDaSaida {
  id: string
  natureza: string
  valorCentavos: number
  descricao?: string | null
  referencia?: Mes | null
}

export interface DescontoDoTermo {
  rotulo: string
  centavos: number
  fonte: string
}

/** O que o termo paga do mês da saída. */
export interface VariaveisDoMes {
  horaExtraCentavos: number
  adicionalNoturnoCentavos: number
  faltas: number
  /** O aumento que veio depois de pago o recibo das férias deste mês, com o terço. */
  diferencaDeFeriasCentavos?: number
  lancamentos: LancamentoDaSaida[]
}

export interface PeriodoVencido {
  de: Dia
  ate: Dia
  dias: number
  emDobro: boolean
  /** Ninguém disse se já foram tiradas antes de a pessoa estar neste sistema. */
  deAntesDoSistema?: true
}

/** Tudo de que o termo depende: guardada com o desligamento, dá sempre o mesmo termo. */
export interface EntradaDaRescisao extends Partial<DeducoesDaPessoa> {
  admissao: Dia
  /** O último dia trabalhado. */
  desligamento: Dia
  motivo: TipoDeDesligamento
  avisoTrabalhado?: boolean
  /** Com o aviso trabalhado, só os dias que ficaram por cumprir. */
  avisoDispensado?: boolean
  /** Do aviso trabalhado. */
  dataDoAviso?: Dia | null
  /** O que ganhava por mês no dia da saída. */
  remuneracaoCentavos: number
  /** A do mês da saída, quando o salário ou o posto mudou no meio dele: é a que paga o saldo. */
  remuneracaoDoMesCentavos?: number
  mediaCentavos?: number
  /** Os trigésimos do mês da saída que o termo paga: nenhum, se a folha já os pagou. */
  avosDeSalario: number
  /** Nulas, se a folha do mês da saída fechou com a pessoa: o termo conta com ela. */
  variaveisDoMes?: VariaveisDoMes | null
  /** O que se lançou nos meses seguintes, depois de fechada a folha do mês da saída, com a pessoa ou sem ela. */
  lancadosDepois?: LancamentoDaSaida[]
  salarioFamiliaCentavos?: number
  /** Férias gozadas no mês da saída: dividem com o salário as faixas do INSS. */
  feriasNoMes?: { baseInssCentavos: number; inssRetidoCentavos: number } | null
  mesesSemAvo?: number[]
  /** Os do ano da saída, em dias que a empresa não pagou. */
  afastamentos?: AfastamentoNoAno[]
  decimoJaPagoCentavos?: number
  decimoAnualJaFechado?: boolean
  /** O que o 13º completo pagou a quem afinal já tinha saído, e o termo deve por inteiro. */
  decimoPagoDepoisCentavos?: number
  feriasVencidas?: PeriodoVencido[]
  /** O período aquisitivo que corre no dia da saída. */
  aquisitivo?: { de: Dia; ate: Dia; faltas: number; diasJaGozados: number } | null
  fimDaExperiencia?: Dia | null
  /** Só de quem é aprendiz; nulo, se a ficha não o diz. */
  fimDaAprendizagem?: Dia | null
  /** A empresa abre mão da indenização do art. 480. */
  indenizacaoDispensada?: boolean
  /** A folha do mês da saída fechou com a pessoa, e já a descontou. */
  pensaoNaFolha?: true
  descontos?: DescontoDoTermo[]
  /** O líquido das férias que se pagaram e só começavam depois da saída: os dias delas voltam a dever-se. */
  feriasPagasPorGozarCentavos?: number
  /** O que a decisão judicial manda reter do FGTS. Não entra nas contas: só vai ao governo. */
  percAliment?: number
  vrAlimCentavos?: number
  fgts?: { saldoCentavos: number; estimado: boolean; pct: number }
  /** Escolhe a tabela do IRRF; sem ele, vale o prazo legal. */
  pagamentoEm?: Dia | null
  /** O que mais se paga à pessoa no mês do acerto. */
  outrosPagamentos?: OutroPagamentoNoMes[]
}

export interface VerbaDoTermo {
  id: string
  rotulo: string
  referencia: string
  centavos: number
  tipo: 'provento' | 'desconto'
  /** "salarial" entra na base do mês; "liquido" só muda o que se recebe. */
  natureza: 'salarial' | 'liquido'
  fonte: string
  /** A parte que a provisão mensal da folha já formou. */
  provisionadoCentavos?: number
}

export interface TermoDeRescisao {
  verbas: VerbaDoTermo[]
  proventosCentavos: number
  descontosCentavos: number
  liquidoCentavos: number
  /** Vai para a conta do FGTS: fica fora do líquido. */
  multaFgtsCentavos: number
  pagarAteISO: Dia
  /** Vazia sem aviso indenizado. */
  dataProjetada: Dia
  avisos: string[]
  direitos: string[]
}

type DadosDaVerba = Pick<VerbaDoTermo, 'id' | 'rotulo' | 'centavos'> & Partial<VerbaDoTermo>

const verba =
  (tipo: VerbaDoTermo['tipo']) =>
  (dados: DadosDaVerba): VerbaDoTermo[] =>
    dados.centavos > 0 ? [{ referencia: '', natureza: 'liquido', fonte: '', tipo, ...dados }] : []

/** Uma lista de uma verba, ou de nenhuma quando o valor é zero. */
export const provento = verba('provento')
export const desconto = verba('desconto')

/** Zero, se o termo não a tem. */
export const centavosDaVerba = ({ verbas }: { verbas: readonly VerbaDoTermo[] }, qual: string): number =>
  verbas.find(({ id }) => id === qual)?.centavos ?? 0

export const saldoDasVerbas = (verbas: readonly Pick<VerbaDoTermo, 'tipo' | 'centavos'>[]): number =>
  verbas.reduce((soma, { tipo, centavos }) => soma + (tipo === 'desconto' ? -centavos : centavos), 0)
