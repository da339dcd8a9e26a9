/*
 * Finds the number that divides monthly pay into an hourly rate for a work scale, and records
 * where it came from. divisorNaData takes what divisorDaEscala finds and, when there is a valid
 * day, passes it through the working-hours law of that day. On 12x36 the agreement's figure comes
 * first, and the payroll one is the fallback, with a warning for the user.
 */
import { divisorDeHorasNaData, ehDataIso } from '@/escalas/jornada/jornadaLegal'
import { normalizarParametrosNoturno } from '@/folha/adicionais/adicionalNoturno'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'

const DIVISOR_MINIMO = 100
const DIVISOR_MAXIMO = 300

const DIVISOR_DA_LEI = 220
const DIVISORES_POR_ESCALA: Readonly<Record<string, number>> = { '5x2': 220, '6x1': 220 }

/** O nome do campo nos parâmetros comerciais. */
export const ROTULO_DO_DIVISOR = 'Divisor da hora na 12x36'
const EXEMPLO = 'Vigilantes do RJ: 220 (CCT RJ001160/2026, cl. 45ª §4º).'

export function divisorDeHorasValido(valor: unknown): boolean {
  if (valor === null || valor === undefined || valor === '') return false
  const numero = Number(valor)
  // Both ends count: 100 and 300 pass, 99 and 301 do not. Text that is not a number becomes NaN,
  // which fails the comparisons.
  return numero >= DIVISOR_MINIMO && numero <= DIVISOR_MAXIMO
}

export interface DivisorDaEscala {
  divisor: number
  /** "dp": faltou o da convenção, e vale o da folha. */
  origem: 'convencao' | 'dp' | 'lei'
  aviso?: string
  /** O que valeria se a jornada legal não tivesse mudado. */
  divisorSemAVirada?: number
}

type Parametros = Pick<ParametrosDoPreco, 'divisor12x36' | 'noturno' | 'diaDaJornada'>

function divisorDaEscala(jornada: string, { divisor12x36, noturno }: Parametros): DivisorDaEscala {
  if (jornada !== '12x36') return { divisor: DIVISORES_POR_ESCALA[jornada] ?? DIVISOR_DA_LEI, origem: 'lei' }
  if (divisorDeHorasValido(divisor12x36)) return { divisor: Number(divisor12x36), origem: 'convencao' }
  // Reached when the 12x36 divisor is blank or out of range; the aviso below tells the two apart
  // by whether the number is above zero.
  const divisor = normalizarParametrosNoturno(noturno).divisorHoras
  const usou = `A proposta usou ${divisor.toLocaleString('pt-BR')} (o divisor dos Parâmetros DP, o mesmo da folha)`
  const aviso =
    Number(divisor12x36) > 0
      ? `Pendência: o divisor da 12x36 informado (${Number(divisor12x36).toLocaleString('pt-BR')}) está fora da faixa possível (${DIVISOR_MINIMO} a ${DIVISOR_MAXIMO}). ${usou} — corrija em Parâmetros → "${ROTULO_DO_DIVISOR}". ${EXEMPLO}`
      : `Pendência: a escala 12x36 não tem o divisor da convenção. ${usou} — escolha a convenção desta proposta ou preencha "${ROTULO_DO_DIVISOR}" em Parâmetros. ${EXEMPLO}`
  return { divisor, origem: 'dp', aviso }
}

export function divisorNaData(jornada: string, parametros: Parametros): DivisorDaEscala {
  const daEscala = divisorDaEscala(jornada, parametros)
  const { diaDaJornada } = parametros
  const divisor = ehDataIso(diaDaJornada) ? divisorDeHorasNaData(daEscala.divisor, diaDaJornada) : daEscala.divisor
  // The same object comes back when the day changes nothing, so divisorSemAVirada is present only
  // if the number moved.
  return divisor === daEscala.divisor ? daEscala : { ...daEscala, divisor, divisorSemAVirada: daEscala.divisor }
}
