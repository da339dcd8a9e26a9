import type { Dia } from '@/data/calendario/dias'
import type { ResumoDoPedido } from '../caixa/caixa'

export const rotulosDasDecisoes = {
  aprovado: 'Aprovado',
  nivel1: 'Aprovado no 1º nível',
  recusado: 'Recusado',
  devolvido: 'Devolvido para correção',
  cancelado: 'Cancelado',
  saiu: 'Saiu da fila',
} as const

export const rotulosDosCanais = {
  app: 'Aplicativo',
  'web-celular': 'Navegador no celular',
  'web-computador': 'Navegador no computador',
  sistema: 'Automático (sistema)',
  'nao-registrado': 'Não registrado',
} as const

export interface Desfecho {
  decisao: keyof typeof rotulosDasDecisoes
  porUid?: string | null
  porNome?: string | null
  motivo?: string | null
}

/** Coleção `aprovacoes_decisoes`: só o servidor grava, e nada nela muda depois. */
export interface DecisaoDeAprovacao extends ResumoDoPedido, Desfecho {
  id: string
  em: string
  dia: Dia
  canal: keyof typeof rotulosDosCanais
  esperaHoras?: number | null
  /** O ausente com cujos direitos um substituto decidiu. */
  noLugarDe?: string
}
