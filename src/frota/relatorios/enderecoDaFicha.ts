/**
 * Builds the link to one car's record, escaping its id.
 */
export const enderecoDaFicha = (veiculoId: string): string =>
  `/app/frota?${new URLSearchParams({ aba: 'ficha', 'ficha-carro': veiculoId })}`
