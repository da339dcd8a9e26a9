/*
 * Turns punches into a sorted list of breaches of working-time rules, with advice attached to
 * each. excecoesJornada limits the period and runs excecoesDaPessoa for the active people who have
 * punches. There the punches become shifts, the shifts move to their schedule days, and the days
 * are summarised and filtered before the checks run: streaks and rests look across days, the
 * others at one day alone. A check yields only a small Achado; severity, advice, legal basis and
 * the person's name are merged in at the end. pessoaDasExcecoes prepares the input by laying the
 * posting's schedule over the person's record.
 */
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import {
  agruparTurnos,
  almocoEntreTurnos,
  MS_POR_MINUTO,
  opcoesDoResumo,
  type ResumoDoDia,
  resumirTurnos,
} from '@/escalas/batidas/turnosDeBatidas'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { type ContratoDosPostos, horarioDoContrato, horarioDoPosto } from '@/escalas/jornada/horarioDoPosto'
import { intervaloPadraoDaJornada } from '@/escalas/jornada/intervaloDaJornada'
import {
  cargaDoDia,
  type JornadaDaFrequencia,
  jornadaParaFrequencia,
  type PessoaDaFrequencia,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Batida } from '../tipos'
import { foraDoContrato } from './apurarDia'
import { tetoDoTurno } from './apurarMes'
import { nosDiasDaEscala } from './diaDaEscala'
import { naTolerancia } from './diasTrabalhados'

/**
 * The keys are the source of TipoDeExcecao, and ORIENTACOES is a Record over that type, so a new
 * key does not compile until it has its guidance too.
 */
export const ROTULOS_DAS_EXCECOES = {
  'dia-aberto': 'Dia sem saída',
  'intervalo-incompleto': 'Intervalo pela metade',
  'sem-intervalo': 'Sem intervalo acima de 6h',
  interjornada: 'Menos de 11h entre jornadas',
  'extra-acima-do-teto': 'Mais de 2h extras no dia',
  'sem-descanso-semanal': 'Semana sem folga',
} as const

export type TipoDeExcecao = keyof typeof ROTULOS_DAS_EXCECOES

export interface ExcecaoDeJornada {
  tipo: TipoDeExcecao
  /**
   * The day the finding is pinned to: the seventh day of a streak, or the day of the return for a
   * short rest.
   */
  data: Dia
  gravidade: 'alta' | 'media'
  /**
   * What it measures depends on tipo: time worked for sem-intervalo, the excess over the load for
   * extra-acima-do-teto, the rest taken for interjornada, and the count of 7 days for
   * sem-descanso-semanal. The other two types leave it out.
   */
  minutos?: number
  oQue: string
  comoResolver: string
  base: string
  funcionarioId: string
  funcionarioNome: string
}

export interface PessoaDasExcecoes
  extends JornadaDaFrequencia,
    Pick<PessoaDaFrequencia, 'id' | 'almocoAutomatico' | 'almocoAutomaticoMin' | 'anteriores'> {
  nome: string
  vinculo?: string
  /**
   * Only an explicit false removes the person in excecoesJornada; undefined counts as active.
   */
  ativo?: boolean
}

/** A ficha com a jornada da lotação por cima. As horas que ela não diz são as do posto ou do contrato. */
export function pessoaDasExcecoes(
  ficha: Funcionario,
  lotacao: Lotacao | undefined,
  posto: Posto | undefined,
  contratos: readonly ContratoDosPostos[] = [],
): PessoaDasExcecoes {
  const previsto = posto && horarioDoPosto({ lotacao, cargo: ficha.cargo, postos: [posto], contratos })
  const jornada = jornadaParaFrequencia(lotacao, ficha, previsto && horarioDoContrato(previsto))
  // The order of the spreads matters: the schedule replaces fields of the same name in the record,
  // and ativo is set last so that neither can override it.
  return { ...ficha, ...jornada, ativo: estaAtiva(ficha) }
}

interface PedidoDasExcecoes {
  pontos: Registros<Batida>
  pessoas: readonly PessoaDasExcecoes[]
  de: Dia
  ate: Dia
  hoje: Dia
}

