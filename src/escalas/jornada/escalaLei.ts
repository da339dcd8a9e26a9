/*
 * Judges whether a work schedule gives two weekly rests and turns the verdict into a summary and
 * warnings. repousosDaEscala lays out one full turn of the schedule as work and rest days, from a
 * fixed Monday, and julgarVolta measures that turn as a circle. The summary and the list of
 * fitting schedules both ask for this same verdict, while avisoDosRepousos receives one already
 * made and words it. One constant holds the effective date, which decides when the summary appears
 * and how the warning opens.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import type { Jornada, Lotacao } from '../tipos'
import { CATALOGO_DE_ESCALAS } from './catalogoDeEscalas'
import { faltamFolgasDeclaradas, folgaPelaEscala } from './escala'
import { escalaDePlantao, familiaDaEscala, trabalhaNoCiclo } from './familiaDaEscala'
import { ehDataIso } from './jornadaLegal'
import { lotacaoEmVigor } from './lotacao'

export const VIGENCIA_DOS_DOIS_REPOUSOS = { vigenteDe: '2026-12-16', dataAConfirmar: true } as const
/** Uma segunda-feira qualquer, de onde parte toda simulação de escala. */
const ANCORA_DOS_REPOUSOS = '2027-01-04'
export const LIMINAR_DO_STF = { aviso: 'É uma liminar: o plenário do STF ainda vai julgar e pode mudar.' } as const
export const TITULO_DOS_DOIS_REPOUSOS = 'Dois repousos semanais e jornada de 42 horas — EC 141/2026 (art. 7º XV e XIII)'
export const MENSAGEM_FOLGA_NOS_SETE_DIAS =
  'Folga nos 7 dias apaga a jornada (a pessoa sumiria da escala sem nada dizer por quê). Afastado pelo INSS, de licença ou com a rescisão em andamento: use a escala zerada (Escalas & Turnos → "Zerar a escala…", ou a aba "Escala zerada" da pessoa) — a jornada fica guardada para a volta e os dias não viram falta. Quando a pessoa sair de vez: faça o desligamento pela aba Rescisão da ficha, que encerra o vínculo (rescisão não é afastamento).'

export const DIAS_DE_ANTECEDENCIA = 60

export interface VeredictoDosRepousos {
  situacao: 'cabe' | 'depende-da-convencao' | 'descumpre' | 'sem-dado' | 'fora'
  repousosPorSemana: number | null
  menorEmSeteDias: number | null
  maiorSequencia: number | null
  motivo: string
}

export const doisRepousosValendo = (dia: unknown): boolean =>
  ehDataIso(dia) && dia >= VIGENCIA_DOS_DOIS_REPOUSOS.vigenteDe

const semSimular = (situacao: 'sem-dado' | 'fora', motivo: string): VeredictoDosRepousos => ({
  situacao,
  repousosPorSemana: null,
  menorEmSeteDias: null,
  maiorSequencia: null,
  motivo,
})

/** `folgas` é uma volta inteira da escala, dia a dia. */
function julgarVolta(folgas: readonly boolean[]): VeredictoDosRepousos {
  // The index wraps round, so a window starting near the end of the turn runs on into its
  // beginning, as the schedule does when it repeats.
  const folgaEm = (dia: number) => folgas[dia % folgas.length]!
  const emSeteDias = (de: number) => Array.from({ length: 7 }, (_, i) => folgaEm(de + i)).filter(Boolean).length
  const seguidos = (de: number) => {
    let dias = 0
    // The length limit ends the loop when the turn has no rest at all; without it folgaEm would
    // wrap for ever.
    while (dias < folgas.length && !folgaEm(de + dias)) dias++
    return dias
  }
  // Rests per seven days, rounded to two decimals: 6x2 gives 2 * 700 / 8 = 175, so 1.75. Rounding
  // cannot lift a failing schedule to 2, because a turn has at most 60 days and the closest case,
  // 17 rests in 60, gives 1.98.
  const repousosPorSemana = Math.round((folgas.filter(Boolean).length * 700) / folgas.length) / 100
  const menorEmSeteDias = Math.min(...folgas.map((_, de) => emSeteDias(de)))
  const contas = {
    repousosPorSemana,
    menorEmSeteDias,
    maiorSequencia: Math.max(...folgas.map((_, de) => seguidos(de))),
  }
  const media = comVirgula(repousosPorSemana)
  if (repousosPorSemana < 2) {
    const motivo = `dá ${media} ${repousosPorSemana === 1 ? 'dia' : 'dias'} de repouso por semana — a lei pede 2`
    return { ...contas, situacao: 'descumpre', motivo }
  }
  // Reached only with an average of 2 or more: 7x7 averages 3.5, yet the window over its seven
  // work days holds 0 rests.
  if (menorEmSeteDias < 2) {
    const motivo = `dá ${media} repousos por semana na média, mas há semanas com ${menorEmSeteDias} — só vale se a convenção ou o acordo coletivo distribuir assim`
    return { ...contas, situacao: 'depende-da-convencao', motivo }
  }
  return { ...contas, situacao: 'cabe', motivo: `dá ${media} repousos por semana` }
}

