import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ehCriacao } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { type Ator, atorPode, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { registroDoArquivo } from '@/sessao/permissoes/registroDoArquivo'
import { CATALOGO_DE_CHAVES, colecaoDasReservas } from './chaves/catalogo'
import { USO_DA_PLATAFORMA, USO_SEM_AMBIENTE, usoSoCresce } from './medicao/lote'
import { entregaAinda } from './offline/acessoDeAntes'
import { acessoDosDonosDeAntes } from './offline/donosDeAntes'
import { MAIOR_ENTRADA } from './trilha/mudanca'

/** O primeiro desenho de um papel, e a volta dele ao padrão, também são mudá-lo. */
const desenhaPapeis = (quem: Ator) =>
  podeAbrir(quem.role, 'central-layout', quem.permissoes, quem.isSuperAdmin) && atorPode(quem, 'editar')
const emSuporte = (quem: Ator) => quem.isSuperAdmin && !quem.perfil
/** Histórico: entra uma vez e não muda mais. */
const soCria = (pode: (quem: Ator) => boolean) => (quem: Ator, mudanca: MudancaDeDocumento) =>
  ehCriacao(mudanca) && pode(quem)

/** O portal do colaborador e quem só abriu um link não entram na conta do ambiente. */
const contaUso = ({ tipo, role, orgId }: Ator) => role !== null || tipo === 'contador' || (tipo === 'pessoa' && !orgId)
/** A equipe da plataforma conta à parte, também a que só atende um ambiente e ainda não entrou nele. */
const donoDoUso = (quem: Ator): string | null =>
  quem.isSuperAdmin || quem.soAtende ? USO_DA_PLATAFORMA : contaUso(quem) ? quem.orgId || USO_SEM_AMBIENTE : null
const mesmoDono = (antes: DadosCrus, depois: DadosCrus) => antes.ref === depois.ref

/** Uma lista das reservas seria a de todos os CPFs, também os das empresas que a pessoa não vê. */
const soPeloId = (_: Ator, porId: boolean): Filtro[] => (porId ? [] : [[CAMPO_ID, 'in', []]])

const ACOES_NOS_REGISTROS = ['inserir', 'editar', 'excluir']

/**
 * As reservas de chave são de quem mantém os registros. Nenhuma troca de dono: quem chega depois a uma chave tomada é
 * recusado pelo servidor, mesmo que tenha conferido antes.
 */
const reservasDeChave: TabelaDeAcesso<Ator> = Object.fromEntries(
  Object.keys(CATALOGO_DE_CHAVES).map(colecao => {
    const mantem = (quem: Ator) =>
      leColecaoInteira(colecao, quem) && ACOES_NOS_REGISTROS.some(acao => atorPode(quem, acao))
    const escreve = (quem: Ator, { antes, depois }: MudancaDeDocumento) =>
      mantem(quem) && (!antes || !depois || mesmoDono(antes, depois))
    return [colecaoDasReservas(colecao), { le: mantem, linhas: soPeloId, escreve }]
  }),
)

export const acesso: TabelaDeAcesso<Ator> = {
  ...reservasDeChave,
  ...acessoDosDonosDeAntes,
  logs: {
    ...leituraDe('logs'),
    linhas: quem => (emSuporte(quem) ? [['modoSuporte', '==', true]] : leituraDe('logs').linhas(quem)),
    escreve: (quem, { antes, depois }, _outro, procurar) =>
      antes === null &&
      (quem.role !== null || quem.isSuperAdmin || entregaAinda(quem, procurar)) &&
      depois?.quemUid === quem.uid &&
      JSON.stringify(depois).length <= MAIOR_ENTRADA &&
      (depois.modoSuporte === true) === emSuporte(quem),
    // A trilha mostra o nome e a hora: ninguém assina com o de outro, nem escolhe quando foi.
    assina: ({ nome, email, perfil }) => ({
      quemNome: nome,
      quemEmail: perfil?.email || email || '',
      quando: new Date().toISOString(),
    }),
    soServidor: ['origem'],
    indices: [
      ['quando'],
      ...['modoSuporte', 'funcionarioId', 'setor', 'quemUid', 'acao', 'docId'].map(c => [c, 'quando']),
    ],
  },
  liberacoes_de_trava: {
    ...leituraDe('liberacoes_de_trava'),
    escreve: (quem, { antes, depois }) =>
      antes === null &&
      depois?.porUid === quem.uid &&
      (depois.porNome === null || depois.porNome === quem.nome.slice(0, 120)) &&
      (String(depois.trava).startsWith('rescisao.') ? temPapel(quem, 'Admin') : atorPode(quem, 'escalaLiberarTrava')),
    indices: [['alvo']],
  },
  layouts_documentos: {
    ...leituraDe('layouts_documentos'),
    escreve: desenhaPapeis,
    assina: assinaOsCampos({ atualizadoPor: 'nome' }),
  },
  layouts_documentos_historico: {
    ...leituraDe('layouts_documentos_historico'),
    escreve: soCria(desenhaPapeis),
    assina: assinaOsCampos({ porUid: 'uid', porNome: 'nome', porEmail: 'email' }),
    indices: [['relatorio', 'em']],
  },
  textos_documentos: {
    ...leituraDe('textos_documentos'),
    escreve: desenhaPapeis,
    assina: assinaOsCampos({ atualizadoPorUid: 'uid', atualizadoPorNome: 'nome' }),
  },
  textos_documentos_historico: {
    ...leituraDe('textos_documentos_historico'),
    escreve: soCria(desenhaPapeis),
    assina: assinaOsCampos({ porUid: 'uid', porNome: 'nome' }),
  },
  '/uso_dados': {
    le: cuidaDaPlataforma,
    escreve: (quem, { antes, depois }) =>
      cuidaDaPlataforma(quem) ||
      (donoDoUso(quem) !== null &&
        [antes ?? depois, depois].every(lote => lote?.orgId === donoDoUso(quem)) &&
        usoSoCresce(antes ?? {}, depois)),
    indices: [['dia'], ['orgId', 'dia']],
  },
  '/espaco_uso': {
    le: quem => quem.isSuperAdmin || quem.role !== null,
    linhas: quem => (cuidaDaPlataforma(quem) ? [] : [[CAMPO_ID, '==', quem.orgId]]),
    escreve: () => false,
  },
  '/fiscal_global_valores': {
    le: quem => quem.isSuperAdmin || quem.role !== null || quem.vinculo !== undefined,
    escreve: () => false,
    indices: [['chave']],
  },
}

const PDF_OU_IMAGEM = ['pdf', 'imagem'] as const
const SO_IMAGEM = ['imagem'] as const
/** As imagens que a página manda já reduzidas não têm limite dito; este só barra o absurdo. */
const MAXIMO_SEM_LIMITE = 50 * UM_MEGA

const deQuemLe = (colecao: string) => (quem: Ator) => leColecaoInteira(colecao, quem)
const daEquipe = (quem: Ator) => temPapel(quem, 'Admin', 'Financeiro', 'Operacional', 'RH')
const deQualquerMembro = (quem: Ator) => quem.role !== null || quem.isSuperAdmin

/** Na pasta de cada conta, só ela: o servidor lê dali o PDF que vai por e-mail. */
const daPropriaConta = (quem: Ator, caminho: string) =>
  deQualquerMembro(quem) && caminho.startsWith(`orgs/${quem.orgId}/relatorios/${quem.uid}/`)

/** "orgs/{ambiente}/financeiro/{colecao}/{registro}/…": o papel de uma conta nova chega antes dela. */
const papeisDoDinheiro = (colecao: 'faturas' | 'compras' | 'despesas') =>
  ({
    le: deQuemLe(colecao),
    escreve: deQuemLe(colecao),
    soComQuemLe: [{ colecao, parte: 4 }],
    especies: PDF_OU_IMAGEM,
    maximo: 10 * UM_MEGA,
  }) as const

/** Os tablets leem os números de cada rosto, mas não as fotos. */
const cuidaDosRostos = (base: string) => (quem: Ator) => quem.role !== 'Dispositivo' && leColecaoInteira(base, quem)
const cadastraRostos = (quem: Ator) =>
  temPapel(quem, ...OPERACAO) && ACOES_NOS_REGISTROS.some(acao => atorPode(quem, acao))

export const arquivos: RegrasDeArquivos<Ator> = {
  crachas: { le: deQualquerMembro, escreve: daEquipe, especies: SO_IMAGEM, maximo: MAXIMO_SEM_LIMITE },
  relogio_aparencia: { le: deQualquerMembro, escreve: daEquipe, especies: SO_IMAGEM, maximo: MAXIMO_SEM_LIMITE },
  'almoxarifado/itens': {
    le: deQuemLe('almox_itens'),
    escreve: deQuemLe('almox_itens'),
    soPeloCaminho: true,
    especies: SO_IMAGEM,
    maximo: MAXIMO_SEM_LIMITE,
  },
  'financeiro/faturas': papeisDoDinheiro('faturas'),
  'financeiro/compras': papeisDoDinheiro('compras'),
  'financeiro/despesas': papeisDoDinheiro('despesas'),
  // O caminho é a conta, a hora e o nome que o banco deu ao arquivo: sabê-lo não prova nada.
  extratos: {
    le: deQuemLe('extratos_importados'),
    escreve: deQuemLe('extratos_importados'),
    soPeloCaminho: true,
    exige: registroDoArquivo({ colecao: 'contas_financeiras', parte: 3 }),
    maximo: 5 * UM_MEGA,
  },
  funcionarios: {
    le: cuidaDosRostos('biometria'),
    escreve: cadastraRostos,
    exige: registroDoArquivo({ colecao: 'funcionarios', parte: 3, outrosIds: 'juntouFichas' }),
    especies: SO_IMAGEM,
    maximo: 10 * UM_MEGA,
  },
  prestadores: {
    le: cuidaDosRostos('biometria_eventos'),
    escreve: cadastraRostos,
    especies: SO_IMAGEM,
    maximo: 10 * UM_MEGA,
  },
  relatorios: {
    le: daPropriaConta,
    escreve: daPropriaConta,
    especies: ['pdf'],
    maximo: 20 * UM_MEGA,
    protegida: true,
  },
  '/convencoes': { le: deQualquerMembro, escreve: cuidaDaPlataforma, especies: ['pdf'], maximo: 20 * UM_MEGA },
}
