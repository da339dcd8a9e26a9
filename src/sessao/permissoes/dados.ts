import { CAMPO_ID, type Filtro, type Operador } from '@nuvem/comum/consulta'
import type { PapelBase, PerfilDeUsuario } from '../tipos'
import {
  CONTAS_E_OPERACAO,
  DINHEIRO,
  DP,
  EQUIPE,
  FOLHA,
  OPERACAO,
  QUEM_TRABALHA,
  SO_ADMIN,
  TODOS_NO_SISTEMA,
} from './conjuntos'
import { type Papel, papeisDaPessoa } from './papeis'
import { idsDosGrupos } from './perfil'

type Papeis = readonly Papel[]

const COMPRAS: Papeis = [...DINHEIRO, 'Suprimentos']
const ESTOQUE: Papeis = [...EQUIPE, 'Suprimentos']
const ASSINATURAS: Papeis = [...FOLHA, 'Assinaturas']
const EQUIPE_E_APARELHOS: Papeis = [...EQUIPE, 'Dispositivo']
const ROSTOS: Papeis = [...OPERACAO, 'Dispositivo']
const TODOS: Papeis = [...TODOS_NO_SISTEMA, 'Dispositivo']
const SO_O_SERVIDOR: Papeis = []

const leitores = {
  // Casca e ajustes
  usuarios: EQUIPE,
  grupos: EQUIPE,
  empresas: EQUIPE,
  config: [...QUEM_TRABALHA, 'Dispositivo'],
  config_privada: SO_ADMIN,
  logs: SO_ADMIN,
  liberacoes_de_trava: EQUIPE,
  layouts_documentos: QUEM_TRABALHA,
  layouts_documentos_historico: EQUIPE,
  textos_documentos: QUEM_TRABALHA,
  textos_documentos_historico: EQUIPE,
  fiscal_global_valores: TODOS,
  convencoes: EQUIPE,

  // Cadastro
  funcionarios: FOLHA,
  funcionarios_quadro: [...EQUIPE_E_APARELHOS, 'Suprimentos'],
  funcionarios_documentos: FOLHA,
  clientes: EQUIPE,
  clientes_documentos: CONTAS_E_OPERACAO,
  contatos_dos_clientes: EQUIPE,

  // Postos e escalas
  postos: [...EQUIPE_E_APARELHOS, 'Colaborador'],
  postos_movimentos: EQUIPE,
  postos_risco: EQUIPE,
  escalas: [...EQUIPE_E_APARELHOS, 'Suprimentos'],
  escalas_lotes: EQUIPE,
  escalas_trocas: EQUIPE,
  escalas_remanejos: EQUIPE,
  escalas_resumos: EQUIPE,
  escalas_zeradas: FOLHA,
  turnos: EQUIPE_E_APARELHOS,
  liberacoes_emergencia: EQUIPE,
  extras: EQUIPE,
  extras_tabela: EQUIPE,

  // Ponto e aparelhos
  pontos: EQUIPE_E_APARELHOS,
  pontos_do_mes: EQUIPE,
  pontos_da_virada: EQUIPE,
  diarias_do_mes: EQUIPE,
  extras_pagas_do_mes: EQUIPE,
  pontos_lotes: DP,
  ocorrencias_do_ponto: EQUIPE,
  frequencia_ajustes: EQUIPE,
  biometria: ROSTOS,
  biometria_eventos: ROSTOS,
  biometria_eventos_leve: ROSTOS,
  clientes_nomes: ['Admin', 'Dispositivo', 'Suprimentos'],
  dispositivos: OPERACAO,
  aparelhos: OPERACAO,
  aparelhos_segredos: SO_O_SERVIDOR,
  relogios_saude: OPERACAO,
  relogios_episodios: OPERACAO,
  relogios_falhas: OPERACAO,

  // Folha
  lancamentos_previa: FOLHA,
  adiantamentos_fechados: FOLHA,
  folhas_fechadas: FOLHA,
  folhas_fechadas_linhas: FOLHA,
  folhas_fechadas_versoes: FOLHA,
  folhas_fechadas_versoes_linhas: FOLHA,
  adiantamentos_fechados_linhas: FOLHA,
  folhas_complementares_linhas: FOLHA,
  folha_liberacoes: FOLHA,
  meses_fechados: EQUIPE,
  folhas_complementares: FOLHA,
  folha_pedidos: FOLHA,
  recados_do_mes_fechado: FOLHA,

  // Convenções, rubricas e contracheques
  sindicatos: EQUIPE,
  instrumentos: EQUIPE,
  contracheques: FOLHA,
  contracheques_adesao: FOLHA,
  contracheques_importados: FOLHA,
  contracheques_importacoes: FOLHA,

  // Afastamentos, férias e saídas
  ocorrencias: EQUIPE,
  ocorrencias_detalhe: DP,
  ocorrencias_saude: DP,
  cadastros_saude: EQUIPE,
  afastamentos_inss: DP,
  ferias: EQUIPE,
  decimos_fechados: FOLHA,
  decimos_fechados_linhas: FOLHA,
  rescisoes: FOLHA,

  // Governo
  esocial_eventos: DP,
  esocial_por_gerar: DP,
  esocial_lotes: DP,
  esocial_competencias: FOLHA,
  esocial_config: DP,
  esocial_tabelas: DP,
  esocial_totalizadores: FOLHA,
  esocial_trilha: DP,
  esocial_transferencias: DP,
  esocial_baixas: DP,
  esocial_baixa_eventos: DP,
  esocial_baixa_pessoas: DP,
  reinf_config: FOLHA,
  reinf_eventos: FOLHA,

  // Benefícios
  beneficios_pedidos: FOLHA,
  beneficios_pedidos_linhas: FOLHA,
  beneficios_pedidos_blocos: FOLHA,
  beneficios_pedidos_contas: FOLHA,
  beneficios_apuracoes: FOLHA,
  beneficios_apuracoes_lotes: FOLHA,
  beneficios_extratos: FOLHA,
  beneficios_envios: FOLHA,
  beneficios_api: FOLHA,

  // Rondas, escoltas e equipe na rua
  rondas: OPERACAO,
  rondas_execucoes: OPERACAO,
  rondas_sem_trilha: OPERACAO,
  rondas_justificativas: OPERACAO,
  rondas_alteracoes: OPERACAO,
  rondas_fotos: OPERACAO,
  rondas_resumos: OPERACAO,
  rondas_equipe: OPERACAO,
  escoltas: OPERACAO,
  escoltas_eventos: OPERACAO,
  escoltas_alertas: OPERACAO,
  equipe_localizacoes: OPERACAO,
  equipe_rastro: OPERACAO,
  equipe_pings: OPERACAO,
  equipe_avisos: OPERACAO,
  mensagens: OPERACAO,

  // Checklists, visitas e serviços
  checklists: QUEM_TRABALHA,
  checklists_execucoes: EQUIPE,
  checklists_assinaturas: EQUIPE,
  checklists_acoes: EQUIPE,
  rotas_visitas: EQUIPE,
  visitas_execucoes: EQUIPE,
  visitas_sem_trilha: EQUIPE,
  visitas_envios: CONTAS_E_OPERACAO,
  ordens_servico: EQUIPE,
  ordens_servico_modelos: EQUIPE,
  ordens_servico_numeros: EQUIPE,
  chamados: EQUIPE,
  auditorias: EQUIPE,

  // Frota
  veiculos: QUEM_TRABALHA,
  vistorias: EQUIPE,
  abastecimentos: EQUIPE,
  frota_condutores: EQUIPE,
  frota_multas: EQUIPE,
  frota_manutencoes: EQUIPE,
  frota_assinaturas: EQUIPE,
  frota_estados: QUEM_TRABALHA,

  // Almoxarifado e patrimônio
  almox_itens: ESTOQUE,
  almox_locais: ESTOQUE,
  almox_saldos: ESTOQUE,
  almox_documentos: ESTOQUE,
  almox_movimentos: ESTOQUE,
  almox_requisicoes: ESTOQUE,
  almox_contagens: ESTOQUE,
  almox_pessoas: ESTOQUE,
  almox_assinaturas: ESTOQUE,
  almox_por_lancar: ESTOQUE,
  almox_posses: ESTOQUE,
  estoque: ESTOQUE,
  ativos: ESTOQUE,
  ativos_eventos: ESTOQUE,
  ativos_faltas: ESTOQUE,
  patrimonio_anexos: ESTOQUE,
  patrimonio_auditorias: ESTOQUE,
  patrimonio_os: ESTOQUE,
  patrimonio_papeis: ESTOQUE,

  // Faturamento
  contratos: EQUIPE,
  contratos_documentos: DINHEIRO,
  contratos_encerramentos: EQUIPE,
  faturas: DINHEIRO,
  faturas_cobranca: DINHEIRO,
  portal_financeiro_acessos: DINHEIRO,
  cobrancas_agrupadas: DINHEIRO,
  medicoes: DINHEIRO,
  notas_fiscais: DINHEIRO,
  faturamento_aprovacoes: DINHEIRO,
  faturamento_lotes: DINHEIRO,

  // Vendas
  oportunidades: DINHEIRO,
  propostas: DINHEIRO,
  propostas_em_lista: DINHEIRO,
  propostas_apresentacoes: DINHEIRO,
  propostas_leituras: DINHEIRO,
  propostas_textos: DINHEIRO,
  propostas_textos_historico: DINHEIRO,
  apresentacoes_imagens: DINHEIRO,
  planilhas_custo: DINHEIRO,
  comissoes_regras: DINHEIRO,
  indicadores_operacao: DINHEIRO,

  // Financeiro
  despesas: DINHEIRO,
  contas_fixas: DINHEIRO,
  contas_financeiras: DINHEIRO,
  caixa_movimentos: DINHEIRO,
  transferencias: DINHEIRO,
  mutuos_contratos: DINHEIRO,
  extratos_importados: DINHEIRO,
  conciliacoes: DINHEIRO,
  conciliacoes_lotes: DINHEIRO,
  financeiro_apagados: DINHEIRO,
  financeiro_fechamentos: DINHEIRO,
  orcamentos: DINHEIRO,
  financeiro_config: DINHEIRO,
  centros_custo: COMPRAS,
  compras: COMPRAS,
  fornecedores: COMPRAS,
  despesas_campo: DINHEIRO,
  despesas_campo_fotos: DINHEIRO,
  aprovacoes: DINHEIRO,
  aprovacoes_decisoes: DINHEIRO,
  aprovacoes_substituicoes: SO_ADMIN,
  extratos_atividades: DINHEIRO,
  bancos_conexoes: DINHEIRO,
  bancos_transacoes: DINHEIRO,

  // Eventos
  eventos: EQUIPE_E_APARELHOS,
  eventos_em_lista: EQUIPE,
  eventos_modelos: EQUIPE,
  eventos_assinaturas: EQUIPE,
  eventos_locais: EQUIPE_E_APARELHOS,
  eventos_clientes: EQUIPE,
  eventos_presencas: EQUIPE_E_APARELHOS,
  eventos_tentativas: EQUIPE_E_APARELHOS,
  eventos_fotos: EQUIPE_E_APARELHOS,
  eventos_fotos_em_lista: EQUIPE,
  eventos_ocorrencias: EQUIPE,
  eventos_rotas: EQUIPE,
  eventos_rotas_execucoes: EQUIPE,
  eventos_rota_fotos: EQUIPE,
  eventos_trocas: EQUIPE_E_APARELHOS,
  eventos_fechamentos: EQUIPE,
  eventos_fechamentos_em_lista: EQUIPE,
  eventos_fechamento_fotos: EQUIPE,
  eventos_fechamento_versoes: EQUIPE,
  eventos_autorizadores_troca: ['Admin', 'Dispositivo'],
  eventos_valores: DINHEIRO,
  eventos_precos: DINHEIRO,
  eventos_diarias: DINHEIRO,
  eventos_remessas: DINHEIRO,
  eventos_remessas_arquivos: SO_O_SERVIDOR,
  eventos_faturas: DINHEIRO,
  prestadores: EQUIPE_E_APARELHOS,
  prestadores_historico: EQUIPE,
  prestadores_fiscal: FOLHA,
  cadastro_bloqueios: EQUIPE,
  terceiros: EQUIPE,
  terceiros_pessoas: EQUIPE,
  terceiros_acessos: EQUIPE_E_APARELHOS,
  terceiros_credenciais: EQUIPE_E_APARELHOS,
  prestadores_links: SO_O_SERVIDOR,
  terceiros_rostos: SO_O_SERVIDOR,
  terceiros_segredos: SO_O_SERVIDOR,

  // Assinaturas e documentos
  assinaturas: ASSINATURAS,
  assinaturas_historico: ASSINATURAS,
  assinaturas_guardas: ASSINATURAS,
  assinaturas_exclusoes: SO_ADMIN,
  assinaturas_contatos: ASSINATURAS,
  assinaturas_grupos: ASSINATURAS,
  assinaturas_pastas: ASSINATURAS,
  assinaturas_etiquetas: ASSINATURAS,
  assinaturas_modelos: ASSINATURAS,
  documentos: EQUIPE,
  documentos_emitidos: FOLHA,
  modelos_documentos: EQUIPE,
  modelos_documentos_versoes: EQUIPE,
  cartas_apresentacao: DP,
  cartas_apresentacao_numeracao: DP,
  crachas_emitidos: SO_O_SERVIDOR,

  // Portal do colaborador
  documentos_publicados: DP,
  respostas_dos_publicados: DP,
  papeis_respondidos: FOLHA,
  papeis_respondidos_resumos: FOLHA,
  portal_pessoas: DP,
  portal_pedidos: DP,
  portal_marcas: [...DP, 'Colaborador'],
  portal_respostas_anteriores: DP,

  // Comunicação
  avisos: [...QUEM_TRABALHA, 'Dispositivo'],
  feedbacks: EQUIPE,
  emails_enviados: SO_ADMIN,
  avisos_a_pessoas: SO_ADMIN,
  wa_conversas: SO_ADMIN,
  wa_mensagens: SO_ADMIN,
  wa_fila: SO_ADMIN,
  wa_qr_grupos: SO_ADMIN,

  // Gestor e contador
  gestor_cobrancas: SO_ADMIN,
  gestor_conhecimento: SO_ADMIN,
  gestor_relatorios: SO_ADMIN,
  contabil_vinculos: SO_ADMIN,
  contabil_acessos: SO_ADMIN,
  contabil_trilha: SO_ADMIN,
  contabil_config: EQUIPE,
  contabil_lotes: SO_ADMIN,
  contabil_divergencias: SO_ADMIN,
  contabil_atualizacoes: SO_ADMIN,
  contabil_fechamentos: SO_ADMIN,
  contabil_exportacoes: SO_ADMIN,
  contabil_solicitacoes: SO_ADMIN,
  contabil_valores: EQUIPE,
  contabil_agenda: FOLHA,
} satisfies Record<string, Papeis>

