import type {
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  DocumentoParaGravar,
  EstadoDaRequisicao,
  LinhaDaContagem,
  LinhaDaRequisicao,
  RequisicaoDoAlmoxarifado,
} from '../tiposDoMaterial'

interface Numerado {
  id: string
  numero: string
}

export interface RequisicaoParaCriar
  extends Pick<RequisicaoDoAlmoxarifado, 'localId'>,
    Required<Pick<RequisicaoDoAlmoxarifado, 'motivo' | 'prioridade' | 'precisaEm' | 'observacao'>> {
  destino: DestinoDoAlmoxarifado
  linhas: Pick<LinhaDaRequisicao, 'itemId' | 'tamanho' | 'quantidade'>[]
}

export interface LinhaContada {
  itemId: string
  tamanho: string | null
  /** Nulo apaga o número. */
  contado: number | null
  /** Há quanto tempo se digitou, em milissegundos: o relógio do aparelho pode estar errado. */
  haMs?: number
}

/** Cada ação de `almoxarifadoAcao`, com o que pede e o que responde. */
export interface AcoesDoAlmoxarifado {
  documento: { pede: { documento: DocumentoParaGravar }; responde: DocumentoDoAlmoxarifado }
  /** Guarda inteiro, sem mexer no estoque, o que esperou num aparelho e quem o manda já não pode gravar. */
  porLancarGuardar: { pede: { documento: DocumentoParaGravar; feitoPorUid: string }; responde: { id: string } }
  porLancarLancar: { pede: { id: string }; responde: DocumentoDoAlmoxarifado }
  /** Não aconteceu: sai da lista, e fica guardado com o motivo. */
  porLancarNegar: { pede: { id: string; motivo: string }; responde: { id: string } }

  /** Responde o estorno, e não o estornado. */
  estornar: { pede: { documentoId: string; motivo: string }; responde: DocumentoDoAlmoxarifado }

  /** A mesma chave não cria outra: a resposta pode ter-se perdido. */
  requisicaoCriar: { pede: { requisicao: RequisicaoParaCriar; chave?: string }; responde: Numerado }
  requisicaoDecidir: {
    pede: {
      requisicaoId: string
      decisao: 'aprovar' | 'recusar'
      /** Por que se recusa. */
      observacao: string | null
      /** As que saem em quantidade diferente da pedida; 0 tira a linha. */
      aprovadas?: Pick<LinhaDaRequisicao, 'itemId' | 'tamanho' | 'quantidade'>[]
    }
    responde: { estado: EstadoDaRequisicao }
  }
  /** O que ainda falta entregar deixa de estar reservado. */
  requisicaoCancelar: { pede: { requisicaoId: string; motivo: string }; responde: { estado: EstadoDaRequisicao } }

  contagemAbrir: {
    /** Sem itens, conta-se o almoxarifado inteiro. `escopo` diz por escrito o que se conta. */
    pede: { localId: string; escopo: string; itemIds: string[] }
    responde: Numerado
  }
  /** Só as linhas que mudaram. Uma que a contagem não tinha entra nela. */
  contagemSalvar: { pede: { contagemId: string; linhas: LinhaContada[] }; responde: { contadas: number } }
  /** O que a conclusão ajustaria agora, só para quem a decide. */
  contagemDiferencas: { pede: { contagemId: string }; responde: { linhas: LinhaDaContagem[] } }
  /** Volta a receber números. */
  contagemDevolver: { pede: { contagemId: string }; responde: { numero: string } }
  contagemCancelar: { pede: { contagemId: string }; responde: { numero: string } }
  contagemConcluir: {
    /** O motivo é só de quem também contou. */
    pede: { contagemId: string; motivoDaPropriaContagem?: string }
    responde: { aguardandoAprovacao: boolean; ajustes: Numerado[]; diferencas: number }
  }

  migrarEstoqueAntigo: {
    pede: object
    responde: { itens: number; documentos: { numero: string }[]; naoTrazidos: { nome: string; motivo: string }[] }
  }
}

export type AcaoDoAlmoxarifado = keyof AcoesDoAlmoxarifado
