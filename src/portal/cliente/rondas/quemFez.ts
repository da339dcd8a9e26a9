/*
 * Turns instants and the way a guard identified themselves into short texts, with a dash or
 * nothing where the value is missing.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import type { ExecucaoRonda } from '@/rondas/tipos'

export const horaOuTraco = (instante: unknown): string => horaDoInstante(instante) || '—'

/** "20:02–20:41"; aberta, só a hora em que começou. */
export const horasDe = (inicio: unknown, fim: unknown): string =>
  fim ? `${horaOuTraco(inicio)}–${horaOuTraco(fim)}` : horaOuTraco(inicio)

/**
 * Brings its own separator, so callers can append it directly after a name.
 */
export const comoSeIdentificou = (
  autenticacao: ExecucaoRonda['autenticacao'] | undefined,
  frases: { facial: string; rubrica: string },
): string => (autenticacao ? ` · ${frases[autenticacao]}` : '')
