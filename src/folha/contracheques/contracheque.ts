import type { Instante } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'
import type { DocumentoDePagamento, TipoDeDocumentoDePagamento } from './documento'

export const COLECAO_CONTRACHEQUES = 'contracheques'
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
  atualizadoEm?: Instante
}

const limpo = (id: unknown): string => String(id ?? '').replace(/[^A-Za-z\d-]/g, '')

export const idDoContracheque = (empresaId: unknown, competencia: unknown, tipo: unknown, funcionarioId: unknown) =>
  `${limpo(empresaId)}_${competencia}_${tipo}_${limpo(funcionarioId)}`

export const origemCongelada = (origem: unknown): boolean => origem === 'congelado' || origem === 'importado'

export const semLogoDaEmpresa = (documento: DocumentoDePagamento): DocumentoDePagamento => ({
  ...documento,
  empresa: { ...documento.empresa, logo: null },
})