export type ColecaoConhecida = keyof typeof leitores

/**
 * Quem lê a coleção inteira, por papel de base ou extra. É a única tabela de leitura: dela saem o portão da página,
 * as regras do servidor e o aviso de que uma tela abriria vazia.
 */
export const papeisQueLeem: Readonly<Record<string, Papeis>> = leitores

type CampoDaPessoa =
  | 'uid'
  | 'funcionarioId'
  | 'clienteId'
  | 'postoId'
  | 'dispositivoId'
  | 'gruposIds'
  /** Serve o que é dela ou do posto dela. */
  | 'uidOuPosto'
  /** Só o do posto; de quem não tem posto, o que a nomeia. */
  | 'postoOuFicha'
type Linha = readonly [campo: string, operador: Operador, valor: CampoDaPessoa | readonly string[]]
type LinhasPorPapel = Partial<Record<PapelBase, Linha>>

const DO_CLIENTE: LinhasPorPapel = { Cliente: ['clienteId', '==', 'clienteId'] }
const DO_COLABORADOR: LinhasPorPapel = { Colaborador: ['funcionarioId', '==', 'funcionarioId'] }
/** O telefone do posto não tem ficha: recebe as linhas do posto. */
const DE_CADA_UM_OU_DO_POSTO: LinhasPorPapel = { Colaborador: ['funcionarioId', '==', 'funcionarioId'] }
const DE_QUEM_GASTOU: LinhasPorPapel = {
  Operacional: ['porUid', '==', 'uid'],
  RH: ['porUid', '==', 'uid'],
  Colaborador: ['porUid', '==', 'uid'],
}

