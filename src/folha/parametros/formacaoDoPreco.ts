import type { ParametrosDeRisco } from '../adicionais/adicionaisDeRisco'
import type { ParametrosNoturno } from '../adicionais/adicionalNoturno'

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
