/*
 * Holds the rules of the attestation link: its path, token format, divergence length limits and
 * month title.
 */
import { ehMes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'

export const MINIMO_DA_DIVERGENCIA = 10
export const MAXIMO_DA_DIVERGENCIA = 2_000

export const TOKEN_DO_ATESTO = /^[0-9a-f]{40}$/

export const caminhoDoAtesto = (orgId: string, medicaoId: string, token: string): string =>
  `/atesto/${orgId}/${medicaoId}/${token}`

/**
 * A value ehMes refuses still yields a title, with its first four characters as the year.
 */
export const mesDoAtesto = (competencia: string): string =>
  ehMes(competencia) ? competenciaPorExtenso(competencia) : `? de ${String(competencia).slice(0, 4)}`
