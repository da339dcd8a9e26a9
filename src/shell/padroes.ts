interface Encargos {
  inssPatronalPct: number
  fgtsPct: number
  provisao13Pct: number
  provisaoFeriasPct: number
}

const encargos = (inssPatronalPct: number): Encargos => ({
  inssPatronalPct,
  fgtsPct: 8,
  provisao13Pct: 8.33,
  provisaoFeriasPct: 11.11,
})

/** Empresa de regime ausente ou desconhecido usa a linha "Personalizado". */
export const encargosPorRegime = {
  'Simples Nacional': encargos(23),
  'Lucro Presumido': encargos(28.8),
  'Lucro Real': encargos(28.8),
  Personalizado: encargos(20),
} as const satisfies Record<string, Encargos>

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
export const parametrosPadraoDoDp = {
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

export const funcoesDeTrabalho = [
  'Vigilante',
  'ASG',
  'Portaria',
  'Bombeiro Civil',
  'Coordenador',
  'Supervisor',
  'Policial',
  'Outro',
] as const
