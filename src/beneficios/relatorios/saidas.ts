/*
 * Writes a finished report as display text, CSV records and spreadsheet cells. All three start
 * from the same raw values, cents and tenths of a percent, and differ in how they scale and
 * punctuate them. The total row is built once by a shared function and then passes through the
 * same cell writers as ordinary rows.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import type { Celula } from '@/data/planilha/celula'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import type { ColunaDoRelatorio, LinhaDoRelatorio, RelatorioDeBeneficio, TipoDoValor, Valor } from './tipos'

/**
 * Formats the absolute value and puts the sign in front of everything, so −12_345 cents becomes
 * −R$ 123,45 with the minus before the currency symbol.
 */
const comMenos = (valor: Valor, escrever: (absoluto: number) => string) =>
  `${Number(valor) < 0 ? '−' : ''}${escrever(Math.abs(Number(valor)))}`

const FORMATOS: Record<TipoDoValor, (valor: Valor) => string> = {
  texto: String,
  numero: valor => Math.round(Number(valor)).toLocaleString('pt-BR'),
  centavos: valor => comMenos(valor, formatarCentavos),
  pct: valor => comMenos(valor, decimos => formatarPercentual(decimos / 10, 1)),
  data: valor => diaBr(valor) || String(valor),
  competencia: valor => mesBr(valor) || String(valor),
}

/**
 * Zero is not absent: it is written as a value, while null, undefined and '' leave the cell blank.
 */
const ausente = (valor: Valor) => valor === null || valor === undefined || valor === ''

export const formatarValor = (valor: Valor, tipo: TipoDoValor): string => (ausente(valor) ? '' : FORMATOS[tipo](valor))

export const ehNumerica = ({ tipo }: ColunaDoRelatorio): boolean => ['centavos', 'numero', 'pct'].includes(tipo)

export const destaquesEscritos = ({ destaques }: RelatorioDeBeneficio) =>
  destaques.map(({ rotulo, valor, tipo, apoio }) => ({ rotulo, apoio, valor: formatarValor(valor, tipo) }))

export function linhaDoTotal({ colunas, linhas, totais }: RelatorioDeBeneficio): LinhaDoRelatorio | undefined {
  if (!totais || !linhas.length || !colunas.some(({ soma }) => soma)) return undefined
  // The label takes the first column that is not summed, so it cannot overwrite a total.
  return { ...totais, [colunas.find(({ soma }) => !soma)?.chave ?? '']: 'Total' }
}

export function linhasDoCsv(relatorio: RelatorioDeBeneficio): Record<string, string>[] {
  const total = linhaDoTotal(relatorio)
  function celula(linha: LinhaDoRelatorio, { chave, tipo, soma }: ColunaDoRelatorio): string {
    const valor = linha[chave]
    // Compares by identity, which works because `concat` appends the very same object. Without
    // this exit, the label 'Total' in a percentage column would come out as NaN.
    if (linha === total && !soma) return String(valor ?? '')
    if (tipo === 'centavos') return centavosParaCsv(valor)
    if (tipo === 'pct' && !ausente(valor)) return (Number(valor) / 10).toFixed(1).replace('.', ',')
    return formatarValor(valor, tipo)
  }
  // Titles become the record's keys, so two columns of one report need different titles or the
  // later would replace the earlier.
  const titulo = ({ titulo, tipo }: ColunaDoRelatorio) => (tipo === 'pct' ? `${titulo} (%)` : titulo)
  return relatorio.linhas
    .concat(total ?? [])
    .map(linha => Object.fromEntries(relatorio.colunas.map(coluna => [titulo(coluna), celula(linha, coluna)])))
}

const NA_PLANILHA: Partial<Record<TipoDoValor, { unidade: string; divisor: number }>> = {
  centavos: { unidade: ' (R$)', divisor: 100 },
  pct: { unidade: ' (%)', divisor: 10 },
  numero: { unidade: '', divisor: 1 },
}

export function linhasDaPlanilha(relatorio: RelatorioDeBeneficio): Celula[][] {
  const { colunas, linhas } = relatorio
  const celulas = (linha: LinhaDoRelatorio) =>
    colunas.map(({ chave, tipo }) => {
      const valor = linha[chave]
      const numerica = NA_PLANILHA[tipo]
      // Numbers stay numeric so the spreadsheet can calculate with them: 35_000 cents become 350
      // and 350 tenths become 35. Blanks and other types go in as text.
      return numerica && typeof valor === 'number' ? valor / numerica.divisor : formatarValor(valor, tipo)
    })
  return [
    colunas.map(({ titulo, tipo }) => titulo + (NA_PLANILHA[tipo]?.unidade ?? '')),
    ...linhas.concat(linhaDoTotal(relatorio) ?? []).map(celulas),
  ]
}

/**
 * Width follows the title within 10 to 48: a title of 4 characters gets 10, one of 20 gets 22.
 */
export const colunasDaPlanilha = ({ colunas }: RelatorioDeBeneficio) =>
  colunas.map(({ titulo, tipo }) => ({
    largura: Math.min(48, Math.max(10, titulo.length + 2)),
    ...(tipo === 'centavos' && { formato: '#,##0.00' }),
  }))
