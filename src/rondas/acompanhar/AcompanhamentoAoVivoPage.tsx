/*
 * Shows the rounds in progress, with a map, under a title that carries the report button.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { BotaoDoRelatorio } from '../baseamento/BotaoDoRelatorio'
import { RondasEmAndamento } from './RondasEmAndamento'

export const AcompanhamentoAoVivoPage = () => (
  <Pagina>
    <TituloDaPagina acoes={<BotaoDoRelatorio />} />
    <RondasEmAndamento comMapa />
  </Pagina>
)
