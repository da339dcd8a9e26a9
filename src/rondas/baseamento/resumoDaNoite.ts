import type { Dia } from '@/data/calendario/dias'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { noitesDaRonda } from './noitesDaRonda'
import { metaDaJanela, vereditoDaJanela } from './vereditoDaJanela'

interface JanelaDoPlacar {
  /** A ronda e o horário: um cliente pode ter duas com o mesmo. */
  janela: string
  pct: number
  noPonto: number
  /** Os da janela inteira. */
  minutos: number
  /** Ausente sem meta, e enquanto a janela não acaba. */
  metaCumprida?: boolean
}

/** Coleção `rondas_resumos`, do servidor: a noite de um cliente, com o id "{cliente}_{dia em que começou}". */
export interface ResumoDaNoite {
  id: string
  data: Dia
  clienteId: string
  placar: JanelaDoPlacar[]
  /** Por que não há placar. */
  motivo?: string
}

export interface NoiteContada {
  janela: JanelaDoPlacar
  /** O que se diz ao cliente. */
  frases: string[]
}

export const contarNoite = (
  ronda: Ronda,
  execucoes: readonly ExecucaoRonda[],
  data: Dia,
  agoraMs: number,
): NoiteContada[] =>
  noitesDaRonda(ronda, [data], execucoes, agoraMs).map(({ x }) => {
    const meta = metaDaJanela(x.janela, x)
    const { periodo, veredito, explicacao, falhas } = vereditoDaJanela(x.janela, x)
    return {
      janela: {
        janela: `${ronda.nome}, ${x.janela.inicio}–${x.janela.fim}`,
        pct: x.pct,
        noPonto: x.noPonto,
        minutos: x.minutosJanela,
        ...(meta && !x.emAndamento && { metaCumprida: meta.cumprida }),
      },
      frases: [`${ronda.nome} — ${periodo}: ${veredito}`, explicacao, ...falhas.map(({ texto }) => `• ${texto}`)],
    }
  })

export const resumirNoite = (clienteId: string, data: Dia, noites: readonly NoiteContada[]): ResumoDaNoite => ({
  id: `${clienteId}_${data}`,
  data,
  clienteId,
  placar: noites.map(({ janela }) => janela),
  ...(!noites.length && { motivo: 'nenhuma janela de ponto base nesta noite' }),
})
