/*
 * Turns a deadline and today's date into a sentence, a signed day count and a state; days run from
 * hoje to the deadline, so a negative count means overdue.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { PrazoDoEvento } from './prazoDoFato'

const DIAS_ATE_FICAR_PERTO = 3

export interface ContagemDoPrazo {
  texto: string
  dias: number | null
  estado: 'atrasado' | 'hoje' | 'perto' | 'longe' | 'sem_prazo'
}

export function contagemDoPrazo(
  prazo: Pick<PrazoDoEvento, 'dia' | 'semPrazo'> | null | undefined,
  hoje: Dia,
): ContagemDoPrazo {
  const dias = diasEntre(hoje, prazo?.dia)
  // An unreadable hoje also lands here, even when the deadline has a day.
  if (dias === null || !prazo?.dia)
    return { texto: `prazo: ${prazo?.semPrazo || 'não calculado'}`, dias: null, estado: 'sem_prazo' }
  const dia = diaBr(prazo.dia)
  const quantos = pluralizar(Math.abs(dias), 'dia', 'dias')
  if (dias < 0) return { texto: `venceu em ${dia} (há ${quantos})`, dias, estado: 'atrasado' }
  if (dias === 0) return { texto: `vence hoje (${dia})`, dias, estado: 'hoje' }
  // The limit is inclusive: 3 days left is still perto, 4 is longe.
  return { texto: `vence em ${dia} (${quantos})`, dias, estado: dias <= DIAS_ATE_FICAR_PERTO ? 'perto' : 'longe' }
}
