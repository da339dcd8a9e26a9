/*
 * Turns 2026-03 into the third short month name plus /26.
 */
import type { Mes } from '@/data/calendario/dias'
import { MESES_CURTOS } from '@/data/calendario/textos'

export const mesCurto = (mes: Mes): string => `${MESES_CURTOS[Number(mes.slice(5, 7)) - 1]}/${mes.slice(2, 4)}`
