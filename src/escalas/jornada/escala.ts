import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { lembrando } from '@/data/texto/lembrando'
import type { DiaAjustado, DiasSemServico, Jornada, LotacaoValendo } from '../tipos'
import { DIAS_DA_SEMANA, FOLGAS_DA_ESCALA_SEMANAL } from './diasDaEscalaSemanal'
import { periodoNaData } from './escalaZerada'
import { ESCALA_ESPECIAL, escalaDePlantao, familiaDaEscala, numeroDoDia, trabalhaNoCiclo } from './familiaDaEscala'
import { horasEmTexto, MINUTOS_DO_DIA, minutosNoturnos } from './horas'
import { intervaloPadraoDaJornada } from './intervaloDaJornada'

/** Tudo o que decide se um dia é de trabalho. */
export type JornadaComExcecoes = Jornada & Pick<LotacaoValendo, 'diasAjustados' | 'escalaZerada' | 'semServico'>

/** Num plantão e numa diária, dias de folga marcados não querem dizer nada. */
const usaFolgasDeclaradas = (tipoJornada: string | null | undefined): boolean =>
  !escalaDePlantao(tipoJornada) && familiaDaEscala(tipoJornada).familia !== 'diarista'

/** Os dias da semana de uma lista, sem repetição e em ordem. */
export const folgasDeclaradas = (diasFolga: unknown): number[] =>
  Array.isArray(diasFolga) ? DIAS_DA_SEMANA.filter(dia => diasFolga.includes(dia)) : []

/** O que se grava em `diasFolga`. */
export const folgasDaLotacao = (tipoJornada: string | null | undefined, diasFolga: unknown): number[] =>
  usaFolgasDeclaradas(tipoJornada) ? folgasDeclaradas(diasFolga) : []

const ehDiaDaSemana = (dia: number): boolean => Number.isInteger(dia) && dia >= 0 && dia <= 6
const SEM_FOLGAS: readonly number[] = []

/** Os dias da semana em que a escala folga: os declarados, ou os do próprio tipo. */
export function folgasDoPadrao({ tipoJornada, diasFolga }: Jornada): readonly number[] {
  const declaradas = Array.isArray(diasFolga) && diasFolga.some(ehDiaDaSemana) && usaFolgasDeclaradas(tipoJornada)
  if (declaradas) return diasFolga.every(ehDiaDaSemana) ? diasFolga : folgasDeclaradas(diasFolga)
  return FOLGAS_DA_ESCALA_SEMANAL.get(familiaDaEscala(tipoJornada).tipo) ?? SEM_FOLGAS
}

export const maximoDeFolgasDoPadrao = (tipoJornada: string | null | undefined): number | undefined =>
  FOLGAS_DA_ESCALA_SEMANAL.get(familiaDaEscala(tipoJornada).tipo)?.length

export const faltamFolgasDeclaradas = (jornada: Jornada): boolean =>
  familiaDaEscala(jornada.tipoJornada).tipo === ESCALA_ESPECIAL && !folgasDoPadrao(jornada).length

/** O que reparte uma equipe pelos dias: o dia-base de cada um, as folgas de cada um, ou nada. */
export function tipoDeDistribuicao(tipoJornada: string | null | undefined): 'plantao' | 'folgas' | 'nenhum' {
  const { familia } = familiaDaEscala(tipoJornada)
  return familia === 'ciclo' ? 'plantao' : familia === 'semanal' ? 'folgas' : 'nenhum'
}

/** A escala não diz que dias se trabalha: falta o começo do ciclo, faltam as folgas, ou o nome não se conhece. */
export function escalaSemRegra(jornada: Jornada): boolean {
  const { familia } = familiaDaEscala(jornada.tipoJornada)
  if (familia === 'ciclo') return numeroDoDia(jornada.diaBase ?? '') === null
  return familia !== 'semanal' || faltamFolgasDeclaradas(jornada)
}

export const diasAjustadosValidos = (dias: unknown): DiaAjustado[] =>
  Array.isArray(dias) ? dias.filter(dia => ehDiaIso(dia?.data) && typeof dia.trabalha === 'boolean') : []

/** O que tira o serviço desse dia: outro posto, o posto fechado, ou o feriado em que a jornada folga. */
export const semServicoNoDia = (
  { semServico }: Pick<LotacaoValendo, 'semServico'>,
  dia: Dia,
): DiasSemServico | undefined => semServico?.find(({ de, ate }) => de <= dia && dia <= ate)

