export type AmbienteDoEsocial = 'falso' | 'restrita' | 'producao' | 'desligado'

/** Por verba: com que código uma pessoa decidiu que ela sai. A ligação automática não mexe nessas. */
export type DecisoesDasVerbas = Partial<Record<string, { codigo: string; por: string; em: string }>>

/** Coleção `esocial_config`, com o id da empresa. Só o servidor a grava. */
export interface ConfigDoEsocial {
  id: string
  ambiente?: AmbienteDoEsocial
  decisoesDasVerbas?: DecisoesDasVerbas
}

export const ambienteDoEsocial = (config: ConfigDoEsocial | null | undefined): AmbienteDoEsocial =>
  config?.ambiente ?? 'desligado'

export const textosDoAmbiente: Readonly<Record<Exclude<AmbienteDoEsocial, 'desligado'>, { texto: string }>> = {
  falso: { texto: 'Ensaio' },
  restrita: { texto: 'Teste do governo' },
  producao: { texto: 'Produção' },
}
