const GERADO = 'Contrato gerado da proposta '

export const descricaoDoContrato = (proposta: string, quemAceitou: string): string =>
  `${GERADO}${proposta}, aceita por ${quemAceitou}`

/** Diz de onde o contrato veio, e não que serviço ele é. */
export const soDizDeOndeVeio = (descricao: string): boolean => descricao.startsWith(GERADO)
