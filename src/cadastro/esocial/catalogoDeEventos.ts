/*
 * Describes the eSocial events as data: what each is called, its XML element, and how it may be
 * corrected, excluded and dated. Shared profiles hold the traits common to a family, and each
 * catalogue line joins a name and an element to one of them. The event code type and the list of
 * codes are both derived from the catalogue, so a new line there extends them too. The totalizers
 * and the closing steps stand apart as constant lists.
 */
import type { GrupoDoEvento } from '@/esocial/tipos'

export interface LinhaDoCatalogo {
  nome: string
  /** O elemento do evento no XML, que também dá nome ao esquema. */
  raiz: string
  grupo: GrupoDoEvento
  familia: 'tabela' | 'vinculo' | 'folha' | 'fechamento' | 'exclusao'
  retificavel: boolean
  excluivelPorS3000: boolean
  porTrabalhador: boolean
  prazoNaBase: boolean
}

/**
 * What lines of one family share; nome and raiz are left to each line.
 */
type Jeito = Omit<LinhaDoCatalogo, 'nome' | 'raiz'>

/**
 * The base for tables, closings and exclusions: none of them can be rectified, excluded through
 * S-3000 or tied to one worker.
 */
const DEFINITIVO = { retificavel: false, excluivelPorS3000: false, porTrabalhador: false }
const DO_TRABALHADOR = { retificavel: true, excluivelPorS3000: true, porTrabalhador: true }
const TABELA: Jeito = { ...DEFINITIVO, grupo: 1, familia: 'tabela', prazoNaBase: false }
const VINCULO: Jeito = { ...DO_TRABALHADOR, grupo: 2, familia: 'vinculo', prazoNaBase: true }
const FOLHA: Jeito = { ...DO_TRABALHADOR, grupo: 3, familia: 'folha', prazoNaBase: true }
const FECHAMENTO: Jeito = { ...DEFINITIVO, grupo: 3, familia: 'fechamento', prazoNaBase: true }
const EXCLUSAO: Jeito = { ...DEFINITIVO, grupo: 2, familia: 'exclusao', prazoNaBase: false }

/**
 * Freezes the line itself, since the freeze around the catalogue is shallow and would leave the
 * lines writable.
 */
const linha = (nome: string, raiz: string, jeito: Jeito): LinhaDoCatalogo => Object.freeze({ nome, raiz, ...jeito })

/**
 * Two lines depart from their profile by overriding a trait after the spread: S-1280 is 'folha'
 * but not per worker, and S-1298 is 'fechamento' with prazoNaBase false.
 */
export const CATALOGO_DE_EVENTOS = Object.freeze({
  'S-1000': linha('Empregador', 'evtInfoEmpregador', TABELA),
  'S-1005': linha('Estabelecimento', 'evtTabEstab', TABELA),
  'S-1010': linha('Rubrica', 'evtTabRubrica', TABELA),
  'S-1020': linha('Lotação tributária', 'evtTabLotacao', TABELA),
  'S-1200': linha('Remuneração do mês', 'evtRemun', FOLHA),
  'S-1210': linha('Pagamentos do mês', 'evtPgtos', FOLHA),
  'S-1280': linha('Informações complementares', 'evtInfoComplPer', { ...FOLHA, porTrabalhador: false }),
  'S-1298': linha('Reabertura do mês', 'evtReabreEvPer', { ...FECHAMENTO, prazoNaBase: false }),
  'S-1299': linha('Fechamento do mês', 'evtFechaEvPer', FECHAMENTO),
  'S-2190': linha('Admissão preliminar', 'evtAdmPrelim', VINCULO),
  'S-2200': linha('Admissão', 'evtAdmissao', VINCULO),
  'S-2205': linha('Mudança de dados pessoais', 'evtAltCadastral', VINCULO),
  'S-2206': linha('Mudança de contrato', 'evtAltContratual', VINCULO),
  'S-2230': linha('Afastamento', 'evtAfastTemp', VINCULO),
  'S-2298': linha('Reintegração', 'evtReintegr', VINCULO),
  'S-2299': linha('Desligamento', 'evtDeslig', VINCULO),
  'S-3000': linha('Exclusão', 'evtExclusao', EXCLUSAO),
})

export type CodigoDeEvento = keyof typeof CATALOGO_DE_EVENTOS

/**
 * Keeps the order in which the catalogue is written, because none of the keys is an integer.
 */
export const CODIGOS_DE_EVENTO = Object.keys(CATALOGO_DE_EVENTOS) as CodigoDeEvento[]

/**
 * Object.hasOwn keeps inherited keys out: 'toString' gives undefined, not a function posing as a
 * line.
 */
export const doCatalogo = (codigo: string): LinhaDoCatalogo | undefined =>
  Object.hasOwn(CATALOGO_DE_EVENTOS, codigo) ? CATALOGO_DE_EVENTOS[codigo as CodigoDeEvento] : undefined

/**
 * origem names the events each total comes from. It may hold a code with no line in the catalogue,
 * such as S-2399, for which doCatalogo gives undefined.
 */
export const TOTALIZADORES_DO_ESOCIAL = {
  'S-5001': {
    nome: 'Contribuição previdenciária por trabalhador',
    raiz: 'evtBasesTrab',
    origem: ['S-1200', 'S-2299', 'S-2399'],
  },
  'S-5002': { nome: 'Imposto de renda por trabalhador', raiz: 'evtIrrfBenef', origem: ['S-1210'] },
  'S-5003': { nome: 'FGTS por trabalhador', raiz: 'evtBasesFGTS', origem: ['S-1200', 'S-2299', 'S-2399'] },
  'S-5011': { nome: 'Contribuição previdenciária da empresa (consolidada)', raiz: 'evtCS', origem: ['S-1299'] },
  'S-5012': { nome: 'Imposto de renda da empresa (consolidado)', raiz: 'evtIrrf', origem: ['S-1299'] },
  'S-5013': { nome: 'FGTS da empresa (consolidado)', raiz: 'evtFGTS', origem: ['S-1299'] },
} as const

export const PASSOS_DO_FECHAMENTO_ESOCIAL = [
  'folha_conferida',
  'folha_fechada',
  'cadastros_em_dia',
  'remuneracoes_enviadas',
  'pagamentos_enviados',
  'conferencia_trabalhador',
  'fechamento_enviado',
  'conferencia_empresa',
  'guias',
] as const
