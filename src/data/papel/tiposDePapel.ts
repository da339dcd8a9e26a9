/** Na ordem em que as telas os mostram. */
export const gruposDePapeis = [
  'Financeiro',
  'Contratos e comercial',
  'Departamento pessoal',
  'Operações',
  'Ponto',
  'Eventos',
  'Patrimônio',
  'Suprimentos',
  'BI',
  'Assinaturas',
  'Modelos da empresa',
] as const
/**
 * Derived from the list above, so a group is added or renamed there, and the compiler then demands
 * a matching entry in NOMES.
 */
export type GrupoDePapeis = (typeof gruposDePapeis)[number]

/**
 * One entry of the catalogue, assembled from NOMES and IRMAOS when the module loads; the two
 * tables are what to edit, not these objects.
 */
export interface TipoDePapel {
  /**
   * The key used in NOMES. It also links a paper to its declared texts and to its entry in IRMAOS,
   * so renaming it in one place breaks those links without a type error, because the tables are
   * keyed by plain strings.
   */
  id: string
  nome: string
  modulo: GrupoDePapeis
  /** O tipo cujo cabeçalho este segue enquanto não tem o seu. */
  herdaDe?: string
}

/**
 * The outer Record makes the compiler reject a missing or unknown group, but the inner keys are
 * plain strings and go unchecked. An id must be unique across all groups, not just within its own:
 * the same id in two groups would appear twice in the list, while lookup by id would return only
 * the later one. Within a group, the order written here is the order of the final list, as long as
 * ids are not bare integers, which JavaScript would move to the front.
 */
const NOMES: Record<GrupoDePapeis, Record<string, string>> = {
  Financeiro: {
    'fatura-cliente': 'Fatura do cliente',
    'recibo-recebimento': 'Recibo de recebimento',
    'comprovante-pagamento-despesa': 'Comprovante de pagamento',
    'relatorio-contas-a-pagar': 'Contas a pagar',
    'relatorio-contas-a-receber': 'Contas a receber',
    'relatorio-centro-de-custo': 'Despesas por centro de custo',
    'relatorio-a-faturar': 'A faturar',
    'extrato-conta': 'Extrato da conta',
    'extrato-terceiro': 'Extrato do cliente ou fornecedor',
    'relatorio-fluxo-caixa': 'Fluxo de caixa',
    'relatorio-dfc': 'Caixa realizado (DFC)',
    'relatorio-dre': 'Resultado do período (DRE)',
    'dre-gerencial': 'DRE gerencial',
    'dfc-gerencial': 'DFC gerencial',
    'relatorio-orcamento': 'Orçado e realizado',
    'relatorio-prazos-medios': 'Prazos médios',
    'relatorio-aprovacoes': 'Aprovações',
    'nfse-previa': 'Prévia da nota fiscal de serviço',
  },
  'Contratos e comercial': {
    'lista-contratos': 'Lista de contratos',
    'carta-reajuste': 'Carta de reajuste',
    'planilha-custo': 'Planilha de custo',
    'proposta-comercial': 'Proposta comercial',
    'comparacao-escalas': 'Comparação de escalas',
    'implantacao-termo': 'Termo de conclusão da implantação',
    'ordem-de-servico': 'Ordem de serviço',
  },
  'Departamento pessoal': {
    'ficha-registro': 'Ficha de registro',
    'aviso-ferias': 'Aviso de férias',
    'recibo-ferias': 'Recibo de férias',
    'termo-rescisao': 'Termo de rescisão',
    'termo-opcao-vt': 'Termo de opção de vale-transporte',
    'documento-disciplinar': 'Medida disciplinar',
    holerite: 'Demonstrativo de pagamento',
    'recibo-adiantamento': 'Recibo de adiantamento',
    'fechamento-folha': 'Fechamento da folha',
    'recibo-entrega-atestado': 'Recibo de entrega de atestado',
    'relatorio-absenteismo': 'Absenteísmo',
    'relatorio-beneficios': 'Benefícios',
    'esocial-ligacao-rubricas': 'Verbas da folha e rubricas da empresa',
  },
  Operações: {
    'carta-apresentacao': 'Carta de apresentação',
    'escala-quadro-posto': 'Quadro do posto',
    'escala-periodo-cliente': 'Escala do período para o cliente',
    'escala-diarias-posto': 'Diárias do posto',
    'escala-diarias-prestador': 'Diárias do prestador',
    'escala-cobertura-posto': 'Cobertura e dobra por posto',
    'escala-quem-mais-cobre': 'Quem mais cobre',
    'escala-trocas': 'Trocas de escala',
    'escala-trocas-folga': 'Trocas de folga',
    'escala-remanejos': 'Remanejos',
    'escala-liberacoes': 'Liberações de emergência',
    'extras-a-pagar': 'Extras a pagar',
    'relatorio-rondas': 'Relatório de rondas',
    'relatorio-aderencia': 'Aderência das rondas',
    'relatorio-escolta': 'Relatório da escolta',
    'relatorio-ronda-alteracoes': 'Alterações da ronda',
    'relatorio-trajeto': 'Trajeto da ronda',
    'relatorio-checklist': 'Checklist',
    'relatorio-visitas': 'Visitas',
    'relatorio-visita-posto': 'Visita ao posto',
    'frota-ficha-veiculo': 'Ficha do veículo',
    'frota-indicacao-condutor': 'Indicação do condutor',
    'frota-periodo': 'Frota no período',
    'frota-uso': 'Uso do veículo',
    'frota-uso-motorista': 'Uso da frota por motorista',
    'frota-vistoria': 'Vistoria do veículo',
    'frota-qr-veiculo': 'QR do veículo',
    'usos-veiculos': 'Usos dos veículos',
    'vistoria-veiculo-ficha': 'Ficha de vistoria de veículo',
    'acessos-suporte': 'Acessos do suporte técnico',
  },
  Ponto: { 'folha-ponto-manual': 'Folha de ponto manual' },
  Eventos: {
    'termo-execucao-via-casa': 'Termo de execução (via da casa)',
    'conferencia-casa': 'Conferência da casa',
    'lista-confirmados': 'Equipe confirmada',
    'relatorio-noite': 'Relatório da noite',
    'historico-evento': 'Histórico do evento',
    'book-pessoas': 'Book de pessoas',
    'recibo-prestador': 'Recibo do prestador',
    'relatorio-fornecedores-evento': 'Fornecedores do evento',
    'fatura-evento': 'Fatura de eventos',
    'financeiro-eventos': 'Financeiro dos eventos',
  },
  Patrimônio: {
    'relatorio-patrimonio': 'Relatório do patrimônio',
    'posicao-patrimonio': 'Posição do patrimônio',
    'ficha-do-bem': 'Ficha do bem',
    'equipamentos-do-posto': 'Equipamentos do posto',
    'termo-responsabilidade-patrimonio': 'Termo de responsabilidade',
    'desmobilizacao-custodia': 'Custódia e desmobilização',
  },
  Suprimentos: {
    'ordem-de-compra': 'Ordem de compra',
    'posicao-fornecedores': 'Posição de fornecedores',
    'comprovante-almoxarifado': 'Comprovante do almoxarifado',
    'almox-relatorio': 'Relatório do almoxarifado',
    'almox-ficha-epi': 'Ficha de controle de EPI',
    'almox-devolucao': 'Devolução ao almoxarifado',
  },
  BI: {
    'resumo-executivo-financeiro': 'Resumo executivo financeiro',
    'bi-executivo': 'BI Executivo',
    'relatorio-margem-clientes': 'Margem por cliente',
    'relatorio-curva-abc': 'Curva ABC',
  },
  Assinaturas: { 'documento-para-assinar': 'Documento para assinar' },
  'Modelos da empresa': { 'documento-da-empresa': 'Documento da empresa' },
}

