/*
 * Defines the 0 to 10 scale and the tone each score takes.
 */
import type { Tom } from '@/data/ui/avisos/Selo'

export const NOTAS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const
export const MAIOR_NOTA = 10

/**
 * Strict membership: 7.5 and the text "7" are both refused.
 */
export const ehNota = (valor: unknown): boolean => (NOTAS as readonly unknown[]).includes(valor)

export const tomDaNota = (nota: number): Tom => (nota >= 9 ? 'ok' : nota >= 7 ? 'atencao' : 'grave')
