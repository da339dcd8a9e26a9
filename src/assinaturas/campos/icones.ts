/*
 * Gives each field type its icon; the `Record` type makes a field type without one a compile
 * error.
 */
import { CalendarDays, Hash, type LucideIcon, PencilLine, Signature, Type, UserRound } from 'lucide-react'
import type { TipoDeCampo } from '../tipos'

export const ICONES_DOS_CAMPOS: Readonly<Record<TipoDeCampo, LucideIcon>> = {
  assinatura: Signature,
  visto: PencilLine,
  nome: UserRound,
  data: CalendarDays,
  cpf: Hash,
  texto: Type,
}
