/** Um perfil de benefícios: o que a pessoa recebe por dia ou por mês. */
export interface PerfilDeBeneficio {
  id: string
  nome: string
  vtValorDiaCentavos?: number
  vrValorDiaCentavos?: number
  vaValorCentavos?: number
  vaUnidade?: 'dia' | 'mes'
  diasMes?: number
  vrCoparticipacaoPct?: number
  vaCoparticipacaoPct?: number
  outros?: { id: string; nome: string; tipo: string; [campo: string]: unknown }[]
}
