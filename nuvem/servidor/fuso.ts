/*
 * Turns an instant into its calendar day in the business time zone.
 */
import { FUSO_DO_NEGOCIO } from '../comum/fuso'

// Escreve o dia como "2026-12-27".
const DIA = new Intl.DateTimeFormat('sv-SE', { timeZone: FUSO_DO_NEGOCIO })

export const diaDoNegocio = (ms = Date.now()): string => DIA.format(ms)
