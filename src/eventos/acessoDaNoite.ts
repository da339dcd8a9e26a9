/*
 * Sets, collection by collection, who reads and writes the records of a night and which indexes
 * they need. Entries open with a spread of leituraDe or doServidor, and the keys written after it
 * add to that base or replace it, so the spread has to stay first. Where people or tablets write,
 * the decision belongs to the rule functions imported from porta, relatorio and rotas. Collections
 * with copiaDe repeat chosen fields of another one, and so change with their source. The table is
 * spread into the larger one in acesso.ts, where a repeated collection name would replace one of
 * the two entries.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { CAMPOS_DO_AUTORIZADOR, QUEM_AUTORIZA } from './autorizadores'
import {
  escreveFoto,
  escreveFotoDoDesligado,
  escrevePresenca,
  escreveTentativa,
  escreveTroca,
} from './porta/regrasDeGravacao'
import {
  DO_SERVIDOR_NO_RELATORIO,
  escreveFotoDoRelatorio,
  escreveOcorrencia,
  escreveRelatorio,
} from './relatorio/regrasDeGravacao'
import {
  assinaExecucaoDaRota,
  contarRotaDeAntes,
  escreveExecucaoDaRota,
  escreveFotoDaRota,
  juntaExecucaoDaRota,
} from './rotas/naRua/regrasDeGravacao'
import { tambemDoDesligado } from './tabletDaPorta'
import { CAMPOS_DA_DIARIA, CAMPOS_DA_FOTO_EM_LISTA, CAMPOS_DO_RELATORIO_EM_LISTA } from './tiposDaNoite'

/**
 * The fields of a presence that tell what is paid, why it was corrected and in which remittance it
 * went. They are matched by name, so a new field about money has to be added here as well, or it
 * reaches people who may not see values.
 */
const DINHEIRO_DA_PRESENCA = [
  'diariaCentavos',
  'diariaAnteriorCentavos',
  'diariaAlinhadaDe',
  'diariaCorrigidaMotivo',
  'remessaId',
  'remessaQueJaPagou',
  'arquivoCancelado',
  'pagamentoHistorico',
  'pagamentoRetornoMotivo',
]

