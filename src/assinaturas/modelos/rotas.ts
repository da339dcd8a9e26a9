/**
 * Builds the bulk-sending address with the model id encoded as `modelo`.
 */
export const rotaDoEnvioEmMassa = (modeloId: string): string =>
  `/app/assinaturas-em-massa?modelo=${encodeURIComponent(modeloId)}`
