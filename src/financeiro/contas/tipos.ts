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
  conciliacaoAbertaId?: string | null
  /** As linhas do extrato ignoradas de vez, ou registradas como transferência. */
  fitidsIgnorados?: string[]
  ignoradosComProva?: string[]
  ignoradosComMotivo?: { fitid: string; motivo: string; por: string; em: Dia }[]
  ofxAcctId?: string
  ofxBankId?: string
  origemDados?: 'api' | 'ofx'
  conexaoId?: string
  contaNoProvedor?: string
}

export const ehCaixa = (conta: Pick<ContaFinanceira, 'tipo'> | null | undefined): boolean => conta?.tipo === 'caixinha'

/** A linha do extrato ligada a uma ponta da transferência. */
export interface PontaConciliada {
  fitid: string
  em: Dia
  por: string
}

/** Coleção `transferencias`: dinheiro entre duas contas da casa, registrado uma vez só. Desfazer é cancelar. */
export interface Transferencia {
  id: string
  deContaId: string
  paraContaId: string
  /** A da conta de onde o dinheiro saiu: é por ela que se limita quem vê. */
  empresaId?: string
  valorCentavos: number
  em: Dia
  descricao: string
  origem: 'conciliacao' | 'contas' | 'caixa'
  criadoPor?: string
  criadoEm: string
  conciliacaoDe?: PontaConciliada | null
  conciliacaoPara?: PontaConciliada | null
  criadaPeloFitid?: string
  criadaNaConta?: string
  entreEmpresas?: boolean
  empresaDeId?: string
  empresaParaId?: string
  canceladaEm?: string
  canceladaPor?: string
}
