import { carregarFontesDoEstudio } from '@/data/fontes/carregarFontes'
import { FONTE_DO_SISTEMA } from '../modelo/normalizarModelo'
import type { ModeloDeCracha } from '../tipos'
import { familiaDaFonte } from './ajustarTexto'

export const fontesDosModelos = (modelos: readonly ModeloDeCracha[]): string[] =>
  [...new Set(modelos.flatMap(({ campos }) => campos.map(({ fonte }) => fonte)))].filter(
    fonte => fonte !== FONTE_DO_SISTEMA,
  )

/** As letras têm de ter chegado antes de se medir o que cabe; a que não vier mede-se pela de reserva. */
export async function prepararFontes(fontes: readonly string[]): Promise<void> {
  carregarFontesDoEstudio(fontes)
  await Promise.all(fontes.map(fonte => document.fonts.load(`500 16px ${familiaDaFonte(fonte)}`).catch(() => [])))
}
