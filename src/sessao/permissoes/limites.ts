import type { CampoHerdado } from '@nuvem/comum/acesso'
import { type Avaliavel, CAMPO_ID, type Filtro, passaNosFiltros, valorNoCampo } from '@nuvem/comum/consulta'
import type { Ator } from './ator'
import { type ColecaoConhecida, SEM_VINCULO } from './dados'

type Limite = 'empresas' | 'clientes' | 'postos' | 'casas'

/** O que cada pessoa pode ver de cada coisa; vazio quer dizer tudo. */
const permitidos: Record<Limite, (quem: Ator) => readonly string[] | undefined> = {
  empresas: ({ permissoes }) => permissoes?.empresasPermitidas,
  postos: ({ permissoes }) => permissoes?.postosPermitidos,
  // Os clientes não vêm de grupos: só o perfil os diz.
  clientes: ({ perfil }) => perfil?.permissoes?.clientesPermitidos,
  // O tablet da porta pode ser levado: só sabe da casa em que fica.
  casas: ({ role, perfil, permissoes }) => {
    if (role === 'Dispositivo') return [perfil?.eventoLocalId || SEM_VINCULO]
    return role === 'Admin' ? undefined : permissoes?.casasPermitidas
  },
}

/** As listas de que a pessoa não passa; vazia, sem limite. */
export const limitesDe = (quem: Ator): Record<Limite, readonly string[]> => ({
  empresas: permitidos.empresas(quem) ?? [],
  clientes: permitidos.clientes(quem) ?? [],
  postos: permitidos.postos(quem) ?? [],
  casas: permitidos.casas(quem) ?? [],
})

/** Quem não vê todos recebe as despesas dos outros sem saber de que posto são: a margem que fizesse seria falsa. */
export const veTodosOsLocais = (quem: Ator): boolean => {
  const { clientes, postos } = limitesDe(quem)
  return !clientes.length && !postos.length
}

/** A empresa dos registros que só dizem de quem são; o servidor a traz da ficha e a muda com ela. */
const EMPRESA_DA_PESSOA: CampoHerdado = {
  campo: 'empresaDaPessoa',
  de: 'funcionarios',
  por: 'funcionarioId',
  valor: 'empresaId',
}
const daPessoa = { empresas: EMPRESA_DA_PESSOA }
/** Um contracheque é da empresa que o pagou, e os outros papéis, da pessoa: cada um só traz o campo que lhe serve. */
const DO_PAPEL_RESPONDIDO = { empresas: [{ ...EMPRESA_DA_PESSOA, por: 'daPessoa' }, 'daEmpresa'] }
/** Cada telefone grava a sua posição a cada meio minuto. */
const DE_QUEM_ANDA = { empresas: { ...EMPRESA_DA_PESSOA, soAoGravar: true } } as const

/** O que um registro repete daquele de que depende; quando o dono muda de empresa, o servidor leva os dele junto. */
const doDono = (de: ColecaoConhecida, por: string, campo = 'empresaId'): CampoHerdado => ({
  campo,
  de,
  por,
  valor: campo,
})

/** A história da conta vai inteira com ela: quem visse só parte dos movimentos somaria outro saldo. */
const DA_CONTA = doDono('contas_financeiras', 'contaId')

const DO_VEICULO = { empresas: doDono('veiculos', 'veiculoId') }

const DA_ESCOLTA = { clientes: doDono('escoltas', 'escoltaId', 'clienteId') }

const DO_LOCAL = { clientes: 'clienteId', postos: 'postoId' }
/** O que só diz o posto é também do cliente dele. */
const DO_POSTO = { clientes: doDono('postos', 'postoId', 'clienteId'), postos: 'postoId' }
/** O que conta um dia do posto é do cliente que ele tinha nesse dia. */
const DO_DIA_NO_POSTO = {
  clientes: { ...doDono('postos', 'postoId', 'clienteId'), noDiaDe: 'data' },
  postos: 'postoId',
}
/** Uma rota passa por muitos postos. */
const DOS_LOCAIS = { clientes: 'clientesIds[]', postos: 'postosIds[]' }

/** O material entregue é de quem o recebeu: a pessoa, com a empresa e o posto dela, ou o posto. */
const DO_DESTINO = { empresas: 'destino.empresaId', clientes: 'destino.clienteId', postos: 'destino.postoId' }