/** O que a noite guarda enquanto acontece, e o que dela se paga e cobra. */
export const acessoDaNoite: TabelaDeAcesso<Ator> = {
  eventos_presencas: {
    ...leituraDe('eventos_presencas'),
    // Whoever may not see values still reads the presence, only without these fields. Screens must
    // therefore cope with their absence, as the agenda card does by printing the daily rate only
    // when veValores is true.
    ocultos: quem => (veValores(quem) ? [] : DINHEIRO_DA_PRESENCA),
    escreve: tambemDoDesligado(escrevePresenca),
    indices: [['data'], ['eventoId'], ['prestadorId', 'data'], ['localId', 'data'], ['funcao']],
  },
  eventos_diarias: {
    ...doServidor('eventos_diarias'),
    copiaDe: { colecao: 'eventos_presencas', campos: CAMPOS_DA_DIARIA },
    indices: [['data'], ['pagoEm'], ['pagamento'], ['remessaId'], ['arquivoCancelado.remessaId']],
  },
  eventos_fotos: {
    ...leituraDe('eventos_fotos'),
    // O tablet que as tira pode ser levado, e não volta a mostrá-las.
    ocultos: ({ role }) => (role === 'Dispositivo' ? ['foto'] : []),
    escreve: tambemDoDesligado(escreveFoto, escreveFotoDoDesligado),
    indices: [['eventoId'], ['data'], ['prestadorId']],
  },
  eventos_fotos_em_lista: {
    ...doServidor('eventos_fotos_em_lista'),
    copiaDe: { colecao: 'eventos_fotos', campos: CAMPOS_DA_FOTO_EM_LISTA },
    indices: [['data']],
  },
  eventos_ocorrencias: { ...leituraDe('eventos_ocorrencias'), escreve: escreveOcorrencia, indices: [['eventoId']] },
  eventos_tentativas: {
    ...leituraDe('eventos_tentativas'),
    escreve: escreveTentativa,
    indices: [['eventoData'], ['eventoId'], ['prestadorId']],
  },
  eventos_trocas: {
    ...leituraDe('eventos_trocas'),
    escreve: tambemDoDesligado(escreveTroca),
    soServidor: ['semLugar', 'paraConferir'],
    indices: [['eventoId'], ['data'], ['localId', 'data']],
  },
  eventos_autorizadores_troca: {
    ...doServidor('eventos_autorizadores_troca'),
    copiaDe: { colecao: 'usuarios', campos: CAMPOS_DO_AUTORIZADOR, reune: QUEM_AUTORIZA },
  },
  eventos_fechamentos: {
    ...leituraDe('eventos_fechamentos'),
    escreve: escreveRelatorio,
    soServidor: DO_SERVIDOR_NO_RELATORIO,
    indices: [['eventoId']],
  },
  eventos_fechamentos_em_lista: {
    ...doServidor('eventos_fechamentos_em_lista'),
    copiaDe: { colecao: 'eventos_fechamentos', campos: CAMPOS_DO_RELATORIO_EM_LISTA },
    indices: [['data']],
  },
  eventos_fechamento_versoes: { ...doServidor('eventos_fechamento_versoes'), indices: [['eventoId']] },
  eventos_fechamento_fotos: {
    ...leituraDe('eventos_fechamento_fotos'),
    escreve: escreveFotoDoRelatorio,
    indices: [['eventoId']],
  },
  eventos_rotas_anteriores: {
    // Closed to everyone, whoever asks. There is no spread of leituraDe in this entry, so both
    // answers have to be written out.
    le: () => false,
    // No one writes here directly: the rows are the history of eventos_rotas, described by
    // historicoDe just below, and are indexed by route and by the end of their time.
    escreve: () => false,
    historicoDe: { colecao: 'eventos_rotas', contar: contarRotaDeAntes },
    indices: [['rotaId', 'ate']],
  },
  eventos_rotas_execucoes: {
    ...leituraDe('eventos_rotas_execucoes'),
    // Quem cobre um colega, ou passa a cuidar de outras casas com a rota a meio, acaba a que é sua.
    suas: ({ uid }) => ['supervisorUid', '==', uid],
    gravaForaDasLinhas: true,
    escreve: escreveExecucaoDaRota,
    assina: assinaExecucaoDaRota,
    junta: juntaExecucaoDaRota,
    esvaziaPelaConta: [{ campo: 'supervisorUid', saem: ['supervisorNome'] }],
    indices: [['data'], ['supervisorUid', 'data']],
  },
  eventos_rota_fotos: {
    ...leituraDe('eventos_rota_fotos'),
    gravaForaDasLinhas: true,
    escreve: escreveFotoDaRota,
    esvaziaPelaConta: [
      { campo: 'supervisorUid', saem: ['porNome'], de: { colecao: 'eventos_rotas_execucoes', por: 'execucaoId' } },
    ],
    indices: [['execucaoId']],
  },
  eventos_remessas: {
    ...doServidor('eventos_remessas'),
    indices: [['data'], ['eventoId'], ['nsa'], ['status', 'diariasMarcadas'], ['mesesConciliados[]']],
  },
  eventos_remessas_arquivos: doServidor('eventos_remessas_arquivos'),
  eventos_faturas: {
    ...doServidor('eventos_faturas'),
    indices: [
      ['dataEmissao'],
      ['periodoAte'],
      ['clienteId'],
      ['eventoIds[]'],
      ['competencia'],
      ['dataVencimento'],
      ['pagoEm'],
      ['ultimoRecebimentoEm'],
      ['status'],
      ['mesesConciliados[]'],
    ],
  },
}
