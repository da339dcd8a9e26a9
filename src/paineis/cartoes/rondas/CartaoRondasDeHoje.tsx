/*
 * Draws today's programmed rounds as horizontal bars, one for each outcome. useVoltasDoRecorte
 * supplies rounds and executions, resumoDasVoltas turns them into counts at the panel's current
 * time, and the counts above zero are paged and drawn.
 */
import { Route } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { resumoDasVoltas } from '@/rondas/programar/rondaProgramacao'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useVoltasDoRecorte } from './useRondasDoRecorte'

export function CartaoRondasDeHoje() {
  const { agora, estilo } = usePainel()
  const { voltas, leitura, motivo } = useVoltasDoRecorte()
  // voltas is null while the reading is loading or has failed, so this must come before the zero
  // check below; otherwise an unread day would look like a day without rounds.
  if (!voltas) return <CartaoSemLeitura titulo="Rondas de hoje" icone={<Route />} leitura={leitura} motivo={motivo} />
  const resumo = resumoDasVoltas(voltas.rondas, voltas.execucoes, agora)
  const { rondas, previstas, concluidas, emAndamento, incompletas, naoRealizadas, futuras, aguardando } = resumo
  if (!previstas) return null
  // Neither group is charged to anyone yet, so both share one neutral bar: 3 futuras and 1
  // aguardando give 4 "a fazer", and the footer repeats that 4.
  const porFazer = futuras + aguardando
  // This order is the order on screen. Zero rows are dropped later, but the scale remains
  // previstas.
  const barras: [rotulo: string, valor: number, tom: TomDoGrafico][] = [
    ['concluídas', concluidas, 'bom'],
    ['em andamento', emAndamento, 'neutro'],
    ['incompletas', incompletas, 'atencao'],
    ['não realizadas', naoRealizadas, 'ruim'],
    ['a fazer', porFazer, 'neutro'],
  ]
  return (
    <MolduraDoCartao
      titulo="Rondas de hoje"
      icone={<Route />}
      tom={naoRealizadas ? 'ruim' : incompletas ? 'atencao' : 'neutro'}
      rodape={`${pluralizar(previstas, 'volta programada', 'voltas programadas')} hoje em ${pluralizar(rondas, 'ronda', 'rondas')}${
        porFazer ? ` · ${porFazer} ainda por acontecer, fora da cobrança` : ''
      }`}
      atalho={{ para: '/app/rondas', texto: 'abrir o quadro do dia' }}
    >
      <EmPaginas itens={barras.filter(([, valor]) => valor)}>
        {aVista => (
          <BarrasHorizontais
            estilo={estilo}
            maximo={previstas}
            linhas={aVista.map(([rotulo, valor, tom]) => ({ rotulo, valor, tom }))}
          />
        )}
      </EmPaginas>
    </MolduraDoCartao>
  )
}
