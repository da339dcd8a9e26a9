import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { RondasEmAndamento } from './RondasEmAndamento'

export const AcompanhamentoAoVivoPage = () => (
  <Pagina>
    <TituloDaPagina />
    <RondasEmAndamento comMapa />
  </Pagina>
)
