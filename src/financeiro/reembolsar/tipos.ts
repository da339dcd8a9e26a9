import type { Dia } from '@/data/calendario/dias'

/** Coleção `despesas_campo`: o que alguém gastou do próprio bolso, na rua. */
export interface DespesaDeCampo {
  id: string
  porUid: string
  porNome: string
  /** Estes dois são do servidor: `empresaDeQuemGastou` os lê. */
  empresaId?: string
  empresaDaPessoa?: string | null
  em: string
  data: Dia
  valorCentavos: number
  tipo: string
  categoriaId: string
  postoId: string | null
  postoNome: string | null
  descricao: string
  geo: { lat: number; lng: number } | null
  qtdFotos: number
  situacao: 'pendente' | 'aprovada' | 'recusada' | 'cancelada'
  canceladaEm?: string
  decididaEm?: string
  decididaPor?: string
  decididaPorUid?: string
  despesaId?: string | null
  motivoRecusa?: string | null
  /** Depois de aprovado, o financeiro tirou a conta do Contas a Pagar. */
  reembolsoCancelado?: boolean
}

/** Coleção `despesas_campo_fotos`. */
export interface FotoDaDespesaDeCampo {
  id: string
  despesaCampoId: string
  dataUrl: string
  em: string
  porUid: string
  porNome: string
}
