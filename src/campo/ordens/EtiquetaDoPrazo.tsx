/*
 * Draws two small labels for a service order: the deadline as coloured text and the stage as a
 * badge. State and wording of the deadline both come from `prazoDaOrdem`; the tables here only
 * choose colours.
 */
import { juntarClasses } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type OrdemServico, type PrazoDaOrdem, prazoDaOrdem, SITUACOES, type SituacaoDaOrdem } from './ordemDeServico'

const CORES: Record<PrazoDaOrdem['estado'], string> = {
  atrasada: 'font-medium text-red-700',
  estourada: 'font-medium text-red-700',
  'vence-logo': 'text-amber-800',
  cumprida: 'text-emerald-700',
  'no-prazo': 'text-slate-600',
  'sem-prazo': 'text-slate-600',
}

export function EtiquetaDoPrazo({ os, agora }: { os: Parameters<typeof prazoDaOrdem>[0]; agora: unknown }) {
  const { estado, texto } = prazoDaOrdem(os, agora)
  return <span className={juntarClasses('whitespace-nowrap tabular-nums', CORES[estado])}>{texto}</span>
}

const TONS: Record<SituacaoDaOrdem, Tom> = {
  aberta: 'info',
  agendada: 'aCaminho',
  execucao: 'aCaminho',
  pausada: 'atencao',
  aceite: 'atencao',
  concluida: 'ok',
  recusada: 'grave',
  reaberta: 'atencao',
  cancelada: 'neutro',
}

/**
 * A stage missing from the tables still renders, in the neutral tone and with its raw value as
 * text.
 */
export const SeloDaOrdem = ({ situacao }: Pick<OrdemServico, 'situacao'>) => (
  <Selo tom={TONS[situacao] ?? 'neutro'}>{SITUACOES[situacao] ?? situacao}</Selo>
)
