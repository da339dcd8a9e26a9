/**
 * Sorts database collections into sectors, gives them names that fit in a sentence, and decides
 * which writes belong in the audit trail. The nested table is flattened once, when the module
 * loads, into two maps keyed by collection, and the lookups read those maps with a fallback for
 * names the table does not have. The audit rules stand apart from that table: they rest on fixed
 * sets of collection names, together with the action and the role of whoever wrote. A collection
 * with no sector can therefore still be audited.
 */
export const SETORES = [
  'Administração',
  'RH',
  'Ponto',
  'Operações',
  'Eventos',
  'Comercial',
  'Financeiro',
  'Patrimônio',
] as const
/**
 * 'Outros' stays out of SETORES because the table must have a block for each name in that list. It
 * comes from the fallback in setorDaColecao, so a new sector needs both its name above and its
 * block below, or type checking fails.
 */
export type Setor = (typeof SETORES)[number] | 'Outros'

/** De cada setor, as coleções e o nome do que elas guardam, como se diz numa frase. */
const COLECOES: Readonly<Record<(typeof SETORES)[number], Readonly<Record<string, string>>>> = {
  Administração: {
    usuarios: 'usuário',
    grupos: 'grupo de usuários',
    empresas: 'empresa',
    config: 'ajuste',
    config_privada: 'ajuste reservado',
    layouts_documentos: 'layout de documento',
    textos_documentos: 'texto de documento',
    modelos_documentos: 'modelo de documento',
    documentos: 'documento',
    documentos_emitidos: 'documento emitido',
    crachas_emitidos: 'crachá',
    assinaturas: 'assinatura',
    assinaturas_modelos: 'modelo de assinatura',
    assinaturas_pastas: 'pasta de assinaturas',
    assinaturas_contatos: 'contato de assinatura',
    avisos: 'aviso',
    contabil_acessos: 'acesso do contador',
    contabil_agenda: 'obrigação da agenda',
    contabil_config: 'ajuste da central do contador',
    contabil_solicitacoes: 'solicitação do contador',
    contabil_valores: 'valor do contador',
    gestor_cobrancas: 'cobrança do gestor',
    gestor_conhecimento: 'texto de cargo do gestor',
    gestor_relatorios: 'relatório do gestor',
    aprovacoes: 'aprovação',
  },
  RH: {
    funcionarios: 'colaborador',
    funcionarios_documentos: 'documento do colaborador',
    ocorrencias: 'ausência',
    ferias: 'férias',
    rescisoes: 'rescisão',
    decimos_fechados: '13º salário',
    afastamentos_inss: 'afastamento',
    sindicatos: 'sindicato',
    instrumentos: 'convenção coletiva',
    contracheques: 'contracheque',
    contracheques_importados: 'contracheque importado',
    folhas_fechadas: 'folha do mês',
    folhas_complementares: 'folha complementar',
    folha_pedidos: 'pedido da folha',
    lancamentos_previa: 'lançamento da folha',
    adiantamentos_fechados: 'adiantamento',
    beneficios_pedidos: 'pedido de benefício',
    beneficios_apuracoes: 'apuração de benefício',
    esocial_eventos: 'evento do eSocial',
    esocial_config: 'ajuste do eSocial',
    esocial_tabelas: 'tabela do eSocial',
    reinf_config: 'ambiente da Reinf',
    reinf_eventos: 'evento da Reinf',
    cartas_apresentacao: 'carta de apresentação',
    documentos_publicados: 'documento do portal',
    portal_pedidos: 'pedido do portal',
    portal_pessoas: 'acesso ao portal',
  },
  Ponto: {
    pontos: 'batida de ponto',
    frequencia_ajustes: 'lançamento manual',
    pontos_lotes: 'lote de ponto',
    biometria: 'rosto cadastrado',
    dispositivos: 'relógio de ponto',
    relogios_falhas: 'contagem de falhas do relógio',
    aparelhos: 'aparelho',
  },
  Operações: {
    postos: 'posto',
    escalas: 'lotação',
    escalas_zeradas: 'escala zerada',
    escalas_lotes: 'mudança de escala em lote',
    escalas_trocas: 'troca de turno',
    escalas_remanejos: 'remanejo',
    turnos: 'turno',
    extras: 'extra',
    extras_tabela: 'tabela de extras',
    liberacoes_emergencia: 'liberação de emergência',
    rondas: 'ronda',
    rondas_justificativas: 'justificativa de ronda',
    escoltas: 'escolta',
    checklists: 'checklist',
    checklists_acoes: 'ação de checklist',
    rotas_visitas: 'rota de visitas',
    visitas_execucoes: 'visita',
    ordens_servico: 'ordem de serviço',
    ordens_servico_modelos: 'modelo de ordem de serviço',
    chamados: 'chamado',
    auditorias: 'auditoria',
  },
  Eventos: {
    eventos: 'evento',
    eventos_valores: 'valores do evento',
    eventos_modelos: 'modelo de evento',
    eventos_locais: 'casa de eventos',
    eventos_clientes: 'cliente de eventos',
    eventos_precos: 'preço de eventos',
    eventos_presencas: 'presença',
    eventos_trocas: 'substituição na porta',
    eventos_fotos: 'foto da porta',
    eventos_ocorrencias: 'ocorrência do evento',
    eventos_remessas: 'remessa de pagamento',
    eventos_faturas: 'fatura de evento',
    prestadores: 'prestador',
    prestadores_fiscal: 'dados fiscais do prestador',
    cadastro_bloqueios: 'bloqueio de cadastro',
    terceiros: 'terceiro',
    terceiros_pessoas: 'pessoa de terceiro',
  },
  Comercial: {
    clientes: 'cliente',
    contatos_dos_clientes: 'contatos do cliente',
    clientes_documentos: 'documento do cliente',
    contratos: 'contrato',
    contratos_documentos: 'documento do contrato',
    oportunidades: 'lead',
    propostas: 'proposta',
    planilhas_custo: 'planilha de custo',
    comissoes_regras: 'regra de comissão',
  },
  Financeiro: {
    faturas: 'fatura',
    cobrancas_agrupadas: 'cobrança',
    medicoes: 'medição',
    notas_fiscais: 'nota fiscal',
    despesas: 'despesa',
    despesas_campo: 'despesa de campo',
    contas_fixas: 'conta fixa',
    contas_financeiras: 'conta financeira',
    caixa_movimentos: 'movimento de caixa',
    transferencias: 'transferência',
    mutuos_contratos: 'mútuo',
    conciliacoes: 'conciliação',
    financeiro_fechamentos: 'fechamento do mês',
    orcamentos: 'orçamento',
    centros_custo: 'centro de custo',
    compras: 'compra',
    fornecedores: 'fornecedor',
  },
  Patrimônio: {
    almox_itens: 'item do almoxarifado',
    almox_locais: 'local do almoxarifado',
    almox_documentos: 'documento do almoxarifado',
    almox_assinaturas: 'assinatura de entrega',
    almox_pessoas: 'tamanho de uniforme',
    almox_posses: 'material com alguém',
    almox_requisicoes: 'requisição',
    almox_contagens: 'contagem de estoque',
    estoque: 'item de estoque',
    ativos: 'bem',
    ativos_eventos: 'movimentação do bem',
    patrimonio_anexos: 'anexo do bem',
    patrimonio_os: 'ordem de manutenção',
    veiculos: 'veículo',
    vistorias: 'vistoria',
    abastecimentos: 'abastecimento',
    frota_condutores: 'condutor',
    frota_multas: 'multa',
    frota_manutencoes: 'manutenção',
  },
}

