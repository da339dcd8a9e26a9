/*
 * Makes new blocks by type and the blank template from which a new document starts. Each block
 * gets its own id at creation. Fields in double braces stay as plain text here and receive their
 * values when a document is issued.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { BlocoDoModelo, ModeloDeDocumento, TipoDeBloco } from './modelo'

export const LOCAL_E_DATA = '{{empresa.cidade}}, {{hoje.extenso}}.'
export const LADO_DA_EMPRESA = { nome: '{{empresa.nome}}', detalhe: 'CNPJ {{empresa.cnpj}}' }

export function blocoNovoDoModelo(tipo: TipoDeBloco): BlocoDoModelo {
  const id = novoId()
  switch (tipo) {
    case 'titulo':
      return { id, tipo, texto: 'Título' }
    case 'texto':
    case 'destaque':
      return { id, tipo, texto: '' }
    case 'clausula':
      return { id, tipo, titulo: 'Objeto', texto: '' }
    case 'lista':
      return { id, tipo, itens: [''] }
    case 'quadro':
      return { id, tipo, linhas: [{ rotulo: '', valor: '' }] }
    case 'assinaturas':
      // Starts with the company name alone; the blank template uses the whole LADO_DA_EMPRESA,
      // with the CNPJ line.
      return { id, tipo, lados: [{ nome: LADO_DA_EMPRESA.nome }] }
    case 'espaco':
      return { id, tipo, alturaMm: 8 }
    default:
      return { id, tipo: 'quebra' }
  }
}

/**
 * A function, so that each call has new ids and arrays. The LADO_DA_EMPRESA object is still shared
 * between calls, so change a signature by copying it, not in place.
 */
export const modeloDeDocumentoEmBranco = (nome = 'Documento sem nome'): ModeloDeDocumento => ({
  nome,
  descricao: '',
  tipo: 'outro',
  setor: 'Geral',
  titulo: nome,
  alvo: 'nenhum',
  blocos: [
    { id: novoId(), tipo: 'texto', texto: '' },
    { id: novoId(), tipo: 'texto', texto: LOCAL_E_DATA },
    { id: novoId(), tipo: 'assinaturas', lados: [LADO_DA_EMPRESA] },
  ],
  campos: [],
  empresaId: null,
  vias: 1,
  rodape: '',
  situacao: 'rascunho',
  referencia: null,
})
