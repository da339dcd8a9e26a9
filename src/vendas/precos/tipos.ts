import type { ItemDeEstrutura } from '@/faturamento/tipos'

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
  /** Quantos postos iguais a linha tem. Falta quando se pediram pessoas: é um só. */
  postos?: number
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
