/*
 * Reads, day by day, what one person was due to do and what was recorded, and sums the result into
 * totals. diasDaPessoa prepares the person's records once, then decides each day by a fixed order
 * of precedence: leaving, holidays, absence, day off, published turn, schedule. Turn and schedule
 * readings may still become an absence when someone else took the place. Night minutes are added
 * last, from the start time that each reading carries, and totaisDosDias expects the finished
 * days.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  horasNoturnasDePagamento,
  normalizarParametrosNoturno,
  type ParametrosNoturno,
} from '@/folha/adicionais/adicionalNoturno'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { tomamOTurno } from '../agenda/cobrir/coberturasMarcadas'
import { diasSeguidos } from '../agenda/quadro'
import { presencaDoTurno } from '../agenda/turno'
import { ausenciasDaEscalaPorDia } from '../conferir/ausencias'
import { horarioDaJornada, intervaloDoTurno } from '../conferir/periodosDeTrabalho'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { MOTIVOS_DA_COBERTURA } from '../jornada/coberturas'
import { cargaDaEscala, diasAjustadosValidos, minutosDoHorario, semServicoNoDia } from '../jornada/escala'
import { periodoNaData, rotuloDoPeriodo } from '../jornada/escalaZerada'
import { MINUTOS_DO_DIA, minutosNoturnos } from '../jornada/horas'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { motivoDaAusencia } from '../jornada/motivosDeAusencia'
import type { DiasSemServico, Lotacao, LotacaoValendo, Turno } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { diasSemExpediente } from '../valendo/lotacoesValendo'
import { type BatidaNoPosto, provasDePresenca, provasQueValem } from '../valendo/presenca'
import { consta } from '../valendo/turnosValendo'

export interface DiaDaPessoa {
  dataISO: Dia
  situacao: 'trabalha' | 'cobertura' | 'folga' | 'ferias' | 'ausencia'
  origem: 'jornada' | 'turno' | 'ferias' | 'ausencia'
  rotulo: string | null
  horario: string | null
  postoId: string | null
  postoNome: string | null
  /**
   * Gross span for a published turn, the schedule's own workload for a foreseen day, and 0 on days
   * without work.
   */
  minutos: number
  minutosNoturnos: number
}

export type FeriasDoPapel = Pick<Ferias, 'funcionarioId' | 'inicio' | 'status'> &
  Partial<Pick<Ferias, 'fim' | 'diasGozados'>> & { termino?: Dia }

/** Os registros de uma pessoa só. */
export interface RegistrosDaPessoa {
  escalas: readonly Lotacao[]
  expedientes: Expedientes
  turnos: readonly Turno[]
  ferias: readonly FeriasDoPapel[]
  ocorrencias: readonly Ausencia[]
  ajustes?: readonly Pick<AjusteDeFrequencia, 'funcionarioId' | 'data' | 'status'>[]
  /** Os turnos de quem se pôs no lugar dela. */
  noLugarDela: readonly Turno[]
  /** Dizem se afinal veio. */
  batidas?: readonly BatidaNoPosto[]
  nomeDoPosto: ReadonlyMap<string, string>
  postoNoDia?: (dia: Dia) => string | null
  /** O último dia na empresa: a lotação pode continuar ativa depois dele. */
  saida?: Dia | null
  /** A admissão pode ter sido adiada depois de feita a escala. */
  aindaNaoEntrou: (dia: Dia) => boolean
  /** Como a folha conta a noite. */
  noturno?: Partial<ParametrosNoturno>
  deISO: Dia
  ateISO: Dia
}

const DIAS_DE_FERIAS = 30

/**
 * Both ends count, so the 1st to the 3rd gives three days. If the distance cannot be computed, -1
 * + 1 gives an empty list.
 */
export const diasDoPeriodo = ({ deISO, ateISO }: Pick<RegistrosDaPessoa, 'deISO' | 'ateISO'>): Dia[] =>
  diasSeguidos(deISO, (diasEntre(deISO, ateISO) ?? -1) + 1)

