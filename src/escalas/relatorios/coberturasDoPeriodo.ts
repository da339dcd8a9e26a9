/*
 * Turns the one-off turns of a period into coverage rows with category, extra minutes, broken rest
 * and cost. agendasDasPessoas comes first: it returns a lookup that assembles and remembers each
 * person's schedules, turns and absences. coberturasDoPeriodo then selects the turns, asks that
 * lookup for the agenda of whoever covers, and builds each row from the two. The surrounding
 * agenda decides both the category and how many minutes really exceed what the person was already
 * due to work.
 */
import { estaDesligada, type FichaComSituacao } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { type ComPassado, naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { periodoValido } from '@/data/ui/listas/periodo'
import { idDoTurno } from '../agenda/turno'
import { porPessoa } from '../batidas/registrosDoPonto'
import { DESCANSO_ENTRE_JORNADAS_MIN } from '../conferir/conflitoDaNoite'
import {
  classificarPeriodos,
  type Intervalo,
  intervaloDoTurno,
  type PeriodosEmVolta,
  periodosDeTrabalho,
} from '../conferir/periodosDeTrabalho'
import { diasDaConta, minutosLiquidos } from '../conferir/semana'
import { MOTIVOS_DA_COBERTURA } from '../jornada/coberturas'
import { semServicoNoDia } from '../jornada/escala'
import type { Lotacao, LotacaoValendo, Posto, Turno } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { lotacoesValendo } from '../valendo/lotacoesValendo'
import { turnosValendo } from '../valendo/turnosValendo'
import { type PessoaDoPapel, SEM_NOME, turnoDePrestador } from './dadosDosPapeis'
import { turnoValendo } from './diasDaPessoa'

export type CategoriaDaCobertura = 'freelancer' | 'remanejo' | 'titular' | 'de-fora'

export interface CoberturaFeita {
  id: string
  data: Dia
  horario: string
  postoId: string
  postoNome: string
  clienteId: string
  funcionarioId: string
  nome: string
  funcao: string
  categoria: CategoriaDaCobertura
  /** A cobertura tirou da pessoa as 11 horas de descanso. */
  dobra: boolean
  /**
   * Rest left in minutes when it was cut short, 0 when periods overlap, null when the rest held or
   * the category earns no overtime. dobra is true exactly when this is not null.
   */
  descansoMin: number | null
  /** Só o que passa da escala da própria pessoa. */
  minutos: number
  /**
   * What is deducted from the gross span to reach the net minutes.
   */
  intervaloMin: number
  semHorario: boolean
  motivo: string
  coberto: string | null
  aConfirmar: boolean
  futura: boolean
  desligado: boolean
  custoCentavos: number | null
}

export interface RegistrosDasAgendas {
  periodo: Periodo
  escalas: readonly Lotacao[]
  pessoas: ReadonlyMap<string, Funcionario>
  expedientes: Expedientes
  turnos: readonly Turno[]
  ausentesDe?: (funcionarioId: string) => ReadonlySet<Dia>
}

export interface RegistrosDasCoberturas {
  agendaDe: ReturnType<typeof agendasDasPessoas>
  pessoas: ReadonlyMap<string, PessoaDoPapel & FichaComSituacao>
  hojeISO: Dia
}

interface Pedido extends RegistrosDasCoberturas {
  periodo: Periodo
  turnos: readonly Turno[]
  postos: ReadonlyMap<string, Pick<Posto, 'nome' | 'clienteId'> & ComPassado>
  /** Em centavos por hora. */
  custoDaHoraExtra?: (funcionarioId: string, dia: Dia) => number | null
}

export interface AgendaDeQuemCobre {
  /** Como valem em cada dia do período. */
  escalas: readonly LotacaoValendo[]
  deFreelancer: boolean
  turnos: readonly Turno[]
  ausentes?: ReadonlySet<Dia>
}

/**
 * Post, day and person identify a turn; this key removes duplicates and also keeps a turn from
 * being compared with itself.
 */
const chaveDoTurno = ({ postoId, data, funcionarioId }: Turno): string => idDoTurno(postoId, data, funcionarioId)

export const ehCobertura = (turno: Turno): boolean => turno.origem === 'avulso' && turnoValendo(turno)

function categoriaDe(
  turno: Turno,
  pessoa: PessoaDoPapel | undefined,
  { escalas, deFreelancer }: AgendaDeQuemCobre,
): CategoriaDaCobertura {
  // The order matters: a freelancer stays a freelancer even on a turn with remanejoId, and only
  // what is left is judged by the person's own schedules.
  if (turnoDePrestador(turno, pessoa) || deFreelancer) return 'freelancer'
  if (turno.remanejoId) return 'remanejo'
  // A schedule at this post does not count on a day when it is marked as spent at another post, so
  // that person may come out as de-fora here.
  const daqui = (lotacao: LotacaoValendo) =>
    lotacao.postoId === turno.postoId && semServicoNoDia(lotacao, turno.data)?.porque !== 'outro-posto'
  return escalas.some(daqui) ? 'titular' : 'de-fora'
}

function descansoQuebrado({ inicio, fim }: Intervalo, { cruzam, anterior, posterior }: PeriodosEmVolta): number | null {
  // Overlapping work leaves no rest at all, whatever the gaps on either side.
  if (cruzam.length) return 0
  // The shorter gap decides, and a missing neighbour counts as infinite. If the previous period
  // ended at 1320 and this one starts at 1800, with nothing after, the rest is 480 minutes.
  const menor = Math.min(anterior ? inicio - anterior.fim : Infinity, posterior ? posterior.inicio - fim : Infinity)
  return menor < DESCANSO_ENTRE_JORNADAS_MIN ? Math.max(0, menor) : null
}

function horasDaCobertura(turno: Turno, { escalas, turnos, ausentes }: AgendaDeQuemCobre) {
  const { data, postoId } = turno
  const intervalo = intervaloDoTurno(data, turno.horario)
  // An unreadable time, or one whose end equals its start, gives zero minutes and no verdict on
  // rest, and the row is flagged semHorario.
  if (!intervalo || intervalo.fim === intervalo.inicio)
    return { semHorario: true, minutos: 0, intervaloMin: 0, descansoMin: null }
  // The day before and the day after are included because rest is measured across midnight. The
  // turn itself is removed, or it would cancel its own minutes. On days of absence the scheduled
  // periods are dropped but the turns stay, so covering during an absence is not offset by a shift
  // that was not due.
  const outros = periodosDeTrabalho({
    deISO: somarDias(data, -1),
    ateISO: somarDias(data, 1),
    escalas,
    turnos: turnos.filter(outro => chaveDoTurno(outro) !== chaveDoTurno(turno)),
  }).filter(({ origem, dataISO }) => origem === 'turno' || !ausentes?.has(dataISO))
  const emVolta = classificarPeriodos(intervalo, outros, postoId)
  const liquidos = minutosLiquidos({ ...intervalo, postoId, dataISO: data }, escalas)
  // Net minutes already due at the same post are subtracted. A net turn of 660 over 600 already
  // due yields 60 extra minutes; a shorter turn yields 0, not a negative value.
  const jaEram = emVolta.mesmoPosto.reduce((soma, periodo) => soma + minutosLiquidos(periodo, escalas), 0)
  return {
    semHorario: false,
    minutos: Math.max(0, liquidos - jaEram),
    intervaloMin: intervalo.fim - intervalo.inicio - liquidos,
    descansoMin: descansoQuebrado(intervalo, emVolta),
  }
}

/**
 * A remanejo overrides the recorded reason, and a reason missing from the table falls back to the
 * fixed text.
 */
const motivoDe = ({ remanejoId, cobre }: Turno): string =>
  remanejoId ? 'Remanejo' : (cobre?.motivo && MOTIVOS_DA_COBERTURA[cobre.motivo]) || 'Sem contrapartida'

function coberturaFeita(turno: Turno, agenda: AgendaDeQuemCobre, pedido: Pedido): CoberturaFeita {
  const { data, postoId, funcionarioId } = turno
  const pessoa = pedido.pessoas.get(funcionarioId)
  const posto = pedido.postos.get(postoId)
  const categoria = categoriaDe(turno, pessoa, agenda)
  // Only these two categories can show a broken rest or a cost; for freelancer and remanejo both
  // stay null.
  const fazHoraExtra = categoria === 'titular' || categoria === 'de-fora'
  const horas = horasDaCobertura(turno, agenda)
  const descansoMin = fazHoraExtra ? horas.descansoMin : null
  // The rate is asked for only when there are minutes to pay. An absent function or a null rate
  // becomes NaN, which the finite check below turns back into a null cost. For 90 minutes at 2000
  // cents an hour the result is 3000.
  const daHora = (fazHoraExtra && horas.minutos ? pedido.custoDaHoraExtra?.(funcionarioId, data) : null) ?? Number.NaN
  // descansoMin must come after the spread of horas, since it replaces the value calculated there
  // without regard to category.
  return {
    id: chaveDoTurno(turno),
    data,
    postoId,
    funcionarioId,
    categoria,
    ...horas,
    descansoMin,
    horario: turno.horario ?? '',
    postoNome: posto?.nome ?? seNaoVeio('postos', 'posto removido'),
    clienteId: (posto && naData(posto, data).clienteId) ?? '',
    nome: turno.funcionarioNome || pessoa?.nome || SEM_NOME,
    funcao: turno.funcao || pessoa?.cargo || '',
    dobra: descansoMin !== null,
    motivo: motivoDe(turno),
    coberto: turno.cobre?.nome || null,
    aConfirmar: turno.coberturaDoRelogio?.situacao === 'a_confirmar',
    futura: data > pedido.hojeISO,
    desligado: !!pessoa && estaDesligada(pessoa, pedido.hojeISO),
    custoCentavos: Number.isFinite(daHora) && daHora >= 0 ? Math.round((horas.minutos * daHora) / 60) : null,
  }
}

/** Cada agenda se monta uma vez, e serve a todos os relatórios do período. */
export function agendasDasPessoas({ periodo, escalas, pessoas, expedientes, ...resto }: RegistrosDasAgendas) {
  // The range comes from diasDaConta rather than from the period itself, and is empty if that
  // gives nothing.
  const { deISO: de, ateISO: ate } = diasDaConta([periodo.de, periodo.ate]) ?? { deISO: '', ateISO: '' }
  const semanas = { de, ate }
  const escalasDe = porPessoa(escalas)
  const turnosDe = porPessoa(resto.turnos)
  const agendas = new Map<string, AgendaDeQuemCobre>()
  // The agenda is built at the first request for an id and the same object is returned afterwards,
  // so callers share it and later changes to the source lists do not reach it.
  return (id: string): AgendaDeQuemCobre => {
    const dela = escalasDe.get(id) ?? []
    const turnos = turnosDe.get(id) ?? []
    const ficha = pessoas.get(id)
    const agenda = agendas.get(id) ?? {
      escalas: lotacoesValendo(dela, semanas, { expedientes, turnos }),
      deFreelancer: temEscalaDeFreelancer(id, dela),
      turnos: turnosValendo(turnos, { lotacoes: dela, pessoas: ficha ? [ficha] : [], expedientes }),
      ausentes: resto.ausentesDe?.(id),
    }
    agendas.set(id, agenda)
    return agenda
  }
}

export function coberturasDoPeriodo(pedido: Pedido): CoberturaFeita[] {
  const { periodo, turnos, agendaDe } = pedido
  if (!periodoValido(periodo)) return []
  // Both ends of the period are included, and turns without a person are dropped because the
  // agenda is looked up by that id.
  const coberturas = turnos.filter(
    t => ehCobertura(t) && t.funcionarioId && t.data >= periodo.de && t.data <= periodo.ate,
  )
  // When two turns share a key, the later one in the input wins, so one day at one post is not
  // counted twice for the same person.
  return [...new Map(coberturas.map(turno => [chaveDoTurno(turno), turno])).values()]
    .map(turno => coberturaFeita(turno, agendaDe(turno.funcionarioId), pedido))
    .sort(
      (a, b) =>
        compararTexto(a.data, b.data) || compararTexto(a.postoNome, b.postoNome) || compararTexto(a.nome, b.nome),
    )
}
