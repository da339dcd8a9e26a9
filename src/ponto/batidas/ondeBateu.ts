import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia } from '@/data/calendario/fuso'
import { MS_POR_HORA, turnoPublicado } from '@/escalas/agenda/turno'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { periodosDeTrabalho, seCruzam } from '@/escalas/conferir/periodosDeTrabalho'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import { desempateDasLotacoes } from '@/escalas/jornada/lotacao'
import type { Lotacao, Turno } from '@/escalas/tipos'
import type { Expedientes } from '@/escalas/valendo/expedientes'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import type { Ponto, TipoDeBatida } from '../tipos'

/** A escala de uma pessoa em volta de uma hora. */
export interface EscalaDaPessoa {
  /** Também as encerradas, para os dias que já passaram. */
  lotacoes: readonly Lotacao[]
  /** Da véspera ao dia seguinte. */
  turnos: readonly Turno[]
  expedientes?: Expedientes
}

/** Em milissegundos. */
export interface HorasNoPosto {
  postoId: string
  inicio: number
  fim: number
}

/** Até quanto antes da entrada, e depois da saída, uma batida ainda é daquelas horas. */
export const MARGEM_DA_ESCALA_MS = 4 * MS_POR_HORA

export const turnoRecusado = ({ estado, coberturaDoRelogio }: Turno): boolean =>
  estado?.toLowerCase() === 'recusado' || coberturaDoRelogio?.situacao === 'recusada'

function escalaEmVolta({ lotacoes, turnos, expedientes }: EscalaDaPessoa, ms: number) {
  const dia = diaNoFuso(ms)
  const [de, ate] = [somarDias(dia, -1), somarDias(dia, 1)]
  const valendo = turnos.filter(turno => turnoPublicado(turno) && !turnoRecusado(turno))
  const emOrdem = lotacoes.toSorted(desempateDasLotacoes)
  return { de, ate, turnos: valendo, escalas: lotacoesValendo(emOrdem, { de, ate }, { expedientes, turnos: valendo }) }
}

function horasDe({ de, ate, ...agenda }: ReturnType<typeof escalaEmVolta>): HorasNoPosto[] {
  const periodos = periodosDeTrabalho({ ...agenda, deISO: de, ateISO: ate })
  const publicados = periodos.filter(({ origem }) => origem === 'turno')
  return periodos
    .filter(periodo => publicados.includes(periodo) || !publicados.some(turno => seCruzam(turno, periodo)))
    .map(({ postoId, inicio, fim }) => ({
      postoId,
      inicio: instanteDoDia('1970-01-01', inicio),
      // O plantão de 24 horas entra e sai à mesma hora.
      fim: instanteDoDia('1970-01-01', fim > inicio ? fim : inicio + MINUTOS_DO_DIA),
    }))
}

/** Onde e a que horas se espera a pessoa, da véspera ao dia seguinte. O turno publicado toma o lugar da jornada que cruza. */
export const horasEsperadas = (escala: EscalaDaPessoa, ms: number): HorasNoPosto[] => horasDe(escalaEmVolta(escala, ms))

/** A que distância esta batida está daquela que se esperava. */
function desvio({ inicio, fim }: HorasNoPosto, { tipo, ms }: Pick<BatidaSemPosto, 'tipo' | 'ms'>): number {
  const esperada = ehEntrada(tipo) ? inicio : mesmoTipo(tipo, 'Saída') ? fim : (inicio + fim) / 2
  return Math.abs(ms - esperada)
}

type BatidaNumPosto = Pick<Ponto, 'postoId' | 'cobertura'>

export interface BatidaSemPosto {
  tipo: TipoDeBatida
  ms: number
  /** O que a pessoa disse ao relógio que cobre. */
  postoCoberto?: string | null
  /** A desconsiderada em cujo lugar se digitou esta. */
  noLugarDe?: BatidaNumPosto
  /** A que abriu o turno que esta continua. */
  entrada?: BatidaNumPosto
}

export interface QuemBate extends EscalaDaPessoa {
  /** Os do relógio, ou os que quem bate vê; sem eles, qualquer um. */
  postos?: readonly string[]
  /** Se a posição de quem bate está na cerca deste posto. */
  estaEm?: (postoId: string) => boolean
}

const postoDe = (batida: BatidaNumPosto | undefined) => batida?.cobertura?.postoId ?? batida?.postoId

/** O posto em que se bateu; nulo quando nada o diz. */
export function ondeBateu(batida: BatidaSemPosto, { postos, estaEm, ...escala }: QuemBate): string | null {
  const { tipo, ms, postoCoberto, noLugarDe, entrada } = batida
  if (postoCoberto) return postoCoberto
  const possivel = (postoId: string | null | undefined) => !!postoId && (!postos || postos.includes(postoId))
  const doTurno = [postoDe(noLugarDe), !ehEntrada(tipo) && postoDe(entrada)].find(
    (id): id is string => !!id && possivel(id),
  )
  // Quem mudou de posto sem ter batido a saída acaba o turno onde está: a cerca do outro não o deixaria bater.
  if (doTurno && (!estaEm || estaEm(doTurno))) return doTurno

  const emVolta = escalaEmVolta(escala, ms)
  const esperado = horasDe(emVolta)
    .filter(({ inicio, fim }) => ms >= inicio - MARGEM_DA_ESCALA_MS && ms < fim + MARGEM_DA_ESCALA_MS)
    .sort((a, b) => desvio(a, batida) - desvio(b, batida))
  const dia = diaNoFuso(ms)
  const lotado = emVolta.escalas.filter(
    ({ semServico = [] }) => !semServico.some(s => s.porque === 'outro-posto' && s.de <= dia && dia <= s.ate),
  )
  const candidatos = [...esperado, ...lotado].flatMap(({ postoId }) => (possivel(postoId) ? postoId : []))
  return (estaEm && candidatos.find(estaEm)) ?? doTurno ?? candidatos[0] ?? null
}
