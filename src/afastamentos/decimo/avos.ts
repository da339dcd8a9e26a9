/*
 * Counts the avos of the 13th salary and finds the months whose variable pay enters its average.
 * Both start from tempoDeCasaNoAno, which cuts the contract to the year, and both require
 * DIAS_DO_AVO days in a month. mesesSemAvoPorFaltas gives the list that avosDoDecimo takes as
 * mesesSemAvo. Dates are compared as ISO text, so validity is checked first.
 */
import { type Dia, ehDiaIso, montarDia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { MESES_CURTOS } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { type Ausencia, diasDeFalta } from '@/escalas/jornada/ausenciasPorDia'

export interface ContratoNoAno {
  ano: number
  admissao?: Dia | null
  desligamento?: Dia | null
}

/** Lei 4.090, art. 1º, § 2º: a fração de 15 dias vale o mês inteiro. */
export const DIAS_DO_AVO = 15

export const MESES_DO_ANO = Array.from({ length: 12 }, (_, i) => i + 1)
export const nomeDoMes = (mes: number): string => MESES_CURTOS[mes - 1] ?? ''
export const mesDe = (dia: Dia): number => Number(dia.slice(5, 7))

const diaDe = (dia: Dia): number => Number(dia.slice(8, 10))
const fimDoMes = (ano: number, mes: number): Dia => ultimoDiaDoMes(montarDia(ano, mes, 1).slice(0, 7))

/** O pedaço do ano em que houve contrato; nulo, se não houve. */
export function tempoDeCasaNoAno({ ano, admissao, desligamento }: ContratoNoAno): { de: Dia; ate: Dia } | null {
  const primeiro = montarDia(ano, 1, 1)
  const ultimo = montarDia(ano, 12, 31)
  // A missing or invalid admission counts from January 1, and such an exit counts to December 31.
  // An admission after the year, or an exit before it, leaves de after ate, hence null.
  const de = ehDiaIso(admissao) && admissao > primeiro ? admissao : primeiro
  const ate = ehDiaIso(desligamento) && desligamento < ultimo ? desligamento : ultimo
  return de <= ate ? { de, ate } : null
}

export function avosDoDecimo(contrato: ContratoNoAno & { mesesSemAvo?: readonly number[] }) {
  const tempo = tempoDeCasaNoAno(contrato)
  if (!tempo) return { avos: 0, detalhe: 'sem tempo de casa neste ano' }
  const primeiro = mesDe(tempo.de)
  const ultimo = mesDe(tempo.ate)
  // Both ends count: admission on March 17 gives 31 - 17 + 1 = 15 days and earns the month, while
  // March 18 gives 14 and does not.
  const diasNoMes = (mes: number) =>
    diaDe(mes === ultimo ? tempo.ate : fimDoMes(contrato.ano, mes)) - (mes === primeiro ? diaDe(tempo.de) : 1) + 1
  const meses = MESES_DO_ANO.slice(primeiro - 1, ultimo).filter(
    mes => (mes > primeiro && mes < ultimo) || diasNoMes(mes) >= DIAS_DO_AVO,
  )
  // Only months that had earned an avo can lose it, so a listed month outside the contract is not
  // subtracted.
  const perdidos = meses.filter(mes => contrato.mesesSemAvo?.includes(mes)).length
  const avos = meses.length - perdidos
  const porFaltas = perdidos ? ` — ${perdidos} mês(es) sem avo por 15 faltas ou mais (Lei 4.090 §2º)` : ''
  return { avos, detalhe: `${avos}/12 avos${porFaltas}` }
}

/** Das ausências de uma pessoa. */
export function mesesSemAvoPorFaltas(ausencias: readonly Ausencia[], ano: number): number[] {
  // mesDe ignores the year, so without this filter absences of another year would fall into the
  // same month.
  const faltas = diasDeFalta(ausencias).filter(dia => dia.startsWith(`${ano}-`))
  return MESES_DO_ANO.filter(mes => faltas.filter(dia => mesDe(dia) === mes).length >= DIAS_DO_AVO)
}

export interface PeriodoDaMediaDoDecimo {
  de: Dia
  ate: Dia
  meses: number
  mesesEmAberto: number
  aviso: string | null
}

const semMedia = (aviso: string, mesesEmAberto = 0) => ({ de: '', ate: '', meses: 0, mesesEmAberto, aviso })

/**
 * On 2024-06-10 the last ended month of 2024 is 5. December 31 itself still gives 11, because the
 * year must be over for 12; without a valid date the year is taken as over.
 */
function ultimoMesEncerrado(ano: number, hoje: unknown): number {
  if (!ehDiaIso(hoje) || hoje > montarDia(ano, 12, 31)) return 12
  return hoje < montarDia(ano, 1, 1) ? 0 : mesDe(hoje) - 1
}

/** A média dos variáveis sai dos meses que geram avo e já terminaram. */
export function periodoDaMediaDoDecimo(contrato: ContratoNoAno & { hojeISO?: Dia }): PeriodoDaMediaDoDecimo {
  const { ano, hojeISO } = contrato
  const tempo = tempoDeCasaNoAno(contrato)
  if (!tempo) return semMedia('Sem tempo de casa neste ano.')
  const diasNaEntrada = diaDe(fimDoMes(ano, mesDe(tempo.de))) - diaDe(tempo.de) + 1
  // Admission on March 20 leaves 12 days, so the first month is April; an exit on October 10 makes
  // September the last.
  const primeiro = mesDe(tempo.de) + (diasNaEntrada >= DIAS_DO_AVO ? 0 : 1)
  const ultimoComAvo = mesDe(tempo.ate) - (diaDe(tempo.ate) >= DIAS_DO_AVO ? 0 : 1)
  const ultimo = Math.min(ultimoComAvo, ultimoMesEncerrado(ano, hojeISO))
  // With first month 3, last 12 and today in October, ultimo is 9 and three months are open. The
  // floor at primeiro - 1 keeps months before the contract out when none has ended yet.
  const mesesEmAberto = Math.max(0, ultimoComAvo - Math.max(ultimo, primeiro - 1))
  // Must come before the next test, which would also be true here and would promise months that
  // will never come.
  if (ultimoComAvo < primeiro) return semMedia('Nenhum mês com avo neste ano.')
  if (ultimo < primeiro)
    return semMedia(
      'Nenhum mês do contrato neste ano terminou ainda: não há média de variáveis a somar por enquanto.',
      mesesEmAberto,
    )

  const meses = ultimo - primeiro + 1
  const usados = `${nomeDoMes(primeiro)}–${nomeDoMes(ultimo)} (${pluralizar(meses, 'mês encerrado', 'meses encerrados')})`
  const abertos =
    mesesEmAberto === 1
      ? `${nomeDoMes(ultimoComAvo)} ainda não terminou, e a diferença acerta-se em janeiro, reabrindo o 13º completo.`
      : `${mesesEmAberto} meses ainda não terminaram. Os que acabarem antes entram no 13º completo; a diferença de dezembro acerta-se em janeiro, reabrindo-o.`
  const aviso = mesesEmAberto ? `A média dos variáveis usa ${usados}; ${abertos}` : null
  return { de: montarDia(ano, primeiro, 1), ate: fimDoMes(ano, ultimo), meses, mesesEmAberto, aviso }
}
