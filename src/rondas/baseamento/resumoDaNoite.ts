import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { limitesDaJanela } from './janelas'
import { noitesDaRonda } from './noitesDaRonda'
import { metaDaJanela, vereditoDaJanela } from './vereditoDaJanela'

export interface JanelaDoPlacar {
  rondaId: string
  /** A ronda e o horário: um cliente pode ter duas com o mesmo. */
  janela: string
  pct: number
  noPonto: number
  /** Os da janela inteira. */
  minutos: number
  /** Ausente sem meta, e enquanto a janela não acaba. */
  metaCumprida?: boolean
}

/** Coleção `rondas_resumos`, do servidor: uma noite de um cliente num posto. Quem só vê um posto não recebe a dos outros. */
export interface ResumoDaNoite {
  id: string
  data: Dia
  clienteId: string
  /** "" é do cliente inteiro. */
  postoId: string
  placar: JanelaDoPlacar[]
  /** Uma das janelas ainda corria quando se contou: o servidor volta a contar. */
  porAcabar?: true
  /** Por que não há placar. */
  motivo?: string
}

export interface NoiteContada {
  /** Da ronda e do horário dela, ainda que mudem de nome. */
  id: string
  postoId: string
  janela: JanelaDoPlacar
  acabou: boolean
  veredito: string
  /** Houve tempo de que nenhum aparelho deu notícia: um que esteja sem sinal ainda a pode trazer. */
  semNoticia: boolean
  /** O que se diz ao cliente. */
  frases: string[]
}

/** O que o cliente leu de uma janela no resumo da manhã. */
export interface JanelaDita {
  id: string
  veredito: string
  noPonto: number
}

export const comoSeDisse = ({ id, veredito, janela }: NoiteContada): JanelaDita => ({
  id,
  veredito,
  noPonto: janela.noPonto,
})

/** Uns minutos a mais não fazem outra noite. */
const MINUTOS_QUE_SE_CORRIGEM = 15

/** As janelas que já não ficaram como se disse. */
export const noitesPorCorrigir = (ditas: readonly JanelaDita[], noites: readonly NoiteContada[]): NoiteContada[] =>
  noites.filter(({ id, veredito, janela }) => {
    const dita = ditas.find(outra => outra.id === id)
    return !!dita && (dita.veredito !== veredito || Math.abs(dita.noPonto - janela.noPonto) >= MINUTOS_QUE_SE_CORRIGEM)
  })

export const contarNoite = (
  ronda: Ronda,
  execucoes: readonly ExecucaoRonda[],
  data: Dia,
  agoraMs: number,
): NoiteContada[] =>
  noitesDaRonda(ronda, [data], execucoes, agoraMs).map(({ dia, x }) => {
    const meta = metaDaJanela(x.janela, x)
    const { periodo, veredito, explicacao, falhas } = vereditoDaJanela(x.janela, x)
    return {
      id: `${ronda.id}/${x.janela.id}`,
      postoId: ronda.postoId ?? '',
      janela: {
        rondaId: ronda.id,
        janela: `${ronda.nome}, ${x.janela.inicio}–${x.janela.fim}`,
        pct: x.pct,
        noPonto: x.noPonto,
        minutos: x.minutosJanela,
        ...(meta && !x.emAndamento && { metaCumprida: meta.cumprida }),
      },
      // A que está parada ainda pode voltar antes do fim.
      acabou: agoraMs >= limitesDaJanela(dia, x.janela).ateMs,
      veredito,
      semNoticia: x.descoberto + x.semSinal > 0,
      frases: [
        `${ronda.nome} — ${periodo}: ${veredito}${x.emAndamento ? '' : `, ${x.pct}% no ponto`}`,
        explicacao,
        ...falhas.map(({ texto }) => `• ${texto}`),
      ],
    }
  })

/** "{cliente}_{dia em que começou}", e o posto no fim. */
export const idDoResumo = (clienteId: string, data: Dia, postoId = ''): string =>
  [clienteId, data, postoId].filter(Boolean).join('_')

export function resumirNoite(clienteId: string, data: Dia, noites: readonly NoiteContada[]): ResumoDaNoite[] {
  if (!noites.length)
    return [
      {
        id: idDoResumo(clienteId, data),
        data,
        clienteId,
        postoId: '',
        placar: [],
        motivo: 'nenhuma janela de ponto base nesta noite',
      },
    ]
  return [...agruparPor(noites, ({ postoId }) => postoId)].map(([postoId, doPosto]) => ({
    id: idDoResumo(clienteId, data, postoId),
    data,
    clienteId,
    postoId,
    placar: doPosto.map(({ janela }) => janela),
    ...(doPosto.some(({ acabou }) => !acabou) && { porAcabar: true }),
  }))
}
