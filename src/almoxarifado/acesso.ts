/*
 * Declares who may read, write and sign the warehouse and equipment data, in three tables:
 * collections, settings and stored files. The conditions themselves are functions imported from
 * the folders that own each subject; here they are only attached to names. Reading equipment is
 * decided by one function shared by the settings and the attachments, and the evidence photos are
 * judged through the collections that cite them.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { type Ator, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { MAIOR_ANEXO } from './bens/anexosDoBem'
import { CAMPOS_DA_HISTORIA } from './bens/fichaDerivada'
import {
  assinaAnexo,
  assinaEvento,
  bemDoArquivo,
  cuidaDosAnexos,
  escreveAnexo,
  escreveAssistencias,
  escreveAtivo,
  escreveEvento,
} from './bens/quemGravaBens'
import { pastaDasProvas } from './comprovar/caminhoDaFoto'
import { fotosDoMomento } from './comprovar/quemVeAsFotos'
import { assinaAuditoria, assinaFalta, escreveAuditoria, escreveFalta } from './conferir/quemConfere'
import { assinaOrdem, escreveOrdem } from './consertar/quemConserta'
import { assinaPapel, escrevePapel } from './postos/quemGravaPapeis'
import { escreveItem, escreveLocal, escreveTamanhos } from './saldos/quemGrava'

/**
 * Collections built with `doServidor` get no `escreve` here, while those built with `leituraDe`
 * name their own. Spreads come first, so the keys written after them win. Each inner list of
 * `indices` is one index: `['localId', 'quando']` joins two fields, `['quando']` has one, and a
 * dot reaches a nested field. `CAMPOS_DA_HISTORIA` is spread into `soServidor`, so a field added
 * to that list is covered here with no further change.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  // Material: os saldos só mudam pelos documentos, e estes só pela ação do almoxarifado.
  almox_itens: {
    ...leituraDe('almox_itens'),
    escreve: escreveItem,
    soServidor: ['saldoAberturaDocId'],
    // A entrega que chega depois diz o CA com que se entregou, e o tamanho que então havia.
    lembra: { porDia: { epi: null, grade: false } },
    indices: [['codigo'], ['codigoBarras']],
  },
  almox_locais: { ...leituraDe('almox_locais'), escreve: escreveLocal },
  almox_pessoas: { ...leituraDe('almox_pessoas'), escreve: escreveTamanhos },
  almox_saldos: doServidor('almox_saldos'),
  almox_documentos: {
    ...doServidor('almox_documentos'),
    indices: [
      ['quando'],
      ['numero'],
      ['destino.funcionarioId'],
      ['destino.postoId'],
      ['requisicaoId'],
      ['estornaDocumentoId'],
      ['fornecedorId'],
      ['fotoComprovacao.caminho'],
    ],
  },
  almox_movimentos: {
    ...doServidor('almox_movimentos'),
    indices: [['quando'], ['localId', 'quando'], ['itemId', 'quando'], ['documentoId']],
  },
  almox_requisicoes: { ...doServidor('almox_requisicoes'), indices: [['quando'], ['estado']] },
  almox_contagens: { ...doServidor('almox_contagens'), indices: [['quando'], ['estado'], ['concluida.em']] },
  almox_assinaturas: doServidor('almox_assinaturas'),
  almox_por_lancar: {
    ...doServidor('almox_por_lancar'),
    indices: [['negado']],
    // O material saiu: quando se lançar, vai sem o nome.
    esvazia: [
      'destino.nome',
      'destino.matricula',
      'documento.observacao',
      'documento.assinatura',
      'documento.confirmacaoFacial',
      'documento.fotoComprovacao',
      'documento.assinadoPeloRosto',
    ],
  },
  almox_posses: { ...doServidor('almox_posses'), indices: [['emOrdem'], ['destino.postoId']] },
  estoque: doServidor('estoque'),

  // Bens
  ativos: {
    ...leituraDe('ativos'),
    escreve: escreveAtivo,
    soServidor: ['derivadoEm', 'anexosTipos', ...CAMPOS_DA_HISTORIA],
    indices: [['posseId'], ['postoBaseId'], ['patrimonio'], ['derivadoEm']],
  },
  ativos_eventos: {
    ...leituraDe('ativos_eventos'),
    escreve: escreveEvento,
    assina: assinaEvento,
    soServidor: ['termoTexto'],
    indices: [['ativoId'], ['estornaEventoId'], ['fotoComprovacao.caminho']],
  },
  ativos_faltas: {
    ...leituraDe('ativos_faltas'),
    escreve: escreveFalta,
    assina: assinaFalta,
    indices: [['postoId'], ['situacao']],
  },
  patrimonio_anexos: {
    ...leituraDe('patrimonio_anexos'),
    escreve: escreveAnexo,
    assina: assinaAnexo,
    indices: [['ativoId']],
  },
  patrimonio_auditorias: {
    ...leituraDe('patrimonio_auditorias'),
    escreve: escreveAuditoria,
    assina: assinaAuditoria,
    indices: [['abertaEm']],
  },
  patrimonio_os: {
    ...leituraDe('patrimonio_os'),
    escreve: escreveOrdem,
    assina: assinaOrdem,
    soServidor: ['eventoBaixaId'],
    indices: [['ativoId'], ['situacao']],
  },
  patrimonio_papeis: {
    ...leituraDe('patrimonio_papeis'),
    escreve: escrevePapel,
    assina: assinaPapel,
    indices: [['postoId']],
  },
}

/**
 * Ties the settings and the attachments of the equipment to reading the whole `ativos` collection,
 * so both follow one answer.
 */
const leBens = (quem: Ator) => leColecaoInteira('ativos', quem)

/**
 * The parent key carries only the reading rule, and the dotted keys only the writing one. Both
 * dotted keys use the same function, so whoever may change the assistance list may also change the
 * update time.
 */
export const config: RegrasDeConfig = {
  patrimonio: { le: leBens },
  'patrimonio.assistencias': { escreve: escreveAssistencias },
  'patrimonio.atualizadoEm': { escreve: escreveAssistencias },
}

/**
 * The photo folders take their names from `pastaDasProvas`, so the path is not written by hand
 * here. A warehouse photo is judged through two collections, because its exit may be a recorded
 * document or still be waiting in `almox_por_lancar`. Attachments are limited to PDF and image, up
 * to `MAIOR_ANEXO`, and are cited in `patrimonio_anexos`.
 */
export const arquivos: RegrasDeArquivos<Ator> = {
  [pastaDasProvas('almoxarifado')]: fotosDoMomento('almox_documentos', 'almox_por_lancar'),
  [pastaDasProvas('patrimonio')]: fotosDoMomento('ativos_eventos'),
  patrimonio: {
    le: leBens,
    escreve: cuidaDosAnexos,
    exige: bemDoArquivo,
    especies: ['pdf', 'imagem'],
    maximo: MAIOR_ANEXO,
    citadosEm: ['patrimonio_anexos'],
  },
}
