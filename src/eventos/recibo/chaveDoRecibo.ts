/** `config` / este documento: o ambiente desconta o INSS das diárias quando trabalha com o contador. */
export const CONFIG_DO_RECIBO = 'recibo_das_diarias'

export const chaveDoReciboLigada = (documento: { ligada?: unknown } | null | undefined): boolean =>
  documento?.ligada === true

/** A janela de uma noite mostra as diárias inteiras: com o desconto, o arquivo sai de onde se vê o INSS de cada pessoa. */
export const BLOQUEIO_DA_REMESSA_PELO_RECIBO =
  'O pagamento das diárias desconta o INSS dos prestadores: gere o arquivo em Financeiro dos Eventos → Diárias a pagar, que mostra o desconto de cada um.'
