import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { valorNoDia } from '../retencoes/parametrosLegais'

/** "071002" é "07.10.02". */
export const formatarCodigoNacional = (cTribNac: string): string => cTribNac.replace(/^(\d\d)(\d\d)(\d\d)$/, '$1.$2.$3')

export const ehCodigoMunicipal = (codigo: unknown): codigo is string =>
  typeof codigo === 'string' && /^(?!000)\d{3}$/.test(codigo)

/** Vazio passa: o município pode não pedir código. */
export const conferirCodigoMunicipal = (texto: string): string | null =>
  !texto.trim() || ehCodigoMunicipal(texto.trim()) ? null : 'O código municipal tem 3 números e não pode ser 000.'

export const serieDaDps = (texto: unknown): string | undefined => /^\d{1,5}$/.exec(String(texto ?? '').trim())?.[0]

/** Arredondada, porque em ponto flutuante 2,0001 − 2 já dá menos que um décimo de milésimo. */
export const mesmaAliquota = (a: number | null, b: number | null): boolean =>
  a !== null && b !== null && Math.round(Math.abs(a - b) * 1e8) < 1e4

/** Nulo quando a base legal não responde por aquele dia. */
export function faixaLegalDoIss(dia: Dia, baseLegal: BaseParaCalculo): { minimaPct: number; maximaPct: number } | null {
  const [minima, maxima] = ['iss.aliquota.minima', 'iss.aliquota.maxima'].map(chave =>
    valorNoDia(chave, dia, baseLegal),
  )
  if (typeof minima !== 'number' || typeof maxima !== 'number') return null
  return { minimaPct: minima / 10_000, maximaPct: maxima / 10_000 }
}

export function issForaDaFaixa(pct: number | null, dia: Dia, baseLegal: BaseParaCalculo): boolean {
  const faixa = faixaLegalDoIss(dia, baseLegal)
  return pct !== null && faixa !== null && (pct < faixa.minimaPct || pct > faixa.maximaPct)
}
