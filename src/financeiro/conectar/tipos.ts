import type { TransacaoDoExtrato } from '../conciliacao/casar/tipos'

export interface ContaNoBanco {
  idNoProvedor: string
  nome: string
  numero: string
  tipo: 'corrente' | 'cartao'
  saldoCentavos?: number
}

/** Coleção `bancos_conexoes`: um banco que autorizou a entrega diária do extrato. */
export interface ConexaoBancaria {
  id: string
  itemId: string
  instituicao: { nome: string }
  status: 'ativa' | 'conectando' | 'aguardando-usuario' | 'expirada' | 'erro'
  statusDetalhe?: string | null
  ultimoErro?: { mensagem: string } | null
  ultimaSincronizacaoEm?: string
  consentimentoExpiraEm?: string | null
  contas: { idNoProvedor: string; contaFinanceiraId: string }[]
}

/** Coleção `bancos_transacoes`. */
export interface TransacaoSincronizada extends TransacaoDoExtrato {
  id: string
  contaId: string
  conexaoId: string
  empresaId: string | null
  /** Quando o banco deixou de mostrá-la. */
  sumiuEm?: string
}

/** O banco que acabou de autorizar, com as contas por ligar às do sistema. */
export interface LigacaoPendente {
  conexaoId: string
  instituicao: { nome: string }
  contas: ContaNoBanco[]
}