/**
 * Maps rather than the bare table, so that a name such as 'constructor' finds nothing instead of a
 * member inherited from Object.
 */
const setores = new Map<string, Setor>()
const tipos = new Map<string, string>()
// Walking SETORES instead of the keys of the table keeps `setor` typed as one of the known
// sectors; Object.entries on the table would give a plain string.
for (const setor of SETORES)
  for (const [colecao, tipo] of Object.entries(COLECOES[setor])) {
    // Both maps are filled in the same step, so they hold the same keys. Should a collection be
    // listed under two sectors, the later sector would replace the earlier one in both.
    setores.set(colecao, setor)
    tipos.set(colecao, tipo)
  }

/**
 * A collection missing from the table falls to 'Outros' instead of failing: 'turnos' gives
 * 'Operações', while 'logs' gives 'Outros'.
 */
export const setorDaColecao = (colecao: string): Setor => setores.get(colecao) ?? 'Outros'
/**
 * Without a name in the table, the raw collection name is returned: 'turnos' gives 'turno', but
 * 'logs' stays 'logs'.
 */
export const nomeDoTipo = (colecao: string): string => tipos.get(colecao) ?? colecao

/** Sinais, contadores e cópias que o próprio sistema escreve sem parar: na trilha, esconderiam o que pessoas fizeram. */
const NAO_AUDITADAS: ReadonlySet<string> = new Set([
  'logs',
  'liberacoes_de_trava',
  'layouts_documentos_historico',
  'textos_documentos_historico',
  'funcionarios_quadro',
  'ocorrencias_detalhe',
  'ocorrencias_saude',
  'biometria_eventos',
  'biometria_eventos_leve',
  'relogios_saude',
  'relogios_episodios',
  'frota_assinaturas',
  'frota_estados',
  'equipe_localizacoes',
  'equipe_rastro',
  'equipe_pings',
  'portal_marcas',
  'wa_conversas',
  'wa_fila',
  'wa_qr_estado',
  'wa_qr_log',
  'contabil_trilha',
])
/** Para onde vai o dinheiro, e quanto há: a entrada vai no commit que muda o registro, e página nenhuma a pode calar. */
const CONTADAS_PELO_SERVIDOR: ReadonlySet<string> = new Set(['fornecedores', 'contas_financeiras', 'empresas'])
/**
 * Answers a separate question from ehAuditada, which is also true for these three collections.
 * Code that writes entries has to ask both to know whether the server is the one that counts the
 * change.
 */
