import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diasSeguidos } from '../agenda/quadro'
import { DIAS_DA_SEMANA } from '../jornada/diasDaEscalaSemanal'
import { folgaPelaEscala, folgasDeclaradas, type JornadaComExcecoes, tipoDeDistribuicao } from '../jornada/escala'
import { ESCALA_ESPECIAL, familiaDaEscala } from '../jornada/familiaDaEscala'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Jornada, Lotacao } from '../tipos'

export type PadraoDaPessoa = Required<Pick<Jornada, 'tipoJornada' | 'diaBase' | 'diasFolga'>>

export const MAXIMO_DA_EQUIPE = 200
const MAXIMO_DE_DIAS = 400
const DUAS_SEMANAS = 14

/** Quantos trabalham em cada um destes dias. */
export const coberturaNosDias = (lotacoes: readonly JornadaComExcecoes[], dias: readonly Dia[]): number[] =>
  dias.map(dia => lotacoes.filter(lotacao => !folgaPelaEscala(dia, lotacao)).length)

const revezaAsFolgas = (tipo: string): boolean => tipoDeDistribuicao(tipo) === 'folgas' && tipo !== ESCALA_ESPECIAL

/** Uma folga por vez no 6x1; nas outras, de sábado e domingo em diante, dois dias seguidos. */
const folgasDaVez = (tipo: string, vez: number): number[] =>
  tipo === '6x1' ? [vez] : folgasDeclaradas([(6 + vez) % 7, vez])

/** `deTodos` são os dias da semana em que o posto não pede ninguém desta jornada: onde os há, ninguém reveza. */
export function distribuirPadroes(
  tipoJornada: string,
  pessoas: number,
  inicio: Dia,
  deTodos: readonly number[] = [],
): PadraoDaPessoa[] {
  const n = Number.isInteger(pessoas) && pessoas > 0 ? Math.min(pessoas, MAXIMO_DA_EQUIPE) : 0
  const { cicloDias } = familiaDaEscala(tipoJornada)
  return Array.from({ length: n }, (_, i) => {
    const novo = { tipoJornada, diaBase: '', diasFolga: [] }
    if (!ehDiaIso(inicio)) return novo
    if (cicloDias)
      return { ...novo, diaBase: somarDias(inicio, tipoJornada === '12x36' ? i % 2 : Math.floor((i * cicloDias) / n)) }
    return revezaAsFolgas(tipoJornada)
      ? { ...novo, diasFolga: deTodos.length ? [...deTodos] : folgasDaVez(tipoJornada, Math.floor((i * 7) / n)) }
      : novo
  })
}

/** No empate, o primeiro. */
function oMelhor<T>(candidatos: readonly T[], notaDe: (candidato: T) => number): T {
  const notas = candidatos.map(notaDe)
  return candidatos[notas.indexOf(Math.max(...notas))]!
}

/** Quem chega folga com todos ou, se eles se revezam, nos dias em que o posto está mais bem coberto. */
export function folgasSugeridas(
  tipoJornada: string,
  doPosto: readonly JornadaComExcecoes[],
  inicio: Dia,
  deTodos: readonly number[] = [],
): number[] {
  if (!revezaAsFolgas(tipoJornada) || !ehDiaIso(inicio)) return []
  if (deTodos.length) return [...deTodos]
  const dias = diasSeguidos(inicio, DUAS_SEMANAS)
  const cobertura = coberturaNosDias(doPosto, dias)
  return oMelhor(
    DIAS_DA_SEMANA.map(vez => folgasDaVez(tipoJornada, vez)),
    folgas => dias.reduce((soma, dia, i) => soma + (folgas.includes(diaDaSemana(dia)) ? cobertura[i]! : 0), 0),
  )
}

/** O começo que deixa menos dias sem ninguém e, depois, o pior dia menos vazio. */
export function diaBaseSugerido(tipoJornada: string, doPosto: readonly JornadaComExcecoes[], inicio: Dia): Dia {
  const { cicloDias } = familiaDaEscala(tipoJornada)
  if (!cicloDias || !ehDiaIso(inicio)) return ''
  const dias = diasSeguidos(inicio, Math.max(DUAS_SEMANAS, 2 * cicloDias))
  return oMelhor(diasSeguidos(inicio, cicloDias), diaBase => {
    const cobertura = coberturaNosDias([...doPosto, { tipoJornada, diaBase }], dias)
    // Com algum dia vazio o mínimo é zero: as duas medidas nunca se misturam.
    return Math.min(...cobertura) - cobertura.filter(quantos => !quantos).length
  })
}

/** As lotações ativas de 12x36 que entram à mesma hora. */
export const turmasDo12x36 = (lotacoes: readonly Lotacao[]): Lotacao[][] => [
  ...agruparPor(
    lotacoes.filter(lotacao => lotacaoEmVigor(lotacao) && lotacao.tipoJornada === '12x36'),
    ({ horaEntrada }) => horaEntrada?.trim() ?? '',
  ).values(),
]

export function diasDeDuplaJunta(lotacoes: readonly Lotacao[], inicio: Dia, quantos: number): Dia[] {
  if (!ehDiaIso(inicio)) return []
  const dias = diasSeguidos(inicio, Math.min(quantos, MAXIMO_DE_DIAS))
  const coberturas = turmasDo12x36(lotacoes).map(turma => coberturaNosDias(turma, dias))
  return dias.filter((_, i) => coberturas.some(cobertura => cobertura[i]! > 1))
}