const ORIENTACOES: Readonly<Record<TipoDeExcecao, Pick<ExcecaoDeJornada, 'gravidade' | 'comoResolver' | 'base'>>> = {
  'sem-descanso-semanal': {
    gravidade: 'alta',
    comoResolver:
      'Programar a folga antes de fechar a semana. Se o dia já passou, o descanso não gozado é devido em dobro.',
    base: 'CLT, art. 67 (repouso semanal remunerado).',
  },
  'dia-aberto': {
    gravidade: 'alta',
    comoResolver:
      'Conferir com o posto e lançar a saída pela ficha (Pessoas → Frequência). O sistema NÃO inventa o horário: batida de ponto é prova.',
    base: 'Portaria 671/2021 (o registro tem de refletir a jornada real).',
  },
  'intervalo-incompleto': {
    gravidade: 'alta',
    comoResolver:
      'Confirmar o horário que falta com a pessoa e completar na ficha. Enquanto isso, o dia é apurado como se o intervalo fosse desconhecido.',
    base: '',
  },
  'sem-intervalo': {
    gravidade: 'alta',
    comoResolver:
      'Se o intervalo foi tirado e não foi marcado, lançar na ficha. Se não foi tirado, a hora é devida com 50% — e vale rever a escala do posto.',
    base: 'CLT, art. 71 (intervalo mínimo de 1h acima de 6h) e §4º (indenização de 50%).',
  },
  'extra-acima-do-teto': {
    gravidade: 'media',
    comoResolver:
      'Conferir se houve dobra de turno. Acima de 2 horas extras por dia a jornada não pode ser prorrogada, mesmo com acordo.',
    base: 'CLT, art. 59 §2º.',
  },
  interjornada: {
    gravidade: 'alta',
    comoResolver: 'Rever a cobertura que gerou o retorno cedo. As horas que invadiram as 11h são devidas como extras.',
    base: 'CLT, art. 66 (11 horas consecutivas entre duas jornadas).',
  },
}

/**
 * Counts both ends of the period, hence the minus 1 where it is applied.
 */
const DIAS_NO_MAXIMO = 400
const DIAS_SEM_FOLGA = 7
const EXTRAS_NO_MAXIMO_MIN = 120
const ENTRE_JORNADAS_MIN = 11 * 60
/** TST, Tema 14: até aqui, a hora de intervalo conta como inteira. */
const FALTA_NA_HORA_DE_INTERVALO_MIN = 5

type Achado = Pick<ExcecaoDeJornada, 'tipo' | 'data' | 'oQue' | 'minutos'>

/**
 * Needs the days in ascending date order, because each date is compared only with the one before
 * it.
 */
function* semanasSemFolga(dias: readonly ResumoDoDia[]): Generator<Achado> {
  let seguidos: Dia[] = []
  for (const { data } of dias) {
    // A gap starts a new streak. On the first day there is no previous date, so the list simply
    // starts empty.
    if (seguidos.at(-1) !== somarDias(data, -1)) seguidos = []
    // push returns the new length, so this passes only when the streak reaches exactly 7. The list
    // keeps growing afterwards, so days 8 to 14 of the same streak do not report it again.
    if (seguidos.push(data) !== DIAS_SEM_FOLGA) continue
    const oQue = `Trabalhou ${DIAS_SEM_FOLGA} dias seguidos, de ${diaBr(seguidos[0])} a ${diaBr(data)}, sem folga.`
    yield { tipo: 'sem-descanso-semanal', data, minutos: DIAS_SEM_FOLGA, oQue }
  }
}

/** Os minutos de quem bate um pouco antes ou depois não alongam a jornada. */
const jornadaQueConta = (trabalhadoMin: number, cargaMin: number): number =>
  trabalhadoMin > cargaMin && naTolerancia(trabalhadoMin - cargaMin) ? cargaMin : trabalhadoMin

function intervaloCurto({ data, trabalhadoMin, intervaloMin }: ResumoDoDia, pessoa: PessoaDasExcecoes): Achado | null {
  const jornada = jornadaNaData(pessoa, data)
  // Both conditions are needed: a zero break on an ordinary schedule does not excuse anyone, as
  // with the four-hour day that lasts 4h11 in the tests.
  const plantaoCorrido = jornada.intervaloMin === 0 && !!familiaDaEscala(jornada.tipoJornada).horasDoPlantao
  // The break required follows the adjusted time. With a load of 6h00, a day of 6h06 counts as
  // 6h00 and needs 15 minutes, not an hour.
  const exigido = intervaloPadraoDaJornada(jornadaQueConta(trabalhadoMin, cargaDoDia(pessoa, data)))
  // Only the one-hour break gets the 5-minute allowance: 55 minutes are enough and 54 are not,
  // while a 15-minute break must be complete.
  const basta = exigido === 60 ? exigido - FALTA_NA_HORA_DE_INTERVALO_MIN : exigido
  if (naData(pessoa, data).almocoAutomatico || plantaoCorrido || intervaloMin >= basta) return null
  const como = intervaloMin
    ? `com intervalo de ${duracaoEmHoras(intervaloMin)} — a lei pede ${exigido === 60 ? '1h' : '15 min'}`
    : 'sem nenhum intervalo registrado'
  return {
    tipo: 'sem-intervalo',
    data,
    minutos: trabalhadoMin,
    oQue: `Trabalhou ${duracaoEmHoras(trabalhadoMin)} ${como}.`,
  }
}

