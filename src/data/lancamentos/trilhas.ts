export type ColecaoDeLancamentos = 'despesas' | 'faturas'

interface Ato {
  em: string
  por: string
  motivo: string
}

export interface Exclusao<Status extends string = string, Uid = string | null> extends Ato {
  porUid: Uid
  statusAnterior: Status
  /** Só na fatura, que perde o cliente enquanto está na lixeira. */
  clienteId?: string | null
}

/** Os valores já vêm escritos como se leem: um nome, e não um id. */
export interface Mudanca {
  campo: string
  de: string
  para: string
}

export interface Correcao extends Ato {
  mudancas: Mudanca[]
}

export interface Restauracao {
  em: string
  por: string
  motivoDaExclusao: string
}

/** O que uma conta a pagar e uma fatura guardam do que lhes aconteceu. */
export interface LancamentoComTrilhas {
  criadoEm?: unknown
  criadoPor?: string
  origem?: string
  beneficioPedido?: object
  numero?: string
  correcoes?: Correcao[]
  estornos?: (Ato & { valorPagoCentavos?: number })[]
  cancelamento?: Ato
  canceladaEm?: string | null
  canceladaPor?: string | null
  exclusao?: Exclusao | null
  restauracoes?: Restauracao[]
}

export interface EntradaDoHistorico {
  tipo: 'criacao' | 'correcao' | 'estorno' | 'cancelamento' | 'exclusao' | 'restauracao'
  titulo: string
  por: string
  em: string
  mudancas?: Mudanca[]
  motivo?: string
}

/** Coleção `financeiro_apagados`: o que fica de um lançamento apagado de vez. */
export interface RegistroDeApagamento {
  colecao: ColecaoDeLancamentos
  doc: { id: string; descricao?: string; valorCentavos: number }
  contraparte: string
  apagadoPor: string
  motivo: string
  quemUid: string
  apagadoEm: string
}
