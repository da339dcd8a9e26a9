import type { Dia } from '@/data/calendario/dias'

export interface SaldoDaConta {
  valorCentavos: number
  em: Dia
  origem: 'digitado' | 'ofx' | 'api' | 'caixa'
}

/** Coleção `contas_financeiras`: uma conta de banco, um cartão ou um caixa em dinheiro. */
export interface ContaFinanceira {
  id: string
  apelido: string
  tipo?: 'corrente' | 'cartao' | 'caixinha'
  banco?: string
  agencia?: string
  conta?: string
  /** Sem empresa, conta como da mesma empresa que qualquer outra. */
  empresaId?: string
  /** As faturas da empresa saem com o Pix e os dados desta conta. */
  recebimentoPadrao?: boolean
  chavePix?: string
  pixCidade?: string
  entraNoCaixa?: boolean
  /** Ausente é ativa. */
  ativo?: boolean
  observacao?: string
  saldo?: SaldoDaConta
  regraExtrato?: { prazoDiasUteis?: number }
  conciliadoAte?: Dia
  conciliadoPor?: string
  conciliadoEm?: string
  conciliacaoAbertaId?: string
  ofxAcctId?: string
  ofxBankId?: string
  origemDados?: 'api' | 'ofx'
  conexaoId?: string
  contaNoProvedor?: string
}
