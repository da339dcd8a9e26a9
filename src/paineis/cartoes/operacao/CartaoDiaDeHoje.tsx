/*
 * Draws today's attendance as a ring chart, from the live totals the panel already holds. People
 * are split into on time, late, missing and still awaited, with the number expected in the centre.
 * Without live data the card shows the reading state instead.
 */
import { corDoTom } from '@/data/ui/graficos/estiloDoGrafico'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import { faixasDaPresenca } from '@/ponto/conferir/presenca/resumoDaPresenca'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const TITULO = 'O dia de hoje'

export function CartaoDiaDeHoje() {
  const { aoVivo, leitura, estilo } = usePainel()
  if (!aoVivo) return <CartaoSemLeitura titulo={TITULO} leitura={leitura} />
  const { noHorario, chegaramAtrasados, faltando, aguardando } = faixasDaPresenca(aoVivo.geral)
  // Empty groups are removed, so 8 on time, 0 late, 1 missing and 0 awaited give two slices. If no
  // group has anyone, nothing remains to draw and the card is hidden.
  const fatias = [
    { rotulo: 'no horário', valor: noHorario, cor: corDoTom('bom', estilo) },
    { rotulo: 'chegaram atrasados', valor: chegaramAtrasados, cor: corDoTom('atencao', estilo) },
    { rotulo: 'faltando', valor: faltando, cor: corDoTom('ruim', estilo) },
    { rotulo: 'aguardando', valor: aguardando, cor: corDoTom('neutro', estilo) },
  ].filter(({ valor }) => valor > 0)
  if (!fatias.length) return null
  const { esperados } = aoVivo.geral
  return (
    <MolduraDoCartao titulo={TITULO} rodape={`${esperados} pessoas esperadas`}>
      <RoscaDoPainel fatias={fatias} rotuloCentro={String(esperados)} estilo={estilo} />
    </MolduraDoCartao>
  )
}
