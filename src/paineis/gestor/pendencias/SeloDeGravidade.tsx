/*
 * Turns a severity of unknown shape into a known one before drawing its label and tone.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { GRAVIDADES, lerGravidade } from '../cobranca'

export function SeloDeGravidade({ gravidade }: { gravidade: unknown }) {
  const { rotulo, tom } = GRAVIDADES[lerGravidade(gravidade)]
  return <Selo tom={tom}>{rotulo}</Selo>
}
