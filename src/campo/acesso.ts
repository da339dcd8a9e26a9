import type { NomePelaConta, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegraDeArquivos, RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { TAMANHO_MAXIMO_DO_VIDEO, tamanhoMaximoDaFoto } from '@/data/fotos/limites'
import { type Ator, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { linhasDaPessoa } from '@/sessao/permissoes/dados'
import { CAMPOS_SEM_A_TRILHA } from './acompanhar/periodo/visitaSemTrilha'
import { assinaChamado, escreveChamado } from './chamados/regrasDeGravacao'
import {
  assinaAssinatura,
  assinaExecucao,
  assinaModelo,
  escreveAssinatura,
  escreveExecucao,
  escreveModelo,
} from './checklists/regrasDeGravacao'
import * as ordens from './ordens/regrasDeGravacao'
import { fichaDe } from './visitar/direitos'
import * as visitas from './visitar/regrasDeGravacao'

const soOServidor = () => false

/**
 * O checklist de um posto de fora dos limites de quem faz a rota também se grava: confere-o a regra de gravação. Só lhe
 * sabe o id quem o fez, ou quem lê a rota.
 */
function leituraDoChecklist(colecao: 'checklists_execucoes' | 'checklists_assinaturas') {
  const leitura = leituraDe(colecao)
  const linhas = (quem: Ator, porId: boolean) =>
    porId && quem.perfil ? linhasDaPessoa(colecao, quem, quem.perfil) : leitura.linhas(quem)
  return { ...leitura, linhas }
}

/**
 * Quem cobre um colega de férias, ou troca de região com a rota a meio, faz a que é sua, ainda que nenhum posto dela esteja nos seus
 * limites.
 */
const leituraDaRota = (colecao: 'rotas_visitas' | 'visitas_execucoes') => ({
  ...leituraDe(colecao),
  suas: (quem: Ator): Filtro | null => (fichaDe(quem) ? ['supervisorId', '==', fichaDe(quem)] : null),
})

/** A conta, ou, do que se fez no telefone do posto, a ficha. */
const QUEM_FEZ = ['funcionarioUid', 'funcionarioId']

/** O que saiu de um checklist que a pessoa preencheu. */
const doChecklistFeito = (por: string, sai: string): NomePelaConta[] =>
  QUEM_FEZ.map(campo => ({ campo, saem: [sai], de: { colecao: 'checklists_execucoes', por } }))

/** O que se preencheu para uso da casa continua a ser dela, ainda que se passe a mandar o checklist ao cliente. */
const COMBINADO_NESSE_DIA = {
  campo: 'aoCliente',
  de: 'checklists',
  por: 'checklistId',
  valor: 'enviarAoCliente',
  noDiaDe: 'data',
}

export const acesso: TabelaDeAcesso<Ator> = {
  checklists: {
    ...leituraDe('checklists'),
    escreve: escreveModelo,
    assina: assinaModelo,
    soServidor: ['semServico'],
    lembra: { porDia: { diasSemana: null, status: 'Ativo', enviarAoCliente: false } },
    // A rotina do posto continua a valer sem quem cuidava dela.
    esvazia: ['funcionarioId', 'funcionarioNome'],
  },
  checklists_execucoes: {
    ...leituraDoChecklist('checklists_execucoes'),
    herda: [...leituraDe('checklists_execucoes').herda, COMBINADO_NESSE_DIA],
    escreve: escreveExecucao,
    assina: assinaExecucao,
    // O que se provou ao cliente fica, sem dizer quem o fez.
    esvazia: ['funcionarioId'],
    esvaziaPelaConta: QUEM_FEZ.map(campo => ({ campo, saem: ['funcionarioNome'] })),
    soServidor: ['qrConferencia', 'relatorio'],
    indices: [['data'], ['visivelA[]', 'data'], ['checklistId', 'data'], ['clienteId', 'data'], ['visitaExecId']],
  },
  checklists_assinaturas: {
    ...leituraDoChecklist('checklists_assinaturas'),
    escreve: escreveAssinatura,
    assina: assinaAssinatura,
    esvaziaPelaConta: doChecklistFeito(CAMPO_ID, 'dataUrl'),
  },
  checklists_acoes: {
    ...leituraDe('checklists_acoes'),
    // A que se pôs no nome de alguém é dele até a passarem a outro, ainda que deixe de cuidar do posto.
    suas: ({ uid }) => ['responsavelUid', '==', uid],
    escreve: soOServidor,
    esvaziaPelaConta: [
      ...doChecklistFeito('execId', 'abertaPorNome'),
      { campo: 'responsavelUid', saem: ['responsavelNome'] },
    ],
    indices: [['status'], ['data'], ['execId'], ['responsavelUid', 'status']],
  },
  rotas_visitas: {
    ...leituraDaRota('rotas_visitas'),
    escreve: visitas.escreveRota,
    assina: visitas.assinaRota,
    // A rota fica, à espera de outro supervisor, e o que se provou ao cliente também.
    esvazia: ['supervisorId', 'supervisorNome'],
    indices: [['supervisorId']],
  },
  rotas_visitas_anteriores: {
    le: () => false,
    escreve: soOServidor,
    historicoDe: { colecao: 'rotas_visitas', contar: visitas.contarRotaDeAntes },
    indices: [['rotaId', 'ate']],
  },
  visitas_execucoes: {
    ...leituraDaRota('visitas_execucoes'),
    // Só a sua, e essa acaba-a, ainda que um posto tenha passado entretanto a um cliente de que não cuida.
    gravaForaDasLinhas: true,
    escreve: visitas.escreveExecucao,
    assina: visitas.assinaExecucao,
    junta: visitas.juntaExecucao,
    soServidor: ['postosTirados'],
    esvazia: ['supervisorId', 'supervisorNome', 'encerramento.porNome'],
    indices: [['data'], ['retiradaId'], ['supervisorId', 'data'], ['supervisorId', 'status'], ['rotaId'], ['status']],
  },
  // A trilha é quase todo o peso de uma rota, e a lista de um período não a mostra.
  visitas_sem_trilha: {
    ...leituraDe('visitas_sem_trilha'),
    escreve: soOServidor,
    copiaDe: { colecao: 'visitas_execucoes', campos: CAMPOS_SEM_A_TRILHA },
    indices: [['data'], ['postosIds[]', 'data']],
  },
  visitas_envios: {
    ...leituraDe('visitas_envios'),
    escreve: soOServidor,
    esvazia: ['supervisorId', 'resumo.supervisorNome'],
    indices: [['execId'], ['postoId'], ['supervisorId']],
  },
  ordens_servico: {
    ...leituraDe('ordens_servico'),
    escreve: ordens.escreveOrdem,
    esvazia: ['equipe.id', 'equipe.nome', 'equipe.funcao'],
    indices: [['numero'], ['proximaOsId'], ['contratoId'], ['ativa', 'atualizadoEm']],
  },
  ordens_servico_numeros: { ...leituraDe('ordens_servico_numeros'), escreve: ordens.escreveNumeroDasOrdens },
  ordens_servico_modelos: { ...leituraDe('ordens_servico_modelos'), escreve: ordens.escreveModeloDeOrdem },
  chamados: {
    ...leituraDe('chamados'),
    escreve: escreveChamado,
    assina: assinaChamado,
    indices: [['clienteId', 'criadoEm'], ['criadoEm'], ['status']],
  },
}

const trabalha = (quem: Ator): boolean => temPapel(quem, ...QUEM_TRABALHA)

const provasDe = (...colecoes: [string, ...string[]]) =>
  ({
    le: trabalha,
    escreve: trabalha,
    especies: ['imagem'],
    maximo: tamanhoMaximoDaFoto,
    umaVez: true,
    citadosEm: colecoes,
  }) as const satisfies RegraDeArquivos<Ator>

/**
 * Quem está na rua relê as suas, quem corrige um problema vê a foto dele, e quem manda o relatório de uma visita, as das correções, que
 * não lê: o caminho leva o id do checklist, que só conhece quem o lê.
 */
const DO_CHECKLIST = { ...provasDe('checklists_execucoes', 'checklists_acoes'), soPeloCaminho: true } as const

/** "orgs/{ambiente}/{pasta}/{registro}/…". O cliente só vê por endereços que vencem. */
const soDoRegistro = (colecao: string): RegraDeArquivos<Ator> => ({
  ...provasDe(colecao),
  soComQuemLe: [{ colecao, parte: 3 }],
})

export const arquivos: RegrasDeArquivos<Ator> = {
  checklists: DO_CHECKLIST,
  checklists_videos: { ...DO_CHECKLIST, especies: ['video'], maximo: TAMANHO_MAXIMO_DO_VIDEO },
  visitas: soDoRegistro('visitas_execucoes'),
  ordens_servico: soDoRegistro('ordens_servico'),
}
