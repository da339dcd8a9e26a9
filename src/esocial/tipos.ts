import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { Mes } from '@/data/calendario/dias'

export type AmbienteDoEvento = Exclude<AmbienteDoEsocial, 'desligado'>

export type SituacaoDoEventoEsocial =
  | 'rascunho'
  | 'aguardando_dependencia'
  | 'na_fila'
  | 'enviado'
  | 'aceito'
  | 'rejeitado'
  | 'descartado'
  | 'substituido'
  | 'excluido'
  | 'cancelado'

export type OperacaoDeTabela = 'inclusao' | 'alteracao' | 'exclusao'

/** 1 tabelas, 2 não periódicos, 3 periódicos: um lote leva um grupo só. */
export type GrupoDoEvento = 1 | 2 | 3

/** De quem ou de que trata o evento: "empresa", "pessoa", "rubrica", "lotacao" ou "mes". */
export interface ReferenciaDoEvento {
  tipo?: string
  funcionarioId?: string
  /** Só os dígitos. */
  cpf?: string
  matricula?: string | null
  /** Num afastamento, termina em "/afast:{origem}:{id}". */
  fato?: string
  codRubr?: string
  codLotacao?: string
  /** Numa exclusão, o evento que ela apaga. */
  eventoExcluidoId?: string
  codigoExcluido?: string
}

/** O que deu causa ao evento: um atestado, umas férias, o termo de uma rescisão. */
export interface OrigemDoEvento {
  tipo?: string
  grupoId?: string
  feriasId?: string
  dtAlteracao?: string
  [campo: string]: unknown
}

/** Num evento aceito é um aviso; num rejeitado, o motivo. "MONTAGEM" e "CONVIVENCIA" são códigos nossos. */
export interface OcorrenciaDoEvento {
  codigo: string
  descricao: string
  localizacao?: string | null
  traducao?: string | null
  /** 1 erro, 2 aviso. */
  tipo?: number
}

/** Os dados de que sai o XML; cada código tem os seus. */
export interface EntradaDoEvento {
  tpEvento?: string
  dtAlteracao?: string
  [campo: string]: unknown
}

/** Coleção `esocial_eventos`: um documento por versão de cada evento. Só o servidor a grava. */
export interface EventoEsocial<Entrada = EntradaDoEvento> {
  id: string
  /** "S-2200". */
  codigo: string
  situacao: SituacaoDoEventoEsocial
  ambiente?: AmbienteDoEvento
  empresaId?: string
  competencia?: Mes
  referencia?: ReferenciaDoEvento
  rotulo?: string
  entrada?: Entrada
  origem?: OrigemDoEvento | null
  /** A corrente: todas as versões do mesmo fato, na mesma empresa e no mesmo ambiente. */
  chave?: string
  versao?: number
  operacao?: 'original' | 'retificacao' | OperacaoDeTabela
  /** A versão aceita que esta vem substituir. */
  substitui?: { eventoId: string; recibo: string } | null
  /** Os eventos que têm de ser aceitos antes deste. */
  dependeDe?: string[]
  /** O que a montagem pediu para conferir. */
  avisos?: PendenciaDoEvento[]
  /** A exclusão também cancela a contratação. */
  cancelaContratacao?: boolean
  /** Por que foi descartado ou cancelado; numa exclusão, por que se exclui. */
  motivo?: string
  /** O Id de 36 posições; sem ele, o evento ainda será assinado. */
  idEvento?: string | null
  loteId?: string | null
  protocolo?: string | null
  recibo?: string
  ocorrencias?: OcorrenciaDoEvento[]
  /** As falhas passageiras até aqui. */
  tentativas?: number
  proximaTentativaEm?: string | null
  ultimoErro?: string | null
  /** Não se sabe se o governo o recebeu. */
  emDuvida?: boolean
  /** A ficha mudou depois de o evento sair daqui. */
  fichaMudou?: boolean
  criadoEm?: string
  aprovadoEm?: string
  aprovadoPorNome?: string
  aceitoEm?: string
  demo?: boolean
}

export type SituacaoDoLote = 'montado' | 'enviando' | 'enviado' | 'processado' | 'rejeitado' | 'falhou'

/** Coleção `esocial_lotes`. */
export interface LoteEsocial {
  id: string
  empresaId: string
  ambiente: AmbienteDoEvento
  grupo: GrupoDoEvento
  /** Os ids dos eventos que leva. */
  eventos: string[]
  situacao: SituacaoDoLote
  protocolo?: string | null
  resposta?: { codigo: string; descricao: string } | null
  criadoEm: string
  enviadoEm?: string | null
  processadoEm?: string | null
  /** Antes disto não se pergunta de novo pelo resultado. */
  proximaConsultaEm?: string | null
  /** As consultas seguidas que ficaram sem resposta. */
  falhas?: number
}

/** Coleção `esocial_totalizadores`: só os que valem. Os de um evento retificado ou excluído saem. */
export interface TotalizadorDoEsocial {
  id: string
  /** "S-5001". */
  codigo: string
  empresaId: string
  ambiente: AmbienteDoEvento
  /** O mês, ou o ano do 13º. */
  competencia: string
  /** O evento que o fez voltar. */
  eventoId: string
  funcionarioId?: string
  cpf?: string
  /** Em centavos; o que não se pôde ler fica de fora. */
  valores: Record<string, number>
  recebidoEm: string
}

/** Coleção `esocial_trilha`: quem pediu o quê ao eSocial. */
export interface PassoDaTrilhaDoEsocial {
  id: string
  empresaId: string
  acao: string
  texto: string
  porUid: string
  porNome: string
  em: string
}
