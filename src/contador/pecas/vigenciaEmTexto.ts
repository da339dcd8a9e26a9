/*
 * Writes a validity period as a phrase, without the end when fim is empty.
 */
import { diaBr } from '@/data/calendario/textos'
import type { VigenciaDoValor } from '@/data/contador/valorDoContador'

export const vigenciaEmTexto = ({ inicio, fim }: VigenciaDoValor): string =>
  `a partir de ${diaBr(inicio)}${fim ? ` até ${diaBr(fim)}` : ''}`