/**
 * Measured against the load of that date. On a day off it is still the contracted load, not zero:
 * 10h01 on a free Sunday is 2h01 over 8h00.
 */
function extrasDemais({ data, trabalhadoMin }: ResumoDoDia, pessoa: PessoaDasExcecoes): Achado | null {
  const carga = cargaDoDia(pessoa, data)
  const minutos = trabalhadoMin - carga
  // Exactly 120 minutes over is still accepted; 121 is reported.
  if (minutos <= EXTRAS_NO_MAXIMO_MIN) return null
  const [trabalhado, alem, devido] = [trabalhadoMin, minutos, carga].map(duracaoEmHoras)
  // A day off changes only the sentence; the limit is the same.
  const oQue =
    jornadaNaData(pessoa, data).tipoJornada && folgaNaData(pessoa, data, false)
      ? `Plantão extra de ${trabalhado} num dia de folga — ${alem} além da jornada contratada (${devido}).`
      : `${alem} além da jornada do dia (${devido}).`
  return { tipo: 'extra-acima-do-teto', data, minutos, oQue }
}

function achadosDoDia(dia: ResumoDoDia, pessoa: PessoaDasExcecoes, ontem: Dia): Achado[] {
  const { data, entrada, saida } = dia
  // Ends here because an open day has no total to test: neither the break nor the overtime check
  // would mean anything for it.
  if (entrada !== undefined && saida === undefined) {
    const oQue = `Entrou às ${horaDoInstante(entrada)} e não registrou a saída — o dia fechou com zero hora.`
    // O de ontem e o de hoje ainda podem fechar.
    return data < ontem ? [{ tipo: 'dia-aberto', data, oQue }] : []
  }
  const pelaMetade = 'Marcou só metade do intervalo (saiu e não voltou, ou voltou sem ter saído).'
  // A half-marked break takes the place of the short-break check, so the same gap is not reported
  // twice. Overtime is still checked.
  const doIntervalo: Achado | null = dia.intervaloIncompleto
    ? { tipo: 'intervalo-incompleto', data, oQue: pelaMetade }
    : intervaloCurto(dia, pessoa)
  return [doIntervalo, extrasDemais(dia, pessoa)].filter(achado => achado !== null)
}

function* descansosCurtos(dias: readonly ResumoDoDia[]): Generator<Achado> {
  // Days missing either end give no instant to measure from, so each rest runs between
  // neighbouring complete days.
  const inteiros = dias.filter(({ entrada, saida }) => entrada !== undefined && saida !== undefined)
  // The index counts from the sliced list, so inteiros[i] is the day before the one being read,
  // not the same day.
  for (const [i, { data, entrada }] of inteiros.slice(1).entries()) {
    const { saida } = inteiros[i]!
    const minutos = Math.round((entrada! - saida!) / MS_POR_MINUTO)
    // A negative value means the entry came before the previous exit, which is no rest at all.
    // Exactly 660 minutes meets the rule.
    if (minutos < 0 || minutos >= ENTRE_JORNADAS_MIN) continue
    const oQue = `Saiu às ${horaDoInstante(saida)} de ${diaBr(inteiros[i]!.data)} e voltou às ${horaDoInstante(entrada)} — ${duracaoEmHoras(minutos)} de descanso, menos que as 11h da lei.`
    yield { tipo: 'interjornada', data, minutos, oQue }
  }
}

