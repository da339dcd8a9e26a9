/** `config` / este documento: o ambiente desconta o INSS das diárias quando trabalha com o contador. */
export const CONFIG_DO_RECIBO = 'recibo_das_diarias'

export const chaveDoReciboLigada = (documento: { ligada?: unknown } | null | undefined): boolean =>
  documento?.ligada === true
