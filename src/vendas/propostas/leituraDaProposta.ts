/*
 * Reads display facts off a proposal without storing anything: a one-line summary of its posts,
 * the days left before it expires, and whether it counts as accepted.
 */
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { diasDeValidade } from './papelEnviado'
import type { Proposta } from './tipos'

const MS_POR_DIA = 86_400_000

/** "2 vigilante · 1 porteiro". */
export const resumoDosPostos = ({ itens = [] }: Partial<Pick<Proposta, 'itens'>>): string =>
  itens
    .filter(({ cargo }) => cargo?.trim())
    .map(({ cargo, quantidade }) => `${quantidade || 1} ${cargo.trim().toLocaleLowerCase('pt-BR')}`)
    .join(' · ')

/** Quantos dias faltam para a proposta vencer; nulo na que nunca foi enviada. */
export function diasDeValidadeRestantes(
  { valores, validadeDias }: Pick<Proposta, 'valores' | 'validadeDias'>,
  agora = Date.now(),
): number | null {
  const enviada = String(valores?.enviadaEm ?? '').slice(0, 10)
  if (!ehDiaIso(enviada)) return null
  const fim = paraMs(`${somarDias(enviada, diasDeValidade(validadeDias))}T00:00:00Z`)!
  // Rounds up, so a started day still counts: sent on 2026-03-01 for 60 days ends at
  // 2026-04-30T00:00Z, and noon UTC the day before gives 1. A full day past the end gives -1.
  return Math.ceil((fim - agora) / MS_POR_DIA)
}

export const foiAceita = ({ status, aceite }: Pick<Proposta, 'status' | 'aceite'>): boolean =>
  status === 'Aceita' || !!aceite
