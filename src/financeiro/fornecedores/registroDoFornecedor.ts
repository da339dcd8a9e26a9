import { documentoFormatado, tipoDoDocumento } from '@/data/texto/documento'
import { DADOS_DE_PAGAMENTO, type Fornecedor } from './tipos'

export type RascunhoDoFornecedor = Partial<Omit<Fornecedor, 'id'>>

const TEXTOS = ['nomeFantasia', 'contatoNome', 'email', 'telefone', 'empresaId', 'observacao'] as const

/** Sempre com a mesma pontuação: é por ele que se acha de quem é uma conta. */
export const documentoParaGuardar = (digitado = ''): string =>
  tipoDoDocumento(digitado) ? documentoFormatado(digitado, 'PF').texto : digitado.trim()

/** Quem não vê os dados de pagamento não os manda de volta, vazios, por cima dos guardados. */
export function registroDoFornecedor(rascunho: RascunhoDoFornecedor, comPagamento: boolean): Omit<Fornecedor, 'id'> {
  const textos = [...TEXTOS, ...(comPagamento ? DADOS_DE_PAGAMENTO : [])]
  return {
    nome: rascunho.nome?.trim() ?? '',
    ...Object.fromEntries(textos.map(campo => [campo, rascunho[campo]?.trim() ?? ''])),
    cnpj: documentoParaGuardar(rascunho.cnpj),
    categoriasIds: rascunho.categoriasIds ?? [],
    prazoPagamentoDias: rascunho.prazoPagamentoDias || 0,
    documentos: rascunho.documentos?.filter(({ validade }) => validade) ?? [],
    documentosExigidos: rascunho.documentosExigidos ?? [],
    ativo: rascunho.ativo !== false,
  }
}
