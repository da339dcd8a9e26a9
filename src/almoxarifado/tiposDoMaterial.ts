import type { Dia } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'

export type TipoDeMovimentoDoAlmoxarifado = 'entrada' | 'saida' | 'devolucao' | 'transferencia' | 'ajuste' | 'perda'

export type CategoriaDoAlmox =
  | 'uniforme'
  | 'epi'
  | 'limpeza'
  | 'descartavel'
  | 'escritorio'
  | 'equipamento'
  | 'ferramenta'
  | 'informatica'
  | 'outros'

export type NaturezaDoItem = 'consumo' | 'emprestimo' | 'pessoal'
export type CondicaoDaDevolucao = 'bom' | 'danificado' | 'descarte'

/** Coleção `almox_locais`. O almoxarifado principal, de id "central", existe em toda empresa e nunca é gravado. */
export interface LocalDoAlmoxarifado {
  id: string
  nome: string
  tipo: string
  ativo?: boolean
}

export interface DadosDoEpi {
  ca: string | null
  caValidade: Dia | null
  caConsultadoEm: Dia | null
  vidaUtilDias: number | null
}

/** Coleção `almox_itens`. */
export interface ItemDoAlmoxarifado extends ComPassado {
  id: string
  nome: string
  codigo?: string | null
  codigoBarras?: string | null
  categoria?: CategoriaDoAlmox
  natureza?: NaturezaDoItem
  unidade?: string
  marca?: string | null
  descricao?: string | null
  /** Os tamanhos, na ordem em que se mostram; vazia quando o item não tem tamanho. */
  grade?: string[]
  minimo?: number | null
  maximo?: number | null
  multiploCompra?: number | null
  prazoEntregaDias?: number | null
  fornecedorId?: string | null
  fornecedorNome?: string | null
  /** Só de item emprestado. */
  devolucaoDias?: number | null
  epi?: DadosDoEpi | null
  fotos?: string[]
  ativo?: boolean
  /** Só dos itens trazidos do estoque antigo, cujo id é "legado_" e o id de lá. */
  saldoAberturaDocId?: string
}

export interface SaldoDoTamanho {
  saldo: number
  reservado: number
}

/** Coleção `almox_saldos`, do servidor: um por item, com o id dele. */
export interface SaldoDoAlmoxarifado {
  id: string
  /** Local → tamanho → quantidades. */
  porLocal: Record<string, Record<string, SaldoDoTamanho>>
  custoMedioCentavos?: number
  ultimaEntrada?: Dia
  ultimaSaida?: Dia
}

export type DestinoDoAlmoxarifado =
  | {
      tipo: 'pessoa'
      funcionarioId: string
      nome?: string
      matricula?: string
      /** Onde trabalha. */
      postoId?: string | null
      postoNome?: string
      /** De que empresa é a pessoa e de que cliente é o posto: só quem os alcança lê o documento. */
      empresaId?: string | null
      clienteId?: string | null
    }
  | { tipo: 'posto'; postoId: string; nome?: string; clienteId?: string | null; clienteNome?: string }
  | { tipo: 'setor'; nome: string }

/** Quanto do efeito de um documento uma contagem já tinha posto no saldo, com o sinal desse efeito. */
export interface AcertoDaContagem {
  contagemId: string
  numero: string
  localId: string
  quantidade: number
}

export interface LinhaDoDocumento {
  itemId: string
  /** Cópias do item no momento do documento. */
  nome?: string
  categoria?: CategoriaDoAlmox
  natureza?: NaturezaDoItem
  unidade?: string
  foto?: string
  tamanho: string | null
  /** Só o ajuste tem sinal. */
  quantidade: number
  custoUnitarioCentavos?: number | null
  /** O custo médio com que a linha saiu; numa entrada, o que ficou depois dela. */
  custoMedioCentavos?: number | null
  /** Só de entradas: o que havia antes, e com que saiu o que chega depois e é de antes dela. */
  custoMedioAnteriorCentavos?: number | null
  /** Como se guardava o que hoje diz `jaAcertado`: aqui, o documento tardio não mudou o saldo. */
  jaContadaEm?: string[]
  /** Só de estornos e do que chegou depois: o que deixa de mudar o saldo, porque uma contagem já o mudou. */
  jaAcertado?: AcertoDaContagem[]
  /** Quanto da linha a requisição ainda esperava, se o documento chegou depois; sem ele, toda ela. */
  daRequisicao?: number
  lote?: string | null
  validadeLote?: Dia | null
  devolverAte?: Dia | null
  estado?: CondicaoDaDevolucao
  ca?: string | null
  caValidade?: Dia | null
  caConsultadoEm?: Dia | null
  vidaUtilDias?: number | null
}