function excecoesDaPessoa(
  pessoa: PessoaDasExcecoes,
  batidas: readonly Batida[],
  { de, ate, hoje }: PedidoDasExcecoes,
): ExcecaoDeJornada[] {
  // The later of the two dates, since ISO dates sort as text: de 2026-03-01 with pontoDesde
  // 2026-03-03 starts on the 3rd. Without pontoDesde, de stands.
  const desde = [de, pessoa.pontoDesde ?? ''].map(dia => dia.slice(0, 10)).sort()[1]!
  // Being earlier than admissao is not enough to drop a day; foraDoContrato has to agree.
  const antesDaAdmissao = (dia: Dia) => dia < (pessoa.admissao ?? '') && foraDoContrato(dia, pessoa)
  const trocas = (pessoa.jornadasAnteriores ?? []).map(anterior => anterior.ate).filter(dia => dia >= de && dia <= ate)
  // The punches are grouped once for the whole period, with one ceiling. It is the largest among
  // the month of ate and the months in which an earlier schedule ended inside the period.
  const teto = Math.max(...[ate, ...trocas].map(dia => tetoDoTurno(pessoa, dia.slice(0, 7))))
  const turnos = nosDiasDaEscala(agruparTurnos(batidas, teto), pessoa)
  // Quem trabalha por diária não tem jornada a cumprir.
  const porDiaria = (dia: Dia) => ehFreelancer(naData(pessoa, dia)) || ehFreelancer(jornadaNaData(pessoa, dia))
  // The cut by date comes after grouping, so punches outside the period still help to form the
  // shifts at its edges.
  const dias = resumirTurnos(turnos, opcoesDoResumo(pessoa)).filter(
    ({ data }) => data >= desde && data <= ate && !antesDaAdmissao(data) && !porDiaria(data),
  )
  const ontem = somarDias(hoje, -1)
  // Built from the same shifts as the summaries, already moved to their schedule days; that is
  // what lets comOAlmoco look a day up without expecting a miss.
  const turnosDe = agruparPor(turnos, ({ dia }) => dia)
  // Quem bate "Saída" e "Entrada" ao almoço também parou.
  const comOAlmoco = (dia: ResumoDoDia) => ({
    ...dia,
    intervaloMin: dia.intervaloMin + almocoEntreTurnos(turnosDe.get(dia.data)!),
  })
  return [
    ...semanasSemFolga(dias),
    ...dias.flatMap(dia => achadosDoDia(comOAlmoco(dia), pessoa, ontem)),
    ...descansosCurtos(dias),
  ].map(achado => ({ ...achado, ...ORIENTACOES[achado.tipo], funcionarioId: pessoa.id, funcionarioNome: pessoa.nome }))
}

/**
 * High severity first, then newest date, then name; tipo settles what remains, so the order does
 * not depend on which check ran first.
 */
export const porUrgencia = (a: ExcecaoDeJornada, b: ExcecaoDeJornada): number =>
  Number(b.gravidade === 'alta') - Number(a.gravidade === 'alta') ||
  compararTexto(b.data, a.data) ||
  compararTexto(a.funcionarioNome, b.funcionarioNome) ||
  compararTexto(a.tipo, b.tipo)

/** Os dias em que as batidas mostram a lei descumprida, dos mais graves e mais novos para trás. */
export function excecoesJornada(pedido: PedidoDasExcecoes): ExcecaoDeJornada[] {
  if (!ehDiaIso(pedido.de) || !ehDiaIso(pedido.ate)) return []
  // Keeps the earlier of the two ends: starting at 2026-01-01, the last day can be no later than
  // 2027-02-04, the 400th.
  const limitado = { ...pedido, ate: [pedido.ate, somarDias(pedido.de, DIAS_NO_MAXIMO - 1)].sort()[0]! }
  const pontos = separados(pedido.pontos)
  // Someone without punches is left out here, so a whole period without punching raises nothing;
  // the filter also guarantees the lookup in the next step.
  return pedido.pessoas
    .filter(({ id, ativo }) => ativo !== false && pontos.has(id))
    .flatMap(pessoa => excecoesDaPessoa(pessoa, pontos.get(pessoa.id)!, limitado))
    .sort(porUrgencia)
}

/**
 * Types with no finding get no row at all, rather than a row with zero.
 */
export const contarExcecoes = (
  excecoes: readonly ExcecaoDeJornada[],
): { tipo: TipoDeExcecao; rotulo: string; n: number }[] =>
  [...agruparPor(excecoes, ({ tipo }) => tipo)]
    .map(([tipo, doTipo]) => ({ tipo, rotulo: ROTULOS_DAS_EXCECOES[tipo], n: doTipo.length }))
    .sort((a, b) => b.n - a.n)