/** A história, os anexos e os consertos de um bem vão com ele, de posto em posto. */
const DO_BEM = {
  clientes: { campo: 'clienteDoBem', de: 'ativos', por: 'ativoId', valor: 'clienteId' },
  postos: { campo: 'postoDoBem', de: 'ativos', por: 'ativoId', valor: 'postoBaseId' },
}

/** Um documento pode ser assinado por gente de várias. */
const DAS_EMPRESAS = { empresas: 'empresas[]' }

/** Cada envio é de quem alcança o registro que o causou; o que não diz qual, só de quem vê tudo. */
const DA_ORIGEM = {
  empresas: 'donos.empresas[]',
  clientes: 'donos.clientes[]',
  postos: 'donos.postos[]',
  casas: 'donos.casas[]',
}

type Dono = string | CampoHerdado

/**
 * De que empresa, cliente, posto ou casa é cada registro: o campo que diz isso, ou o registro de que ele depende
 * ("a empresa do seu `veiculoId`": `doDono('veiculos', 'veiculoId')`). Numa lista ("campo[]"), basta um.
 */
const donos: Partial<Record<ColecaoConhecida, Partial<Record<Limite, Dono | readonly Dono[]>>>> = {
  empresas: { empresas: CAMPO_ID },
  funcionarios: { empresas: 'empresaId' },
  funcionarios_quadro: { empresas: 'empresaId' },
  clientes: { clientes: CAMPO_ID },
  clientes_nomes: { clientes: CAMPO_ID },
  contatos_dos_clientes: { clientes: CAMPO_ID },
  clientes_documentos: { clientes: 'clienteId' },
  contratos: { empresas: 'empresaId', clientes: 'clienteId' },
  // A história do lead conta o valor da proposta: é de quem alcança a empresa que a fez.
  oportunidades: { empresas: doDono('propostas', 'propostaId'), clientes: 'clienteId' },
  planilhas_custo: { empresas: 'empresaId', clientes: 'clienteId' },
  propostas: { empresas: 'empresaId', clientes: 'clienteId' },
  propostas_em_lista: { empresas: 'empresaId', clientes: 'clienteId' },
  propostas_leituras: {
    empresas: doDono('propostas', 'propostaId'),
    clientes: doDono('propostas', 'propostaId', 'clienteId'),
  },
  faturas: { empresas: 'empresaId', clientes: 'clienteId' },
  faturas_cobranca: { empresas: doDono('faturas', 'faturaId'), clientes: 'clienteId' },
  portal_financeiro_acessos: { clientes: 'clienteId' },
  faturamento_aprovacoes: { empresas: 'empresaId', clientes: 'clienteId' },
  contratos_documentos: { empresas: doDono('contratos', 'contratoId'), clientes: 'clienteId' },
  contratos_encerramentos: { empresas: doDono('contratos', 'contratoId'), clientes: 'clienteId' },
  // De quem alcança a empresa que o contrato tinha no mês.
  medicoes: { empresas: { ...doDono('contratos', 'contratoId'), noDiaDe: 'competencia' }, clientes: 'clienteId' },
  cartas_apresentacao: { empresas: 'empresaId', ...DO_LOCAL },
  documentos_emitidos: { empresas: 'empresaId' },
  cobrancas_agrupadas: { empresas: 'empresaId', clientes: 'pagadorClienteId' },
  notas_fiscais: { empresas: 'empresaId', clientes: 'clienteId' },
  postos: { clientes: 'clienteId', postos: CAMPO_ID },
  postos_risco: { postos: CAMPO_ID },
  postos_movimentos: { postos: 'postoId', ...daPessoa },
  escalas: { postos: 'postoId', ...daPessoa },
  escalas_zeradas: daPessoa,
  escalas_resumos: DO_DIA_NO_POSTO,
  escalas_trocas: { postos: 'postoId', ...daPessoa },
  escalas_remanejos: { postos: 'dePostoId', ...daPessoa },
  turnos: { postos: 'postoId', ...daPessoa },
  extras: { postos: 'postoId', ...daPessoa },
  extras_tabela: { postos: 'postoId' },
  funcionarios_documentos: daPessoa,
  ocorrencias: { postos: 'postoId', ...daPessoa },
  ocorrencias_detalhe: { postos: 'postoId', ...daPessoa },
  ocorrencias_saude: daPessoa,
  afastamentos_inss: daPessoa,
  ferias: daPessoa,
  rescisoes: daPessoa,
  pontos: { postos: 'postoId', ...daPessoa },
  // Sem limite de posto: quem cobriu outro posto não faltou ao seu.
  pontos_do_mes: daPessoa,
  pontos_da_virada: daPessoa,
  diarias_do_mes: daPessoa,
  extras_pagas_do_mes: daPessoa,
  ocorrencias_do_ponto: daPessoa,
  frequencia_ajustes: daPessoa,
  biometria: daPessoa,
  documentos_publicados: daPessoa,
  respostas_dos_publicados: daPessoa,
  portal_respostas_anteriores: daPessoa,
  papeis_respondidos: DO_PAPEL_RESPONDIDO,
  papeis_respondidos_resumos: DO_PAPEL_RESPONDIDO,
  portal_pessoas: daPessoa,
  contracheques_adesao: daPessoa,
  portal_pedidos: daPessoa,
  logs: { empresas: [EMPRESA_DA_PESSOA, 'empresaId'] },
  folhas_fechadas: { empresas: 'empresaId' },
  folhas_fechadas_linhas: { empresas: 'empresaId' },
  folhas_fechadas_versoes: { empresas: 'empresaId' },
  folhas_fechadas_versoes_linhas: { empresas: 'empresaId' },
  esocial_config: { empresas: CAMPO_ID },
  esocial_tabelas: { empresas: 'empresaId' },
  lancamentos_previa: { empresas: 'empresaId' },
  adiantamentos_fechados: { empresas: 'empresaId' },
  adiantamentos_fechados_linhas: { empresas: 'empresaId' },
  folhas_complementares: { empresas: 'empresaId' },
  folhas_complementares_linhas: { empresas: 'empresaId' },
  folha_liberacoes: { empresas: 'empresaId' },
  decimos_fechados: { empresas: 'empresaId' },
  decimos_fechados_linhas: { empresas: 'empresaId' },
  folha_pedidos: { empresas: 'empresaId' },
  contracheques: { empresas: 'empresaId' },
  contracheques_importados: { empresas: 'empresaId' },
  contracheques_importacoes: { empresas: 'empresaId' },
  recados_do_mes_fechado: daPessoa,
  portal_marcas: { empresas: CAMPO_ID },
  esocial_eventos: { empresas: 'empresaId' },
  esocial_competencias: { empresas: 'empresaId' },
  esocial_por_gerar: { empresas: 'empresaId' },
  esocial_lotes: { empresas: 'empresaId' },
  esocial_totalizadores: { empresas: 'empresaId' },
  esocial_trilha: { empresas: 'empresaId' },
  esocial_transferencias: { empresas: ['empresaOrigemId', 'empresaDestinoId'] },
  esocial_baixas: { empresas: CAMPO_ID },
  esocial_baixa_eventos: { empresas: 'empresaId' },
  esocial_baixa_pessoas: { empresas: 'empresaId' },
  reinf_config: { empresas: CAMPO_ID },
  reinf_eventos: { empresas: 'empresaId' },
  beneficios_pedidos: { empresas: 'empresaId' },
  beneficios_pedidos_linhas: { empresas: 'empresaId' },
  beneficios_pedidos_blocos: { empresas: 'empresaId' },
  beneficios_pedidos_contas: { empresas: 'empresaId' },
  beneficios_apuracoes: { empresas: 'empresaId' },
  beneficios_apuracoes_lotes: { empresas: 'empresaId' },
  beneficios_extratos: { empresas: 'empresaId' },
  beneficios_envios: { empresas: 'empresaId' },
  beneficios_api: { empresas: 'empresaId' },
  despesas: { empresas: 'empresaId' },
  despesas_campo: { empresas: [EMPRESA_DA_PESSOA, 'empresaId'] },
  despesas_campo_fotos: { empresas: [EMPRESA_DA_PESSOA, 'empresaId'] },
  contas_fixas: { empresas: 'empresaId' },
  compras: { empresas: 'empresaId' },
  contas_financeiras: { empresas: 'empresaId' },
  caixa_movimentos: { empresas: DA_CONTA },
  transferencias: { empresas: 'empresasDasContas[]' },
  extratos_importados: { empresas: DA_CONTA },
  conciliacoes: { empresas: DA_CONTA },
  conciliacoes_lotes: { empresas: doDono('conciliacoes', 'sessaoId') },
  financeiro_apagados: { empresas: 'empresaId' },
  extratos_atividades: { empresas: 'empresaId' },
  bancos_transacoes: { empresas: DA_CONTA },
  aprovacoes: { empresas: 'empresaId' },
  aprovacoes_decisoes: { empresas: 'empresaId' },
  mutuos_contratos: { empresas: ['a', 'b'] },
  contabil_vinculos: { empresas: 'empresas[]' },
  contabil_acessos: { empresas: 'empresas[]' },
  contabil_trilha: { empresas: 'empresaId' },
  contabil_valores: { empresas: 'empresaId' },
  contabil_lotes: { empresas: 'empresaId' },
  contabil_divergencias: { empresas: 'empresaId' },
  contabil_atualizacoes: { empresas: 'empresaId' },
  contabil_fechamentos: { empresas: 'empresaId' },
  contabil_exportacoes: { empresas: 'empresaId' },
  contabil_solicitacoes: { empresas: 'empresaId' },
  contabil_agenda: { empresas: 'empresaId' },
  auditorias: DO_LOCAL,
  checklists: DO_LOCAL,
  checklists_execucoes: DO_LOCAL,
  checklists_assinaturas: DO_LOCAL,
  checklists_acoes: DO_LOCAL,
  rotas_visitas: DOS_LOCAIS,
  visitas_execucoes: DOS_LOCAIS,
  visitas_sem_trilha: DOS_LOCAIS,
  visitas_envios: DO_LOCAL,
  ordens_servico: { empresas: 'empresaId', ...DO_LOCAL },
  chamados: DO_LOCAL,
  rondas: DO_LOCAL,
  rondas_execucoes: DO_LOCAL,
  rondas_sem_trilha: DO_LOCAL,
  rondas_justificativas: DO_LOCAL,
  rondas_fotos: DO_LOCAL,
  rondas_alteracoes: DO_LOCAL,
  rondas_resumos: DO_LOCAL,
  escoltas: { clientes: 'clienteId' },
  escoltas_eventos: DA_ESCOLTA,
  escoltas_alertas: DA_ESCOLTA,
  veiculos: { empresas: 'empresaId' },
  vistorias: DO_VEICULO,
  abastecimentos: DO_VEICULO,
  frota_multas: DO_VEICULO,
  frota_manutencoes: DO_VEICULO,
  frota_assinaturas: DO_VEICULO,
  frota_estados: DO_VEICULO,
  almox_documentos: DO_DESTINO,
  almox_movimentos: DO_DESTINO,
  almox_requisicoes: DO_DESTINO,
  almox_assinaturas: DO_DESTINO,
  almox_por_lancar: DO_DESTINO,
  almox_posses: DO_DESTINO,
  ativos: { clientes: 'clienteId', postos: 'postoBaseId' },
  ativos_eventos: DO_BEM,
  ativos_faltas: DO_POSTO,
  patrimonio_anexos: DO_BEM,
  patrimonio_os: DO_BEM,
  patrimonio_auditorias: DO_LOCAL,
  patrimonio_papeis: DO_LOCAL,
  assinaturas: DAS_EMPRESAS,
  assinaturas_historico: DAS_EMPRESAS,
  assinaturas_guardas: DAS_EMPRESAS,
  assinaturas_exclusoes: DAS_EMPRESAS,
  // Os relógios de ponto não são de casa nenhuma.
  dispositivos: { casas: 'eventoLocalId' },
  eventos_locais: { casas: CAMPO_ID },
  eventos: { casas: 'localId' },
  eventos_em_lista: { casas: 'localId' },
  eventos_valores: { casas: 'localId' },
  eventos_assinaturas: { casas: 'localId' },
  eventos_presencas: { casas: 'localId' },
  eventos_diarias: { casas: 'localId' },
  eventos_fotos: { casas: 'localId' },
  eventos_fotos_em_lista: { casas: 'localId' },
  eventos_tentativas: { casas: 'localId' },
  eventos_ocorrencias: { casas: 'localId' },
  eventos_trocas: { casas: 'localId' },
  eventos_fechamentos: { casas: 'localId' },
  eventos_fechamentos_em_lista: { casas: 'localId' },
  eventos_fechamento_fotos: { casas: 'localId' },
  eventos_fechamento_versoes: { casas: 'localId' },
  eventos_rotas_execucoes: { casas: 'locaisIds[]' },
  eventos_rota_fotos: { casas: 'localId' },
  eventos_remessas: { casas: 'locaisIds[]' },
  eventos_faturas: { casas: 'locaisIds[]' },
  feedbacks: DO_DIA_NO_POSTO,
  wa_qr_grupos: DO_POSTO,
  emails_enviados: DA_ORIGEM,
  wa_fila: DA_ORIGEM,
  avisos_a_pessoas: daPessoa,
  equipe_localizacoes: DE_QUEM_ANDA,
  equipe_rastro: DE_QUEM_ANDA,
  terceiros_credenciais: { casas: 'localId' },
  terceiros_acessos: { casas: 'localId' },
}

