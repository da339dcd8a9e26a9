/*
 * Places RotaDaNoiteNoApp in a page frame under its title, adding no state of its own.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { RotaDaNoiteNoApp } from './RotaDaNoiteNoApp'

export const RotaDaNoitePage = () => (
  <Pagina>
    <TituloDaPagina titulo="Rota da noite" />
    <RotaDaNoiteNoApp />
  </Pagina>
)