export const contadaPeloServidor = (colecao: string): boolean => CONTADAS_PELO_SERVIDOR.has(colecao)

/** Um gasto lançado que alguém apaga: a entrada é o que resta para dizer de quanto era. */
const COM_O_QUE_DIZIAM: ReadonlySet<string> = new Set(['abastecimentos'])
/**
 * Matters for deletions, which otherwise leave an entry without field changes: the tests expect an
 * empty list for a deleted 'funcionarios' record, and the old value for a deleted 'abastecimentos'
 * one.
 */
export const guardaOQueDizia = (colecao: string): boolean => COM_O_QUE_DIZIAM.has(colecao)

/** O que um aparelho grava já diz por si quem foi e quando. */
const DE_ROTINA_NO_APARELHO: ReadonlySet<string> = new Set([
  'pontos',
  'biometria',
  'aparelhos',
  'dispositivos',
  'eventos_presencas',
])

/**
 * Works by exclusion: whatever no rule rejects is audited, so a new collection enters the trail
 * until it is listed. 'turnos' with a null role and 'alteracao' gives true; 'pontos' with
 * 'criacao' gives false for 'Dispositivo' and true for 'Admin'.
 */
export function ehAuditada(colecao: string, role: string | null | undefined, acao: string): boolean {
  // Comes first and ignores role and action, so not even an administrator's write to these
  // collections is counted. The prefix test covers the whole 'chaves_' family without listing its
  // members.
  if (NAO_AUDITADAS.has(colecao) || colecao.startsWith('chaves_')) return false
  // O coração do aparelho bate a cada poucos minutos; parear e remover continuam na trilha.
  if (colecao === 'aparelhos' && acao === 'alteracao') return false
  // Both halves must hold to leave a write out: a device writing to 'turnos' is still audited, and
  // so is a person writing to 'pontos'. A null or undefined role is not 'Dispositivo', so it
  // counts as a person.
  return !(role === 'Dispositivo' && DE_ROTINA_NO_APARELHO.has(colecao))
}
