/*
 * Builds the day-by-day grid of a manual timesheet, deciding for each date whether it stays blank
 * to be filled in or carries a printed reason. Holidays, vacations, absences and shifts are
 * prepared first; marcar then tries contract limits, zeroed periods, vacation and absence, and
 * falls back to pelaEscala, which consults the working pattern. The first match wins, so changing
 * that order changes what is printed. The marks are finally tallied by situation and returned with
 * the warnings about vacation records.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { type CalendarioDoPosto, fechaNoFeriado, postoDesativado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diaDaSemana, ehDiaIso, type Periodo, somarDias } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { DIAS_DA_SEMANA_CURTOS, diaEMes } from '@/data/calendario/textos'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { escalaSemRegra, folgaNoFeriado } from '@/escalas/jornada/escala'
import { periodoNaData, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import type { JornadaDaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { periodosDeFeriasDe } from '../frequencia/frequenciaDaPessoa'
import { competenciasDoPeriodo, diasDoPeriodo } from './periodo'
import { textoDoTurno } from './textos'

export type SituacaoNaFolha = 'trabalho' | 'folga' | 'feriado' | 'ferias' | 'ausencia' | 'fora-do-contrato'

export interface DiaDaFolhaManual {
  data: Dia
  diaMes: string
  semana: string
  /**
   * True for weekday indexes 0 and 6, Sunday and Saturday, the only ones divisible by 6.
   */
  fimDeSemana: boolean
  situacao: SituacaoNaFolha
  /** Sai no lugar dos horários; vazio num dia de trabalho. */
  rotulo: string
  /**
   * Set only on work days, and unlike rotulo it does not take the place of the hours.
   */
  nota?: string
}

export interface GradeDaFolhaManual {
  dias: DiaDaFolhaManual[]
  contagem: Record<SituacaoNaFolha, number>
  /** A escala não diz as folgas: todo dia sai para preencher. */
  jornadaSemFolgas: boolean
  avisos: string[]
}

interface PedidoDaGrade extends Periodo {
  escala: JornadaDaFrequencia
  calendario?: Partial<CalendarioDoPosto>
  ocorrencias?: readonly Ausencia[]
  ferias?: readonly Ferias[]
  turnos?: readonly { data: Dia; horario?: string; estado?: string; postoNome?: string }[]
}

type Marca = Pick<DiaDaFolhaManual, 'situacao' | 'rotulo' | 'nota'>

const FERIAS: Marca = { situacao: 'ferias', rotulo: 'Férias' }
const TRABALHO: Marca = { situacao: 'trabalho', rotulo: '' }
const DURACAO_DAS_FERIAS = 30

/** A falta não sai impressa: o dia fica em aberto, e é a pessoa quem diz o que houve. */
function marcaDaAusencia({ motivo, status }: Ausencia): Marca | null {
  if (motivo === 'ferias') return FERIAS
  // Null passes the day on to the next absence or to the pattern. Only a suspension or an Atestado
  // status gets past this point, with a generic label when there is no motivo.
  if (motivo !== 'suspensao' && status !== 'Atestado') return null
  return { situacao: 'ausencia', rotulo: motivo ? motivoDaAusencia(motivo).rotulo : 'Ausência justificada' }
}

/** Um registro malfeito só interessa quando os dias que ele talvez quisesse dizer tocam o período. */
function avisoDasFerias(registro: Ferias, { de, ate }: Periodo): string[] {
  const { inicio = '', aviso } = periodoDasFerias(registro) ?? {}
  if (!aviso) return []
  // Sorting ISO strings puts reversed dates in order: a record from 2025-12-10 to 2025-11-30 is
  // taken as 30 November to 10 December. With no end, 30 days after the start is assumed.
  const [primeiro, ultimo] = [inicio, registro.fim?.slice(0, 10) || somarDias(inicio, DURACAO_DAS_FERIAS)].sort()
  return primeiro! <= ate && ultimo! >= de ? [aviso] : []
}

function nomesDosFeriados({ de, ate, calendario }: PedidoDaGrade): Map<Dia, string> {
  const meses = competenciasDoPeriodo(de, ate).map(mes => calendarioDoMes(mes, calendario))
  return new Map(meses.flatMap(({ feriados, nomes }) => [...feriados].map(dia => [dia, nomes.get(dia) || 'Feriado'])))
}

