import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { CAMPOS_DA_FICHA } from '@/cadastro/camposDaFicha'
import type { EsocialDaFicha, Funcionario } from '@/cadastro/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { leColecao } from '@/sessao/permissoes/dados'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import { LEITURAS_DOS_CARTOES } from '../cartoes/leituras'

/*
 * A entrada da parede fica aberta onde qualquer um passa: quem a copiar daquele navegador recebe o que os cartões mostram, e
 * mais nada.
 */

const todos = (): Filtro[] => []

const DOCUMENTOS_DE_CONFIG = [
  'acoes',
  'layout',
  'painel',
  'bateria',
  'dp',
  'eventos',
  'faturamento',
  'frota',
  'indices',
  'patrimonio',
  'servicos_fiscais',
]

/** O que a moldura lê em volta dos cartões: de quem entrou, só o que é dele. */
const DA_MOLDURA: Readonly<Record<string, (quem: Ator) => Filtro[]>> = {
  '/orgs': todos,
  '/convencoes': todos,
  '/fiscal_global_valores': todos,
  config: () => [[CAMPO_ID, 'in', DOCUMENTOS_DE_CONFIG]],
  usuarios: ({ uid }) => [[CAMPO_ID, '==', uid]],
  grupos: ({ perfil }) => [[CAMPO_ID, 'in', idsDosGrupos(perfil)]],
  aparelhos: todos,
  aparelhos_segredos: todos,
}

const DOS_CARTOES: ReadonlySet<string> = new Set(Object.values(LEITURAS_DOS_CARTOES).flat())

export const leNaParede = (colecao: string): boolean => colecao in DA_MOLDURA || DOS_CARTOES.has(colecao)

/** Dos lançamentos da folha, só as gratificações, que fazem o valor da hora: as pensões e os descontos de cada um ficam lá. */
const DE_UM_CARTAO: Readonly<Record<string, Filtro[]>> = {
  lancamentos_previa: [['natureza', '==', 'gratificacao']],
}

export const linhasNaParede = (colecao: string, quem: Ator): Filtro[] =>
  DA_MOLDURA[colecao]?.(quem) ?? DE_UM_CARTAO[colecao] ?? []

/** Da ficha, o contrato, de que saem as contas dos cartões. O que não está aqui a parede não recebe. */
const DA_FICHA: ReadonlySet<string> = new Set<keyof Funcionario | `esocial.${keyof EsocialDaFicha}`>([
  'nome',
  'matricula',
  'empresaId',
  'postoId',
  'cargo',
  'setor',
  'vinculo',
  'status',
  'situacaoAutomatica',
  'admissao',
  'desligamentoEm',
  'contratacaoCancelada',
  'contratosAnteriores',
  'empresasAnteriores',
  'experienciaDias',
  'experienciaProrrogacaoDias',
  'vigenciasContratuais',
  'enquadramentoSindical',
  'tipoJornada',
  'esocial',
  'esocial.jornada',
  'horaEntrada',
  'pontoDesde',
  'usaPontoFacial',
  'almocoAutomatico',
  'almocoAutomaticoMin',
  'salarioCentavos',
  'insalubridadePct',
  'adicionalPericulosidade',
  'opcaoAdicional',
])
/** Do eSocial, cada parte é um campo. */
const PRIVADOS_DA_FICHA = [...CAMPOS_DA_FICHA].flatMap(([campo, { dono }]) =>
  dono && !DA_FICHA.has(campo) ? campo : [],
)

/** Documentos, contatos, família, saúde, onde cada um esteve e por onde andou: nenhum cartão os mostra. */
const OCULTOS: Readonly<Record<string, readonly string[]>> = {
  config: [
    'eventos/assinaturaEmpresa',
    'eventos/envioDaFaturaPadrao',
    'faturamento/alcada',
    'faturamento/auditoria',
    'faturamento/fechamento',
  ],
  funcionarios: PRIVADOS_DA_FICHA,
  funcionarios_quadro: ['tel', 'fotoUrl'],
  ocorrencias_detalhe: ['observacao', 'comprovanteUrl', 'anexos', 'recusaMotivo', 'mesmaDoenca', 'acidenteTransito'],
  portal_pedidos: ['dados', 'nomes', 'linha', 'resposta', 'motivo', 'anexos'],
  contas_financeiras: ['agencia', 'conta', 'chavePix', 'ofxAcctId', 'contaNoProvedor', 'ignoradosComMotivo'],
  // Estes endereços abrem a foto, ou a nota, sem conta nenhuma.
  ativos: ['capaUrl'],
  faturas: ['anexoUrl'],
  despesas: ['anexoUrl'],
  empresas: ['telefone', 'emailContato', 'reinf'],
  lancamentos_previa: ['descricao'],
  clientes: ['email', 'telefone', 'contatoNome', 'contatoCargo'],
  contratos: [
    'faturamento.contatoNome',
    'faturamento.email',
    'planoOperacional.contatos',
    'planoOperacional.supervisorTelefone',
    'planoOperacional.plantaoTelefone',
  ],
  medicoes: ['atesto.token'],
  pontos: ['geo'],
  rondas_sem_trilha: ['passagens.lat', 'passagens.lng'],
  visitas_execucoes: ['trilha', 'ultimaPosicao', 'visitas.assinaturaResponsavel.nome'],
  checklists_execucoes: ['geo', 'assinatura.nome'],
  vistorias: ['geo', 'aprovacaoGeo'],
  chamados: ['abertoPorNome'],
  eventos: ['assinaturaLocal.nome', 'assinaturaLocal.documento', 'escalados.autorizacao.rubricaDataUrl'],
  eventos_remessas: ['chavesPix', 'arquivo'],
  eventos_presencas: ['cpf', 'entradaGeo', 'saidaGeo'],
  eventos_clientes: ['email', 'telefone', 'contatoNome', 'contatos'],
}

/** O que só os cartões do dinheiro mostram, e esses são de quem lê as faturas. */
const DINHEIRO: Readonly<Record<string, readonly string[]>> = {
  contratos: [
    'valorMensalCentavos',
    'valoresAceitosPorAno',
    'retencoes',
    'material',
    'estrutura',
    'reajustes.deCentavos',
    'reajustes.paraCentavos',
    'aditivos.valorMensalCentavos',
  ],
  ativos: ['valorAquisicaoCentavos', 'seguroValorCentavos', 'custoManutencaoCentavos'],
}

export const ocultosNaParede = (colecao: string, quem: Ator): readonly string[] => [
  ...(OCULTOS[colecao] ?? []),
  ...(leColecao('faturas', quem) ? [] : (DINHEIRO[colecao] ?? [])),
]