export type ResultadoDoRosto = 'confere' | 'nao-confere' | 'sem-cadastro' | 'falhou'

export interface ConfirmacaoFacial {
  resultado: ResultadoDoRosto
  em: string
  aparelho: string
  motivo?: string
  distancia?: number
}

/** O que prova uma entrega ou uma baixa, guardado com o documento de material ou com o evento do bem. */
export interface ProvaDoMomento {
  confirmacaoFacial?: ConfirmacaoFacial
  fotoComprovacao?: { caminho?: string; motivo?: string }
  assinadoPeloRosto?: true
}

/** O desenho fica em `almox_assinaturas`, com o id do documento: as listas não o carregam. */
export interface AssinaturaDoAlmox {
  nome: string
  documento: string | null
  doDestinatario: boolean
}

/** Coleção `almox_assinaturas`, do servidor, com o id do documento que ela prova. */
export interface DesenhoDaAssinatura {
  id: string
  dataUrl: string
  /** O do documento: é por ele que se sabe quem pode ver o desenho. */
  destino: DocumentoDoAlmoxarifado['destino']
}

/** O documento estornado que este escreve de novo, e quando o material então mudou de mãos. */
export interface Refeito {
  documentoId: string
  quando: string
}

/** Coleção `almox_documentos`, do servidor: nenhum saldo muda sem um. */
export interface DocumentoDoAlmoxarifado extends ProvaDoMomento {
  id: string
  numero: string
  tipo: TipoDeMovimentoDoAlmoxarifado
  quando: string
  localId: string
  localNome?: string
  localDestinoId?: string | null
  localDestinoNome?: string | null
  destino?: DestinoDoAlmoxarifado | null
  motivo?: string | null
  observacao?: string | null
  fornecedorId?: string | null
  fornecedorNome?: string | null
  notaFiscal?: string | null
  compraId?: string
  requisicaoId?: string
  orientacaoPor?: string | null
  criadoPor?: { uid: string; nome: string }
  assinatura?: AssinaturaDoAlmox | null
  chaveIdempotencia: string
  estornadoPor?: string
  estornaDocumentoId?: string
  refaz?: Refeito
  /** Só do que ficou por lançar: quem o mandou do aparelho de outra pessoa, e quem depois o lançou. */
  enviadoPor?: { uid: string; nome: string }
  lancadoPor?: { uid: string; nome: string }
  /** O que alguém tem de olhar. */
  paraConferir?: string[]
  /** Só do que esperou pela rede, e tem o que conferir. */
  chegouEm?: string
  linhas: LinhaDoDocumento[]
}

/** O que a tela manda ao servidor, que põe o número, os nomes e os custos. */
export interface DocumentoParaGravar extends ProvaDoMomento {
  tipo: TipoDeMovimentoDoAlmoxarifado
  localId: string
  chaveIdempotencia: string
  localDestinoId: string | null
  destino: DestinoDoAlmoxarifado | null
  motivo: string | null
  observacao: string | null
  fornecedorId: string | null
  notaFiscal: string | null
  compraId?: string
  requisicaoId?: string
  orientacaoPor: string | null
  /** Quando o material mudou de mãos, se o documento esperou pela rede. */
  quando?: string
  linhas: LinhaParaGravar[]
  assinatura?: { dataUrl: string; nome: string; documento: string | null }
}

/**
 * Coleção `almox_por_lancar`, do servidor, com a chave do documento: o que se fez sem sinal, e quem o mandou já não podia
 * gravar. Nada mudou no estoque.
 */
export interface DocumentoPorLancar {
  id: string
  documento: DocumentoParaGravar
  /** Com os nomes do cadastro: só o lê quem o alcança. */
  destino: DestinoDoAlmoxarifado | null
  feitoPor: { uid: string; nome: string }
  feitoEm: string
  enviadoPor: { uid: string; nome: string }
  /** Alguém disse que não aconteceu. */
  negado: { uid: string; nome: string; em: string; motivo: string } | null
}

