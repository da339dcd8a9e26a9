interface AvisoDoDp {
  padrao: number
  minimo: number
  maximo: number
}

/** Com quantos dias de antecedência o DP é avisado de cada prazo, e até onde a empresa pode mudar isso. */
export const AVISOS_DO_DP = {
  avisoFerias: { padrao: 60, minimo: 15, maximo: 180 },
  avisoAso: { padrao: 30, minimo: 7, maximo: 120 },
  avisoExperiencia: { padrao: 15, minimo: 5, maximo: 60 },
  avisoDecimo: { padrao: 20, minimo: 5, maximo: 90 },
  avisoPagamentoFerias: { padrao: 5, minimo: 2, maximo: 30 },
} as const satisfies Record<string, AvisoDoDp>

export type CampoDoAviso = keyof typeof AVISOS_DO_DP

/** O que a empresa guardou fora dos limites não vale: fica o padrão. */
export function diasDoAvisoDoDp(parametros: Readonly<Record<string, unknown>>, campo: CampoDoAviso): number {
  const { padrao, minimo, maximo } = AVISOS_DO_DP[campo]
  const guardado = parametros[campo]
  const dias = guardado === undefined ? padrao : Math.round(Number(guardado))
  return dias >= minimo && dias <= maximo ? dias : padrao
}
