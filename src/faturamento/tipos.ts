import type { Dia, Mes } from '@/data/calendario/dias'
import type { LinhaPrevista } from '@/escalas/tipos'

/** Um lugar em que o contrato é cumprido. */
export interface EnderecoDoContrato {
  postoId?: string
  postoNome?: string
  /** O serviço fiscal deste lugar, quando não é o do contrato. */
  servicoId?: string
  apelido?: string
  logradouro?: string
  numero?: string
  complemento?: string
  bairro?: string
  cidade?: string
  uf?: string
  cep?: string
}

/** Coleção `contratos`. */
export interface Contrato {
  id: string
  numero: string
  clienteId: string
  /** A empresa do grupo que o cumpre e fatura. */
  empresaId?: string
  descricao?: string
  status?: 'Ativo' | 'Suspenso' | 'Encerrado'
  valorMensalCentavos?: number
  diaVencimento?: number
  vigenciaInicio?: Dia
  /** Vazio: sem prazo final. */
  vigenciaFim?: Dia | ''
  reajusteIndice?: string
  funcoes?: LinhaPrevista[]
  enderecos?: EnderecoDoContrato[]
  retencoes?: { familia?: string }
  fiscal?: { servicoId?: string }
}

export interface ItemDeRetencao {
  id: 'inss' | 'pcc' | 'irrf' | 'iss'
  rotulo: string
  pct: number
  baseCentavos: number
  valorCentavos: number
}

/** O que se retém de um bruto. */
export interface RetencoesDaFatura {
  brutoCentavos: number
  totalRetidoCentavos: number
  liquidoCentavos: number
  creditoInssCentavos: number
  itens: ItemDeRetencao[]
}

export type SituacaoDaFatura = 'Prevista' | 'Emitida' | 'Paga' | 'Cancelada'

/** Coleção `faturas`. */
export interface Fatura {
  id: string
  /** Vazio enquanto é só prevista. */
  numero?: string
  status: SituacaoDaFatura
  clienteId: string
  /** Sem ela, vale a do contrato. */
  empresaId?: string
  contratoId?: string
  postoId?: string
  eventoIds?: string[]
  descricao?: string
  competencia?: Mes
  dataEmissao?: Dia
  dataVencimento?: Dia
  valorCentavos: number
  retencoes?: RetencoesDaFatura
  retencoesNoPagamento?: RetencoesDaFatura
  retencoesInformadas?: RetencoesDaFatura
  /** A nota emitida fora do sistema. */
  numeroNotaFiscal?: string
  serieNotaFiscal?: string
  dataNotaFiscal?: Dia
}

/** Coleção `notas_fiscais`: uma por tentativa de emissão. */
export interface NotaFiscalServico {
  id: string
  faturaId: string
  ambiente: 'producao' | 'homologacao'
  situacao: string
  numeroNfse?: string
  serie?: string
  dhEmi?: string
  autorizadaEm?: string
  valores?: { servicoCentavos?: number }
}

export interface ServicoFiscal {
  id: string
  nome: string
  itemLc116?: string
  nbs?: string
  /** Uma chave da Tabela 06 da EFD-Reinf; sem ela, decide o item da LC 116. */
  tipoServicoReinf?: string
}

/** O documento `config/servicos_fiscais`. */
export interface ServicosFiscais {
  servicos?: ServicoFiscal[]
}
