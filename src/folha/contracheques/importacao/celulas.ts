/*
 * Turns raw cells into cents, ISO days and months. The readers accept the number a workbook stores
 * as well as the text a CSV carries. None of them throws: unreadable money becomes NaN, an
 * unreadable date an empty string. The month reader falls back on the day reader.
 */
import { type Dia, ehDiaIso, ehMes, type Mes, somarDias } from '@/data/calendario/dias'

/**
 * Tried before COM_PONTO, so "1.234" is 1234 reais, while "1.5" fits only the second pattern and
 * gives 150 cents.
 */
const A_BRASILEIRA = /^(\d{1,3}(?:\.\d{3})+|\d+)(?:,(\d{1,2}))?$/
const COM_PONTO = /^(\d+)\.(\d{1,2})$/

/** Nulo na célula vazia; NaN na que não se lê. Nada é arredondado: o número é o do arquivo. */
export function centavosDaPlanilha(celula: unknown): number | null {
  if (typeof celula === 'number') {
    const centavos = Math.round(celula * 100)
    // The tolerance absorbs binary noise only: 10.005 lies half a cent off and becomes NaN.
    return Math.abs(celula * 100 - centavos) <= 0.001 ? centavos : Number.NaN
  }
  const texto = String(celula ?? '')
    .replace(/\s/g, '')
    .replace(/^R\$/i, '')
  if (!texto) return null
  const semSinal = texto.replace(/^-(.*)$|^\((.*)\)$/, '$1$2')
  const [, reais, casas = ''] = A_BRASILEIRA.exec(semSinal) ?? COM_PONTO.exec(semSinal) ?? []
  if (!reais) return Number.NaN
  const centavos = Number(reais.replaceAll('.', '') + casas.padEnd(2, '0'))
  // Subtracting from 0 keeps "-0" from becoming negative zero.
  return semSinal === texto ? centavos : 0 - centavos
}

export function dataDaPlanilha(celula: unknown): Dia {
  if (typeof celula === 'number')
    return celula > 20_000 && celula < 80_000 ? somarDias('1899-12-30', Math.round(celula)) : ''
  const texto = String(celula ?? '').trim()
  const [, d, m, ano] = /^(\d{1,2})\/(\d{1,2})\/(\d{4})/.exec(texto) ?? []
  const dia = d && m ? `${ano}-${m.padStart(2, '0')}-${d.padStart(2, '0')}` : texto.slice(0, 10)
  return ehDiaIso(dia) && dia >= '1900' && dia < '2101' ? dia : ''
}

/** "10/2026", "2026-10" ou qualquer dia do mês. */
export function competenciaDaPlanilha(celula: unknown): Mes {
  const escrita = String(celula ?? '')
    .trim()
    .replace(/^(\d{1,2})\/(\d{4})$/, (_, mes, ano) => `${ano}-${mes.padStart(2, '0')}`)
  return ehMes(escrita) ? escrita : dataDaPlanilha(celula).slice(0, 7)
}
