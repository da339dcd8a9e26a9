import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const TITULO = 'A operação de hoje'

export function CartaoOperacaoCompleta() {
  const { aoVivo, leitura } = usePainel()
  if (!aoVivo) return <CartaoSemLeitura titulo={TITULO} leitura={leitura} />
  if (aoVivo.postosComLacuna.length) return null
  const { bateram, esperadosAteAgora } = aoVivo.geral
  return (
    <MolduraDoCartao titulo={TITULO} tom="bom">
      <LinhaDeTudoCerto>
        Todos os postos completos —{' '}
        <b>
          {bateram}/{esperadosAteAgora}
        </b>{' '}
        bateram ponto.
      </LinhaDeTudoCerto>
    </MolduraDoCartao>
  )
}