/**
 * A recorded end takes priority over the count of days. Otherwise the first day is included: a
 * start on the 1st with 30 days ends on the 30th. Zero or negative days are raised to 1, so the
 * end never falls before the start by this route.
 */
export function fimDasFerias({ inicio, fim, termino, diasGozados }: FeriasDoPapel): Dia {
  const primeiro = String(inicio ?? '').slice(0, 10)
  const dias = Math.max(1, diasGozados ?? DIAS_DE_FERIAS)
  return (fim || termino)?.slice(0, 10) || somarDias(primeiro, dias - 1) || primeiro
}

/**
 * Anything but a refusal stands, including turns nobody has confirmed yet.
 */
export const turnoValendo = ({ estado }: Pick<Turno, 'estado'>): boolean => estado !== 'recusado'

/** Sem o motivo da ausência: estes papéis vão para a parede do posto e para o cliente. */
export function contrapartida({ cobre }: Turno): string | null {
  // A name made only of spaces is treated as absent and falls through to the vacancy test.
  if (cobre?.nome?.trim()) return `no lugar de ${cobre.nome.trim()}`
  return cobre?.motivo === 'vaga' ? MOTIVOS_DA_COBERTURA.vaga.toLowerCase() : null
}

/**
 * The null entrada tells diasDaPessoa that there is no night work to count.
 */
const semTrabalho = (situacao: DiaDaPessoa['situacao'], origem: DiaDaPessoa['origem'], rotulo: string | null) => ({
  situacao,
  origem,
  rotulo,
  horario: null,
  postoId: null,
  minutos: 0,
  entrada: null,
})

/**
 * The reading before post name and night minutes are known. entrada is the start in minutes of the
 * day and is dropped from the final result.
 */
type SemANoite = Omit<DiaDaPessoa, 'dataISO' | 'postoNome' | 'minutosNoturnos'> & { entrada: number | null }

function peloTurno(turno: Turno, postoDoDia: string | null, horarioDeSempre: string, nome?: string): SemANoite {
  // It counts as elsewhere only when both posts are known and differ; with either one missing the
  // day remains ordinary work.
  const fora = !!turno.postoId && !!postoDoDia && turno.postoId !== postoDoDia
  const horario = turno.horario || horarioDeSempre || null
  // Without a usable time the turn still appears as worked, but with 0 minutes.
  const { inicio, fim } = intervaloDoTurno(turno.data, horario) ?? { inicio: 0, fim: 0 }
  const deQuem = contrapartida(turno)
  const onde = fora ? `Cobertura em ${nome || 'outro posto'}` : 'Cobertura'
  // A turn at the usual post has no label unless it covers someone or fills a vacancy. The modulo
  // brings the start back within one day, which the night calculation needs, so 1320 stays 1320
  // and 1440 + 1320 becomes 1320 too.
  return {
    situacao: fora ? 'cobertura' : 'trabalha',
    origem: 'turno',
    rotulo: deQuem ? `${onde} — ${deQuem}` : fora ? onde : null,
    horario,
    postoId: turno.postoId || postoDoDia,
    minutos: fim - inicio,
    entrada: inicio % MINUTOS_DO_DIA,
  }
}

const rotuloSemServico = ({ porque, nome }: DiasSemServico): string =>
  porque === 'folga-do-feriado' ? `Feriado (${nome})` : 'Posto fechado'

