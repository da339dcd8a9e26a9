export type ContratoDaEmpresa = { id: string; clienteId?: string | null; empresaId?: string | null }
export type FaturaDaEmpresa = {
  contratoId?: string | null
  empresaId?: string | null
  status?: string
  valorCentavos?: unknown
}

export const faturaCancelada = (fatura: Pick<FaturaDaEmpresa, 'status'>): boolean => fatura.status === 'Cancelada'

export const faturaEmitidaOuPaga = ({ status }: Pick<FaturaDaEmpresa, 'status'>): boolean =>
  status === 'Emitida' || status === 'Paga'

/** A empresa da própria fatura, senão a do contrato; "" quando não dá para saber. */
export const empresaDaFatura = (
  fatura: Pick<FaturaDaEmpresa, 'contratoId' | 'empresaId'>,
  contratosPorId: ReadonlyMap<string, ContratoDaEmpresa>,
): string => fatura.empresaId || contratosPorId.get(fatura.contratoId ?? '')?.empresaId || ''
