import type { Ausencia } from '@/afastamentos/ausenciasPorDia'
import type { Ferias } from '@/afastamentos/tipos'
import type { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { lotacaoAtiva } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import { periodoDasFerias } from '@/folha/ferias/periodos'
import type { AjusteDeFrequencia, Batida, SituacaoLancada } from '../tipos'
import {
  type ApuracaoDoMes,
  apurarMes,
  batidasDaCompetencia,
  type OpcoesDaApuracao,
  type SituacaoDeHoje,
  situacaoDeHoje,
  tetoDoTurno,
} from './apurarMes'
import { type JornadaDaFrequencia, jornadaParaFrequencia, type PessoaDaFrequencia, type Tolerancias } from './jornada'
import { diaDaBatida } from './turnosDeBatidas'

/** De várias pessoas: já separados por pessoa, ou numa lista só. */
type Registros<T> = ReadonlyMap<string, readonly T[]> | readonly T[]

export interface ContextoDaFrequencia {
  mes: Mes
  escalas: readonly Lotacao[]
  calendarios: ReturnType<typeof calendariosDosPostos>
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ajustes: Registros<AjusteDeFrequencia>
  ferias: Registros<Ferias>
  tolerancias?: Tolerancias
}

export interface FrequenciaDaPessoa {
  freq: ApuracaoDoMes
  escala: Lotacao | null
  escalaInfo: JornadaDaFrequencia
  meusAjustes: ReadonlyMap<Dia, SituacaoLancada>
  minhasOcorr: readonly Ausencia[]
  opcoes: OpcoesDaApuracao
}

const daPessoa = <T extends { funcionarioId: string }>(registros: Registros<T>, id: string): readonly T[] =>
  'get' in registros ? (registros.get(id) ?? []) : registros.filter(({ funcionarioId }) => funcionarioId === id)

/** O mês de uma pessoa, com o que foi preciso juntar para o apurar. */
export function frequenciaDaPessoa(
  contexto: ContextoDaFrequencia,
  pessoa: PessoaDaFrequencia,
  agora: Date = new Date(),
): FrequenciaDaPessoa {
  const { mes, escalas, calendarios, pontos, ocorrencias, ajustes, ferias, tolerancias } = contexto
  const escala = lotacaoAtiva(escalas, pessoa.id) ?? null
  const escalaInfo = jornadaParaFrequencia(escala, pessoa)
  const minhasOcorr = daPessoa(ocorrencias, pessoa.id)
  const meusAjustes = new Map(daPessoa(ajustes, pessoa.id).map(({ data, status }) => [data, status]))
  const opcoes: OpcoesDaApuracao = {
    ...tolerancias,
    calendario: calendarios.doPosto(escala?.postoId),
    ferias: daPessoa(ferias, pessoa.id).flatMap(registro => periodoDasFerias(registro) ?? []),
  }
  const doMes = batidasDaCompetencia(daPessoa(pontos, pessoa.id), mes, tetoDoTurno(escalaInfo, mes))
  const [ano, numero] = mes.split('-').map(Number) as [number, number]
  const freq = apurarMes(doMes, minhasOcorr, ano, numero, escalaInfo, opcoes, meusAjustes, undefined, agora)
  return { freq, escala, escalaInfo, meusAjustes, minhasOcorr, opcoes }
}

export interface FrequenciaDoMes {
  hoje: SituacaoDeHoje
  mes: ApuracaoDoMes
}

/** O mês e o dia de hoje de uma pessoa; nada para quem não tem escala que se possa apurar. */
export function frequenciaDoMes(
  contexto: ContextoDaFrequencia,
  pessoa: PessoaDaFrequencia,
  agora: Date = new Date(),
): FrequenciaDoMes | null {
  const { freq, escala, escalaInfo, meusAjustes, minhasOcorr, opcoes } = frequenciaDaPessoa(contexto, pessoa, agora)
  if (!escala?.tipoJornada || !freq.apuravel) return null
  const dia = diaNoFuso(agora)
  const batidasDeHoje = daPessoa(contexto.pontos, pessoa.id).filter(batida => diaDaBatida(batida) === dia)
  return {
    hoje: situacaoDeHoje(batidasDeHoje, minhasOcorr, escalaInfo, opcoes, meusAjustes.get(dia), agora),
    mes: freq,
  }
}
