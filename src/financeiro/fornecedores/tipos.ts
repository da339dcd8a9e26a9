/*
 * Shape of a supplier record, in which only `id` and `nome` are mandatory, together with the list
 * of its payment fields. The `satisfies` clause ties that list to the interface: renaming
 * `chavePix` in one place only stops the build.
 */
import type { Dia } from '@/data/calendario/dias'

export interface ArquivoDaCertidao {
  url: string
  nome: string
  em: string
  caminho: string
}

/** Coleção `fornecedores`. */
export interface Fornecedor {
  id: string
  nome: string
  nomeFantasia?: string
  cnpj?: string
  categoriasIds?: string[]
  contatoNome?: string
  email?: string
  telefone?: string
  chavePix?: string
  banco?: string
  agencia?: string
  conta?: string
  prazoPagamentoDias?: number
  documentos?: { id: string; validade: Dia }[]
  documentosExigidos?: string[]
  certidoesArquivos?: Record<string, ArquivoDaCertidao>
  empresaId?: string
  observacao?: string
  ativo?: boolean
}

/** Não chegam a quem não vê dados bancários. */
export const DADOS_DE_PAGAMENTO = ['chavePix', 'banco', 'agencia', 'conta'] as const satisfies (keyof Fornecedor)[]