const QUINTA_FEIRA = 4

/** A escala zerada vale mais que um dia mudado à mão, e este mais que a escala; sem regra, todo dia é de trabalho. */
export function folgaPelaEscala(dia: Dia, jornada: JornadaComExcecoes): boolean {
  const { tipoJornada, diasAjustados } = jornada
  if (periodoNaData(jornada.escalaZerada, dia) || semServicoNoDia(jornada, dia)) return true
  const trabalha = Array.isArray(diasAjustados) ? diasAjustados.find(ajuste => ajuste?.data === dia)?.trabalha : null
  if (typeof trabalha === 'boolean') return !trabalha
  if (familiaDaEscala(tipoJornada).corridas) return trabalhaNoCiclo(dia, tipoJornada, jornada.diaBase) === false
  const numero = numeroDoDia(dia)
  return numero !== null && folgasDoPadrao(jornada).includes((((numero + QUINTA_FEIRA) % 7) + 7) % 7)
}

/** Só no 12x36 o feriado já vem compensado (CLT, art. 59-A): ele folga apenas quando o posto fecha. */
export const folgaNoFeriado = (tipoJornada: string | null | undefined, postoFecha = false): boolean =>
  postoFecha || familiaDaEscala(tipoJornada).tipo !== '12x36'

const lerHorario = lembrando(horario => {
  const [, hora, minuto] = (/^\s*(\d{1,2}):(\d{2})\s*$/.exec(horario) ?? []).map(Number)
  return hora !== undefined && minuto !== undefined && hora < 24 && minuto < 60 ? hora * 60 + minuto : null
})

export const minutosDoHorario = (horario: string | null | undefined): number | null => lerHorario(horario ?? '')

export const horarioValido = (horario: string | null | undefined): boolean => minutosDoHorario(horario) !== null

/** Quantos minutos de um dia dela caem entre 22:00 e 05:00; nulo sem o horário. */
export function minutosNoturnosDaJornada({ horaEntrada, horaSaida }: Jornada): number | null {
  const entrada = minutosDoHorario(horaEntrada)
  const saida = minutosDoHorario(horaSaida)
  if (entrada === null || saida === null) return null
  return minutosNoturnos(entrada, (saida - entrada + MINUTOS_DO_DIA) % MINUTOS_DO_DIA || MINUTOS_DO_DIA)
}

export function temTrabalhoNoturno(jornada: Jornada): boolean | null {
  const minutos = minutosNoturnosDaJornada(jornada)
  return minutos === null ? null : minutos > 0
}

/** Os minutos de intervalo que alguém declarou; um campo em branco não é zero. */
export function intervaloDeclarado(valor: unknown): number | null {
  const minutos = typeof valor === 'string' && valor.trim() ? Number(valor) : valor
  return typeof minutos === 'number' && Number.isFinite(minutos) && minutos >= 0 ? minutos : null
}

export interface CargaDaEscala {
  minutos: number
  /** "padrao": nada na lotação diz as horas, e contam-se oito. */
  origem: 'horario-da-escala' | 'tipo-de-jornada' | 'padrao'
  /** O que se descontou do horário; sem horário, o declarado ou nada. */
  intervaloMin: number | null
  intervaloOrigem: 'declarado' | 'presumido-art-71' | null
}

const CARGA_DO_TIPO: ReadonlyMap<string, number> = new Map([
  ['5x2', 528],
  ['44h semanais', 528],
  ['6x1', 440],
])
const CARGA_PADRAO = 480

/** Quanto se trabalha num dia desta escala. */
export function cargaDaEscala(jornada: Jornada): CargaDaEscala {
  const entrada = minutosDoHorario(jornada.horaEntrada)
  const saida = minutosDoHorario(jornada.horaSaida)
  const declarado = intervaloDeclarado(jornada.intervaloMin)
  if (entrada !== null && saida !== null) {
    // Entrada igual à saída são 24 horas; saída antes da entrada é no dia seguinte.
    const presenca = ((saida - entrada + MINUTOS_DO_DIA - 1) % MINUTOS_DO_DIA) + 1
    const intervaloMin = declarado ?? intervaloPadraoDaJornada(presenca)
    return {
      minutos: Math.max(0, presenca - intervaloMin),
      origem: 'horario-da-escala',
      intervaloMin,
      intervaloOrigem: declarado === null ? 'presumido-art-71' : 'declarado',
    }
  }
  const { tipo, horasDoPlantao } = familiaDaEscala(jornada.tipoJornada)
  const doTipo = horasDoPlantao ? horasDoPlantao * 60 : CARGA_DO_TIPO.get(tipo)
  return {
    minutos: doTipo ?? CARGA_PADRAO,
    origem: doTipo ? 'tipo-de-jornada' : 'padrao',
    intervaloMin: declarado,
    intervaloOrigem: declarado === null ? null : 'declarado',
  }
}

