/*
 * Puts the check-in panel inside the page frame and title.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { EventosCheckin } from './EventosCheckin'

export const EventoCheckinPage = () => (
  <Pagina>
    <TituloDaPagina />
    <EventosCheckin />
  </Pagina>
)
