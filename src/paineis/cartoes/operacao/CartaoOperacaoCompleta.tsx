import { antesDaPrimeiraEntrada } from '@/ponto/conferir/presenca/resumoDaPresenca'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const TITULO = 'A operação de hoje'

export function CartaoOperacaoCompleta() {
  const { aoVivo, leitura, escalas } = usePainel()
  // Quase sempre falta alguém, e não há faixa: à espera dela, tudo o que está embaixo subiria depois de já se ver.
  if (!aoVivo) return leitura.erro ? <CartaoSemLeitura titulo={TITULO} leitura={leitura} /> : null
  if (!aoVivo.completo || antesDaPrimeiraEntrada(aoVivo.geral)) return null
  const { bateram, esperadosAteAgora } = aoVivo.geral
  // Sem escala nenhuma não há posto por completar: "Presença agora" diz porquê.
  if (!esperadosAteAgora && !escalas.some(({ status }) => status === 'Ativo')) return null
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
