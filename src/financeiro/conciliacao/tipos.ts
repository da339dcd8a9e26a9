import type { Dia } from '@/data/calendario/dias'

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