function pelaJornada(lotacao: LotacaoValendo | undefined, postoId: string | null, dia: Dia): SemANoite {
  // The checks run from the broadest reason for not working to the narrowest, and the first match
  // gives the label: no allocation, zeroed schedule, no service at the post, then an ordinary or
  // swapped day off.
  if (!lotacao || !postoId) return semTrabalho('folga', 'jornada', 'Sem lotação')
  const zerado = periodoNaData(lotacao.escalaZerada, dia)
  if (zerado) return semTrabalho('folga', 'jornada', rotuloDoPeriodo(zerado))
  const semServico = semServicoNoDia(lotacao, dia)
  if (semServico) return semTrabalho('folga', 'jornada', rotuloSemServico(semServico))
  if (folgaNaData(lotacao, dia, false)) {
    const trocada = diasAjustadosValidos(lotacao.diasAjustados).some(({ data }) => data === dia)
    return semTrabalho('folga', 'jornada', trocada ? 'Folga trocada (só neste dia)' : null)
  }
  // The times are those valid on this very day, which may differ from the allocation's usual ones.
  const jornada = jornadaNaData(lotacao, dia)
  const { minutos } = cargaDaEscala(jornada)
  return {
    situacao: 'trabalha',
    origem: 'jornada',
    rotulo: null,
    postoId,
    minutos,
    horario: horarioDaJornada(jornada) || null,
    entrada: minutosDoHorario(jornada.horaEntrada),
  }
}

const rotuloDaAusencia = ({ motivo, status }: Ausencia): string =>
  motivo ? motivoDaAusencia(motivo).rotulo : status || 'Ausência'

/** A que vale hoje; nos dias de antes, com o posto que o livro diz. */
function lotacaoDeReferencia({ escalas, postoNoDia, expedientes, deISO: de, ateISO: ate }: RegistrosDaPessoa) {
  const lotacao = escalas.find(lotacaoEmVigor)
  const posto = postoNoDia ?? lotacao?.postoId
  // The days without service are recalculated for this post and range. With no allocation in force
  // the result is undefined, which pelaJornada reads as no allocation.
  return lotacao && posto
    ? { ...lotacao, semServico: diasSemExpediente(lotacao, posto, { de, ate }, expedientes) }
    : lotacao
}

/** O que estava previsto e o que se registrou, um dia de cada vez. */
export function diasDaPessoa(registros: RegistrosDaPessoa): DiaDaPessoa[] {
  const { nomeDoPosto, postoNoDia, saida, ajustes = [], batidas } = registros
  const lotacao = lotacaoDeReferencia(registros)
  // Cancelled holidays and those without a start are discarded first, since the end is calculated
  // from the start.
  const ferias = registros.ferias
    .filter(({ status, inicio }) => status !== CANCELADA && inicio)
    .map(umas => ({ de: umas.inicio.slice(0, 10), ate: fimDasFerias(umas) }))
  const ausencias = ausenciasDaEscalaPorDia(registros.ocorrencias)
  const folgasDadas = new Set(ajustes.filter(({ status }) => status === 'folga').map(({ data }) => data))
  const turnos = agruparPor(registros.turnos.filter(turnoValendo), ({ data }) => data)
  const noLugarDela = agruparPor(registros.noLugarDela, ({ data }) => data)

  /** O que se esperava dela, se ninguém se pôs no seu lugar, ou ela afinal veio. */
  function comQuemACobre(data: Dia, esperado: SemANoite, turno?: Turno): SemANoite {
    const { situacao, postoId, horario } = esperado
    // Only a substitute at the same post matters; someone covering at another post says nothing
    // about this one.
    const aqui = noLugarDela.get(data)?.filter(outro => outro.postoId === postoId) ?? []
    if (situacao !== 'trabalha' || !aqui.length) return esperado
    const provas = provasDePresenca({ data, postoId: postoId!, horario: horario ?? '' }, { batidas, ajustes })
    // Having a substitute is not enough. The day is lost only if the turn is marked as a no-show
    // or the substitutes take over the shift, and even then valid proof of presence restores it.
    const falta = presencaDoTurno(turno) === 'nao-apareceu' || tomamOTurno(aqui, { data, horario: horario ?? '' })
    return falta && !provasQueValem('agenda', provas).length
      ? semTrabalho('ausencia', 'ausencia', 'Ausência')
      : esperado
  }

  function ler(dia: Dia): SemANoite {
    // The departure day itself still counts; only later days are closed.
    if (saida && dia > saida) return semTrabalho('folga', 'jornada', 'Já saiu da empresa')
    if (ferias.some(({ de, ate }) => de <= dia && dia <= ate)) return semTrabalho('ferias', 'ferias', 'Férias')
    // With several absences on one day, the last in the list gives the label.
    const ausencia = ausencias.get(dia)?.at(-1)
    if (ausencia) return semTrabalho('ausencia', 'ausencia', rotuloDaAusencia(ausencia))
    if (folgasDadas.has(dia)) return semTrabalho('folga', 'ausencia', 'Folga lançada no ponto')
    // When postoNoDia is supplied its answer is final, even null; the current allocation is not
    // used to fill the gap.
    const postoId = postoNoDia ? postoNoDia(dia) : (lotacao?.postoId ?? null)
    const doDia = turnos.get(dia)
    // With several turns on one day, the one at the expected post is preferred, then the last
    // listed. The others do not appear, as each day yields a single reading.
    const turno = doDia?.find(aqui => aqui.postoId === postoId) ?? doDia?.at(-1)
    if (turno) {
      // Supplies a time for turns published without one.
      const horarioDeSempre = lotacao ? horarioDaJornada(jornadaNaData(lotacao, dia)) : ''
      const publicado = peloTurno(turno, postoId, horarioDeSempre, nomeDoPosto.get(turno.postoId))
      // A turn accepted by consta is kept as published, without asking whether a substitute took
      // the place.
      return consta(turno) ? publicado : comQuemACobre(dia, publicado, turno)
    }
    // Checked only after the turns, so a published turn shows even before admission, while a
    // merely foreseen day does not.
    return registros.aindaNaoEntrou(dia)
      ? semTrabalho('folga', 'jornada', 'Ainda não entrou na empresa')
      : comQuemACobre(dia, pelaJornada(lotacao, postoId, dia))
  }

  const { inicioMin, fimMin } = normalizarParametrosNoturno(registros.noturno)
  return diasDoPeriodo(registros).map(dataISO => {
    // entrada is removed here so that it does not leak into the returned days; null means no night
    // minutes, whereas 0 is midnight and is calculated.
    const { entrada, ...leitura } = ler(dataISO)
    return {
      ...leitura,
      dataISO,
      postoNome: nomeDoPosto.get(leitura.postoId ?? '') ?? null,
      minutosNoturnos: entrada === null ? 0 : minutosNoturnos(entrada, leitura.minutos, inicioMin, fimMin),
    }
  })
}

