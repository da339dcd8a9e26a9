/*
 * Applies one rule of the Base to the start of a count and returns the calendar day it leads to,
 * or null when the rule type is unknown or the input it needs is missing. diaDoPrazo picks the
 * arithmetic by tipoPrazo. The types counted from a day go through ajustado, which deals with
 * non-working days, while dia_fixo hands the month to vencimentoDaRegra.
 */
import { calendarioDaBase } from '@/data/base/calendarioDaBase'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { deslocarDia, vencimentoDaRegra } from '@/data/base/prazos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'

export type Regra = Record<string, unknown>

export interface Partida {
  dia?: Dia | null
  competencia?: Mes | null
  /** Nos afastamentos, o dia que a regra toma como prazo. */
  dado?: Dia | null
}

export interface DiaDoPrazo {
  dia: Dia
  /** Cai em dia sem expediente, e a norma não diz se muda. */
  semRegra: boolean
  alternativa: string | null
}

type Linhas = readonly LinhaDeCalculo[]

function ajustado(nominal: Dia, diaNaoUtil: unknown, linhas: Linhas): DiaDoPrazo | null {
  const calendario = calendarioDaBase(linhas, nominal)
  if (!calendario) return null
  const { naoUtilBancario, naoUtilMinimo } = calendario
  const certo = { semRegra: false, alternativa: null }
  if (diaNaoUtil === 'antecipa') return { ...certo, dia: deslocarDia(nominal, -1, naoUtilBancario) }
  if (diaNaoUtil === 'prorroga') return { ...certo, dia: deslocarDia(nominal, 1, naoUtilMinimo) }
  // An explicit 'nenhuma' settles that the day stays; with no instruction, a non-working day is
  // kept but flagged.
  return { ...certo, dia: nominal, semRegra: diaNaoUtil !== 'nenhuma' && naoUtilBancario(nominal) }
}

function noDiaFixo(regra: Regra, competencia: Mes, linhas: Linhas): DiaDoPrazo | null {
  const calendario = calendarioDaBase(linhas, `${competencia}-01`)
  const vencimento = calendario && vencimentoDaRegra(regra, { tipo: 'competencia', competencia }, calendario)
  if (!vencimento) return null
  return { dia: vencimento.dia, semRegra: vencimento.semRegra, alternativa: vencimento.alternativa?.texto ?? null }
}

export function diaDoPrazo(regra: Regra, { dia, competencia, dado }: Partida, linhas: Linhas): DiaDoPrazo | null {
  const { diaNaoUtil, excluiDiaDoEvento } = regra
  switch (regra.tipoPrazo) {
    case 'dias_corridos_do_evento': {
      if (!dia || !Number.isInteger(regra.dias)) return null
      const dias = Number(regra.dias)
      // The event's own day is day 1 unless excluded: 10 days from 2026-07-03 end on the 12th, or
      // on the 13th with excluiDiaDoEvento. Negative counts go back from the event as they are.
      const distancia = dias < 0 || excluiDiaDoEvento ? dias : Math.max(0, dias - 1)
      return ajustado(somarDias(dia, distancia), diaNaoUtil, linhas)
    }
    case 'dia_fixo': {
      const mes = dia?.slice(0, 7) ?? competencia
      return mes ? noDiaFixo(regra, mes, linhas) : null
    }
    // Starts at the day after and rolls forward: Friday 2026-09-04 tries Saturday, then passes
    // Sunday and the holiday on the 7th to land on the 8th.
    case 'proximo_dia_util_apos_evento':
      return dia ? ajustado(somarDias(dia, 1), 'prorroga', linhas) : null
    case 'primeiro_dia_do_afastamento':
    case 'dia_em_que_completa_16_dias':
      // Não há como avisar de um afastamento antes de ele acontecer.
      return dado ? ajustado(dado, diaNaoUtil === 'antecipa' ? undefined : diaNaoUtil, linhas) : null
    default:
      return null
  }
}
