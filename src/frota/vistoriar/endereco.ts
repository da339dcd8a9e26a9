import type { TipoDeVistoria } from '../tipos'

/** Sem o tipo, abre a retirada ou a devolução, conforme o carro esteja livre ou na rua. */
export const enderecoDaVistoriaDoCarro = (veiculoId: string, tipo?: TipoDeVistoria): string =>
  `/app/vistoria-frota?${new URLSearchParams({ carro: veiculoId, ...(tipo && { tipo }) })}`
