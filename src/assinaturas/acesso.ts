/*
 * Declares who may read and write the signature collections, settings and stored files, and which
 * indexes the collections have. The table entries combine a read rule spread from leituraDe with a
 * write rule, or use a helper that supplies both. Collections that the page must not change get
 * soOServidor, which refuses every actor. The file rules repeat the split: finished files are
 * closed to the page, while drafts and templates are open to those who pass enviaDocumentos.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { ehCriacao } from '@nuvem/comum/mudanca'
import { type Ator, atorPode, atorPodeMudar, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { DOCUMENTO_DOS_METODOS } from './ajustes/metodosDigitais'
import { enviaDocumentos } from './direitos'
import { tamanhoMaximoPorArquivo } from './envelope/constantes'

/**
 * Ignores the actor and the change, so a page write is refused even for an Admin.
 */
const soOServidor = () => false

/** Guardam o que ninguém lê pela página; só estão aqui por causa dos índices. */
const soPelosIndices = (indices: string[][]) => ({ le: () => false, escreve: soOServidor, indices })

/**
 * Reading follows the collection's general rule; writing is narrowed further below.
 */
const deQuemEnvia = (colecao: ColecaoConhecida) => ({
  ...leituraDe(colecao),
  // Both conditions must hold: being someone who sends documents does not replace the general
  // permission for this particular change.
  escreve: (quem: Ator, mudanca: Parameters<typeof atorPodeMudar>[1]) =>
    enviaDocumentos(quem) && atorPodeMudar(quem, mudanca),
})

/**
 * In entries that spread a helper, later keys override the spread ones, so escreve has to stay
 * after leituraDe.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  assinaturas: {
    ...leituraDe('assinaturas'),
    escreve: soOServidor,
    indices: [
      ['origem.competencia', 'origem.funcionarioId'],
      ['origem.competencia', 'respostas[]'],
      ['listadoAte'],
      ['situacao', 'prazoEm'],
      ['pessoas[]', 'situacao', 'mudouEm'],
      ['naLixeira', 'lixeira.apagarEm'],
    ],
  },
  assinaturas_historico: {
    ...leituraDe('assinaturas_historico'),
    escreve: soOServidor,
    indices: [['envelopeId', 'seq']],
  },
  assinaturas_exclusoes: {
    ...leituraDe('assinaturas_exclusoes'),
    escreve: soOServidor,
    indices: [['excluidoEm'], ['codigoVerificacao']],
  },
  assinaturas_guardas: doServidor('assinaturas_guardas'),
  assinaturas_provas: soPelosIndices([['envelopeId']]),
  assinaturas_lotes: soPelosIndices([['criadoEm']]),
  assinaturas_chaves: soPelosIndices([]),
  assinaturas_webhooks: soPelosIndices([]),
  assinaturas_entregas: soPelosIndices([['webhookId', 'espera', 'criadaEm'], ['criadaEm']]),
  assinaturas_contatos: deQuemEnvia('assinaturas_contatos'),
  assinaturas_grupos: deQuemEnvia('assinaturas_grupos'),
  assinaturas_pastas: deQuemEnvia('assinaturas_pastas'),
  assinaturas_etiquetas: deQuemEnvia('assinaturas_etiquetas'),
  assinaturas_modelos: {
    ...deQuemEnvia('assinaturas_modelos'),
    assina: assinaOsCampos({ criadoPorNome: 'nome' }),
    longos: ['texto'],
  },
  documentos: {
    ...leituraDe('documentos'),
    // Accepts creations alone, from someone who reads the whole collection and holds 'inserir'. An
    // edit or a deletion fails at the first test, whatever the actor's permissions.
    escreve: (quem, mudanca) => ehCriacao(mudanca) && leColecaoInteira('documentos', quem) && atorPode(quem, 'inserir'),
  },
}

/**
 * The settings follow the reading right over the whole assinaturas collection, so someone limited
 * to part of it does not read them.
 */
const leQuemEnvia = (quem: Ator) => leColecaoInteira('assinaturas', quem)

export const config: RegrasDeConfig = {
  assinaturas: { le: leQuemEnvia },
  [DOCUMENTO_DOS_METODOS]: { le: leQuemEnvia },
}

/** "orgs/{ambiente}/assinaturas/rascunhos/{quem envia}/{documento}.pdf" */
const rascunhoDele = (quem: Ator, caminho: string): boolean =>
  enviaDocumentos(quem) && caminho.split('/')[4] === quem.uid

/**
 * Shared by drafts and templates, so both keep the same file type and size limit.
 */
const PDF = { especies: ['pdf'], maximo: tamanhoMaximoPorArquivo, soPeloCaminho: true } as const

/**
 * For drafts, the owner is segment 4 of the path, counting from zero:
 * "orgs/x/assinaturas/rascunhos/u1/d.pdf" gives "u1", which must equal the actor's uid. Moving
 * that folder level would break the ownership check.
 */
export const arquivos: RegrasDeArquivos<Ator> = {
  // O que foi enviado e o que se assinou só se entregam pelas funções, que conferem quem pede.
  assinaturas: { le: () => false, escreve: () => false, maximo: 0 },
  // Ao criar o documento o servidor copia o rascunho: o que nenhum modelo cita é sobra de quem desistiu.
  'assinaturas/rascunhos': {
    ...PDF,
    le: rascunhoDele,
    escreve: rascunhoDele,
    citadosEm: ['assinaturas_modelos'],
  },
  'assinaturas/modelos': {
    ...PDF,
    le: enviaDocumentos,
    escreve: enviaDocumentos,
    citadosEm: ['assinaturas_modelos'],
  },
}
