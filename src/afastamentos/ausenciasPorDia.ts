import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import type { DetalheDaOcorrencia, Ocorrencia } from './tipos'

/** O motivo só vem para quem o pode ler. */
export type Ausencia = Ocorrencia & Partial<Pick<DetalheDaOcorrencia, 'motivo'>>
export type AusenciasPorDia = ReadonlyMap<Dia, readonly Ausencia[]>

export const ORIGEM_FERIAS_AUTOMATICO = 'ferias-automatico'
const MAXIMO_DE_DIAS = 120
const UM_DIA = 24 * 60

export const temFaixaDeHorario = ({ horaInicio, horaFim }: Ocorrencia): boolean =>
  minutosDoHorario(horaInicio) !== null && minutosDoHorario(horaFim) !== null

const conta = ({ data, aprovacao }: Ocorrencia): boolean =>
  ehDiaIso(data) && aprovacao !== 'pendente' && aprovacao !== 'recusada'

function juntar(ausencias: readonly Ausencia[], ultimoDia: (ausencia: Ausencia) => Dia): AusenciasPorDia {
  const porDia = new Map<Dia, Ausencia[]>()
  for (const ausencia of ausencias) {
    const ultimo = ultimoDia(ausencia)
    for (let dia = ausencia.data, i = 0; dia <= ultimo && i < MAXIMO_DE_DIAS; dia = somarDias(dia, 1), i++)
      porDia.set(dia, [...(porDia.get(dia) ?? []), ausencia])
  }
  return porDia
}

/** As ausências de dia inteiro. Um registro sozinho vale até o fim dele; os que vêm um por dia, só no seu dia. */
export function ausenciasPorDia(ausencias: readonly Ausencia[]): AusenciasPorDia {
  const inteiras = ausencias.filter(ausencia => conta(ausencia) && !temFaixaDeHorario(ausencia))
  const noGrupo = new Map<string, number>()
  for (const { grupoId } of inteiras) if (grupoId?.trim()) noGrupo.set(grupoId, (noGrupo.get(grupoId) ?? 0) + 1)
  return juntar(inteiras, ({ data, dataFim, grupoId, origem }) => {
    const sozinha = (noGrupo.get(grupoId ?? '') ?? 1) === 1 && origem !== ORIGEM_FERIAS_AUTOMATICO
    return sozinha && ehDiaIso(dataFim) && dataFim > data ? dataFim : data
  })
}

export const ausenciasParciaisPorDia = (ausencias: readonly Ausencia[]): AusenciasPorDia =>
  juntar(
    ausencias.filter(ausencia => conta(ausencia) && temFaixaDeHorario(ausencia)),
    ({ data }) => data,
  )

type Trecho = readonly [de: number, ate: number]

/** Os minutos do dia que cada ausência parcial cobre; a que acaba antes de começar passa da meia-noite. */
export const intervalosDasAusenciasParciais = (ausencias: readonly Ocorrencia[]): Trecho[] =>
  ausencias.flatMap(({ horaInicio, horaFim, status, anuenciaEmpresa }) => {
    const [de, fim] = [minutosDoHorario(horaInicio), minutosDoHorario(horaFim)]
    if (de === null || fim === null || de === fim || status === 'Falta' || anuenciaEmpresa === false) return []
    return [[de, fim > de ? fim : fim + UM_DIA] as const]
  })

/** Quantos minutos os trechos cobrem juntos: o que dois cobrem conta uma vez só. */
export function minutosCobertos(trechos: readonly Trecho[]): number {
  let [total, coberto] = [0, Number.NEGATIVE_INFINITY]
  for (const [de, ate] of [...trechos].sort(([a], [b]) => a - b)) {
    total += Math.max(0, ate - Math.max(de, coberto))
    coberto = Math.max(coberto, ate)
  }
  return Math.min(total, UM_DIA)
}