export interface TotaisDosDias {
  plantoes: number
  coberturas: number
  folgas: number
  ferias: number
  ausencias: number
  horas: number
  horasNoturnas: number
  horasNoturnasPagas: number
  domingosDeFolga: number
}

/**
 * Rounds to one decimal, as 6 minutes are a tenth of an hour: 100 minutes give 16.67, rounded to
 * 17, hence 1.7.
 */
export const emHoras = (minutos: number): number => Math.round(minutos / 6) / 10

export function totaisDosDias(dias: readonly DiaDaPessoa[], noturno?: Partial<ParametrosNoturno>): TotaisDosDias {
  const de = (...situacoes: DiaDaPessoa['situacao'][]) => dias.filter(({ situacao }) => situacoes.includes(situacao))
  const trabalhados = de('trabalha', 'cobertura')
  // Minutes are summed before rounding, so small differences from each day do not pile up in the
  // total.
  const noturnos = trabalhados.reduce((soma, dia) => soma + dia.minutosNoturnos, 0)
  // plantoes already includes coberturas, so the two must not be added together. The paid night
  // figure comes in hours and is multiplied by 60 because emHoras expects minutes. Sundays count
  // only when the situation is folga, not during holidays or absence.
  return {
    plantoes: trabalhados.length,
    coberturas: de('cobertura').length,
    folgas: de('folga').length,
    ferias: de('ferias').length,
    ausencias: de('ausencia').length,
    horas: emHoras(trabalhados.reduce((soma, { minutos }) => soma + minutos, 0)),
    horasNoturnas: emHoras(noturnos),
    horasNoturnasPagas: emHoras(horasNoturnasDePagamento(noturnos, normalizarParametrosNoturno(noturno)) * 60),
    domingosDeFolga: de('folga').filter(({ dataISO }) => diaDaSemana(dataISO) === 0).length,
  }
}