const campoDe = (dono: Dono): string => (typeof dono === 'string' ? dono : dono.campo)
const donosDe = (colecao: ColecaoConhecida) =>
  Object.entries(donos[colecao] ?? {}).map(([limite, dono]) => [limite as Limite, [dono].flat()] as const)

/** Os filtros de quem só vê algumas empresas, clientes, postos ou casas; o que não é de nenhum passa sempre. */
export const limitesDaPessoa = (colecao: ColecaoConhecida, quem: Ator): Filtro[] =>
  donosDe(colecao).flatMap(([limite, seus]): Filtro[] => {
    const ids = permitidos[limite](quem) ?? []
    if (!ids.length) return []
    return seus.map(campoDe).map(campo => {
      if (campo.endsWith('[]')) return [campo.slice(0, -2), 'array-contains-any', [...ids, '']]
      return [campo, 'in', campo === CAMPO_ID ? [...ids] : [...ids, null, '']]
    })
  })

/** De quem é um registro, para outro que o siga nos limites; "" é de todos. */
export type DonosDoRegistro = Record<Limite, string[]>

export function donosDoRegistro(colecao: ColecaoConhecida, registro: Avaliavel): DonosDoRegistro {
  const daColecao = new Map(donosDe(colecao))
  const lista = (limite: Limite): string[] =>
    (daColecao.get(limite) ?? []).flatMap(dono => {
      const campo = campoDe(dono)
      const valor = valorNoCampo(registro, campo.replace('[]', ''))
      return campo.endsWith('[]') ? ((valor ?? []) as string[]) : ((valor ?? '') as string)
    })
  const de = (limite: Limite) => (daColecao.has(limite) ? lista(limite) : [''])
  return { empresas: de('empresas'), clientes: de('clientes'), postos: de('postos'), casas: de('casas') }
}

