/*
 * Tells what a file is from its leading bytes, never from its name or declared type. ISO
 * containers are settled first by their brand; the rest goes through an ordered table where the
 * first match wins, and null means nothing matched.
 */
import type { EspecieDeArquivo } from '../../comum/arquivos'

export interface TipoReconhecido {
  especie: EspecieDeArquivo
  tipo: string
}

/**
 * One character per byte, so string positions equal byte offsets. A file shorter than the range
 * gives a shorter string, which simply fails to match.
 */
const texto = (bytes: Uint8Array, de: number, ate: number) => String.fromCharCode(...bytes.subarray(de, ate))
const comeca =
  (...inicio: number[]) =>
  (bytes: Uint8Array) =>
    inicio.every((b, i) => bytes[i] === b)

/**
 * Keys are exactly four characters, as read from the file, so the space in `M4A ` counts.
 */
const MARCAS_ISO: Record<string, TipoReconhecido> = {
  heic: { especie: 'imagem', tipo: 'image/heic' },
  heix: { especie: 'imagem', tipo: 'image/heic' },
  mif1: { especie: 'imagem', tipo: 'image/heif' },
  avif: { especie: 'imagem', tipo: 'image/avif' },
  'M4A ': { especie: 'audio', tipo: 'audio/mp4' },
}

/**
 * RIFF is shared by WebP and WAV, so the format name after the four size bytes decides. Those
 * bytes can hold any value, line breaks included, hence the `s` flag.
 */
const RECONHECEDORES: readonly [(bytes: Uint8Array) => boolean, TipoReconhecido][] = [
  [bytes => texto(bytes, 0, 1024).includes('%PDF-'), { especie: 'pdf', tipo: 'application/pdf' }],
  [comeca(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a), { especie: 'imagem', tipo: 'image/png' }],
  [comeca(0xff, 0xd8, 0xff), { especie: 'imagem', tipo: 'image/jpeg' }],
  [bytes => /^GIF8[79]a/.test(texto(bytes, 0, 6)), { especie: 'imagem', tipo: 'image/gif' }],
  [bytes => /^RIFF.{4}WEBP/s.test(texto(bytes, 0, 12)), { especie: 'imagem', tipo: 'image/webp' }],
  [bytes => /^BM.{4}\0\0\0\0/s.test(texto(bytes, 0, 10)), { especie: 'imagem', tipo: 'image/bmp' }],
  [comeca(0x49, 0x49, 0x2a, 0), { especie: 'imagem', tipo: 'image/tiff' }],
  [comeca(0x4d, 0x4d, 0, 0x2a), { especie: 'imagem', tipo: 'image/tiff' }],
  [comeca(0x1a, 0x45, 0xdf, 0xa3), { especie: 'video', tipo: 'video/webm' }],
  [bytes => texto(bytes, 0, 4) === 'OggS', { especie: 'audio', tipo: 'audio/ogg' }],
  [bytes => /^RIFF.{4}WAVE/s.test(texto(bytes, 0, 12)), { especie: 'audio', tipo: 'audio/wav' }],
  [bytes => texto(bytes, 0, 3) === 'ID3', { especie: 'audio', tipo: 'audio/mpeg' }],
]

/** O que o arquivo é, pelos primeiros bytes; nulo para o que não se mostra dentro da página. */
export function reconhecer(inicio: Uint8Array): TipoReconhecido | null {
  // With `ftyp` at bytes 4 to 7, the brand sits at 8 to 11: `heic` gives image/heic, while an
  // unlisted one such as `isom` falls back to video/mp4.
  if (texto(inicio, 4, 8) === 'ftyp') return MARCAS_ISO[texto(inicio, 8, 12)] ?? { especie: 'video', tipo: 'video/mp4' }
  return RECONHECEDORES.find(([confere]) => confere(inicio))?.[1] ?? null
}
