import type { ColecaoConhecida } from '@/sessao/permissoes/dados'

type Leituras = readonly ColecaoConhecida[]

/** Quem trabalha, onde e para quem: nenhum cartão que dependa disto se mostra sem o ler inteiro. */
const DOS_CADASTROS: Leituras = ['funcionarios_quadro', 'escalas', 'postos', 'clientes', 'empresas', 'contratos']

/** O que se lê para saber quem chegou e quem tem por que não vir. */
const DA_PRESENCA: Leituras = [
  ...DOS_CADASTROS,
  'pontos_do_mes',
  'pontos_da_virada',
  'ocorrencias_do_ponto',
  'frequencia_ajustes',
  'ferias',
  'config',
  'turnos',
  'escalas_resumos',
]
const DAS_BATIDAS: Leituras = ['pontos', ...DOS_CADASTROS]

/** De que empresa é cada posto. */
const DO_RECORTE: Leituras = ['postos', 'contratos']
const DOS_BENS: Leituras = ['ativos', ...DO_RECORTE]

/** O dinheiro das noites entra nas mesmas somas que o dos contratos. */
const DOS_EVENTOS: Leituras = [
  ...(['eventos_faturas', 'eventos_diarias', 'eventos_remessas', 'eventos_em_lista'] as const),
  'empresas',
]
const TITULOS: Leituras = ['faturas', 'despesas', 'contratos', ...DOS_EVENTOS]
/** O que a DRE lê para chegar às mesmas margens. */
const MARGENS: Leituras = [
  ...TITULOS,
  'contratos_encerramentos',
  'postos',
  'clientes',
  'eventos_clientes',
  'centros_custo',
  'planilhas_custo',
  'ativos',
  'financeiro_fechamentos',
]

const NOITES: Leituras = ['eventos', 'eventos_presencas']
const NOITES_COM_DINHEIRO: Leituras = [...NOITES, 'eventos_valores']

/**
 * Tudo o que cada cartão lê. Só aparece a quem recebe todas; e a televisão da parede, aberta onde qualquer um passa, não lê
 * mais nada.
 */
export const LEITURAS_DOS_CARTOES = {
  'operacao-completa': DA_PRESENCA,
  'postos-incompletos': DA_PRESENCA,
  'presenca-agora': DA_PRESENCA,
  'dia-de-hoje': DA_PRESENCA,
  'presenca-por-cliente': DA_PRESENCA,
  'vagas-de-amanha': ['escalas_resumos', ...DOS_CADASTROS],
  'turnos-sem-sinal': ['turnos', ...DOS_CADASTROS],
  'turnos-sem-fonte': ['turnos', ...DOS_CADASTROS],
  'impedidos-de-assumir': DOS_CADASTROS,
  'chamados-abertos': ['chamados', ...DOS_CADASTROS],
  'aviso-do-mural': ['avisos'],

  'chegada-de-hoje': DA_PRESENCA,
  'em-posto-agora': DA_PRESENCA,
  'turnos-abertos-demais': DA_PRESENCA,
  'fora-da-cerca': DAS_BATIDAS,
  'chegando-agora': DAS_BATIDAS,
  'como-bateram': DAS_BATIDAS,
  'pendencias-de-jornada': DA_PRESENCA,
  'extras-e-noturno': [...DA_PRESENCA, 'funcionarios', 'postos_risco', 'diarias_do_mes', 'lancamentos_previa'],
  'faltas-sem-justificativa': DA_PRESENCA,

  'rondas-de-hoje': ['rondas', 'rondas_sem_trilha', ...DO_RECORTE],
  'voltas-atrasadas': ['rondas', 'rondas_sem_trilha', ...DO_RECORTE],
  'baseamento-da-noite': ['rondas_resumos', 'clientes', ...DO_RECORTE],
  'proximo-baseamento': ['rondas', ...DO_RECORTE],
  'rotas-de-supervisao': [
    ...(['rotas_visitas', 'visitas_execucoes', 'ocorrencias_do_ponto', 'frequencia_ajustes', 'ferias'] as const),
    ...DOS_CADASTROS,
  ],
  'checklist-de-hoje': ['checklists', 'checklists_execucoes', 'checklists_acoes', ...DO_RECORTE],

  'fora-hoje': DA_PRESENCA,
  'prazos-do-dp': ['ocorrencias_detalhe', 'funcionarios', 'config'],
  'documentos-vencidos': DOS_CADASTROS,
  'pedidos-do-portal': ['portal_pedidos', ...DOS_CADASTROS],
  'experiencia-vencendo': ['funcionarios', ...DOS_CADASTROS],
  ferias: ['ferias', ...DOS_CADASTROS],
  'cota-de-aprendiz': [...DOS_CADASTROS, 'config'],

  'saldo-em-caixa': ['contas_financeiras'],
  'dia-no-caixa': [...TITULOS, 'contas_financeiras'],
  'pagar-hoje': TITULOS,
  'receber-hoje': TITULOS,
  'pagar-vencido': TITULOS,
  'quem-cobrar': [...TITULOS, 'clientes', 'eventos_clientes'],
  'a-faturar': ['faturas', 'contratos', 'contratos_encerramentos', 'medicoes', 'clientes'],
  'pagar-proximos-dias': TITULOS,
  'receber-proximos-dias': TITULOS,
  'receber-por-idade': TITULOS,
  'recebido-no-mes': ['faturas', 'contratos', 'eventos_faturas'],
  'contratos-e-reajuste': ['contratos', 'contratos_encerramentos', 'clientes'],
  'saude-dos-contratos': MARGENS,
  'margem-por-cliente': MARGENS,
  'postos-com-prejuizo': MARGENS,
  'previsto-e-faturado': MARGENS,

  'noite-ao-vivo': NOITES,
  'alertas-da-noite': [...NOITES, 'config'],
  'proximos-dias-de-eventos': NOITES,
  'mes-de-eventos': NOITES_COM_DINHEIRO,
  'casas-por-volume': NOITES_COM_DINHEIRO,

  'equipamento-previsto': DOS_BENS,
  'faltas-de-equipamento': [...DOS_BENS, 'ativos_faltas'],
  'equipamento-na-assistencia': [...DOS_BENS, 'patrimonio_os'],

  'bateria-dos-aparelhos': ['aparelhos', 'config'],

  'frota-agora': ['veiculos'],
  'documentacao-do-carro': ['veiculos'],
  'vistoria-a-conferir': ['vistorias', 'veiculos'],
} satisfies Record<string, Leituras>

export type IdDoCartao = keyof typeof LEITURAS_DOS_CARTOES
