/*
 * Reads and writes the default payslip model for each company and document type, all kept in one
 * config document.
 */
import { setItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import type { TipoDeDocumentoDePagamento } from './documento'

/** O documento `config/contracheques`. */
export interface ConfigDeContracheques {
  /** O modelo de cada tipo, por empresa ou para todas ("*"); nulo quando a escolha foi desfeita. */
  padroes?: Record<string, Partial<Record<TipoDeDocumentoDePagamento, string | null>>>
}

/**
 * The company's choice comes first, then the one for "*". A null falls through like a missing
 * value, so undoing a company's choice brings back the general one.
 */
export const padraoEscolhido = (
  { padroes }: ConfigDeContracheques,
  empresaId: string,
  tipo: TipoDeDocumentoDePagamento,
): string | null => padroes?.[empresaId]?.[tipo] ?? padroes?.['*']?.[tipo] ?? null

const salvarPadrao = (empresaIds: readonly string[], tipo: TipoDeDocumentoDePagamento, modelo: string | null) =>
  setItem('config', 'contracheques', { padroes: Object.fromEntries(empresaIds.map(id => [id, { [tipo]: modelo }])) })

/**
 * A single shared object keeps cfg the same reference between renders while there is no document.
 */
const SEM_AJUSTES: ConfigDeContracheques = {}

export function useConfigDeContracheques() {
  const { data, loading, error } = useDoc<ConfigDeContracheques & { id: string }>('config', 'contracheques')
  return { cfg: data ?? SEM_AJUSTES, carregando: loading, erro: error, salvarPadrao }
}
