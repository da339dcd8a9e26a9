import { Selo } from '@/data/ui/avisos/Selo'
import { ROTULOS_DA_SITUACAO, TOM_DA_SITUACAO } from './situacoes'
import type { LadoDoSuporte, SituacaoDoPedido } from './tipos'

interface Props {
  situacao: SituacaoDoPedido
  lado: LadoDoSuporte
}

/** Uma situação que esta versão da página ainda não conhece aparece com a própria chave. */
export const EtiquetaDaSituacao = ({ situacao, lado }: Props) => (
  <Selo tom={TOM_DA_SITUACAO[situacao] ?? 'neutro'}>{ROTULOS_DA_SITUACAO[lado][situacao] ?? situacao}</Selo>
)
