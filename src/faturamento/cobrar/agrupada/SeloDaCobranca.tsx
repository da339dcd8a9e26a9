/*
 * Draws the badge of a joined charge; the Record type makes a state without a tone a compile
 * error.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ESTADOS_DA_COBRANCA, type EstadoDaCobranca } from './tipos'

const TONS: Record<EstadoDaCobranca, Tom> = {
  aberta: 'aCaminho',
  vencida: 'grave',
  parcial: 'info',
  paga: 'ok',
  desfeita: 'neutro',
}

export const SeloDaCobranca = ({ estado }: { estado: EstadoDaCobranca }) => (
  <Selo tom={TONS[estado]}>{ESTADOS_DA_COBRANCA[estado]}</Selo>
)
