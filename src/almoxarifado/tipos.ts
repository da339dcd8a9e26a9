import type { Dia } from '@/data/calendario/dias'

export type TipoDePosse = 'posto' | 'pessoa' | 'almoxarifado' | 'terceiro'

/** Coleção `ativos`: um bem com etiqueta. Quem o tem e em que estado sai dos eventos dele, no servidor. */
export interface Ativo {
  id: string
  patrimonio: string
  categoria: string
  marca?: string
  modelo?: string
  estado?: 'em-uso' | 'disponivel' | 'manutencao' | 'transito' | 'extraviado' | 'baixado'
  posseTipo?: TipoDePosse
  posseId?: string | null
  posseNome?: string
  /** Ausente vale o mesmo que "empresa". */
  propriedade?: 'empresa' | 'cliente' | 'locado'
  valorAquisicaoCentavos?: number
  dataAquisicao?: Dia
  baixadoEm?: string
  demo?: boolean
}
