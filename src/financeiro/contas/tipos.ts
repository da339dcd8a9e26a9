import type { Dia } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'

export interface SaldoDaConta {
  valorCentavos: number
  em: Dia
  origem: 'digitado' | 'ofx' | 'api' | 'caixa'
  /** O saldo que se conhecia antes de uma transferência levar este adiante: uma baixa lançada depois ainda conta sobre ele. */
  conhecido?: Omit<SaldoDaConta, 'conhecido'> | null
}

/** O último que o banco, ou alguém, disse. É dele que as contas partem. */
export const saldoConhecido = (saldo: SaldoDaConta): SaldoDaConta => saldo.conhecido ?? saldo

/** Coleção `contas_financeiras`: uma conta de banco, um cartão ou um caixa em dinheiro. */
export interface ContaFinanceira extends ComPassado {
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
  /** O último que alguém digitou, e que o número do banco, de um dia posterior, substituiu. */
  saldoDigitado?: SaldoDaConta | null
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

/**
 * O número do banco no lugar do saldo da conta. O digitado num dia anterior continua a contar: um saldo só concorda sempre
 * consigo mesmo, e é entre dois que se vê o dinheiro que andou sem lançamento.
 */
export function comOSaldoDoBanco(
  { saldo }: Pick<ContaFinanceira, 'saldo'>,
  doBanco: SaldoDaConta,
): Pick<ContaFinanceira, 'saldo' | 'saldoDigitado'> {
  const antes = saldo && saldoConhecido(saldo)
  // Zero é também o saldo com que nasce a conta de quem não escreveu nenhum.
  if (antes?.origem !== 'digitado' || !antes.valorCentavos || antes.em >= doBanco.em) return { saldo: doBanco }
  const { valorCentavos, em, origem } = antes
  return { saldo: doBanco, saldoDigitado: { valorCentavos, em, origem } }
}

export const ehCaixa = (conta: Pick<ContaFinanceira, 'tipo'> | null | undefined): boolean => conta?.tipo === 'caixinha'

export const IMPORTADO_NO_CAIXA =
  'Uma linha importada não passa por um caixa em dinheiro: o saldo dele sai dos movimentos.'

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
  /** A da conta de onde o dinheiro saiu, que fica na trilha. */
  empresaId?: string
  /** As das duas contas: quem alcança uma delas vê a transferência, que mexe no seu saldo. */
  empresasDasContas?: string[]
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

type Ponta = { id: string; empresaId?: string | null }

export const pontasDaTransferencia = (origem: Ponta, destino: Ponta) => ({
  deContaId: origem.id,
  paraContaId: destino.id,
  empresaId: origem.empresaId ?? '',
  empresasDasContas: [origem.empresaId ?? '', destino.empresaId ?? ''],
})
