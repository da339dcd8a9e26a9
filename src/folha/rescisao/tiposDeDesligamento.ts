/*
 * Sets, for each way a contract can end, what the settlement owes: notice, 13th, proportional
 * vacation, FGTS fine and withdrawal, and unemployment insurance. The label table is the root: its
 * keys form the type, and the rule table must cover that same type. Each rule starts from one of
 * two base objects and overrides only what differs. The fine percentages are read from the data
 * base once, when the module loads.
 */
import { valorDaBase } from '@/data/base/consulta'

/**
 * A key added here widens the type, and the rule table then stops compiling until it has an entry
 * for it.
 */
export const ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO = {
  'sem-justa-causa': 'Dispensa sem justa causa',
  'pedido-demissao': 'Pedido de demissão',
  'justa-causa': 'Dispensa por justa causa',
  acordo: 'Acordo entre as partes (art. 484-A)',
  'termino-experiencia': 'Término do contrato de experiência',
  'rescisao-indireta': 'Rescisão indireta (art. 483)',
  'culpa-reciproca': 'Culpa recíproca (art. 484)',
  'experiencia-antecipada-empregador': 'Experiência cortada pela empresa (art. 479)',
  'experiencia-antecipada-empregado': 'Experiência cortada pelo empregado (art. 480)',
  'morte-do-empregado': 'Falecimento do empregado',
} as const

export type TipoDeDesligamento = keyof typeof ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO

/**
 * Object.keys returns plain strings, hence the cast. The order is the one in which the labels are
 * written.
 */
export const TIPOS_DE_DESLIGAMENTO = Object.keys(ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO) as TipoDeDesligamento[]

/**
 * Chosen by hand: a new type does not enter this list by itself.
 */
export const TIPOS_PRINCIPAIS_DE_DESLIGAMENTO: readonly TipoDeDesligamento[] = [
  'sem-justa-causa',
  'pedido-demissao',
  'acordo',
  'justa-causa',
  'termino-experiencia',
]

export interface RegraDoDesligamento {
  /** Quem deve o aviso prévio. */
  aviso: 'empresa' | 'empregado' | 'nenhum'
  /**
   * From 0 to 1, and 0 in the rules where nobody owes notice. On a resignation the 1 is owed by
   * the employee.
   */
  fracaoAviso: number
  fracao13: number
  fracaoFeriasProp: number
  /**
   * In the unit the data base uses, not a fraction like the fields above.
   */
  multaPct: number
  saqueFgts: 'integral' | 'ate-80' | 'nenhum'
  seguroDesemprego: boolean
  direito: string
}

const multas = valorDaBase('folha.fgts.multa_rescisoria')
/**
 * A value that is not numeric would become NaN here, with no error, and pass into each rule that
 * uses the fine, including the half in the agreement.
 */
const MULTA = Number(multas.semJustaCausa)
const MULTA_DA_CULPA_RECIPROCA = Number(multas.culpaReciprocaOuForcaMaior)

/**
 * Has no right text, so each rule must bring its own. The const assertion keeps the literals
 * narrow enough for the unions of the rule type.
 */
const SEM_AVISO = {
  aviso: 'nenhum',
  fracaoAviso: 0,
  fracao13: 1,
  fracaoFeriasProp: 1,
  multaPct: 0,
  saqueFgts: 'integral',
  seguroDesemprego: false,
} as const
/**
 * The later keys win over the spread, so the order matters here and in the table below.
 */
const DISPENSA = { ...SEM_AVISO, aviso: 'empresa', fracaoAviso: 1, multaPct: MULTA, seguroDesemprego: true } as const

export const REGRAS_DOS_TIPOS_DE_DESLIGAMENTO: Readonly<Record<TipoDeDesligamento, RegraDoDesligamento>> = {
  'sem-justa-causa': { ...DISPENSA, direito: 'Saque integral do FGTS e entrada no seguro-desemprego.' },
  'pedido-demissao': {
    ...SEM_AVISO,
    aviso: 'empregado',
    fracaoAviso: 1,
    saqueFgts: 'nenhum',
    direito: 'Não há saque do FGTS nem seguro-desemprego.',
  },
  'justa-causa': {
    ...SEM_AVISO,
    fracao13: 0,
    fracaoFeriasProp: 0,
    saqueFgts: 'nenhum',
    direito: 'Justa causa: sem saque do FGTS, sem multa e sem seguro-desemprego.',
  },
  acordo: {
    ...DISPENSA,
    fracaoAviso: 0.5,
    multaPct: MULTA / 2,
    saqueFgts: 'ate-80',
    seguroDesemprego: false,
    direito: 'Saque de até 80% do FGTS. Não dá direito ao seguro-desemprego (art. 484-A §2º).',
  },
  'termino-experiencia': {
    ...SEM_AVISO,
    direito: 'Saque do FGTS pelo término do contrato. Sem multa e sem aviso prévio.',
  },
  'rescisao-indireta': {
    ...DISPENSA,
    direito:
      'Mesmas verbas da dispensa sem justa causa (art. 483 da CLT), inclusive saque do FGTS, multa de 40% e seguro-desemprego. O reconhecimento costuma vir da Justiça — o acerto aqui é a projeção do custo.',
  },
  'culpa-reciproca': {
    ...DISPENSA,
    fracaoAviso: 0.5,
    fracao13: 0.5,
    fracaoFeriasProp: 0.5,
    multaPct: MULTA_DA_CULPA_RECIPROCA,
    seguroDesemprego: false,
    direito:
      'Culpa recíproca (art. 484 + Súmula 14 do TST): aviso, 13º e férias proporcionais pela metade e multa de 20%. Sem seguro-desemprego.',
  },
  'experiencia-antecipada-empregador': {
    ...SEM_AVISO,
    multaPct: MULTA,
    seguroDesemprego: true,
    direito: 'Saque do FGTS com multa de 40% e indenização do art. 479 (metade da remuneração dos dias que faltavam).',
  },
  'experiencia-antecipada-empregado': {
    ...SEM_AVISO,
    saqueFgts: 'nenhum',
    direito: 'Sem saque do FGTS e sem seguro-desemprego. A indenização do art. 480 é limitada ao valor do art. 479.',
  },
  'morte-do-empregado': {
    ...SEM_AVISO,
    direito:
      'As verbas e o FGTS vão aos dependentes habilitados na Previdência, independentemente de inventário (Lei 6.858/80). Sem aviso e sem multa.',
  },
}

/**
 * Goes by the prefix of the key, so a new type that begins the same way would count too.
 */
export const cortaAExperiencia = (tipo: TipoDeDesligamento): boolean => tipo.startsWith('experiencia-antecipada')
