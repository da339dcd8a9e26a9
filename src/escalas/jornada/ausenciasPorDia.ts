import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { minutosDoHorario } from './escala'

/** O motivo e o resto do detalhe só vêm para quem os pode ler. */
export type Ausencia = Ocorrencia & Partial<Omit<DetalheDaOcorrencia, keyof Ocorrencia>>
export type AusenciasPorDia = ReadonlyMap<Dia, readonly Ausencia[]>

export const ORIGEM_FERIAS_AUTOMATICO = 'ferias-automatico'
export const MAXIMO_DE_DIAS_DA_AUSENCIA = 120
const UM_DIA = 24 * 60

/** Sem um fim que sirva, só o primeiro dia. Para no `maximo` sem avisar: quem lança confere o tamanho antes. */
export function datasDoPeriodo(de: unknown, ate?: unknown, maximo = MAXIMO_DE_DIAS_DA_AUSENCIA): Dia[] {
  if (!ehDiaIso(de)) return []
  const dias = [de]
  const fim = ehDiaIso(ate) ? ate : de
  while (dias.at(-1)! < fim && dias.length < maximo) dias.push(somarDias(dias.at(-1)!, 1))
  return dias
}

export const temFaixaDeHorario = ({ horaInicio, horaFim }: Ocorrencia): boolean =>
  minutosDoHorario(horaInicio) !== null && minutosDoHorario(horaFim) !== null

const conta = ({ data, aprovacao }: Ocorrencia): boolean =>
  ehDiaIso(data) && aprovacao !== 'pendente' && aprovacao !== 'recusada'

const grupoDe = ({ grupoId }: Ocorrencia): string => String(grupoId ?? '').trim()

function juntar(ausencias: readonly Ausencia[], ultimoDia: (ausencia: Ausencia) => Dia): AusenciasPorDia {
  const porDia = new Map<Dia, Ausencia[]>()
  for (const ausencia of ausencias)
    for (const dia of datasDoPeriodo(ausencia.data, ultimoDia(ausencia))) {
      const doDia = porDia.get(dia)
      if (doDia) doDia.push(ausencia)
      else porDia.set(dia, [ausencia])
    }
  return porDia
}

/** As ausências de dia inteiro. Um registro sozinho vale até o fim dele; os que vêm um por dia, só no seu dia. */
export function ausenciasPorDia(ausencias: readonly Ausencia[]): AusenciasPorDia {
  const inteiras = ausencias.filter(ausencia => conta(ausencia) && !temFaixaDeHorario(ausencia))
  const noGrupo = new Map<string, number>()
  for (const grupo of inteiras.map(grupoDe)) if (grupo) noGrupo.set(grupo, (noGrupo.get(grupo) ?? 0) + 1)
  return juntar(inteiras, ausencia => {
    const { data, dataFim, origem } = ausencia
    const sozinha = (noGrupo.get(grupoDe(ausencia)) ?? 1) === 1 && origem !== ORIGEM_FERIAS_AUTOMATICO
    return sozinha && ehDiaIso(dataFim) && dataFim > data ? dataFim : data
  })
}

/** Os dias inteiros que uma ausência aceita abona, haja ou não também uma falta neles. */
export const diasAbonados = (ausencias: readonly Ausencia[]): ReadonlySet<Dia> =>
  new Set(ausenciasPorDia(ausencias.filter(({ status }) => status !== 'Falta')).keys())

export const ausenciasParciaisPorDia = (ausencias: readonly Ausencia[]): AusenciasPorDia =>
  juntar(
    ausencias.filter(ausencia => conta(ausencia) && temFaixaDeHorario(ausencia)),
    ({ data }) => data,
  )

type Trecho = readonly [de: number, ate: number]

/** Os minutos do dia que cada ausência parcial cobre; a que acaba antes de começar passa da meia-noite. */
export const intervalosDasAusenciasParciais = (ausencias: readonly Ocorrencia[]): Trecho[] =>
  ausencias.flatMap(({ horaInicio, horaFim, status, anuenciaEmpresa }) => {
    const de = minutosDoHorario(horaInicio)
    const fim = minutosDoHorario(horaFim)
    if (de === null || fim === null || de === fim || status === 'Falta' || anuenciaEmpresa === false) return []
    return [[de, fim > de ? fim : fim + UM_DIA] as const]
  })

/** Quantos minutos os trechos cobrem juntos, dentro da janela: o que dois cobrem conta uma vez só. */
export function minutosCobertos(trechos: readonly Trecho[], [abre, fecha]: Trecho = [-Infinity, Infinity]): number {
  let [total, coberto] = [0, abre]
  for (const [de, ate] of [...trechos].sort(([a], [b]) => a - b)) {
    total += Math.max(0, Math.min(ate, fecha) - Math.max(de, coberto))
    coberto = Math.max(coberto, ate)
  }
  return Math.min(total, UM_DIA)
}

export const minutosDasAusenciasParciais = (ausencias: readonly Ocorrencia[]): number =>
  minutosCobertos(intervalosDasAusenciasParciais(ausencias))

/** Os dias inteiros de falta lançados a uma pessoa, cada um uma vez: os que custam avo do 13º. */
export const diasDeFalta = (ausencias: readonly Ausencia[]): Dia[] => [
  ...ausenciasPorDia(ausencias.filter(({ status }) => status === 'Falta')).keys(),
]
