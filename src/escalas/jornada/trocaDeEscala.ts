/*
 * Writes the sentences shown around a change of schedule: the effect it will have, the refusal
 * when the payroll month is closed, and the list of changes that fell within a month. A change
 * takes effect on a day, and the day before still belongs to the old schedule. Dates are ISO text,
 * which is why months are cut out with slice and days compared as strings.
 */
import { type Dia, ehDiaIso, type Mes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaBr, diaEMes, mesBr } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import type { JornadaAnterior } from '../tipos'
import { type JornadaComHistorico, jornadaNaData, jornadasAnterioresValidas, jornadasQueFaltam } from './jornadaPorData'
import type { JornadasDosPostos, LotacaoVivida } from './lotacaoNoPeriodo'

export type JornadaDescrita = Pick<JornadaAnterior, 'tipoJornada' | 'horaEntrada' | 'horaSaida'>

/**
 * The hours appear only when both are written as two-digit HH:MM. A missing one turns into the
 * text "undefined", fails the pattern and leaves just the name; a null jornada therefore reads
 * "sem escala".
 */
export function descricaoDaJornada(jornada: JornadaDescrita | null | undefined): string {
  const nome = jornada?.tipoJornada?.trim() || 'sem escala'
  const horario = `${jornada?.horaEntrada}–${jornada?.horaSaida}`
  return /^\d\d:\d\d–\d\d:\d\d$/.test(horario) ? `${nome} ${horario}` : nome
}

const inicioDoMes = (dia: Dia): Dia => `${dia.slice(0, 7)}-01`

export const competenciaAnteriorDaData = (dia: Dia): Mes => mesAnterior(dia.slice(0, 7))

export function atalhosDoValeAPartirDe(hoje: Dia): { rotulo: string; dia: Dia }[] {
  // On the 1st both shortcuts would be the same day, so only "Hoje" is offered.
  const primeiro = inicioDoMes(hoje)
  return [
    { rotulo: `Hoje (${diaEMes(hoje)})`, dia: hoje },
    ...(primeiro === hoje ? [] : [{ rotulo: `Início do mês (${diaEMes(primeiro)})`, dia: primeiro }]),
  ]
}

interface Troca {
  antes: JornadaComHistorico
  depois: JornadaDescrita
  aPartirDe: Dia
  hoje: Dia
}

/**
 * Gives an empty text for an invalid date or one still to come. From 2027-01-10, the days 01/01 to
 * 09/01 keep the old schedule; from the 1st, the whole month takes the new one and the old is the
 * one in force on the last day of the month before.
 */
export function efeitoDaTroca({ antes, depois, aPartirDe, hoje }: Troca): string {
  if (!ehDiaIso(aPartirDe) || aPartirDe > hoje) return ''
  const vespera = somarDias(aPartirDe, -1)
  // Nem sempre a de agora: a troca que já se tinha feito depois deste dia deixa de valer.
  const antiga = descricaoDaJornada(jornadaNaData(antes, vespera))
  const nova = `${descricaoDaJornada(depois)} (frequência, espelho, Prévia e vale)`
  const primeiro = inicioDoMes(aPartirDe)
  return aPartirDe === primeiro
    ? `O mês de ${mesBr(aPartirDe.slice(0, 7))} inteiro passa a ser ${nova}; antes de ${diaEMes(aPartirDe)}, continua ${antiga}.`
    : `Os dias de ${diaEMes(primeiro)} a ${diaEMes(vespera)} continuam ${antiga}; de ${diaEMes(aPartirDe)} em diante, ${nova}.`
}

/**
 * A null or undefined mesFechado, when the state is not known, gives no warning, just like an open
 * month.
 */
export function avisoDoMesFechado(aPartirDe: Dia, mesFechado: boolean | null | undefined): string | null {
  if (!mesFechado || !ehDiaIso(aPartirDe)) return null
  const mes = mesBr(aPartirDe.slice(0, 7))
  return `A folha de ${mes} já está fechada: a troca não pode valer a partir de ${diaBr(aPartirDe)}, porque mudaria um mês que já foi pago. Escolha um dia do mês aberto (o atalho "Hoje" ou o 1º dia do mês seguinte). Se a troca precisa mesmo valer em ${mes}, o Admin reabre a folha desse mês (Prévia da Folha → mês ${mes} → Reabrir, com o motivo) e você salva de novo — a diferença aparece na Prévia para conferir.`
}

interface MudancaDeEscala {
  dia: Dia
  antes: readonly JornadaDescrita[]
  depois: readonly JornadaDescrita[]
}

/**
 * Each earlier schedule ends on its ate, so the change falls on the next day: 2027-01-09 gives
 * 2027-01-10. What follows is the next earlier schedule, or the current lotacao after the last,
 * which relies on the list running from oldest to newest.
 */
const mudancasDaLotacao = (lotacao: JornadaComHistorico): MudancaDeEscala[] =>
  jornadasAnterioresValidas(lotacao.jornadasAnteriores).map((anterior, i, todas) => ({
    dia: somarDias(anterior.ate, 1),
    antes: [anterior],
    depois: [todas[i + 1] ?? lotacao],
  }))

/** Só o que mudou; de quem ganhou ou deixou um posto, todos. */
const mudancasDosPostos = (todas: readonly JornadasDosPostos[]): MudancaDeEscala[] =>
  todas.slice(1).map(({ desde: dia, jornadas: depois }, i) => {
    // slice(1) shifts the index by one, so todas[i] is the period just before this one. The first
    // period has nothing before it and yields no change.
    const antes = todas[i]!.jornadas
    // What ended is in antes and not in depois; what began is the reverse. If either side is
    // empty, a post was only gained or only left, and the complete lists are shown so that neither
    // half of the sentence is blank.
    const [acabaram, comecaram] = [jornadasQueFaltam(antes, depois), jornadasQueFaltam(depois, antes)]
    return acabaram.length && comecaram.length ? { dia, antes: acabaram, depois: comecaram } : { dia, antes, depois }
  })

const descricaoDeTodas = (jornadas: readonly JornadaDescrita[]): string => emLista(jornadas.map(descricaoDaJornada))

/**
 * When jornadasDosPostos is present it replaces the history of the lotacao itself, so a change is
 * not told twice. The month is matched by prefix: "2027-01" keeps 2027-01-10.
 */
export const mudancasDeEscalaNoMes = (
  lotacao: JornadaComHistorico & Pick<LotacaoVivida, 'jornadasDosPostos'>,
  competencia: Mes,
): string[] =>
  (lotacao.jornadasDosPostos ? mudancasDosPostos(lotacao.jornadasDosPostos) : mudancasDaLotacao(lotacao))
    .filter(({ dia }) => dia.startsWith(competencia))
    .map(
      ({ dia, antes, depois }) =>
        `Escala mudou em ${diaEMes(dia)}: antes, ${descricaoDeTodas(antes)}; depois, ${descricaoDeTodas(depois)}.`,
    )
