/*
 * Small readers that turn pieces of Brazilian text into cents, ISO days and typed functions,
 * giving null when the text does not fit.
 */
import type { FuncaoDoCargo } from '@/cadastro/cargos/funcaoDoCargo'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'

const MESES_POR_EXTENSO: Readonly<Record<string, string>> = {
  janeiro: '01',
  fevereiro: '02',
  marco: '03',
  março: '03',
  abril: '04',
  maio: '05',
  junho: '06',
  julho: '07',
  agosto: '08',
  setembro: '09',
  outubro: '10',
  novembro: '11',
  dezembro: '12',
}

/**
 * Patterns ending in `$` need the whole name, so "vigilante" followed by an unknown word is not
 * typed as a plain `vigilante`.
 */
const FUNCOES_TIPADAS: readonly [RegExp, FuncaoDoCargo][] = [
  [/^(servente|auxiliar de servicos gerais|asg)$/, 'asg'],
  [/^porteiro\b/, 'porteiro'],
  [/^controladora? de acesso/, 'controladorAcesso'],
  [/^bombeiro civil/, 'bombeiroCivil'],
  [/^(vigilante lider|fiscal de posto|supervisor de posto)/, 'vigilanteLider'],
  [/^vigilante armado/, 'vigilanteArmado'],
  [/^vigilante$/, 'vigilante'],
]

/**
 * Takes the first value with two decimals and joins its digits, with no decimal arithmetic:
 * "1.234,56" gives 123456. "1.234" alone gives null.
 */
export function centavosDe(texto: string): number | null {
  const valor = /(?:\d{1,3}(?:\.\d{3})+|\d+),\d{2}/.exec(texto)?.[0]
  return valor ? Number(soDigitos(valor)) : null
}

export const DATA_POR_EXTENSO = /\b(\d{1,2}) ?[º°o]? de ([a-z]+) de (\d{4})/

export function dataPorExtenso(texto: string): Dia | null {
  const [, dia = '', mes = '', ano] = DATA_POR_EXTENSO.exec(normalizarTexto(texto).replace(/\s+/g, ' ')) ?? []
  // An unknown month or a missing date leaves "undefined" in the string, which is not an ISO day,
  // so the result is null.
  const data = `${ano}-${MESES_POR_EXTENSO[mes]}-${dia.padStart(2, '0')}`
  return ehDiaIso(data) ? data : null
}

export function funcaoTipadaDaTabela(cargo: string): FuncaoDoCargo | null {
  const nome = normalizarTexto(cargo).trim()
  return FUNCOES_TIPADAS.find(([padrao]) => padrao.test(nome))?.[1] ?? null
}
