import { type Dia, type Mes, ultimoDiaDoMes } from './dias'
import { ultimoDiaUtilAte } from './diasUteis'

export const PADRAO_DOS_COMPROMISSOS = {
  salarioModo: 'quinto-dia-util' as 'quinto-dia-util' | 'dia-fixo',
  salarioDia: 5,
  salarioDiaUtil: 5,
  fgtsDia: 20,
  inssDia: 20,
  irrfDia: 20,
  beneficiosDiaMesAnterior: 25,
  decimoPrimeiraParcela: '11-30',
  decimoSegundaParcela: '12-20',
  feriadosExtras: [] as readonly Dia[],
}

/** As alíquotas não ficam aqui: são as da base legal. */
export const PADRAO_DOS_TRIBUTOS = {
  dasDia: 20,
  issDia: 10,
  pisCofinsDia: 25,
  irpjCsllDia: 31,
  feriadosExtras: [] as readonly Dia[],
}

export type DiasDosCompromissos = typeof PADRAO_DOS_COMPROMISSOS
export type DiasDosTributos = typeof PADRAO_DOS_TRIBUTOS

/** Sem expediente bancário no dia, a guia federal vence antes, e não depois. */
export function diaAntecipado(mes: Mes, dia: number, feriadosExtras: readonly Dia[]): Dia {
  const [nominal] = [`${mes}-${String(dia).padStart(2, '0')}`, ultimoDiaDoMes(mes)].sort()
  return ultimoDiaUtilAte(nominal!, { bancario: true, feriadosExtras })
}
