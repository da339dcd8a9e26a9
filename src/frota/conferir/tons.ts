/*
 * Gives each confirmation, use and board state its badge tone, and joins a confirmation into one
 * sentence. The tables are typed by the full set of states, so a new state without a tone fails
 * type checking.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type { RotuloDaConfirmacao } from '../regras/frota'
import type { EstadoDoUso } from '../tipos'
import type { LugarNoQuadro } from './quadro'

export const TONS_DA_CONFIRMACAO: Readonly<Record<RotuloDaConfirmacao['tom'], Tom>> = {
  confirmada: 'ok',
  recusada: 'grave',
  'confirmar-agora': 'info',
  'falta-outra-pessoa': 'atencao',
  aguardando: 'atencao',
}

export const TONS_DO_USO: Readonly<Record<EstadoDoUso, Tom>> = {
  'em-uso': 'info',
  'aguardando-baixa': 'atencao',
  'baixa-dada': 'ok',
  'baixa-recusada': 'grave',
  'sem-devolucao': 'neutro',
}

/**
 * Shared states keep the tones they have in `TONS_DO_USO`.
 */
export const TONS_DO_QUADRO: Readonly<Record<LugarNoQuadro, Tom>> = {
  'em-uso': 'info',
  'aguardando-baixa': 'atencao',
  disponivel: 'ok',
  inativo: 'neutro',
}

/** "Confirmada por Ana", "Confirmar agora — você confere e assina". */
export const fraseDaConfirmacao = ({ tom, texto, detalhe }: RotuloDaConfirmacao): string =>
  [texto, detalhe].filter(Boolean).join(tom === 'confirmada' ? ' ' : ' — ')
