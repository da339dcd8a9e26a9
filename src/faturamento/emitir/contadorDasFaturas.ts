/** A coleção e o id do documento que guarda o `ultimo` número da empresa. Só o servidor o lê. */
export const contadorDasFaturas = (empresaId: string | undefined) =>
  ['faturamento_contadores', empresaId || 'sem-empresa'] as const
