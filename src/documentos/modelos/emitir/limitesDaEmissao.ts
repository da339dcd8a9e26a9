export const LIMITES_DA_EMISSAO = {
  menorMotivo: 5,
  motivo: 200,
  /** A resposta de uma pergunta. */
  valor: 12_000,
  /** Todas juntas: com o texto do modelo, ainda cabem num registro. */
  valores: 60_000,
} as const
