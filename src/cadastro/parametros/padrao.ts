/**
 * Supplies the starting personnel settings: time-clock thresholds, two benefit profiles and a list
 * of jobs, all overlaid by what is stored. The job names are turned into active entries once, when
 * the module loads, so every reader shares the same arrays and must copy before changing them.
 */
const CARGOS = [
  'Vigilante',
  'Auxiliar de Serviços Gerais (ASG)',
  'Vigia',
  'Porteiro',
  'Controlador de Acesso',
  'Bombeiro Civil',
  'Supervisor',
  'Coordenador',
  'Assistente Administrativo',
  'Recepcionista',
] as const

/** Valem enquanto o ambiente não gravar os seus em `config/dp`: cada campo gravado substitui inteiro o daqui. */
export const PARAMETROS_DO_DP_PADRAO = {
  toleranciaAtrasoMin: 5,
  minutosParaFalta: 10,
  intervaloPadraoMin: 60,
  intervaloRastreioSeg: 20,
  empresas: [],
  perfis: [
    {
      id: 'vigilante',
      nome: 'Vigilante (12x36)',
      vtValorDiaCentavos: 960,
      vrValorDiaCentavos: 3000,
      diasMes: 15,
      vrCoparticipacaoPct: 20,
    },
    {
      id: 'asg',
      nome: 'ASG / Limpeza (6x1)',
      vtValorDiaCentavos: 960,
      vrValorDiaCentavos: 2500,
      diasMes: 26,
      vrCoparticipacaoPct: 20,
    },
  ],
  cargos: CARGOS.map(nome => ({ nome, ativo: true })),
}
