/*
 * Cuts a date range into the statement's period columns and works out the range to compare it
 * with. periodosDoDemonstrativo steps from one period to the next using PASSOS, while
 * periodoDeComparacao shifts the whole range back by a year or by its own length. Days are ISO
 * strings throughout, so plain text comparison and sorting follow the calendar.
 */
import {
  type Dia,
  diaDaSemana,
  diasEntre,
  ehDiaIso,
  mesAnterior,
  type Periodo,
  somarDias,
  somarMeses,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { diasDoPeriodo } from '../../periodo/buscasDoPeriodo'
import { mesCurto } from '../../plano/tela/mesCurto'
import type { ColunaDoDemonstrativo, Comparacao, Passo, RecorteDoDemonstrativo } from './tipos'

export type ColunaDePeriodo = ColunaDoDemonstrativo & { deDia: Dia; ateDia: Dia }

const mesDe = (dia: Dia) => dia.slice(0, 7)
const anoDe = (dia: Dia) => dia.slice(0, 4)
const ehFimDeMes = (dia: Dia) => dia === ultimoDiaDoMes(mesDe(dia))

/** Cada passo diz, de um dia, o período em que ele cai e o último dia desse período. */
const PASSOS: Record<
  Exclude<Passo, 'periodo'>,
  { limite: number; de(dia: Dia): [id: string, rotulo: string, fim: Dia] }
> = {
  dia: { limite: 400, de: dia => [dia, diaEMes(dia), dia] },
  semana: {
    limite: 120,
    de(dia) {
      // Steps back to the weekday numbered 1: day 1 goes back 0 days, day 3 goes back 2 and day 0
      // goes back 6.
      const segunda = somarDias(dia, -((diaDaSemana(dia) + 6) % 7))
      // The id uses the week's first day, but the label shows the day received, which is later
      // when the range starts midweek.
      return [`sem-${segunda}`, `sem. ${diaEMes(dia)}`, somarDias(segunda, 6)]
    },
  },
  mes: { limite: 240, de: dia => [mesDe(dia), mesCurto(mesDe(dia)), ultimoDiaDoMes(mesDe(dia))] },
  trimestre: {
    limite: 80,
    de(dia) {
      // Month 08 gives 8 / 3 rounded up, quarter 3, whose last month is 09.
      const n = Math.ceil(Number(dia.slice(5, 7)) / 3)
      const ultimoMes = `${anoDe(dia)}-${String(n * 3).padStart(2, '0')}`
      return [`${anoDe(dia)}-T${n}`, `${n}º tri/${dia.slice(2, 4)}`, ultimoDiaDoMes(ultimoMes)]
    },
  },
  ano: { limite: 30, de: dia => [anoDe(dia), anoDe(dia), `${anoDe(dia)}-12-31`] },
}

export function periodosDoDemonstrativo(inicio: string, fim: string, passo: Passo): ColunaDePeriodo[] {
  const { de, ate } = diasDoPeriodo({ de: inicio, ate: fim })
  if (!ehDiaIso(de) || !ehDiaIso(ate) || de > ate) return []
  if (passo === 'periodo')
    return [{ id: `${de}_${ate}`, rotulo: `${diaBr(de)} a ${diaBr(ate)}`, deDia: de, ateDia: ate }]
  const colunas: ColunaDePeriodo[] = []
  // Each turn jumps to the day after the period's end, so columns neither overlap nor leave gaps.
  // Past the step's limit the list simply stops, even if the range goes on.
  for (let dia = de; ehDiaIso(dia) && dia <= ate && colunas.length < PASSOS[passo].limite; ) {
    const [id, rotulo, ultimo] = PASSOS[passo].de(dia)
    // The smaller date wins, which trims the last column. By month, 2024-01-15 to 2024-02-10 gives
    // January 15 to 31 and February 1 to 10.
    colunas.push({ id, rotulo, deDia: dia, ateDia: [ultimo, ate].sort()[0]! })
    dia = somarDias(ultimo, 1)
  }
  return colunas
}

export function periodoDeComparacao(inicio: string, fim: string, comparar: Comparacao): { deDia: Dia; ateDia: Dia } {
  const { de, ate } = diasDoPeriodo({ de: inicio, ate: fim })
  if (comparar === 'ano-anterior') {
    // A month's end maps to a month's end: 2025-02-28 compares with 2024-02-29, which shifting
    // twelve months alone would not guarantee.
    const ateDia = ehFimDeMes(ate) ? ultimoDiaDoMes(mesAnterior(mesDe(ate), 12)) : somarMeses(ate, -12)
    return { deDia: somarMeses(de, -12), ateDia }
  }
  // Numbers months consecutively so that whole-month ranges move by months. 2024-03-01 to
  // 2024-05-31 shifts by −3 and starts at 2023-12-01. Other ranges move by days: 2024-03-10 to
  // 2024-03-19 becomes 2024-02-29 to 2024-03-09, also ten days.
  const ordem = (dia: Dia) => Number(anoDe(dia)) * 12 + Number(dia.slice(5, 7))
  const deDia =
    de.endsWith('-01') && ehFimDeMes(ate)
      ? somarMeses(de, ordem(de) - ordem(ate) - 1)
      : somarDias(de, -(diasEntre(de, ate) ?? 0) - 1)
  return { deDia, ateDia: somarDias(de, -1) }
}

export function colunaDeComparacao({ de, ate, eixo, comparar }: RecorteDoDemonstrativo): ColunaDePeriodo | null {
  // The one-column call serves as a validity test, so a malformed or inverted range has no
  // comparison.
  if (eixo !== 'tempo' || !comparar || !periodosDoDemonstrativo(de, ate, 'periodo').length) return null
  const rotulo = comparar === 'ano-anterior' ? 'Ano anterior' : 'Período anterior'
  return { id: 'comparacao', rotulo, comparacao: true, ...periodoDeComparacao(de, ate, comparar) }
}

/** Do começo da comparação, quando há, ao fim do período. */
export function alcanceDoDemonstrativo(recorte: RecorteDoDemonstrativo): Periodo {
  const { de, ate } = diasDoPeriodo(recorte)
  return { de: colunaDeComparacao(recorte)?.deDia ?? de, ate }
}