const DE_QUEM_PARTICIPA: LinhasPorPapel = { Colaborador: ['participantes', 'array-contains', 'uid'] }

const SEU_OU_DO_POSTO: LinhasPorPapel = { Colaborador: ['visivelA', 'array-contains-any', 'uidOuPosto'] }
const DA_RONDA: LinhasPorPapel = { Colaborador: ['visivelA', 'array-contains', 'postoOuFicha'] }
const DA_RONDA_E_DO_CLIENTE: LinhasPorPapel = { ...DA_RONDA, ...DO_CLIENTE }
const DA_GUARNICAO: LinhasPorPapel = { Colaborador: ['equipeUids', 'array-contains', 'uid'] }
const DO_SUPERVISOR: LinhasPorPapel = { Colaborador: ['supervisorId', '==', 'funcionarioId'] }

const PEDIDO_PELA_PESSOA: Linha = ['pedidoPorUid', '==', 'uid']

const paraTodos = (linha: Linha): LinhasPorPapel => ({
  Financeiro: linha,
  Operacional: linha,
  RH: linha,
  Cliente: linha,
  Colaborador: linha,
  Dispositivo: linha,
})
const COM_O_UID_NO_ID = paraTodos([CAMPO_ID, '==', 'uid'])

/** Quem não lê a coleção inteira, mas recebe as linhas que são suas. */
const linhasProprias: Readonly<Partial<Record<ColecaoConhecida, LinhasPorPapel>>> = {
  usuarios: COM_O_UID_NO_ID,
  // Cada sala diz, no seu `acesso.ts`, quem lê cada documento; a quem contrata a empresa só chega a marca.
  config: { Cliente: [CAMPO_ID, 'in', ['layout']] },
  grupos: paraTodos([CAMPO_ID, 'in', 'gruposIds']),
  aparelhos: paraTodos(['usuarioUid', '==', 'uid']),
  dispositivos: { Dispositivo: [CAMPO_ID, '==', 'dispositivoId'] },
  funcionarios: { Colaborador: [CAMPO_ID, '==', 'funcionarioId'] },
  clientes: { Cliente: [CAMPO_ID, '==', 'clienteId'] },
  postos: DO_CLIENTE,
  faturas: DO_CLIENTE,
  cobrancas_agrupadas: { Cliente: ['pagadorClienteId', '==', 'clienteId'] },
  chamados: DO_CLIENTE,
  auditorias: DO_CLIENTE,
  escalas: DO_COLABORADOR,
  turnos: DE_CADA_UM_OU_DO_POSTO,
  pontos: DO_COLABORADOR,
  pontos_do_mes: DO_COLABORADOR,
  pontos_da_virada: DO_COLABORADOR,
  ocorrencias_do_ponto: DO_COLABORADOR,
  frequencia_ajustes: DO_COLABORADOR,
  biometria: DO_COLABORADOR,
  ocorrencias: DO_COLABORADOR,
  ferias: DO_COLABORADOR,
  contracheques: DO_COLABORADOR,
  contracheques_adesao: COM_O_UID_NO_ID,
  documentos_publicados: DO_COLABORADOR,
  respostas_dos_publicados: DO_COLABORADOR,
  papeis_respondidos: DO_COLABORADOR,
  papeis_respondidos_resumos: DO_COLABORADOR,
  rondas: DA_RONDA_E_DO_CLIENTE,
  rondas_execucoes: DA_RONDA_E_DO_CLIENTE,
  rondas_sem_trilha: DA_RONDA_E_DO_CLIENTE,
  rondas_justificativas: DA_RONDA_E_DO_CLIENTE,
  rondas_fotos: DA_RONDA_E_DO_CLIENTE,
  rondas_alteracoes: DA_RONDA,
  rondas_equipe: { Colaborador: [CAMPO_ID, '==', 'postoId'] },
  escoltas: DA_GUARNICAO,
  escoltas_eventos: DA_GUARNICAO,
  escoltas_alertas: DA_GUARNICAO,
  checklists_execucoes: SEU_OU_DO_POSTO,
  checklists_assinaturas: SEU_OU_DO_POSTO,
  checklists_acoes: { Colaborador: ['responsavelUid', '==', 'uid'] },
  rotas_visitas: DO_SUPERVISOR,
  visitas_execucoes: DO_SUPERVISOR,
  visitas_envios: DO_SUPERVISOR,
  equipe_localizacoes: COM_O_UID_NO_ID,
  equipe_rastro: paraTodos(['uid', '==', 'uid']),
  equipe_avisos: COM_O_UID_NO_ID,
  equipe_pings: COM_O_UID_NO_ID,
  mensagens: paraTodos(['threadUid', '==', 'uid']),
  gestor_cobrancas: paraTodos(['destinatarioUid', '==', 'uid']),
  contabil_solicitacoes: { Financeiro: PEDIDO_PELA_PESSOA, Operacional: PEDIDO_PELA_PESSOA, RH: PEDIDO_PELA_PESSOA },
  vistorias: DE_QUEM_PARTICIPA,
  abastecimentos: DE_QUEM_PARTICIPA,
  frota_assinaturas: DE_QUEM_PARTICIPA,
  frota_condutores: { Colaborador: [CAMPO_ID, '==', 'uid'] },
  frota_manutencoes: { Colaborador: ['criadoPorUid', '==', 'uid'] },
  despesas_campo: DE_QUEM_GASTOU,
  despesas_campo_fotos: DE_QUEM_GASTOU,
  aprovacoes_substituicoes: paraTodos(['participantes', 'array-contains', 'uid']),
  aprovacoes: paraTodos(['aprovadores', 'array-contains', 'uid']),
}