export type LinhaParaGravar = Pick<LinhaDoDocumento, 'itemId' | 'tamanho' | 'quantidade'> &
  Partial<Pick<LinhaDoDocumento, 'custoUnitarioCentavos' | 'lote' | 'validadeLote' | 'devolverAte' | 'estado'>>

/** Coleção `almox_movimentos`, do servidor: o efeito de uma linha no saldo. */
export interface MovimentoDoAlmoxarifado {
  id: string
  documentoId: string
  numero: string
  tipo: TipoDeMovimentoDoAlmoxarifado
  quando: string
  localId: string
  itemId: string
  itemNome: string
  tamanho: string | null
  delta: number
  /** De todos os tamanhos, naquele almoxarifado. */
  saldoDepois: number
  estorno: boolean
  /** Só no estorno: o documento que ele desfaz. */
  estornaDocumentoId?: string
  refaz?: Refeito
  jaAcertado?: AcertoDaContagem[]
  /** O do documento: só quem o alcança lê o movimento. */
  destino?: DestinoDoAlmoxarifado | null
  destinoNome?: string
  porNome?: string
  custoUnitarioCentavos?: number | null
}

export interface LinhaDaRequisicao {
  itemId: string
  nome?: string
  unidade?: string
  foto?: string
  tamanho: string | null
  quantidade: number
  /** O que quem decidiu deixou sair; não existe antes da decisão. */
  aprovada?: number
  atendida?: number
}

export type EstadoDaRequisicao = 'aguardando' | 'aprovada' | 'parcial' | 'atendida' | 'recusada' | 'cancelada'
export type PrioridadeDaRequisicao = 'normal' | 'urgente'

/** Coleção `almox_requisicoes`, do servidor. */
export interface RequisicaoDoAlmoxarifado {
  id: string
  numero: string
  estado: EstadoDaRequisicao
  quando: string
  localId: string
  destino: DestinoDoAlmoxarifado
  motivo?: string | null
  prioridade?: PrioridadeDaRequisicao
  precisaEm?: Dia | null
  observacao?: string | null
  linhas: LinhaDaRequisicao[]
  solicitante?: { uid: string; nome: string }
  decisao?: { uid: string; nome: string; em: string; observacao: string | null }
  cancelada?: { uid: string; nome: string; em: string; motivo: string }
  /** As saídas que a atenderam. */
  documentoIds?: string[]
}

export interface LinhaDaContagem {
  itemId: string
  tamanho: string | null
  nome: string
  unidade: string
  /** Só depois de concluída: quem conta não vê o saldo. */
  esperado?: number
  contado?: number | null
  /** O instante do número: o que se moveu depois dele não é diferença. */
  contadoEm?: string
  delta?: number
  porUid?: string
  porNome?: string
}

/** Coleção `almox_contagens`, do servidor. */
export interface ContagemDoAlmoxarifado {
  id: string
  numero: string
  estado: 'aberta' | 'concluida' | 'cancelada'
  aguardandoAprovacao?: { uid: string; porNome: string; em: string } | null
  quando: string
  localId: string
  /** O que se conta, por escrito: "Todo o almoxarifado", ou uma categoria. */
  escopo: string
  abertaPor: { uid: string; nome: string }
  /** Todos os que digitaram um número, também os que outra pessoa depois recontou. */
  contaram?: { uid: string; nome: string }[]
  concluida?: { em: string; porNome: string; motivoDaPropriaContagem?: string }
  /** Os documentos de ajuste que a conclusão gerou. */
  ajustes?: { id: string; numero: string }[]
  linhas: LinhaDaContagem[]
}

/** Coleção `almox_pessoas`, com o id do colaborador. */
export interface TamanhosDaPessoa {
  id: string
  camisa?: string
  calca?: string
  calcado?: string
  colete?: string
  luva?: string
  genero?: string
}

/** Como quem recebe prova a entrega; "rosto" só pede o desenho quando o rosto não confere. */
export type AssinaturaNaEntrega = 'desenho' | 'rosto' | 'rosto-e-desenho'

export interface RegrasDaEntrega {
  assinaturaNaEntrega: AssinaturaNaEntrega
  rostoNaBaixaEAjuste: boolean
  fotoComprovacaoTipos: string[]
}
