/*
 * The integrations page: a title and subtitle above PainelDasIntegracoes, which does the reading
 * and the changes.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { PainelDasIntegracoes } from './PainelDasIntegracoes'

export const IntegracoesAssinaturas = () => (
  <Pagina>
    <TituloDaPagina
      titulo="Integrações"
      subtitulo="API e webhooks: para o sistema de outra empresa criar documentos e saber, na hora, quando foram assinados."
    />
    <PainelDasIntegracoes />
  </Pagina>
)
