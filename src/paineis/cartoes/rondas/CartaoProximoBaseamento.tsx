import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { Timer } from 'lucide-react'
import { diaNoFuso } from '@/data/calendario/fuso'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import { janelasAbertas } from '@/rondas/baseamento/janelas'
import { baseEmServico, proximaJanela } from '@/rondas/baseamento/pontoBase'
import { ehPontoBase } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useRondasDoRecorte } from './useRondasDoRecorte'

const TITULO = 'Próximo baseamento'
const DIA_DA_SEMANA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', timeZone: FUSO_DO_NEGOCIO })

const UMA_SEMANA_MS = 7 * 24 * 60 * 60_000

/** O que abre num dia em que não se espera ninguém no posto não é o próximo. */
export function proximoBaseamento(ronda: Ronda, agora: number) {
  for (let desde = agora; desde <= agora + UMA_SEMANA_MS; ) {
    const proxima = proximaJanela(ronda.janelasBase, desde, ronda.diasSemana)
    if (!proxima) return undefined
    if (!naoSeEsperaNinguem(ronda, diaNoFuso(proxima.emMs)))
      return { ...proxima, faltamMin: Math.round((proxima.emMs - agora) / 60_000) }
    desde = proxima.emMs
  }
  return undefined
}

function estaEmJanela(ronda: Ronda, agora: number): boolean {
  const { janelasBase: janelas, diasSemana } = ronda
  const [aberta] = janelasAbertas(janelas, diasSemana, agora)
  return (
    baseEmServico({ janelas, diasSemana, agoraMs: agora }) &&
    !naoSeEsperaNinguem(ronda, aberta?.dataISO ?? diaNoFuso(agora))
  )
}

export function CartaoProximoBaseamento() {
  const { modo, estilo, hoje, agora } = usePainel()
  const { rondas, leitura, motivo } = useRondasDoRecorte()
  if (!rondas) return <CartaoSemLeitura titulo={TITULO} icone={<Timer />} leitura={leitura} motivo={motivo} />
  const dePontoBase = rondas.filter(ronda => ehPontoBase(ronda) && ronda.janelasBase?.length)
  if (!dePontoBase.length) return null
  const [proxima] = dePontoBase
    .flatMap(ronda => {
      const proximo = proximoBaseamento(ronda, agora)
      return proximo ? [{ nome: ronda.nome, ...proximo }] : []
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
  const emJanela = dePontoBase.filter(ronda => estaEmJanela(ronda, agora)).length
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