export interface QuemLe {
  role?: string | null
  papeisExtras?: readonly string[]
  extrasDoGrupo?: readonly string[]
  isSuperAdmin?: boolean
}

const daTabela = <T>(tabela: Readonly<Record<string, T>>, colecao: string): T | undefined =>
  Object.hasOwn(tabela, colecao) ? tabela[colecao] : undefined

/** Recebe a coleção inteira. Coleção fora da tabela ninguém lê. */
export function leColecaoInteira(colecao: string, quem: QuemLe): boolean {
  const leem = daTabela(papeisQueLeem, colecao)
  if (!leem) return false
  if (quem.isSuperAdmin) return leem !== SO_O_SERVIDOR
  const extras = [...(quem.papeisExtras ?? []), ...(quem.extrasDoGrupo ?? [])]
  return papeisDaPessoa(quem.role, extras).some(papel => leem.includes(papel as Papel))
}

/** Recebe a coleção inteira ou ao menos as próprias linhas. */
export const leColecao = (colecao: string, quem: QuemLe): boolean =>
  leColecaoInteira(colecao, quem) || !!daTabela(linhasProprias, colecao)?.[quem.role as PapelBase]

// Quem não tem vínculo pede por este valor e recebe nada; um valor vazio acharia os registros sem dono.
export const SEM_VINCULO = '__sem_vinculo__'

/** Filtros que toda leitura desta pessoa tem de trazer; nenhum para quem lê tudo. */
export function linhasDaPessoa(colecao: string, quem: QuemLe, perfil: PerfilDeUsuario): Filtro[] {
  const linha = daTabela(linhasProprias, colecao)?.[quem.role as PapelBase]
  if (!linha || leColecaoInteira(colecao, quem)) return []
  if (linha === DE_CADA_UM_OU_DO_POSTO.Colaborador && !perfil.funcionarioId && perfil.postoId)
    return [['postoId', '==', perfil.postoId]]
  const [campo, operador, valor] = linha
  if (typeof valor !== 'string') return [[campo, operador, [...valor]]]
  if (valor === 'gruposIds') return [[campo, operador, idsDosGrupos(perfil)]]
  if (valor === 'postoOuFicha') return [[campo, operador, perfil.postoId || perfil.funcionarioId || SEM_VINCULO]]
  if (valor === 'uidOuPosto') return [[campo, operador, [perfil.uid, perfil.postoId || SEM_VINCULO]]]
  return [[campo, operador, perfil[valor] || SEM_VINCULO]]
}
