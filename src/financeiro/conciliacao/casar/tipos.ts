import type { Dia } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'

export interface TransacaoDoExtrato {
  fitid: string
  data: Dia
  /** Positivo entra, negativo sai. */
  valorCentavos: number
  memo: string
  tipo: string
  documento?: string
}

export interface Extrato {
  transacoes: TransacaoDoExtrato[]
  saldoCentavos: number | null
  saldoEm: Dia | null
  banco?: string
  conta?: string
  de: Dia | null
  ate: Dia | null
  avisos: string[]
}

export type LadoDoTitulo = 'fatura' | 'despesa'
export type ColecaoDoTitulo = 'faturas' | 'despesas' | 'eventos_faturas' | 'eventos_remessas'
/** O que uma linha do banco paga. Guarda-se só o registro: o lado é o da coleção dele. */
export type Titulo = { lado: 'fatura'; registro: Fatura } | { lado: 'despesa'; registro: Despesa }
export type TituloAPagar = Extract<Titulo, { lado: 'despesa' }>

export interface Titulos {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
}

/** Os ids dos títulos de quem uma linha do banco nomeia, do mais certo ao menos. */
export type DeQuemANomeia = (
  linha: Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>,
) => readonly ReadonlySet<string>[]

export interface TituloDoFeito {
  colecao: ColecaoDoTitulo
  id: string
  descricao: string
  criado?: true
}

export type AcaoDoFeito =
  | 'par'
  | 'conjunto'
  | 'despesa-criada'
  | 'recebimento-criado'
  | 'transferencia'
  | 'ignorada'
  /** Já estava conciliada quando entrou. */
  | 'anterior'
  /** Foi conciliada em outra tela. */
  | 'fora'

export interface OQueSeFez {
  acao: AcaoDoFeito
  titulos: TituloDoFeito[]
  titulosOmitidos?: number
  motivo?: string
  transferencia?: { id: string; criada: boolean; ponta: 'de' | 'para'; outraContaId: string; outraContaApelido: string }
}

/** Quem e quando. */
export interface Ato {
  porNome: string
  porUid: string | null
  em: string
}

export type Feito = OQueSeFez & Ato

export type EstadoDaLinha = 'pendente' | 'conciliada' | 'criada' | 'ignorada'

export interface LinhaDoExtrato extends TransacaoDoExtrato {
  estado: EstadoDaLinha
  feito: Feito | null
  historico: { tipo: 'feito' | 'desfeito'; acao: AcaoDoFeito; porNome: string; em: string; motivo?: string }[]
  /** Pode ser um movimento já conciliado, que o banco mandou de novo com outra data. */
  alerta?: { tipo: 'possivel-mesma'; titulos: TituloDoFeito[]; data: Dia }
}

/** Coleção `conciliacoes_lotes`: uma ação regrava um lote, e não o extrato inteiro. */
export interface LoteDaConciliacao {
  id: string
  sessaoId: string
  n: number
  linhas: LinhaDoExtrato[]
}

export interface Contagem {
  total: number
  pendentes: number
  conciliadas: number
  criadas: number
  ignoradas: number
  valorPendenteCentavos: number
  entradasPendentesCentavos: number
  saidasPendentesCentavos: number
}

export interface ArquivoDaSessao {
  hash: string
  nome: string
  extratoId: string
  excluido?: { porNome: string; em: string; motivo: string }
}

export interface ContaDoExtrato {
  contaId: string
  empresaId: string | null
  contaApelido: string
  bancoNome: string | null
  agencia: string | null
  contaNumero: string | null
}

/** Coleção `conciliacoes`: a fila de uma conta, com as linhas de um ou mais arquivos. */
export interface SessaoDeConciliacao extends Contagem, ContaDoExtrato {
  id: string
  estado: 'aberta' | 'concluida' | 'encerrada'
  lotes: Record<string, Contagem>
  qtdLotes: number
  arquivos: ArquivoDaSessao[]
  de: Dia | null
  ate: Dia | null
  saldoCentavos: number | null
  saldoEm: Dia | null
  ofxBanco: string | null
  ofxConta: string | null
  criadaEm: string
  ultimaAcaoEm: string
  ultimaAcaoPor: string
  ultimaAcaoPorUid: string | null
  concluidaEm: string | null
  encerrada?: Ato & { motivo: string }
  presenca?: Record<string, { nome: string; em: string }>
}

/** A linha de uma conciliação salva, ou a de um arquivo que só está na tela. */
export type AlvoDaLinha =
  { sessaoId: string; loteId: string; fitid: string } | { contaId: string | null; transacao: TransacaoDoExtrato }

export interface RespostaDaLinha {
  avisos: string[]
  concluiu: boolean
  desfeito?: { titulos: number; reverteu: boolean; transferencia?: 'cancelada' | 'desligada' }
}
