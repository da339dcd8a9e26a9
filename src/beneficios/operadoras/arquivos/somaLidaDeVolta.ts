/*
 * Adds up the money in a finished file by reading its text again, so the total can be compared
 * with the order. Each fixed-column layout has its record type and positions written here,
 * independently of the writers; spreadsheets are read through their layout description. The answer
 * is in centavos, and a change of columns in a writer has to be repeated here.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { acharLayout, type LayoutDeArquivo } from '../planilhas/layouts'
import { linhasDoTexto } from './posicional'

/**
 * Positions count from 1 and include both ends, as in operator manuals: 23 to 30 reads eight
 * characters.
 */
const numeroEm = (linha: string, de: number, ate: number): number => Number(linha.slice(de - 1, ate))

function somaDaPlanilha(layout: LayoutDeArquivo | undefined, linhas: readonly string[]): number {
  const coluna = layout?.colunas.findIndex(({ campo }) => campo === 'valor') ?? -1
  // NaN equals nothing, itself included, so a file whose value column is unknown cannot pass for a
  // matching total.
  if (!layout || coluna < 0) return Number.NaN
  const { estilo, colunas, separador, formatoValor } = layout
  // Fixed-width columns start where the widths before them end: after widths 11 and 40, the value
  // begins at index 51.
  const inicio = colunas.slice(0, coluna).reduce((soma, { largura = 0 }) => soma + largura, 0)
  // The heading row is skipped because its text would turn the sum into NaN.
  return somaDe(linhas.slice(estilo === 'delimitado' && layout.cabecalho ? 1 : 0), linha => {
    const texto =
      estilo === 'posicional'
        ? linha.slice(inicio, inicio + (colunas[coluna]!.largura ?? 0))
        : (linha.split(separador)[coluna] ?? '0')
    if (formatoValor === 'centavos-zeros') return Number(texto)
    // "1.234,56" becomes "1234.56" and then 123456. Rounding is needed because 4.35 * 100 gives
    // 434.99999999999994 in floating point.
    return Math.round(
      Number(formatoValor === 'reais-virgula' ? texto.replaceAll('.', '').replace(',', '.') : texto) * 100,
    )
  })
}

/** Lê o texto pronto como a operadora o leria, sem nada de quem o escreveu. */
export function somaLidaDeVolta(
  layoutId: string,
  texto: string,
  { formatoValorAPB }: { formatoValorAPB?: string | null } = {},
): number {
  // Drops the empty item left after the final line break.
  const linhas = linhasDoTexto(texto).filter(Boolean)
  const doTipo = (tipo: string, posicao = 0) => linhas.filter(linha => linha.startsWith(tipo, posicao))
  switch (layoutId) {
    // The record type sits in the sixth and seventh characters here, after other data, hence the
    // offset of 5.
    case 'riocard':
      return somaDe(doTipo('02', 5), linha => numeroEm(linha, 23, 30))
    // The line holds quantity and unit price, not the total: 44 trips at 430 centavos give 18920.
    // With 'inteiro' the price is in whole reais, so 44 times 4 gives 176 and is multiplied by
    // 100.
    case 'apb':
      return (
        somaDe(doTipo('5'), linha => numeroEm(linha, 106, 119) * numeroEm(linha, 120, 133)) *
        (formatoValorAPB === 'inteiro' ? 100 : 1)
      )
    // The two factors are multiplied per line before adding, because the record has no line total
    // that is read here.
    case 'alelo':
      return somaDe(doTipo('3'), linha => numeroEm(linha, 87, 98) * numeroEm(linha, 99, 101))
    case 'vr':
      return somaDe(doTipo('60'), linha => numeroEm(linha, 71, 81))
    default:
      return somaDaPlanilha(acharLayout(layoutId), linhas)
  }
}

export const fraseDaSomaDiferente = (lida: number, doPedido: number): string =>
  `o arquivo, lido de volta, soma ${formatarCentavos(lida)} e o pedido ${formatarCentavos(doPedido)} — não entrego número diferente do aprovado.`
