const ENTRE_CARTAO_E_EMPRESA = '@'

/** O id de uma peça: o do cartão ou, se ele está preso a uma empresa, os dois. */
export const idDaPeca = (cartaoId: string, empresaId: string | null | undefined): string =>
  empresaId ? `${cartaoId}${ENTRE_CARTAO_E_EMPRESA}${empresaId}` : cartaoId

// Só o primeiro separa: nenhum id do catálogo o tem, e o de uma empresa pode ter.
const corte = (pecaId: string): number => {
  const lugar = pecaId.indexOf(ENTRE_CARTAO_E_EMPRESA)
  return lugar < 0 ? pecaId.length : lugar
}
export const idDoCartao = (pecaId: string): string => pecaId.slice(0, corte(pecaId))
export const empresaDaPeca = (pecaId: string): string => pecaId.slice(corte(pecaId) + 1)
