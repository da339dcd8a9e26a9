import type { LayoutDeSlide, SlideDoDeck } from '../../apresentacao/tipos'

/** Um slide como sai da galeria, com o conteúdo de exemplo do layout. */
export const slideDeAmostra = ({ id, exemplo }: LayoutDeSlide, variante: string): SlideDoDeck => ({
  id: `g-${id}-${variante}`,
  layout: id,
  variante,
  espacos: exemplo(),
  livres: [],
  fundo: { t: 'tema' },
  oculto: false,
  notas: '',
})
