export const COLECOES_DO_ESOCIAL = {
  config: 'esocial_config',
  eventos: 'esocial_eventos',
  porGerar: 'esocial_por_gerar',
  lotes: 'esocial_lotes',
  totalizadores: 'esocial_totalizadores',
  competencias: 'esocial_competencias',
  tabelas: 'esocial_tabelas',
  transferencias: 'esocial_transferencias',
  trilha: 'esocial_trilha',
} as const

/** Nenhuma regra de acesso as abre: o que foi ao governo e o que voltou, letra por letra, e o miúdo da fila. */
export const COLECOES_DA_FILA = {
  assinados: 'esocial_assinados',
  respostas: 'esocial_respostas',
  ensaio: 'esocial_ensaio',
  chamadas: 'esocial_chamadas',
  sequencias: 'esocial_sequencias',
} as const

export const COLECOES_DA_BAIXA_DO_ESOCIAL = {
  empresas: 'esocial_baixas',
  pessoas: 'esocial_baixa_pessoas',
  eventos: 'esocial_baixa_eventos',
} as const