export const estaAoAlcance = (colecao: ColecaoConhecida, quem: Ator, registro: Avaliavel): boolean =>
  passaNosFiltros(limitesDaPessoa(colecao, quem), registro)

/** De muitos registros que vieram do banco, os que a pessoa alcança. */
export const soOAlcance =
  (quem: Ator) =>
  <T extends { id: string }>(colecao: ColecaoConhecida, lista: readonly T[]): readonly T[] => {
    const limites = limitesDaPessoa(colecao, quem)
    return limites.length ? lista.filter(({ id, ...dados }) => passaNosFiltros(limites, { id, dados })) : lista
  }

/** Para o que traz empresas por dentro, e não se filtra por elas. */
export const alcancaEmpresa = (quem: Ator, id: string): boolean => estaAoAlcance('empresas', quem, { id, dados: {} })

/** O acordo coletivo vale só para as empresas que o assinaram: quem não cuida de nenhuma delas não mexe nele. */
export const ehAcordoDeOutras = (quem: Ator, empresasQueAssinaram: readonly string[] | undefined): boolean =>
  !!empresasQueAssinaram?.length && !empresasQueAssinaram.some(id => alcancaEmpresa(quem, id))

/** O que o servidor tem de manter na coleção para que os limites valham nela. */
export const herancasDosLimites = (colecao: ColecaoConhecida): CampoHerdado[] =>
  donosDe(colecao).flatMap(([, seus]) => seus.filter(dono => typeof dono !== 'string'))
