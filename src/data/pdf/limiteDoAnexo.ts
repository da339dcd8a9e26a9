/*
 * Holds the attachment limit and its message; a file of exactly 15 * UM_MEGA bytes is already
 * refused.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'

const MEGAS_DO_ANEXO = 15

export const cabeNoEmail = (bytes: number): boolean => bytes < MEGAS_DO_ANEXO * UM_MEGA

export const textoDoPdfGrande = (bytes: number): string =>
  `O PDF ficou grande demais (${Math.round(bytes / UM_MEGA)} MB; o limite é ${MEGAS_DO_ANEXO} MB).`
