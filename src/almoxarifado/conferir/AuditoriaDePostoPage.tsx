/*
 * Puts the audit panel inside the standard page frame, under the page title.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { PainelAuditoria } from './PainelAuditoria'

export const AuditoriaDePostoPage = () => (
  <Pagina>
    <TituloDaPagina />
    <PainelAuditoria />
  </Pagina>
)