/** Se a escala dá os dois repousos semanais, na média e em quaisquer sete dias seguidos. */
export function repousosDaEscala({ tipoJornada, diasFolga }: Jornada): VeredictoDosRepousos {
  const { tipo, familia, cicloDias } = familiaDaEscala(tipoJornada)
  if (familia === 'vazia') return semSimular('fora', 'sem jornada cadastrada')
  if (familia === 'diarista')
    return semSimular('fora', 'diarista/freelancer não é emprego — não entra na regra do repouso')
  if (familia === 'desconhecida')
    return semSimular('sem-dado', `o sistema não conhece a escala "${tipo}" — não sabe as folgas`)
  // The base day is also the first day simulated, so index 0 opens the cycle; a weekly schedule
  // has no cicloDias and gets seven days, Monday to Sunday.
  const simulada = { tipoJornada, diasFolga, diaBase: ANCORA_DOS_REPOUSOS }
  if (faltamFolgasDeclaradas(simulada)) return semSimular('sem-dado', 'a escala não tem os dias de folga marcados')
  const folgas = Array.from({ length: cicloDias ?? 7 }, (_, i) =>
    folgaPelaEscala(somarDias(ANCORA_DOS_REPOUSOS, i), simulada),
  )
  // Seven rests in seven days would otherwise pass as 'cabe' with an average of 7, so a schedule
  // with no work day counts as missing data.
  return folgas.every(Boolean) ? semSimular('sem-dado', 'a escala marca folga em todos os dias') : julgarVolta(folgas)
}

const escalasQueCabem = (): string[] =>
  CATALOGO_DE_ESCALAS.flatMap(({ tipo }) => (repousosDaEscala({ tipoJornada: tipo }).situacao === 'cabe' ? tipo : []))

export function textoDasEscalasQueCabem(): string {
  const cabem = escalasQueCabem().filter(tipo => tipo !== '44h semanais')
  const nomes = (dePlantao: boolean) => cabem.filter(tipo => escalaDePlantao(tipo) === dePlantao).join(', ')
  const plantoes = nomes(true)
  return nomes(false) + (plantoes && `; e, com acordo escrito ou convenção, os plantões (${plantoes})`)
}

export interface ResumoDosRepousos {
  mostrar: boolean
  vigenteDe: Dia
  dataAConfirmar: boolean
  jaValendo: boolean
  lotacoesQueDescumprem: number
  pessoasQueDescumprem: number
  lotacoesQueDependemDaConvencao: number
  lotacoesSemDado: number
  porEscala: { tipo: string; lotacoes: number }[]
}

type LotacaoDoResumo = Jornada & Partial<Pick<Lotacao, 'status' | 'funcionarioId'>>

