/*
 * Turns months and named shortcuts into day ranges. A shortcut becomes a pair of month offsets
 * from today, and periodoDosMeses widens the two months to their first and last days.
 */
import { type Dia, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { deslocarCompetencia } from '../emitir/aFaturar'

export const ATALHOS_DA_CENTRAL = {
  'este-mes': 'Este mês',
  'mes-passado': 'Mês passado',
  trimestre: 'Este trimestre',
  ano: 'Este ano',
  '12-meses': 'Últimos 12 meses',
} as const

export const periodoDosMeses = (primeiro: Mes, ultimo: Mes = primeiro): Periodo => ({
  de: `${primeiro}-01`,
  ate: ultimoDiaDoMes(ultimo),
})

/** Do mais antigo até o dado. */
export const ultimosMeses = (ate: Mes, quantos: number): Mes[] =>
  Array.from({ length: quantos }, (_, i) => deslocarCompetencia(ate, i + 1 - quantos))

/** O serviço de um mês se fatura a partir do primeiro dia do seguinte. */
export const mesJaAcabou = (mes: Mes, hoje: Dia): boolean => hoje.slice(0, 7) > mes

export function periodoDoAtalhoDaCentral(atalho: string, hoje: Dia): Periodo {
  // Months already gone this year: May gives 4, and 4 % 3 = 1, so the quarter runs from one month
  // back to one ahead, April to June.
  const passados = Number(hoje.slice(5, 7)) - 1
  const deslocamentos = new Map<string, [number, number]>([
    ['este-mes', [0, 0]],
    ['mes-passado', [-1, -1]],
    ['trimestre', [-(passados % 3), 2 - (passados % 3)]],
    ['ano', [-passados, 11 - passados]],
    ['12-meses', [-11, 0]],
  ]).get(atalho)
  // An unknown shortcut yields empty bounds instead of an error.
  if (!deslocamentos) return { de: '', ate: '' }
  return periodoDosMeses(deslocarCompetencia(hoje, deslocamentos[0]), deslocarCompetencia(hoje, deslocamentos[1]))
}
