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

export const textosDoAmbiente: Readonly<
  Record<Exclude<AmbienteDoEsocial, 'desligado'>, { texto: string; explicacao: string }>
> = {
  falso: { texto: 'Ensaio', explicacao: 'Um ensaio dentro do sistema: nada sai daqui, e quem responde é ele mesmo.' },
  restrita: {
    texto: 'Teste do governo',
    explicacao:
      'O ambiente de teste do governo (produção restrita): pede o certificado e responde de verdade, mas nada vale para a fiscalização.',
  },
  producao: {
    texto: 'Produção',
    explicacao: 'O eSocial de verdade: o que o governo aceita conta para a fiscalização do trabalho e dos tributos.',
  },
}

export const nomeDoAmbiente = (ambiente: AmbienteDoEsocial = 'desligado'): string =>
  ambiente === 'desligado' ? 'Desligado' : (textosDoAmbiente[ambiente]?.texto ?? ambiente)
