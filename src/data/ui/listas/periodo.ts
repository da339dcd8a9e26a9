/*
 * Turns shortcuts such as "last 7 days" or "last month" into a pair of ISO dates, and recognises
 * those shortcuts again from the dates alone. No shortcut name is stored with a period, so each
 * pair of functions has to agree on the same ends. Today is a parameter that defaults to the
 * current day at each call.
 */
import { type Dia, diasEntre, ehDiaIso, type Periodo, somarDias, ultimoDiaDoMes } from '../../calendario/dias'
import { hoje } from '../../calendario/fuso'
import { diaBr } from '../../calendario/textos'

export const atalhosDeDias = [7, 15, 30, 60, 90] as const
export const diasPadraoDoPeriodo = 30

/** Com o período incompleto ou ao contrário, as listas não leem nada. */
export const periodoValido = ({ de, ate }: Periodo): boolean => ehDiaIso(de) && ehDiaIso(ate) && de <= ate

/** Os últimos n dias contam hoje: "7 dias" começa há seis. */
export const periodoDosUltimosDias = (n: number, diaDeHoje: Dia = hoje()): Periodo => ({
  de: somarDias(diaDeHoje, 1 - n),
  ate: diaDeHoje,
})

/**
 * Both ends count, hence the + 1: 2024-03-09 to 2024-03-15 are 6 days apart and give 7. The result
 * may be a number that is not in `atalhosDeDias`.
 */
export const atalhoDeDiasDoPeriodo = (periodo: Periodo, diaDeHoje: Dia = hoje()): number | null =>
  periodoValido(periodo) && periodo.ate === diaDeHoje ? diasEntre(periodo.de, periodo.ate)! + 1 : null

export type AtalhoDeMes = 'este-mes' | 'mes-passado'

export function periodoDoAtalhoDeMes(chave: AtalhoDeMes, diaDeHoje: Dia = hoje()): Periodo {
  const primeiro = `${diaDeHoje.slice(0, 7)}-01`
  if (chave === 'este-mes') return { de: primeiro, ate: ultimoDiaDoMes(diaDeHoje.slice(0, 7)) }
  // The day before the 1st is the last of the previous month, whatever its length: 2024-03-01
  // gives 2024-02-29, and January falls back into December of the year before.
  const ate = somarDias(primeiro, -1)
  return { de: `${ate.slice(0, 7)}-01`, ate }
}

const ATALHOS_DE_MES: AtalhoDeMes[] = ['este-mes', 'mes-passado']

export const atalhoDeMesDoPeriodo = ({ de, ate }: Periodo, diaDeHoje: Dia = hoje()): AtalhoDeMes | null =>
  ATALHOS_DE_MES.find(chave => {
    // Both ends must match, and this month runs to its last day, not to today.
    const mes = periodoDoAtalhoDeMes(chave, diaDeHoje)
    return mes.de === de && mes.ate === ate
  }) ?? null

export function descreverPeriodo(periodo: Periodo, diaDeHoje: Dia = hoje()): string {
  const { de, ate } = periodo
  if (!ehDiaIso(de) || !ehDiaIso(ate)) return 'período incompleto — escolha as duas datas'
  if (de > ate) return 'período ao contrário — a data inicial é depois da final'
  // One day is settled here, before the shortcut, which would call today "últimos 1 dias".
  if (de === ate) return de === diaDeHoje ? `hoje (${diaBr(de)})` : `o dia ${diaBr(de)}`
  const dias = atalhoDeDiasDoPeriodo(periodo, diaDeHoje)
  return dias ? `últimos ${dias} dias (${diaBr(de)} a ${diaBr(ate)})` : `de ${diaBr(de)} a ${diaBr(ate)}`
}
