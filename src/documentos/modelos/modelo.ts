/** Um papel que a empresa escreve uma vez e emite muitas, numerado. É uma coleção inteira: `modelos_documentos`. */
export interface ModeloDeDocumento {
  nome: string
  descricao: string
  tipo: TipoDeDocumento
  setor: SetorDoModelo
  /** O que sai no alto do papel; pode ter campos. */
  titulo: string
  alvo: AlvoDoModelo
  /**
   * They go on the paper in this order. Ids must differ within a template: when two blocks arrive
   * with the same id, normalising gives one of them another.
   */
  blocos: BlocoDoModelo[]
  /**
   * A question is tied to the blocks by its chave, either as {{chave}} inside a text or as the
   * condition in se.
   */
  campos: PerguntaDoModelo[]
  /** De quem são a marca e o CNPJ do papel; nula, escolhe-se ao emitir. */
  empresaId: string | null
  vias: 1 | 2
  rodape: string
  situacao: SituacaoDoModelo
  /** O modelo pronto de que foi copiado. */
  referencia: string | null
}

/**
 * What the saved record has beyond the template itself. Normalising drops these fields, so a save
 * has to add them again each time.
 */
export interface ModeloGuardado extends ModeloDeDocumento {
  id: string
  versao: number
  atualizadoEmISO: string
  atualizadoPor: string
}

/** Coleção `modelos_documentos_versoes`: o modelo inteiro, como ficou em cada gravação. */
export interface VersaoDoModelo {
  id: string
  modeloId: string
  versao: number
  /**
   * Typed unknown, so the compiler refuses it as a ModeloDeDocumento until it is normalised or
   * narrowed.
   */
  modelo: unknown
  nota: string
  porUid: string
  porNome: string
  em: string
}

/**
 * The key is what a template stores and the value is the label shown. Saved templates go on
 * carrying the old key if one is renamed here.
 */
export const TIPOS_DE_DOCUMENTO = {
  declaracao: 'Declaração',
  comunicado: 'Comunicado',
  termo: 'Termo',
  autorizacao: 'Autorização',
  contrato: 'Contrato',
  carta: 'Carta',
  recibo: 'Recibo',
  ata: 'Ata',
  outro: 'Documento',
} as const
export type TipoDeDocumento = keyof typeof TIPOS_DE_DOCUMENTO

/**
 * Here the label itself is the stored value, so changing a word affects templates already saved.
 * An unknown sector becomes "Geral" when normalised: "Marte" comes back as "Geral".
 */
export const SETORES_DO_MODELO = [
  'Geral',
  'Comercial',
  'Departamento pessoal',
  'Diretoria',
  'Financeiro',
  'Jurídico',
  'Operações',
  'Segurança do trabalho',
] as const
export type SetorDoModelo = (typeof SETORES_DO_MODELO)[number]

export const SITUACOES_DO_MODELO = { rascunho: 'Rascunho', publicado: 'Publicado', arquivado: 'Arquivado' } as const
export type SituacaoDoModelo = keyof typeof SITUACOES_DO_MODELO

/**
 * The key picks which records are offered when issuing: candidatosDoAlvo takes it and returns one
 * candidate for each document to come out.
 */
export const ALVOS = {
  nenhum: { rotulo: 'Ninguém em particular', dica: 'Sai um documento só, sem dados de cadastro além dos da empresa.' },
  colaborador: { rotulo: 'Colaborador', dica: 'Sai um para cada pessoa escolhida, com os dados da ficha dela.' },
  cliente: { rotulo: 'Cliente', dica: 'Sai um para cada cliente escolhido.' },
  posto: { rotulo: 'Posto', dica: 'Sai um para cada posto escolhido, com os dados do cliente dele.' },
  contrato: { rotulo: 'Contrato', dica: 'Sai um para cada contrato escolhido, com os dados do cliente dele.' },
} as const
export type AlvoDoModelo = keyof typeof ALVOS

export type Alinhamento = 'esquerda' | 'centro' | 'direita' | 'justificado'

interface DeTodoBloco {
  id: string
  /** Só sai quando este campo tem valor. */
  se?: string
}
/**
 * Joined only to the block types that accept an alignment. A clausula that arrives with one loses
 * it when normalised.
 */
