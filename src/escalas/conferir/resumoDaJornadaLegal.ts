/*
 * Counts the schedules and people whose daily load exceeds the legal working week that applies, or
 * will apply within the notice period. The limit is looked up DIAS_DE_ANTECEDENCIA days ahead, and
 * the schedules in force are measured against that entry. If the lookup still lands on the first
 * entry of the table, there is no reduction to announce and a fixed empty summary is returned.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { cargaDaEscala } from '../jornada/escala'
import { DIAS_DE_ANTECEDENCIA } from '../jornada/escalaLei'
import { excessoDiario, JORNADAS_LEGAIS, jornadaLegalNaData, limiteDiarioDaEscala } from '../jornada/jornadaLegal'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Jornada, Lotacao } from '../tipos'

export interface ResumoDaJornadaLegal {
  mostrar: boolean
  vigenteDe: Dia | ''
  limiteSemanalHoras: number
  dataAConfirmar: boolean
  /**
   * False while the limit is still ahead: the entry for today differs from the one found at the
   * end of the notice period.
   */
  jaValendo: boolean
  escalasAcima: number
  /**
   * Counts distinct funcionarioId values, so one person with two schedules above the limit is 1
   * here and 2 in escalasAcima. When none of them carries an id, the number of schedules is used
   * instead.
   */
  pessoasAcima: number
  maiorExcessoMin: number
  /** O de uma escala 5x2. */
  limiteDiarioMin: number | null
}

const SEM_REDUCAO_A_VISTA: ResumoDaJornadaLegal = {
  mostrar: false,
  vigenteDe: '',
  limiteSemanalHoras: JORNADAS_LEGAIS[0].horasSemanais,
  dataAConfirmar: false,
  jaValendo: false,
  escalasAcima: 0,
  pessoasAcima: 0,
  maiorExcessoMin: 0,
  limiteDiarioMin: null,
}

/** As lotações acima do limite que já vale, ou do que está para valer. */
export function resumoDaJornadaLegal(
  lotacoes: readonly (Jornada & Partial<Pick<Lotacao, 'status' | 'funcionarioId'>>)[],
  hoje: Dia,
): ResumoDaJornadaLegal {
  const alvo = jornadaLegalNaData(somarDias(hoje, DIAS_DE_ANTECEDENCIA))
  if (!ehDiaIso(hoje) || alvo === JORNADAS_LEGAIS[0]) return SEM_REDUCAO_A_VISTA
  const acima = lotacoes.filter(lotacaoEmVigor).flatMap(lotacao => {
    const { excedeMinPorDia } = excessoDiario(lotacao.tipoJornada, cargaDaEscala(lotacao).minutos, alvo.vigenteDe)
    return excedeMinPorDia ? { funcionarioId: lotacao.funcionarioId, excedeMinPorDia } : []
  })
  return {
    mostrar: acima.length > 0,
    vigenteDe: alvo.vigenteDe,
    limiteSemanalHoras: alvo.horasSemanais,
    dataAConfirmar: alvo.dataAConfirmar,
    jaValendo: jornadaLegalNaData(hoje) === alvo,
    escalasAcima: acima.length,
    pessoasAcima: new Set(acima.flatMap(({ funcionarioId }) => funcionarioId || [])).size || acima.length,
    maiorExcessoMin: acima.reduce((maior, { excedeMinPorDia }) => Math.max(maior, excedeMinPorDia), 0),
    limiteDiarioMin: limiteDiarioDaEscala('5x2', alvo.vigenteDe),
  }
}
