import type { Instante } from '../../comum/valores'

/** As fichas dos arquivos: uma coleção por ambiente, que nenhuma regra de acesso abre. */
export const GUARDADOS = 'arquivos_guardados'
export const INDICES_DOS_ARQUIVOS = { [GUARDADOS]: [['caminho']], [`/${GUARDADOS}`]: [['caminho']] }

export interface ArquivoGuardado {
  caminho: string
  tamanho: number
  tipo: string
  /** Pode abrir dentro da página; o resto só se baixa. */
  abreNaPagina: boolean
  /** O nome dos bytes no disco: muda a cada envio, e com ele os endereços assinados. */
  versao: string
  /** O SHA-256 dos bytes. */
  resumo?: string
  criadoEm: Instante
  porUid: string | null
  /** Achado fora das coleções que a pasta declara: a varredura não o procura mais. */
  usadoPorOutros?: true
}
