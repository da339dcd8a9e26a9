import type { Dia } from '@/data/calendario/dias'

export interface PessoaDoLote {
  funcionarioId: string
  nome: string
  dias: number
  /** Só numa importação. */
  batidas?: number
}

export interface ArquivoDoLote {
  nome: string
  tamanho: number
  sha256: string
  origem: 'afd' | 'planilha'
  leiaute?: string
  empregador?: string
}

/** Coleção `pontos_lotes`: uma presença dada a um grupo, ou um arquivo de batidas. Só o servidor grava, e nunca apaga. */
export interface LoteDePonto {
  id: string
  tipo: 'externo' | 'importacao'
  inicio: Dia
  fim: Dia
  motivo: string
  /** O grupo escolhido, ou o arquivo, em palavras. */
  filtro: string
  pessoas: PessoaDoLote[]
  /** Dias, ou batidas. Menos gravados que previstos: a gravação parou no meio, ou parte já existia. */
  previstos: number
  gravados: number
  arquivo?: ArquivoDoLote
  porUid: string
  porNome: string
  em: string
  desfeito?: LoteDesfeito
}

export interface LoteDesfeito {
  porUid: string
  porNome: string
  em: string
  motivo: string
  /** Falso: sobrou algo do lote, e ele ainda se pode desfazer de novo. */
  inteiro: boolean
  avisos: string[]
  /** Só enquanto há pessoas por desfazer: vão pela ordem dos ids. */
  parouEm?: { ultima: string; faltam: number }
}
