/** Lei de Benefícios da Previdência, art. 60, § 3º: a doença é por conta da empresa até aqui. */
export const DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO = 15
