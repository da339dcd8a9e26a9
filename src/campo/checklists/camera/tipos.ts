import type { PosicaoDoAparelho } from '@/data/mapa/posicao'

export interface VideoGravado {
  /** "data:video/mp4;base64,…" ou "data:video/webm;base64,…" */
  dataUrl: string
  comSom: boolean
}

export interface PropsDaCameraDeCampo {
  titulo: string
  /** O lugar que vai escrito no carimbo. */
  local: string
  /** Mais uma linha do carimbo: "Supervisor: Ana". */
  extra?: string
  /** A hora do carimbo até os segundos. */
  comSegundos?: boolean
  /** A posição a carimbar, se já se sabe. */
  obterGeo: () => PosicaoDoAparelho | null
  /** Quantas fotos cabem nesta leva. */
  maximo: number
  /** Recebe as fotos já carimbadas, como "data:image/jpeg;…"; quem chama fecha a câmera. */
  aoTerminar: (fotos: string[]) => void
  /** Com ele, a câmera também grava um vídeo. */
  aoFilmar?: (video: VideoGravado) => void
  aoFechar: () => void
}
