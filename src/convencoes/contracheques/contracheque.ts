import type { Instante } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'
import type { DocumentoDePagamento, TipoDeDocumentoDePagamento } from './documento'

export const COLECAO_CONTRACHEQUES = 'contracheques'
export const COLECAO_ADESOES_CONTRACHEQUE = 'contracheques_adesao'
export const COLECAO_PORTAL_MARCAS = 'portal_marcas'

/** Quantos modelos próprios um ambiente pode ter. */
export const LIMITE_DE_MODELOS = 20

/** O que o colaborador recebe: um por empresa, competência, tipo e pessoa. */
export interface Contracheque {
  id: string
  funcionarioId: string
  empresaId: string
  competencia: Mes
  tipo: TipoDeDocumentoDePagamento
  /** Sem o logo, que fica uma vez só em `portal_marcas`. */
  documento: DocumentoDePagamento
  hash: string
  publicadoEm: Instante
  publicadoPor: string
  ciencia: { uid: string; em: Instante; hash: string } | null
  abertoEm: Instante | null
}

export interface MarcaDoPortal {
  /** O da empresa. */
  id: string
  nome: string
  logoDataUrl: string | null
  cor: string | null
}

export const VERSAO_DO_TERMO_DE_ADESAO = 'v2-2026-11'

export const TEXTO_DO_TERMO_DE_ADESAO =
  'Concordo em receber meus contracheques, recibos e demais documentos do contrato de trabalho pelo aplicativo ou pelo Portal do Colaborador, em formato eletrônico, e reconheço como minha a ciência que eu der aqui, registrada com o meu acesso, a data e a hora. Posso pedir a via em papel ao Departamento Pessoal a qualquer momento.'

/** Existir já é a concordância; o id é o `uid`. */
export interface AdesaoAoContracheque {
  id: string
  uid: string
  funcionarioId: string
  versao: string
  em: Instante
}

const limpo = (id: unknown): string => String(id ?? '').replace(/[^A-Za-z\d-]/g, '')

export const idDoContracheque = (empresaId: unknown, competencia: unknown, tipo: unknown, funcionarioId: unknown) =>
  `${limpo(empresaId)}_${competencia}_${tipo}_${limpo(funcionarioId)}`

export const origemCongelada = (origem: unknown): boolean => origem === 'congelado' || origem === 'importado'

export const semLogoDaEmpresa = (documento: DocumentoDePagamento): DocumentoDePagamento => ({
  ...documento,
  empresa: { ...documento.empresa, logo: null },
})
