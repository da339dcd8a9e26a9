/*
 * Describes each operator (label, upload channel, tabs, transport cards served) and picks the
 * layout id of an order. For a 'VT' order, layoutDoPedido takes the operator whose `sistemas`
 * contains the order's `operadora`, or `apb` when none does; for other benefits it matches the id
 * in OPERADORAS_VR_VA and falls back to 'generico-vr'. The lists of codes and tabs are derived
 * from the object keys, so both follow the order in which the literals are written.
 */
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { OPERADORAS_VR_VA } from './fornecedoras'
import type { AbaDaOperadora, CodigoDaOperadora } from './tipos'

export const ABAS_DA_OPERADORA: Readonly<Record<AbaDaOperadora, string>> = {
  essencial: 'Essencial',
  entrega: 'Entrega',
  faturamento: 'Faturamento',
  homologacao: 'Homologação',
}

interface Operadora {
  nome: string
  resumo: string
  canal: string
  abas: readonly AbaDaOperadora[]
  /** Os cartões de transporte cuja recarga sai neste leiaute. */
  sistemas: readonly string[]
}

export const CANAL_DO_ARQUIVO = 'Arquivo enviado no portal'
export const CANAL_DA_PLANILHA = 'Planilha enviada no portal'

export const OPERADORAS: Readonly<Record<CodigoDaOperadora, Operadora>> = {
  vr: {
    nome: 'VR Benefícios',
    resumo: 'Vale-refeição e vale-alimentação',
    canal: CANAL_DO_ARQUIVO,
    abas: ['essencial', 'entrega', 'faturamento', 'homologacao'],
    sistemas: [],
  },
  riocard: {
    nome: 'RioCard',
    resumo: 'Vale-transporte no Riocard Mais',
    canal: CANAL_DO_ARQUIVO,
    abas: ['essencial', 'entrega', 'homologacao'],
    sistemas: ['riocard'],
  },
  jae: {
    nome: 'Jaé',
    resumo: 'Vale-transporte municipal do Rio',
    canal: CANAL_DA_PLANILHA,
    abas: ['essencial', 'homologacao'],
    sistemas: ['jae'],
  },
  apb: {
    nome: 'APB',
    resumo: 'Vale-transporte nos outros cartões',
    canal: CANAL_DO_ARQUIVO,
    abas: ['essencial', 'entrega', 'homologacao'],
    sistemas: ['outra'],
  },
  alelo: {
    nome: 'Alelo',
    resumo: 'Vale-transporte por intermediária',
    canal: CANAL_DO_ARQUIVO,
    abas: ['essencial', 'entrega', 'homologacao'],
    sistemas: [],
  },
}

/**
 * This order also settles which operator layoutDoPedido would find first if a card were listed
 * under two of them; as the table stands, no card is.
 */
export const CODIGOS_DAS_OPERADORAS = Object.keys(OPERADORAS) as CodigoDaOperadora[]
export const ORDEM_DAS_ABAS = Object.keys(ABAS_DA_OPERADORA) as AbaDaOperadora[]

/**
 * Takes the VT cards that no `sistemas` lists: 'jae' finds jae, while an unlisted card lands on
 * apb, just as 'outra' does.
 */
const LAYOUT_PADRAO_DO_VT: CodigoDaOperadora = 'apb'

/** No vale-transporte, a `operadora` do pedido é o cartão. */
export const layoutDoPedido = ({ beneficio, operadora }: Pick<CabecalhoDoPedido, 'beneficio' | 'operadora'>): string =>
  beneficio === 'VT'
    ? (CODIGOS_DAS_OPERADORAS.find(codigo => OPERADORAS[codigo].sistemas.includes(operadora)) ?? LAYOUT_PADRAO_DO_VT)
    : (OPERADORAS_VR_VA.find(({ id }) => id === operadora)?.layout ?? 'generico-vr')
