import type { CarroParaTocar, VistaId } from './tipos'

interface Props extends CarroParaTocar {
  vista: VistaId
  onVista: (vista: VistaId) => void
}

/** Uma vista do carro de cada vez, com as partes que se tocam e os botões que a trocam. */
export function DesenhoDoCarro(_props: Props) {
  return null
}
