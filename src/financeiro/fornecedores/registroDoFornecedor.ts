import { DADOS_DE_PAGAMENTO, type Fornecedor } from './tipos'

export type RascunhoDoFornecedor = Partial<Omit<Fornecedor, 'id'>>

const TEXTOS = ['nomeFantasia', 'cnpj', 'contatoNome', 'email', 'telefone', 'empresaId', 'observacao'] as const

/** Quem não vê os dados de pagamento não os manda de volta, vazios, por cima dos guardados. */
export function registroDoFornecedor(rascunho: RascunhoDoFornecedor, comPagamento: boolean): Omit<Fornecedor, 'id'> {
  const textos = [...TEXTOS, ...(comPagamento ? DADOS_DE_PAGAMENTO : [])]
  return {
    nome: rascunho.nome?.trim() ?? '',
    ...Object.fromEntries(textos.map(campo => [campo, rascunho[campo]?.trim() ?? ''])),
    categoriasIds: rascunho.categoriasIds ?? [],
    prazoPagamentoDias: rascunho.prazoPagamentoDias || 0,
    documentos: rascunho.documentos?.filter(({ validade }) => validade) ?? [],
    documentosExigidos: rascunho.documentosExigidos ?? [],
    ativo: rascunho.ativo !== false,
  }
}
