/*
 * Works out who is expected at a post at a given instant, from its published shifts and its fixed
 * team. Each shift becomes a time window with a margin on both sides, and escalaDoDia keeps the
 * shifts whose window holds the instant. The rest of the team goes to outros, and motivo tells
 * which case applied so that the screen can explain it. quemEstaNoTurno reuses the same path with
 * no team and the regime forced to 'escala'.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { minutosDoHorario } from '../jornada/escala'
import { MINUTOS_DO_DIA } from '../jornada/horas'
import type { Lotacao, Posto, Turno, VinculoDoTurno } from '../tipos'
import { horasDoTurno } from './turno'

export interface PessoaDoPosto {
  funcionarioId: string
  nome: string
  horario: string
}

export interface PessoaEscalada extends PessoaDoPosto {
  funcao: string
  vinculo: VinculoDoTurno
}

export interface EscalaDoDia {
  escalados: PessoaEscalada[]
  outros: PessoaDoPosto[]
  motivo: 'regime-aberto' | 'sem-turno-publicado' | 'turnos'
}

interface PostoAgora {
  postoId: string
  agoraMs: number
  turnos: readonly Turno[]
  lotacao: readonly Lotacao[]
  regime: Posto['regimeEscala'] | null
  afastados?: ReadonlySet<string>
  universo?: ReadonlySet<string>
}

const MARGEM_MIN = 4 * 60

/** De quatro horas antes da entrada a quatro depois da saída; sem hora legível, o dia inteiro. */
export function quandoSeEspera(
  { data, horario }: Pick<Turno, 'data' | 'horario'>,
  margem = MARGEM_MIN,
): { deMs: number; ateMs: number } {
  // Minutes count from the start of data and may be negative or pass the end of the day: an entry
  // at 01:00 with the default margin gives 60 - 240 = -180, which falls on the day before.
  const entre = (de: number, ate: number) => ({ deMs: instanteDoDia(data, de), ateMs: instanteDoDia(data, ate) })
  const horas = horasDoTurno(horario)
  const entrada = minutosDoHorario(horas.entrada)
  if (entrada === null) return entre(0, MINUTOS_DO_DIA)
  const saida = minutosDoHorario(horas.saida) ?? entrada
  // The modulo carries a shift past midnight: 19:00 to 07:00 gives 420 - 1140 + 1440 = 720
  // minutes, and the window runs from 15:00 to 11:00 the next day. Equal times, or an exit that
  // cannot be read, give 0 and are taken as a full day.
  const duracao = (saida - entrada + MINUTOS_DO_DIA) % MINUTOS_DO_DIA || MINUTOS_DO_DIA
  return entre(entrada - margem, entrada + duracao + margem)
}

export function turnoCobreOInstante(turno: Pick<Turno, 'data' | 'horario'>, ms: number): boolean {
  // A shift whose date is not a valid day covers no instant, so its window is not computed. The
  // window includes its start and excludes its end.
  if (!ehDiaIso(turno.data)) return false
  const { deMs, ateMs } = quandoSeEspera(turno)
  return ms >= deMs && ms < ateMs
}

/**
 * The first record of each person wins. Set.add returns the set, which is truthy, so the filter
 * marks and keeps in one step; it also makes a new array, so the sort leaves the caller's list
 * alone.
 */
function umaVezCada<P extends PessoaDoPosto>(pessoas: readonly P[]): P[] {
  const vistas = new Set<string>()
  return pessoas
    .filter(({ funcionarioId }) => !vistas.has(funcionarioId) && vistas.add(funcionarioId))
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/** Quem se espera neste posto agora. */
export function escalaDoDia({
  postoId,
  agoraMs,
  turnos,
  lotacao,
  regime,
  afastados,
  universo,
}: PostoAgora): EscalaDoDia {
  const daqui = (registro: Lotacao | Turno) =>
    registro.postoId === postoId && (!universo || universo.has(registro.funcionarioId))
  const equipe = umaVezCada(
    lotacao
      .filter(l => daqui(l) && l.status !== 'Inativo')
      .map(({ funcionarioId, funcionarioNome, horaEntrada, horaSaida }) => ({
        funcionarioId,
        nome: funcionarioNome || 'Colaborador',
        horario: horaEntrada && horaSaida ? `${horaEntrada}–${horaSaida}` : horaEntrada || '',
      })),
  )
  // A null regime also ends here: the whole team is listed and the shifts are ignored.
  if (regime !== 'escala') return { escalados: [], outros: equipe, motivo: 'regime-aberto' }

  // Repeats are removed only after the time test. Done earlier, a person with two shifts could
  // keep the one that does not cover the instant and disappear from the list.
  const escalados = umaVezCada(
    turnos
      .filter(t => daqui(t) && t.estado?.toLowerCase() !== 'recusado' && !afastados?.has(t.funcionarioId))
      .filter(turno => turnoCobreOInstante(turno, agoraMs))
      .map(
        (turno): PessoaEscalada => ({
          funcionarioId: turno.funcionarioId,
          nome: turno.funcionarioNome || 'Colaborador',
          funcao: turno.funcao ?? '',
          horario: turno.horario ?? '',
          vinculo: turno.vinculo === 'freelancer' ? 'freelancer' : 'clt',
        }),
      ),
  )
  // Someone on shift must not show up again among outros. With nobody on shift this set is empty,
  // and outros is the full team.
  const ids = new Set(escalados.map(({ funcionarioId }) => funcionarioId))
  return {
    escalados,
    outros: equipe.filter(({ funcionarioId }) => !ids.has(funcionarioId)),
    motivo: escalados.length ? 'turnos' : 'sem-turno-publicado',
  }
}

/** Quem o turno publicado põe no posto agora, também no que não tem escala publicada e só publica quem cobre. */
export const quemEstaNoTurno = (noPosto: Pick<PostoAgora, 'postoId' | 'agoraMs' | 'turnos' | 'universo'>) =>
  escalaDoDia({ ...noPosto, lotacao: [], regime: 'escala' }).escalados

export const textoDoMotivo = (motivo: EscalaDoDia['motivo']): string | null =>
  motivo === 'sem-turno-publicado' ? 'Ninguém publicado para este horário — mostrando toda a equipe do posto.' : null
