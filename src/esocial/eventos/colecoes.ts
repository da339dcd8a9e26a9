export const COLECOES_DO_ESOCIAL = {
  config: 'esocial_config',
  eventos: 'esocial_eventos',
  lotes: 'esocial_lotes',
  totalizadores: 'esocial_totalizadores',
  competencias: 'esocial_competencias',
  tabelas: 'esocial_tabelas',
  transferencias: 'esocial_transferencias',
  trilha: 'esocial_trilha',
} as const

export const COLECOES_DA_BAIXA_DO_ESOCIAL = {
  pessoas: 'esocial_baixa_pessoas',
  eventos: 'esocial_baixa_eventos',
} as const
