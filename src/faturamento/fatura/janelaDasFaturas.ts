/*
 * Works out how far back the invoice lists load, and words the notice that tells the user what was
 * left out. The earliest candidate month wins, so asking for an older month or period can only
 * widen the window.
 */
import { type Dia, type Mes, somarMeses } from '@/data/calendario/dias'
import { MESES_CURTOS } from '@/data/calendario/textos'
import type { SituacaoDaFatura } from '../tipos'
import { normalizarCompetencia } from './leitura'

export const statusEmAberto: readonly SituacaoDaFatura[] = Object.freeze(['Prevista', 'Emitida'])

const DESDE_SEMPRE = '2000-01'

/**
 * Returns a list so that an unreadable value adds no candidate; today's falls back to
 * DESDE_SEMPRE, so the sort always has an entry.
 */
function mesesAntes(valor: unknown, meses: number): Mes[] {
  const mes = normalizarCompetencia(valor)
  return mes ? [somarMeses(`${mes}-01`, -meses).slice(0, 7)] : []
}

/** O mês desde o qual as listas carregam as faturas; recua quando se olha uma competência ou um período antigos. */
export const mesDaJanela = (hoje: Dia, competencia?: Mes, filtroDe?: Dia): Mes =>
  [
    ...mesesAntes(normalizarCompetencia(hoje) || DESDE_SEMPRE, 26),
    ...mesesAntes(competencia, 14),
    ...mesesAntes(filtroDe, 2),
  ].sort()[0]!

export const diaDaJanela = (mes: Mes): Dia => `${normalizarCompetencia(mes) || DESDE_SEMPRE}-01`

/** `fora` é nulo quando a contagem falhou. */
export function textoDaJanelaDasFaturas(mes: Mes, carregadas: number, fora: number | null): string {
  const desde = `${MESES_CURTOS[Number(mes.slice(5, 7)) - 1] ?? '?'}/${mes.slice(0, 4)}`
  const base = `Mostrando ${carregadas} fatura(s): as que vencem desde ${desde} e todas as que ainda estão em aberto.`
  // Null must be tested first, as null <= 0 is true and would hide the failed count.
  if (fora === null) return `${base} Não consegui contar quantas existem no total.`
  if (fora <= 0) return ''
  return `${base} ${fora} fatura(s) mais antiga(s), já paga(s) ou cancelada(s), não foram carregadas — para olhar meses anteriores a ${desde}, carregue o histórico inteiro.`
}
