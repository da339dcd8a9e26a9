import type { Dia } from '@/data/calendario/dias'

/** A marca que uma linha do extrato deixa no título que ela baixou ou confirmou. */
export interface CarimboDaConciliacao {
  fitid: string
  em: Dia
  memo: string
  contaId?: string
  /** `ajusteCentavos`: positivo é desconto; negativo, juros. */
  rateio?: { titulos: number; totalCentavos: number; parteCentavos: number; ajusteCentavos?: number }
  /** Como estava cada campo que a baixa mudou, para poder desfazê-la; nulo onde não havia nada. */
  antes?: Record<string, unknown>
  /** O título nasceu do que sobrou da linha, depois de ela pagar outros. */
  daSobra?: true
  /** A linha só confirmou a baixa que alguém tinha lançado neste dia. */
  baixaEm?: Dia
}

export interface MarcasDaConciliacao {
  conciliacao?: CarimboDaConciliacao
  conciliacoesAnteriores?: CarimboDaConciliacao[]
  /** Os meses das linhas que já o carimbaram. */
  mesesConciliados?: string[]
  criadoPelaLinha?: string
}

/** Coleção `extratos_importados`: um arquivo do banco. Excluir é marcar. */
export interface ExtratoImportado {
  id: string
  contaId: string
  contaApelido: string
  empresaId: string | null
  nomeArquivo: string
  tamanhoBytes: number
  hash: string
  arquivoUrl: string
  arquivoPath: string
  transacoes: number
  de: Dia | null
  ate: Dia | null
  /** O arquivo traz várias contas: este registro é só desta. */
  contaNoArquivo?: string
  importadoPor: string
  importadoPorEmail: string
  importadoPorUid: string
  importadoEm: string
  bancoNome: string
  agencia: string
  contaNumero: string
  observacao?: string
  pdfUrl?: string
  pdfPath?: string
  pdfNome?: string
  excluido?: { porNome: string; porUid: string; em: string; motivo: string }
}