export function gradeDaFolhaManual(pedido: PedidoDaGrade): GradeDaFolhaManual {
  const { de, ate, escala, calendario, ocorrencias = [], ferias = [], turnos = [] } = pedido
  const feriados = nomesDosFeriados(pedido)
  const deFerias = periodosDeFeriasDe(ferias)
  const ausencias = ausenciasPorDia(ocorrencias)
  // Refused shifts are ignored; of two shifts on the same date the later in the list stays, since
  // a Map keeps the last value set for a key.
  const turnoDe = new Map(turnos.filter(({ estado }) => estado !== 'recusado').map(turno => [turno.data, turno]))
  // Without a tipoJornada, or with a pattern that has no rule, days off cannot be told, so
  // pelaEscala treats each day as work unless the post is closed.
  const sabeAsFolgas = !!escala.tipoJornada?.trim() && !escalaSemRegra(escala)

  function pelaEscala(dia: Dia): Marca {
    const feriado = feriados.get(dia)
    const folgaPeloFeriado =
      !!feriado && folgaNoFeriado(jornadaNaData(escala, dia).tipoJornada, fechaNoFeriado(calendario, dia))
    const fechado = postoDesativado(calendario, dia)
    // Ordinary work days leave here, with any holiday moved to the note. The rest would be days
    // off, and an extra shift, tested next, turns them back into work even in a closed post or on
    // a holiday.
    if (!fechado && (!sabeAsFolgas || !(folgaPeloFeriado || folgaNaData(escala, dia, false))))
      return feriado ? { ...TRABALHO, nota: `${feriado} — plantão normal da escala` } : TRABALHO
    const turno = turnoDe.get(dia)
    if (turno) {
      const partes = ['Plantão extra escalado', textoDoTurno(turno.horario), turno.postoNome]
      return { ...TRABALHO, nota: partes.filter(Boolean).join(' · ') }
    }
    if (fechado) return { situacao: 'folga', rotulo: 'Posto fechado' }
    if (folgaPeloFeriado) return { situacao: 'feriado', rotulo: feriado }
    return { situacao: 'folga', rotulo: feriado ? `Folga · ${feriado}` : 'Folga' }
  }

  function marcar(dia: Dia): Marca {
    const { admissao, desligamento, escalaZerada } = escala
    // The comparisons are strict, so the admission and dismissal days themselves belong to the
    // contract. A value that is not an ISO day sets no limit.
    if (ehDiaIso(admissao) && dia < admissao) return { situacao: 'fora-do-contrato', rotulo: 'Antes da admissão' }
    if (ehDiaIso(desligamento) && dia > desligamento)
      return { situacao: 'fora-do-contrato', rotulo: 'Após o desligamento' }
    const zerado = periodoNaData(escalaZerada, dia)
    if (zerado) return { situacao: 'ausencia', rotulo: rotuloDoPeriodo(zerado) }
    if (deFerias.some(({ inicio, fim }) => inicio <= dia && dia <= fim)) return FERIAS
    // Several absences may share a date: the first that yields a mark wins, and when all give
    // null, as a plain Falta does, the pattern decides.
    return ausencias.get(dia)?.map(marcaDaAusencia).find(Boolean) ?? pelaEscala(dia)
  }

  const dias = diasDoPeriodo(de, ate).map(data => ({
    data,
    diaMes: diaEMes(data),
    semana: DIAS_DA_SEMANA_CURTOS[diaDaSemana(data)]!,
    fimDeSemana: diaDaSemana(data) % 6 === 0,
    ...marcar(data),
  }))
  const contagem = { trabalho: 0, folga: 0, feriado: 0, ferias: 0, ausencia: 0, 'fora-do-contrato': 0 }
  for (const { situacao } of dias) contagem[situacao]++
  const avisos = ferias.flatMap(registro => avisoDasFerias(registro, pedido))
  // The flag stays false for an empty period, which has no days to fill in.
  return { dias, contagem, jornadaSemFolgas: !sabeAsFolgas && dias.length > 0, avisos }
}
