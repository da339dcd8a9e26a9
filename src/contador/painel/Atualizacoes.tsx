/*
 * Renders a fixed empty state for the updates screen, with no reads of its own, and links to the
 * 'retencoes' screen instead.
 */
import { LinkDaArea, TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'

export const Atualizacoes = () => (
  <TelaDaCentral tela="atualizacoes">
    <VazioDaCentral
      titulo="Nenhuma atualização espera a sua decisão"
      acao={<LinkDaArea tela="retencoes">Ver o que a lei diz hoje</LinkDaArea>}
    >
      A plataforma ainda não envia as mudanças da lei para o contador decidir: continue a acompanhá-las pelas suas
      fontes.
    </VazioDaCentral>
  </TelaDaCentral>
)
