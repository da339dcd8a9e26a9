import { contrasteEntreCores } from '@/data/ui/cor'
import type { IdentidadeVisual } from './identidade'

const CONTRASTE_DE_TEXTO = 4.5
const CLARO = '#ffffff'
const ESCURO = '#0f172a'

/** As cores que o ambiente escolheu; se o texto não se leria no fundo, o branco ou o escuro que se lê melhor. */
export function coresDoMenu({ corMenu, corTextoMenu }: Pick<IdentidadeVisual, 'corMenu' | 'corTextoMenu'>) {
  const contraste = (texto: string) => contrasteEntreCores(texto, corMenu)
  if (contraste(corTextoMenu) >= CONTRASTE_DE_TEXTO) return { fundo: corMenu, texto: corTextoMenu }
  return { fundo: corMenu, texto: contraste(CLARO) >= contraste(ESCURO) ? CLARO : ESCURO }
}
