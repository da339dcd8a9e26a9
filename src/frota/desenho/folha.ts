import type { MarcasDoCarro } from './tipos'

export interface OpcoesDaFolha extends Partial<MarcasDoCarro> {
  titulos?: boolean
  /** Para o papel que se preenche à mão. */
  emBranco?: boolean
  larguraCss?: string
  escolhida?: string | null
}

/** As cinco vistas do carro numa imagem só, como texto SVG: serve às telas e aos papéis. */
export function folhaDoDesenho(_opcoes: OpcoesDaFolha = {}): string {
  return ''
}
