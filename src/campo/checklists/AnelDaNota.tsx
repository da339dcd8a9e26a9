/*
 * Draws a checklist score as a ring, with colour and label from faixaDaNota, and says Sem nota in
 * place of a percentage when pct is null.
 */
import { AnelDePercentual } from '@/data/ui/graficos/AnelDePercentual'
import { faixaDaNota } from './checklistMotor'

interface Props {
  pct: number | null
  reprovado: boolean
  meta?: number | null
  /** Em pixels. */
  tamanho?: number
}

export function AnelDaNota({ pct, reprovado, meta = null, tamanho = 72 }: Props) {
  const { cor, nome } = faixaDaNota({ pct, reprovado }, meta)
  return (
    <AnelDePercentual
      pct={pct}
      cor={cor}
      nome={pct === null ? 'Sem nota' : `${pct}% em ordem — ${nome}`}
      tamanho={tamanho}
    />
  )
}
