import type { ItemDeEstrutura } from '@/faturamento/tipos'
import type { ParametrosDeRisco } from '@/folha/adicionais/adicionaisDeRisco'
import type { ParametrosNoturno } from '@/folha/adicionais/adicionalNoturno'

/** Os percentuais de cada encargo, pelo id da linha ("ga-inss"); o que falta vale o do catálogo. */
export type EncargosSociais = Record<string, number>

/** O que se aplica sobre o custo, em percentual: cada um sobre o que já se somou. */
export interface Cascata {
  administracao: number
  lucro: number
}

/** O que uma pessoa (ou o posto inteiro) consome por mês: um valor por dia, um por mês, ou uma compra que dura. */
export interface Insumo {
  id?: string
  nome: string
  por?: 'pessoa' | 'posto'
  quantidade?: number
  mensalCentavos?: number
  valorDiaCentavos?: number
  dias?: number
  aquisicaoCentavos?: number
  vidaUtilMeses?: number
  /** A parte que o empregado paga. */
  participacaoPct?: number
  participacaoSobre?: 'salario' | 'beneficio'
}

export type Armamento = 'desarmado' | 'nao-letal' | 'armado'

/** Um posto que o cliente pediu. */
export interface ItemDaProposta {
  id?: string
  cargo: string
  /** Com `modo` "pessoas", quantas pessoas; sem ele, quantos postos, e as pessoas saem da escala e da cobertura. */
  quantidade: number
  modo?: 'pessoas' | 'posto'
  jornada: string
  /** "HH:MM". */
  horaInicio?: string
  horaFim?: string
  /** Os dias da semana em que o posto funciona (0 é domingo), quando não são os da escala. */
  diasDaSemana?: number[]
  /** O posto nunca fecha, ainda que cada pessoa folgue em dias certos da semana. */
  todosOsDias?: boolean
  turno?: string
  municipio?: string
  periculosidade?: boolean
  insalubridadePct?: number
  armamento?: Armamento
  vtDiaCentavos?: number
  horasExtrasMes?: number
  feriadoHorasMes?: number
  feriadoFatorPct?: number
  intervaloIndenizadoHorasMes?: number
  /** As pessoas já incluem quem cobre férias e faltas: o preço não soma a reposição outra vez. */
  coberturaNasPessoas?: boolean
}

export type RegimeDaProposta = 'simples' | 'presumido' | 'real'

/** `config/dp.comercial`: como a empresa forma o preço. */
export interface ParametrosDoPreco {
  encargos: EncargosSociais
  simplesNacional: boolean
  insumos: Insumo[]
  cascata: Cascata
  /** No lugar da cascata, um percentual só. */
  taxaUnicaPct: number | null
  tributoPct: number
  periculosidadePct: number
  /** Por pessoa e mês. */
  custoArmamento: { desarmado: number; naoLetal: number; armado: number }
  coberturaFeriasPct: number
  coberturaAbsenteismoPct: number
  coberturaTreinamentoPct: number
  reflexoDsrPct: number
  reposicaoNoModoPessoas: boolean
  divisor12x36?: number | null
  /** Os dois seguintes são os da folha: `config/dp.noturno` e `config/dp.risco`. */
  noturno?: Partial<ParametrosNoturno>
  risco?: ParametrosDeRisco
  regime?: RegimeDaProposta
  /** "calculado": os tributos do regime e da função; senão, `tributoPct`. */
  modoTributo?: 'calculado' | 'unico'
  irpjCsllPresumidoPct?: number | null
  receitaAnualCentavos?: number | null
  simplesRbt12Centavos?: number | null
  anoDeVigencia?: number
  diaDaProposta?: string
  /** O dia em que se lê a jornada legal; sem ele, o divisor não muda com a lei. */
  diaDaJornada?: string
  /** Os campos que seguem a lei, ou o padrão: o valor guardado deles não vale. */
  seguirLei?: Record<string, boolean>
}

/** De uma pessoa, por mês. */
export interface DetalheDoPreco {
  salarioCentavos: number
  /** Todos os adicionais; os quatro seguintes são parte deles. */
  adicionaisCentavos: number
  noturnoCentavos: number
  extrasCentavos: number
  dsrCentavos: number
  feriadoCentavos: number
  encargosCentavos: number
  insumosCentavos: number
  /** Parte dos insumos. */
  intervaloCentavos: number
  reposicaoCentavos: number
  administracaoCentavos: number
  lucroCentavos: number
  impostoCentavos: number
}

export interface LinhaDoPreco {
  cargo: string
  jornada: string
  turno: string
  armamento: Armamento
  /** As pessoas da linha, com a cobertura; pode ter duas casas decimais. */
  quantidade: number
  /** Por que são tantas; vazio quando alguém as pediu assim. */
  dimensionamento: string
  precoUnitarioCentavos: number
  precoTotalCentavos: number
  /** Salário mais adicionais de uma pessoa. */
  remuneracaoUnitariaCentavos: number
  /** Os insumos de uma pessoa: somam `detalhe.insumosCentavos`. */
  insumos: { nome: string; centavos: number }[]
  detalhe: DetalheDoPreco
}

export interface AvisoDoPreco {
  texto: string
  onde?: string
  /** "reposicao": é sobre a cobertura de férias e faltas. */
  origem?: 'reposicao'
}

export interface LinhaDaEstrutura {
  item: ItemDeEstrutura
  investimentoCentavos: number
  amortizacaoMensalCentavos: number
  aluguelMensalCentavos: number
  manutencaoMensalCentavos: number
  mensalCentavos: number
  mesesDeAmortizacao: number
  descobertoNoFimDoContratoCentavos: number
}

export interface CustoDaEstrutura {
  linhas: LinhaDaEstrutura[]
  investimentoCentavos: number
  custoMensalCentavos: number
  amortizacaoCentavos: number
  aluguelCentavos: number
  manutencaoCentavos: number
  paybackMeses: number | null
  descobertoNoFimDoContratoCentavos: number
  descobertoQueVoltaCentavos: number
  descobertoPerdidoCentavos: number
  avisos: AvisoDoPreco[]
}

export interface EstruturaNoPreco {
  detalhe: CustoDaEstrutura
  custoMensalCentavos: number
  administracaoCentavos: number
  impostoCentavos: number
  lucroCentavos: number
}

export interface PendenciaDoPreco {
  oQueFalta: string
  onde: string
}

export interface ResultadoDoPreco {
  linhas: LinhaDoPreco[]
  /** Falso enquanto falta o preço de alguma linha: o total não fecha. */
  completo: boolean
  pessoas: number
  totalMensalCentavos: number
  estrutura?: EstruturaNoPreco
  pendencias: PendenciaDoPreco[]
  avisos: AvisoDoPreco[]
}
