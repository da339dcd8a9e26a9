export const rotaParaUsarModelo = (modeloId: string): string =>
  `/app/assinaturas?novo=1&modelo=${encodeURIComponent(modeloId)}`

export const rotaDoEnvioEmMassa = (modeloId: string): string =>
  `/app/assinaturas-em-massa?modelo=${encodeURIComponent(modeloId)}`
