import type { alertasDaLeitura, rotulosDaConfianca, situacoesDaExecucao } from '@/contador/valores/agente'
import type { DimensoesDaLinha } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'

/** "R$ 1.621,00 (mil seiscentos e…)": a nota do fim só fica se tem um número, que pode ser o que importa. */
export const semNotaNoFim = (texto: string): string => texto.replace(/\s*\([^()\d]*\)\s*$/, '')

export interface PropostaDaLeitura {
  chave: string
  dimensoes: DimensoesDaLinha
  valorTexto: string
  vigencia: { inicio: Dia | null; fim: Dia | null }
  norma: string
  dispositivo: string
  /** O pedaço da página de onde saiu o valor. */
  trecho: string
  confianca: keyof typeof rotulosDaConfianca
  alertas: (keyof typeof alertasDaLeitura)[]
  publicacaoId?: string
}

/** Coleção `fiscal_global_extracoes`. */
export interface LeituraDaFonte {
  id: string
  situacao: 'a_conferir' | 'publicada' | 'dispensada' | 'fonte_retirada'
  lidaEm: string
  url: string
  origemId: string
  propostas: PropostaDaLeitura[]
}

export interface FonteDaExecucao {
  url: string
  situacao: keyof typeof situacoesDaExecucao
  /** As palavras da recusa ou da falha. */
  detalhe?: string
}

/** Coleção `fiscal_global_execucoes`. */
export interface ExecucaoDoAgente {
  id: string
  criadaEm: string
  fontes: FonteDaExecucao[]
  entrada: number
  saida: number
}
