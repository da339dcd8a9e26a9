/*
 * Describes each kind of payslip the central offers: its labels, where it comes from, the screen
 * behind it and, for the 13th, the instalment. The object's keys define the valid types, and both
 * the lookup table and the ordered list derive from it.
 */
import type { ParcelaDoDecimo } from '../../decimo/decimoFechado'
import type { TipoDeDocumentoDePagamento } from '../documento'

interface Definicao {
  rotulo: string
  /** Como se chama no lembrete: "o seu …". */
  oQue: string
  origem: string
  /** "central": o sistema o gera aqui. "importado": aqui só chega por arquivo. */
  situacao: 'central' | 'importado'
  tela: { rotulo: string; rota: string }
  /**
   * Its presence marks a type handled by year instead of by month, and says which closings to look
   * for.
   */
  parcela?: ParcelaDoDecimo
}

const PRE_FOLHA = { rotulo: 'Pré-folha', rota: '/app/prefolha' }
/**
 * Spread first in both instalments, which then add their own labels.
 */
const DO_DECIMO = { situacao: 'central', tela: { rotulo: '13º salário', rota: '/app/decimo-terceiro' } } as const

/**
 * `as const satisfies` checks each entry against `Definicao` without losing the literal keys that
 * `TipoDaCentral` needs.
 */
const TIPOS = {
  mensal: {
    rotulo: 'Folha mensal',
    oQue: 'contracheque',
    situacao: 'central',
    tela: PRE_FOLHA,
    origem: 'Do mês fechado, ou de um arquivo importado.',
  },
  complementar: {
    rotulo: 'Folha complementar',
    oQue: 'contracheque complementar',
    situacao: 'central',
    tela: PRE_FOLHA,
    origem: 'Das diferenças pagas depois do fechamento.',
  },
  decimo1: {
    ...DO_DECIMO,
    rotulo: '13º — 1ª parcela',
    oQue: 'recibo da 1ª parcela do 13º',
    parcela: 'primeira',
    origem: 'Da 1ª parcela fechada, ou de um arquivo importado.',
  },
  decimo2: {
    ...DO_DECIMO,
    rotulo: '13º — 2ª parcela',
    oQue: 'recibo do 13º',
    parcela: 'anual',
    origem: 'Do 13º completo fechado, ou de um arquivo importado.',
  },
  adiantamento: {
    rotulo: 'Adiantamento',
    oQue: 'recibo de adiantamento',
    situacao: 'importado',
    tela: PRE_FOLHA,
    origem: 'De um arquivo importado.',
  },
  ferias: {
    rotulo: 'Férias',
    oQue: 'recibo de férias',
    situacao: 'importado',
    tela: { rotulo: 'Férias', rota: '/app/ferias' },
    origem: 'De um arquivo importado.',
  },
} as const satisfies Partial<Record<TipoDeDocumentoDePagamento, Definicao>>

export type TipoDaCentral = keyof typeof TIPOS

/**
 * Typed as `Definicao` so `parcela` can be read from any type, being undefined where it isn't
 * declared.
 */
export const TIPOS_DA_CENTRAL: Record<TipoDaCentral, Definicao> = TIPOS
/**
 * Follows the order in which the entries are written above.
 */
export const LISTA_DE_TIPOS = Object.keys(TIPOS) as TipoDaCentral[]
