import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { coberturasMarcadas } from '@/escalas/agenda/cobrir/coberturasMarcadas'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'

interface FaltasPorFaltaDeBatida {
  /** Outra pessoa já estava marcada no lugar dela: nesses dias, o relógio não tinha nada a dizer. */
  cobertas: Dia[]
  outras: Dia[]
}

/** As faltas que ninguém lançou: só as diz o silêncio do relógio. */
export function faltasPorFaltaDeBatida({ ponto, coberturas }: ContextoDaFolha) {
  const noLugarDe = agruparPor(coberturas, ({ cobre }) => cobre?.funcionarioId)
  return ({ func: { id }, apuracao }: PessoaDaPrevia): FaltasPorFaltaDeBatida => {
    if (!apuracao.diasDeFalta.length) return { cobertas: [], outras: [] }
    const aMao = new Set(ponto.ajustes.get(id)?.map(({ data }) => data))
    const lancadas = ausenciasPorDia(ponto.ocorrencias.get(id) ?? [])
    const dias = apuracao.diasDeFalta.filter(dia => !aMao.has(dia) && !lancadas.has(dia))
    const marcadas = new Set(coberturasMarcadas(noLugarDe.get(id) ?? []).map(({ data }) => data))
    const coberta = (dia: Dia) => marcadas.has(dia)
    return { cobertas: dias.filter(coberta), outras: dias.filter(dia => !coberta(dia)) }
  }
}

/** Faltar ao mês inteiro é raro: mais vezes, o posto ainda não tinha relógio. */
export const semNenhumTurno = ({ faltas, apuracao, r }: PessoaDaPrevia): boolean =>
  faltas > 0 && !apuracao.diasTrabalhados && !apuracao.diasSemHorario && !(r.avosFerias + r.avosDeAfastamento)

/** Quem usa outro relógio não falta: os dias dessa gente dão-se em "Presença em lote". */
export const ninguemBateuOPonto = (pessoas: readonly PessoaDaPrevia[]): boolean =>
  pessoas.every(({ apuracao }) => !apuracao.diasTrabalhados && !apuracao.diasComBatidaFaltando.length)
