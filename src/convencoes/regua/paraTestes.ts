/*
 * Builds small unions, instruments and rule switches with fixed values, so that a caller states
 * just the fields its case depends on. `acordo` starts from `convencao`, and both take their
 * versions from `versoes`. Whatever comes in `resto` is spread last and wins over the defaults.
 */
import type { Clausulas, Instrumento, Sindicato, VersaoDoInstrumento } from '../instrumentos'

const sindicato = (id: string, cnpj: string, ...municipios: string[]): Sindicato => ({
  id,
  nome: id,
  cnpj,
  tipo: 'laboral',
  categoria: 'Vigilância patrimonial',
  base: { uf: 'RJ', municipios },
})

/**
 * With no municipality listed, `estado` covers the whole state of RJ, while `cidade` is limited to
 * NITEROI.
 */
export const SINDICATOS = [sindicato('estado', '11222333000181'), sindicato('cidade', '123', 'NITEROI')]

export const versoes = (clausulas: Clausulas = {}, resto: Partial<VersaoDoInstrumento> = {}): VersaoDoInstrumento[] => [
  { id: 'v', vigenteDe: '2026-01-01', vigenteAte: '2026-12-31', situacao: 'ativa', clausulas, ...resto },
]

/** Dos vigilantes do estado, anexada à empresa "e1". */
export const convencao = (id: string, resto: Partial<Instrumento> = {}): Instrumento => ({
  id,
  nome: id,
  tipo: 'CCT',
  categoria: 'vigilancia patrimonial',
  sindicatoLaboralId: 'estado',
  dataBaseMes: 3,
  anexos: [{ empresaId: 'e1', instrumentoId: id, preponderante: true, justificativa: 'é o grosso', em: '' }],
  versoes: versoes(),
  ...resto,
})

export const acordo = (id: string, ...versao: Parameters<typeof versoes>): Instrumento =>
  convencao(id, { tipo: 'ACT', anexos: [], empresaIds: ['e1'], versoes: versoes(...versao) })

const EM_JANEIRO = '2026-01-10T12:00:00.000Z'

/**
 * The main switch is on even with no argument; each name passed adds one rule, switched on at the
 * same instant.
 */
export const ligadas = (...regras: string[]) => ({
  enquadramentoSindical: {
    chaveLigadaEm: EM_JANEIRO,
    ...Object.fromEntries(regras.map(regra => [regra, { ligadaEm: EM_JANEIRO }])),
  },
})