/** Papéis que andam juntos: mudar o cabeçalho do primeiro muda o dos outros. */
const IRMAOS: Record<string, string> = {
  'recibo-ferias': 'aviso-ferias',
  'comprovante-pagamento-despesa': 'recibo-recebimento',
  'recibo-adiantamento': 'holerite',
  'escala-periodo-cliente': 'escala-quadro-posto',
  'escala-diarias-posto': 'escala-quadro-posto',
  'escala-diarias-prestador': 'escala-quadro-posto',
  'escala-quem-mais-cobre': 'escala-cobertura-posto',
  'escala-trocas-folga': 'escala-cobertura-posto',
  'escala-liberacoes': 'escala-cobertura-posto',
  'escala-remanejos': 'escala-trocas',
  'relatorio-contas-a-receber': 'relatorio-contas-a-pagar',
  'relatorio-centro-de-custo': 'relatorio-contas-a-pagar',
  'relatorio-a-faturar': 'relatorio-contas-a-pagar',
}

/**
 * Groups follow gruposDePapeis and papers follow their order in NOMES, whatever order the groups
 * have in that table. For example, "recibo-ferias" becomes an entry named "Recibo de férias" in
 * "Departamento pessoal" with herdaDe "aviso-ferias". For "aviso-ferias" itself the lookup gives
 * undefined, and spreading that adds nothing, so the herdaDe key is absent instead of present and
 * undefined. Inheritance is one level deep in the current table: no paper that others follow has
 * an entry of its own in IRMAOS.
 */
export const tiposDePapel: readonly TipoDePapel[] = gruposDePapeis.flatMap(modulo =>
  Object.entries(NOMES[modulo]).map(([id, nome]) => ({ id, nome, modulo, ...(IRMAOS[id] && { herdaDe: IRMAOS[id] }) })),
)

/**
 * Built once from the finished list and holding the very same objects, so an entry found by id is
 * identical to the one in tiposDePapel. A Map also has no inherited keys, so an id like
 * "constructor" finds nothing.
 */
const POR_ID = new Map(tiposDePapel.map(tipo => [tipo.id, tipo]))

/**
 * An unknown id gives null, not an exception, so callers must handle that case. The match is
 * exact, with no trimming or change of case: "holerite" is found, "Holerite" is not.
 */
export const tipoDePapel = (id: string): TipoDePapel | null => POR_ID.get(id) ?? null
