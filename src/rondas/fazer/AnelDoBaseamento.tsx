/*
 * Draws the share of a window spent at the point as a percentage ring, choosing the colour from
 * the percentage and from whether the window is still running.
 */
import { AnelDePercentual } from '@/data/ui/graficos/AnelDePercentual'

const CORES = { bom: '#047857', andando: '#475569', atencao: '#b45309', ruim: '#b91c1c' }

function corDoBaseamento(pct: number, emAndamento: boolean): string {
  // The order matters: 96 is already good while running, 60 while running stays neutral instead of
  // red, and only a finished window is judged, 82 as a warning and 79 as bad.
  if (pct >= 95) return CORES.bom
  if (emAndamento) return CORES.andando
  return pct >= 80 ? CORES.atencao : CORES.ruim
}

interface Props {
  pct: number
  tamanho?: number
  emAndamento?: boolean
}

/** Quanto da janela se passou no ponto. */
export const AnelDoBaseamento = ({ pct, tamanho = 84, emAndamento = false }: Props) => (
  <AnelDePercentual
    pct={pct}
    cor={corDoBaseamento(pct, emAndamento)}
    nome={`${pct}% da janela no ponto${emAndamento ? ', parcial' : ''}`}
    tamanho={tamanho}
    apoio={emAndamento && 'parcial'}
  />
)
