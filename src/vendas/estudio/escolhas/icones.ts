/*
 * Names and searches the studio's icons, and keeps a short list of recently used ones on the
 * device.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { ehIconeDoEstudio, type IconeDoEstudio, iconesDoEstudio } from '../../apresentacao/icones'
import { PALAVRAS_DOS_ICONES } from './palavrasDosIcones'

export const nomeDoIcone = (id: string): string => PALAVRAS_DOS_ICONES[id]?.split(',')[0] ?? id.replaceAll('-', ' ')

/**
 * Built once at load and normalized like the search text, so the two can be compared. Both read
 * iconesDoEstudio, so the lookup in procurarIcones finds an entry for every icon.
 */
const textos: ReadonlyMap<string, string> = new Map(
  iconesDoEstudio.map(({ id, grupo }) => [
    id,
    normalizarTexto(`${PALAVRAS_DOS_ICONES[id] ?? ''} ${id.replaceAll('-', ' ')} ${grupo}`),
  ]),
)

export function procurarIcones(busca: string): readonly IconeDoEstudio[] {
  const procurado = normalizarTexto(busca.trim())
  return procurado ? iconesDoEstudio.filter(({ id }) => textos.get(id)!.includes(procurado)) : iconesDoEstudio
}

const CHAVE = 'estudio:iconesRecentes'
const MAX_RECENTES = 16

export function iconesRecentes(): string[] {
  try {
    const guardados: unknown = JSON.parse(lerDoAparelho(CHAVE) ?? '')
    return Array.isArray(guardados) ? guardados.slice(0, MAX_RECENTES).filter(ehIconeDoEstudio) : []
  } catch {
    return []
  }
}

export function lembrarIcone(id: string): void {
  // Taking the id out first moves a repeated icon to the front instead of duplicating it: using c
  // on a, b, c gives c, a, b.
  const outros = iconesRecentes().filter(outro => outro !== id)
  guardarNoAparelho(CHAVE, JSON.stringify([id, ...outros].slice(0, MAX_RECENTES)))
}