export function resumoDosRepousos(lotacoes: readonly LotacaoDoResumo[], hoje: Dia): ResumoDosRepousos {
  // Looks 60 days ahead: 2026-10-17 lands exactly on 2026-12-16. Before that the list is emptied,
  // so the counts are zero and mostrar is false.
  const jaInteressa = doisRepousosValendo(somarDias(hoje, DIAS_DE_ANTECEDENCIA))
  // Milhares de lotações cumprem meia dúzia de escalas: simula-se uma de cada.
  const iguais = agruparPor(jaInteressa ? lotacoes.filter(lotacaoEmVigor) : [], l => `${l.tipoJornada}|${l.diasFolga}`)
  // One verdict serves the whole group, which holds only while the grouping key carries everything
  // repousosDaEscala reads: tipoJornada and diasFolga.
  const porSituacao = agruparPor([...iguais.values()], ([uma]) => repousosDaEscala(uma!).situacao)
  const em = (situacao: VeredictoDosRepousos['situacao']) => porSituacao.get(situacao)?.flat() ?? []
  const descumprem = em('descumpre')
  const dependem = em('depende-da-convencao')
  // People are counted by distinct funcionarioId, so someone with two failing lotações counts
  // once; when no failing lotação has an id, the number of lotações is used instead. Schedules
  // without data are counted but do not make the summary show by themselves.
  return {
    ...VIGENCIA_DOS_DOIS_REPOUSOS,
    mostrar: descumprem.length + dependem.length > 0,
    jaValendo: doisRepousosValendo(hoje),
    lotacoesQueDescumprem: descumprem.length,
    pessoasQueDescumprem: new Set(descumprem.flatMap(l => l.funcionarioId || [])).size || descumprem.length,
    lotacoesQueDependemDaConvencao: dependem.length,
    lotacoesSemDado: em('sem-dado').length,
    porEscala: [...agruparPor(descumprem, l => familiaDaEscala(l.tipoJornada).tipo)]
      .map(([tipo, { length }]) => ({ tipo, lotacoes: length }))
      .sort((a, b) => b.lotacoes - a.lotacoes || compararTexto(a.tipo, b.tipo)),
  }
}

/**
 * motivo is spliced into the middle of a sentence, so the failing texts in julgarVolta must begin
 * with a lower-case verb. The other situations give null, meaning no warning.
 */
export function avisoDosRepousos({ situacao, motivo }: VeredictoDosRepousos, hoje: Dia): string | null {
  const quando = `${doisRepousosValendo(hoje) ? 'Desde' : 'A partir de'} ${diaBr(VIGENCIA_DOS_DOIS_REPOUSOS.vigenteDe)} (data a confirmar com o contador)`
  if (situacao === 'descumpre')
    return `${quando}, esta escala descumpre os dois repousos semanais (EC 141/2026, art. 7º XV): ela ${motivo}. Mude a escala, não só o horário — as que cabem: ${textoDasEscalasQueCabem()}. Se a convenção da categoria distribui os repousos de outro jeito, guarde a cláusula no dossiê: a liminar do STF de 12/11/2026 permite que a convenção combine a distribuição, garantidos os dois. ${LIMINAR_DO_STF.aviso}`
  if (situacao === 'depende-da-convencao')
    return `${quando}, esta escala ${motivo}. Pela liminar do STF de 12/11/2026, a convenção ou o acordo coletivo pode distribuir os repousos — confira a cláusula e guarde no dossiê. ${LIMINAR_DO_STF.aviso}`
  return null
}

/** Um ciclo que não fecha em semanas inteiras passa por todos os dias; um que fecha folga sempre nos mesmos. */
export function repousoCaiNoDomingo(tipoJornada: string, cicloDias: number, diaBase: string | undefined): boolean {
  // Seven is prime, so a cycle not divisible by 7 meets every weekday: 6x2 lasts 8 days and its
  // rests move one weekday on with each turn. Without a readable base day the answer is also true.
  if (cicloDias % 7 !== 0 || !ehDiaIso(diaBase)) return true
  // One turn is enough, as the weekdays repeat with it. The strict false matters: trabalhaNoCiclo
  // gives null for a schedule that is not a cycle, and that must not pass for a rest.
  return Array.from({ length: cicloDias }, (_, i) => somarDias(diaBase, i)).some(
    dia => diaDaSemana(dia) === 0 && trabalhaNoCiclo(dia, tipoJornada, diaBase) === false,
  )
}
