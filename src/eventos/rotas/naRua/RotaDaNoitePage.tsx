/*
 * Wraps RotaDaNoiteNoApp in the page layout and title; data and actions are handled inside it.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { RotaDaNoiteNoApp } from './RotaDaNoiteNoApp'

export const RotaDaNoitePage = () => (
  <Pagina>
    <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
      <TituloDaPagina titulo="Rota da noite" />
      <RotaDaNoiteNoApp />
    </div>
  </Pagina>
)
