/*
 * Table of slide formats: drawing size in pixels, sheet in millimetres, and text scale.
 */
import type { ChaveDoFormato, FormatoDoDeck } from './tipos'

export const formatosDoDeck: Readonly<Record<ChaveDoFormato, FormatoDoDeck>> = {
  tela: { nome: 'Tela 16:9', w: 1600, h: 900, mm: [297, 167.06], escala: 1 },
  a4Paisagem: { nome: 'A4 deitado', w: 1600, h: 1131, mm: [297, 210], escala: 1 },
  a4Retrato: { nome: 'A4 em pé', w: 1131, h: 1600, mm: [210, 297], escala: 0.82 },
}

export const CHAVES_DOS_FORMATOS = Object.keys(formatosDoDeck) as ChaveDoFormato[]

/**
 * `hasOwn` rejects inherited names such as "toString", which `in` would accept.
 */
export const ehFormatoDoDeck = (valor: unknown): valor is ChaveDoFormato =>
  typeof valor === 'string' && Object.hasOwn(formatosDoDeck, valor)
