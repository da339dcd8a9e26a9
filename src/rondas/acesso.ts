import type { NomePelaConta, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { type Ator, doServidor, escondeDoCliente, leituraDe } from '@/sessao/permissoes/ator'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { excluiExecucao, seExclui } from './acompanhar/regrasDeGravacao'
import { CAMPOS_SEM_A_TRILHA } from './acompanhar/rondaSemTrilha'
import * as fazer from './fazer/regrasDeGravacao'
import * as guarnicao from './guarnicao/regrasDeGravacao'
import {
  LEITORES_DA_EQUIPE,
  LEITORES_DA_FOTO,
  LEITORES_DA_JUSTIFICATIVA,
  LEITORES_DA_RONDA,
  LEITORES_DA_VOLTA,
} from './leitores'
import { assinaRonda, escreveRonda } from './programar/regrasDeGravacao'

/** Quem está na guarnição lê o que houve na missão. */
const daMissao = (colecao: 'escoltas_eventos' | 'escoltas_alertas') => {
  const leitura = leituraDe(colecao)
  const guarnicao = { campo: 'equipeUids', de: 'escoltas', por: 'escoltaId', valor: 'equipeUids' }
  return { ...leitura, herda: [...leitura.herda, guarnicao] }
}

type Escreve = RegraDaColecao<Ator>['escreve']

/**
 * Quem começou a volta acaba-a, com o que nela registra, ainda que a ronda tenha passado entretanto a um cliente de que não
 * cuida. As dos outros, só as que lê.
 */
const tambemAQueComecou = (
  colecao: 'rondas_execucoes' | 'rondas_fotos' | 'rondas_alteracoes',
  escreve: Escreve,
): Pick<RegraDaColecao<Ator>, 'gravaForaDasLinhas' | 'escreve'> => ({
  gravaForaDasLinhas: true,
  escreve: (quem, mudanca, outro, procurar) => {
    const { id, antes, depois } = mudanca
    const volta = colecao === 'rondas_execucoes' ? antes : outro('rondas_execucoes', depois?.execucaoId)
    const linhas = leituraDe(colecao).linhas(quem, true)
    const podeLer = [antes, depois].every(dados => !dados || passaNosFiltros(linhas, { id, dados }))
    return (podeLer || (!!depois && volta?.iniciadaPorUid === quem.uid)) && escreve(quem, mudanca, outro, procurar)
  },
})

/** O que se registra numa volta é do cliente dela, que o telefone sem sinal pode não saber qual é. */
function daVolta(colecao: 'rondas_fotos' | 'rondas_alteracoes') {
  const leitura = leituraDe(colecao)
  const volta = { campo: 'clienteId', de: 'rondas_execucoes', por: 'execucaoId', valor: 'clienteId' }
  return { ...leitura, herda: [...leitura.herda, { ...volta, soAoGravar: true as const }] }
}

const SO_DO_TELEFONE_DO_POSTO = camposSoDe('telefone-do-posto', LEITORES_DA_EQUIPE)

const DE_QUEM_REGISTROU: NomePelaConta = { campo: 'porUid', saem: ['porNome'] }
/** Num telefone do posto, a conta é a dele: quem estava lá, só a ronda diz. */
const DO_GUARDA: NomePelaConta = {
  campo: 'funcionarioId',
  saem: ['guardaNome'],
  de: { colecao: 'rondas_sem_trilha', por: 'execucaoId' },
}

export const acesso: TabelaDeAcesso<Ator> = {
  rondas: {
    ...leituraDe('rondas'),
    ocultos: escondeDoCliente(LEITORES_DA_RONDA),
    // A noite que passou é do cliente que a ronda tinha.
    lembra: { porDia: { clienteId: null, postoId: null, resumoDiarioCliente: false } },
    escreve: escreveRonda,
    assina: assinaRonda,
    soServidor: ['pausas', 'programasAnteriores', 'semServico'],
    indices: [['tipo']],
    // A ronda continua a valer para os outros que a fazem, e o que se provou ao cliente também fica.
    esvazia: [
      'funcionarioId',
      'funcionarioNome',
      'guardas.funcionarioId',
      'guardas.nome',
      'inicioAutomatico.funcionarioId',
      'inicioAutomatico.funcionarioNome',
    ],
  },
  rondas_anteriores: {
    le: () => false,
    escreve: () => false,
    historicoDe: { colecao: 'rondas', contar: fazer.contarRondaDeAntes },
    indices: [['rondaId', 'ate']],
  },
  rondas_execucoes: {
    ...leituraDe('rondas_execucoes'),
    ocultos: escondeDoCliente(LEITORES_DA_VOLTA),
    soServidor: ['alteracoes'],
    ...tambemAQueComecou('rondas_execucoes', (quem, mudanca, outro, procurar) =>
      (seExclui(mudanca) ? excluiExecucao : fazer.escreveExecucao)(quem, mudanca, outro, procurar),
    ),
    assina: fazer.assinaExecucao,
    esvazia: ['funcionarioId', 'funcionarioNome', 'rubricaDataUrl', 'justificativasBase.por'],
    indices: [['data'], ['rondaId', 'data'], ['visivelA[]', 'data'], ['clienteId', 'data'], ['status']],
  },
  // A trilha é quase todo o peso de uma ronda, e quem vê uma noite inteira não a mostra.
  rondas_sem_trilha: {
    ...leituraDe('rondas_sem_trilha'),
    ocultos: escondeDoCliente(LEITORES_DA_VOLTA),
    escreve: () => false,
    copiaDe: { colecao: 'rondas_execucoes', campos: CAMPOS_SEM_A_TRILHA },
    indices: [
      ['data'],
      ['rondaId', 'data'],
      ['clienteId', 'data'],
      ['funcionarioId', 'data'],
      ['visivelA[]', 'data'],
      ['status'],
    ],
  },
  rondas_fotos: {
    ...daVolta('rondas_fotos'),
    ocultos: escondeDoCliente(LEITORES_DA_FOTO),
    ...tambemAQueComecou('rondas_fotos', fazer.escreveFoto),
    assina: fazer.assinaOQueSeRegistrou,
    esvaziaPelaConta: [DO_GUARDA],
    indices: [['execucaoId'], ['data']],
  },
  rondas_alteracoes: {
    ...daVolta('rondas_alteracoes'),
    ...tambemAQueComecou('rondas_alteracoes', fazer.escreveAlteracao),
    assina: fazer.assinaOQueSeRegistrou,
    esvaziaPelaConta: [DO_GUARDA, DE_QUEM_REGISTROU],
    indices: [['rondaId', 'data'], ['rondaId', 'em'], ['execucaoId'], ['data']],
  },
  rondas_justificativas: {
    ...leituraDe('rondas_justificativas'),
    ocultos: escondeDoCliente(LEITORES_DA_JUSTIFICATIVA),
    escreve: fazer.escreveJustificativa,
    assina: fazer.assinaOQueSeRegistrou,
    esvaziaPelaConta: [DE_QUEM_REGISTROU],
    indices: [['data'], ['visivelA[]', 'data'], ['clienteId', 'data']],
  },
  rondas_equipe: {
    ...doServidor('rondas_equipe'),
    ocultos: ({ perfil }) => (perfil?.postoId ? [] : SO_DO_TELEFONE_DO_POSTO),
  },
  rondas_resumos: { ...doServidor('rondas_resumos'), indices: [['data']] },

  escoltas: {
    ...doServidor('escoltas'),
    // Quem levou cada arma fica: é a lei que o pede. O rosto, não.
    esvazia: ['rostosNoInicio.foto', 'rostosNoInicio.distancia'],
    indices: [['status'], ['equipeUids[]', 'status'], ['saidaPrevista']],
  },
  escoltas_eventos: {
    ...daMissao('escoltas_eventos'),
    escreve: guarnicao.escreveEvento,
    assina: guarnicao.assinaEvento,
    indices: [['escoltaId', 'em']],
  },
  escoltas_alertas: {
    ...daMissao('escoltas_alertas'),
    escreve: () => false,
    indices: [['escoltaId', 'abertoEm'], ['encerradoEm']],
  },
}

export const arquivos: RegrasDeArquivos<Ator> = { escoltas: guarnicao.fotosDasEscoltas }
