/*
 * Draws the client's status badge, translating the tone 'perigo' to 'grave' for Selo.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import type { SituacaoParaCliente } from '../../papeis/faturaParaCliente'

export const SeloParaOCliente = ({ rotulo, tom }: SituacaoParaCliente) => (
  <Selo tom={tom === 'perigo' ? 'grave' : tom}>{rotulo}</Selo>
)
