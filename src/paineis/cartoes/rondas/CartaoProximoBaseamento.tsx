import { Timer } from 'lucide-react'
import { diaNoFuso, FUSO_DO_NEGOCIO } from '@/data/calendario/fuso'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { baseEmServico, proximaJanela } from '@/rondas/baseamento/pontoBase'
import { ehPontoBase } from '@/rondas/programar/rondaProgramacao'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useRondasDoRecorte } from './useRondasDoRecorte'

const TITULO = 'Próximo baseamento'
const DIA_DA_SEMANA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', timeZone: FUSO_DO_NEGOCIO })

export function CartaoProximoBaseamento() {
  const { modo, estilo, hoje, agora } = usePainel()
  const { rondas, leitura, motivo } = useRondasDoRecorte()
  if (!rondas) return <CartaoSemLeitura titulo={TITULO} icone={<Timer />} leitura={leitura} motivo={motivo} />
  const dePontoBase = rondas.filter(ronda => ehPontoBase(ronda) && ronda.janelasBase?.length)
  if (!dePontoBase.length) return null
  const [proxima] = dePontoBase
    .flatMap(({ nome, janelasBase, diasSemana }) => {
      const janela = proximaJanela(janelasBase, agora, diasSemana)
      return janela ? [{ nome, ...janela }] : []
    })
    .sort((a, b) => a.emMs - b.emMs)
  if (!proxima)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<Timer />}>
        <MotivoDoCartao>
          nenhuma das janelas cadastradas abre nos próximos 7 dias — confira os dias da semana da ronda.
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  const { nome, janela, emMs, indice, total, faltamMin } = proxima
  const quando = diaNoFuso(emMs) === hoje ? janela.inicio : `${DIA_DA_SEMANA.format(emMs)}, ${janela.inicio}`
  const qual = `baseamento ${indice} de ${total}`
  const falta = `em ${formatarMinutosDoRastro(faltamMin)}`
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        estilo={estilo}
        valor={quando}
        rotulo="próximo baseamento"
        apoio={`${nome} · ${qual} · ${falta}`}
        icone={<Timer />}
      />
    )
  const emJanela = dePontoBase.filter(({ janelasBase: janelas, diasSemana }) =>
    baseEmServico({ janelas, diasSemana, agoraMs: agora }),
  ).length
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Timer />}
      rodape={`${emJanela ? `${emJanela} em janela agora` : 'nenhuma janela aberta agora'} · ${pluralizar(dePontoBase.length, 'ronda de ponto base ativa', 'rondas de ponto base ativas')}`}
      atalho={{ para: '/app/rondas', texto: 'ver as janelas cadastradas' }}
    >
      <LinhaDoCartao>
        <b>{nome}</b>
        <TextoApagado> · {qual}</TextoApagado> — abre <b>{quando}</b>
        <TextoApagado> ({falta})</TextoApagado>
      </LinhaDoCartao>
    </MolduraDoCartao>
  )
}