interface Alinhavel {
  alinhamento?: Alinhamento
}

/**
 * The tipo field tells the variants apart, so checking it gives access to the fields of that
 * variant. A flag such as ordenada is either true or absent, with no false to store. A new variant
 * also needs its entry in TIPOS_DE_BLOCO.
 */
export type BlocoDoModelo = DeTodoBloco &
  (
    | ({ tipo: 'titulo'; texto: string } & Alinhavel)
    | ({ tipo: 'texto'; texto: string } & Alinhavel)
    | { tipo: 'clausula'; titulo: string; texto: string }
    | { tipo: 'lista'; itens: string[]; ordenada?: true }
    | { tipo: 'quadro'; titulo?: string; linhas: { rotulo: string; valor: string }[] }
    | { tipo: 'destaque'; texto: string }
    | { tipo: 'assinaturas'; lados: { nome: string; detalhe?: string }[] }
    | ({ tipo: 'imagem'; dataUrl: string; larguraPct: number } & Alinhavel)
    | { tipo: 'espaco'; alturaMm: number }
    | { tipo: 'quebra' }
  )
export type TipoDeBloco = BlocoDoModelo['tipo']
/**
 * BlocoDoTipo<'espaco'>, for example, is the variant that has alturaMm.
 */
export type BlocoDoTipo<T extends TipoDeBloco> = Extract<BlocoDoModelo, { tipo: T }>

/**
 * The Record over TipoDeBloco makes a missing block type a compile error.
 */
export const TIPOS_DE_BLOCO: Readonly<Record<TipoDeBloco, { rotulo: string; ajuda: string }>> = {
  texto: { rotulo: 'Texto', ajuda: 'Um ou mais parágrafos' },
  titulo: { rotulo: 'Título', ajuda: 'O nome de uma parte do documento' },
  clausula: { rotulo: 'Cláusula', ajuda: 'Texto numerado, com nome: Cláusula 1ª, 2ª…' },
  lista: { rotulo: 'Lista', ajuda: 'Itens com marcador ou com número' },
  quadro: { rotulo: 'Quadro', ajuda: 'Dados lado a lado: o nome e o valor' },
  destaque: { rotulo: 'Destaque', ajuda: 'Um aviso dentro de uma caixa' },
  assinaturas: { rotulo: 'Assinaturas', ajuda: 'As linhas onde cada um assina' },
  imagem: { rotulo: 'Imagem', ajuda: 'Uma figura em PNG, JPG ou WebP' },
  espaco: { rotulo: 'Espaço', ajuda: 'Um vão entre dois blocos' },
  quebra: { rotulo: 'Nova folha', ajuda: 'O que vem depois começa noutra folha' },
}

export const FORMATOS_DA_PERGUNTA = {
  texto: 'Uma linha',
  longo: 'Texto longo',
  data: 'Data',
  dinheiro: 'Valor em reais',
  numero: 'Número',
  escolha: 'Escolha numa lista',
} as const
export type FormatoDaPergunta = keyof typeof FORMATOS_DA_PERGUNTA

/** O que não está em cadastro nenhum: pergunta-se ao emitir. */
export interface PerguntaDoModelo {
  /**
   * Must be unique and without a dot: normalising drops a question whose key repeats an earlier
   * one or looks like "a.b". A date answer also fills a second field, chave.extenso, with the date
   * in words.
   */
  chave: string
  rotulo: string
  formato: FormatoDaPergunta
  obrigatorio: boolean
  ajuda?: string
  padrao?: string
  /**
   * Kept for the escolha format and dropped from a date question. A choice with a single option is
   * reported as having no options.
   */
  opcoes?: string[]
}

/**
 * An image is measured by the whole data URL, header included: 260 * 1024 is 266,240 characters.
 * Two images of that size add up to 532,480 and fit in the 600,000 of imagens; a third would reach
 * 798,720.
 */
export const limitesDoModelo = {
  nome: 120,
  descricao: 200,
  titulo: 200,
  rodape: 400,
  texto: 12_000,
  itens: 80,
  blocos: 120,
  campos: 40,
  rotulo: 120,
  opcoes: 40,
  imagem: 260 * 1024,
  imagens: 600_000,
  /** Em bytes: com o documento emitido em volta, ainda cabe num registro. */
  modelo: 900_000,
} as const