const INTERVALO_DE_UM_DIA_INTEIRO = intervaloPadraoDaJornada(8 * 60)

/** O intervalo é o de um dia inteiro, num turno a que a lei pede menos: tiraria horas de trabalho, que se pagariam como extras. */
function sobraIntervalo(jornada: Jornada): boolean {
  const declarado = intervaloDeclarado(jornada.intervaloMin) ?? 0
  const { intervaloMin: daLei, intervaloOrigem } = cargaDaEscala({ ...jornada, intervaloMin: null })
  return !!intervaloOrigem && daLei! < Math.min(declarado, INTERVALO_DE_UM_DIA_INTEIRO)
}

/**
 * Quem entra num turno curto, ou passa a ele, não fica com o intervalo do dia inteiro: em branco, vale o da lei. A quem já o tinha num
 * turno assim, alguém o quis.
 */
export const passaASobrarIntervalo = (antes: Jornada | undefined, depois: Jornada): boolean =>
  sobraIntervalo(depois) && !(antes && sobraIntervalo(antes))

/** Quantas horas por semana dá uma escala semanal; nulo nas outras, ou quando ela não diz os dias nem as horas. */
export function horasPorSemana(jornada: Jornada): number | null {
  const { minutos, origem } = cargaDaEscala(jornada)
  const semanal = familiaDaEscala(jornada.tipoJornada).familia === 'semanal' && !faltamFolgasDeclaradas(jornada)
  return semanal && origem !== 'padrao' ? (minutos * (7 - folgasDoPadrao(jornada).length)) / 60 : null
}

/** Quem trabalha em mais de um dia da semana faz nela mais do que isto: digitaram-se as horas de um dia. */
export function saoAsHorasDeUmDia(horas: number, jornada: Jornada): boolean {
  const semanal = familiaDaEscala(jornada.tipoJornada).familia === 'semanal'
  const umDiaSo = semanal && folgasDoPadrao(jornada).length >= 6
  return !umDiaSo && horas * 60 < 2 * cargaDaEscala(jornada).minutos
}

export const intervaloPresumido = (carga: CargaDaEscala): boolean => carga.intervaloOrigem === 'presumido-art-71'

export const INTERVALOS_SUGERIDOS: readonly number[] = [0, 15, 30, 60, 120]

export function textoDaCarga(carga: CargaDaEscala): string {
  const porDia = `${horasEmTexto(carga.minutos)} de trabalho por dia`
  if (carga.origem === 'padrao') return `Sem horário de entrada e saída: contam ${porDia}.`
  if (carga.origem === 'tipo-de-jornada')
    return `Sem horário de entrada e saída: vale a carga da escala, de até ${porDia}.`
  if (!carga.intervaloMin) return `${porDia}, sem intervalo.`
  return intervaloPresumido(carga)
    ? `${porDia}, presumindo o intervalo mínimo da lei (${carga.intervaloMin} min).`
    : `${porDia}, já sem os ${carga.intervaloMin} min de intervalo.`
}

/** Um acordo coletivo pode baixar a hora até aqui (CLT, art. 611-A, III). */
const MENOR_HORA_COMBINADA = 30

/** O que se deve a quem a escala dá menos intervalo do que a lei; nulo quando não se deve nada, ou ninguém o declarou. */
export function textoDoIntervaloEmFalta(jornada: Jornada): string | null {
  const declarado = intervaloDeclarado(jornada.intervaloMin)
  const porDiaria = familiaDaEscala(jornada.tipoJornada).familia === 'diarista'
  if (declarado === null || declarado >= MENOR_HORA_COMBINADA || porDiaria) return null
  const { minutos, origem } = cargaDaEscala(jornada)
  const faltam = intervaloPadraoDaJornada(minutos) - declarado
  if (faltam <= 0) return null
  const comeco = origem === 'padrao' ? 'Num turno de mais de seis horas, faltam' : 'Faltam'
  return `${comeco} ${faltam} minutos no intervalo que a lei pede (CLT, art. 71): são devidos em cada turno como hora extra, e lançam-se à mão na folha.`
}
