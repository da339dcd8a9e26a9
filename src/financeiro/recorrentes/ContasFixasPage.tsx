/*
 * Shows the recurring bills in the page frame, without tabs.
 */
import { Pagina } from '@/data/ui/pagina/Pagina'
import { ContasRecorrentes } from './ContasRecorrentes'

export const ContasFixasPage = () => (
  <Pagina>
    <ContasRecorrentes />
  </Pagina>
)
