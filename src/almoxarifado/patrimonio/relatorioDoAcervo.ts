/*
 * Turns rows of raw values into the HTML of a printable report. celulaDoRelatorio gives each value
 * as plain text by its column's type, papelDoRelatorioDoAcervo escapes that text and wraps it in
 * table cells, and `pe` adds the row of totals. The assembled blocks go to montarPapel, and the
 * time of issue comes from the caller.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import {
  type ColunaDoPapel,
  classeDoAlinhamento,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'

export interface ColunaDoRelatorio extends Pick<ColunaDoPapel, 'alinhamento' | 'largura'> {
  chave: string
  titulo: string
  tipo?: 'dinheiro' | 'data' | 'texto'
}

export interface RelatorioDoAcervo {
  titulo: string
  colunas: readonly ColunaDoRelatorio[]
  linhas: readonly Readonly<Record<string, unknown>>[]
  /** Em centavos, pela chave da coluna. */
  totais: Readonly<Record<string, number>>
  destaques: readonly { rotulo: string; valor: string }[]
}

/**
 * Text that does not start with an ISO day comes back untouched. The time is shown only when there
 * is something after the tenth character and the whole text can be read as an instant; otherwise
 * the day alone is shown.
 */
function dataDaCelula(texto: string): string {
  const dia = texto.slice(0, 10)
  if (!ehDiaIso(dia)) return texto
  return texto.length > 10 && paraMs(texto) !== null ? dataHoraBr(texto) : diaBr(dia)
}

/**
 * Returns unescaped text, so whoever puts it in HTML must escape it. Zero is not empty and prints
 * as money, but a money column holding something other than a number comes out blank.
 */
export function celulaDoRelatorio(valor: unknown, { tipo }: Pick<ColunaDoRelatorio, 'tipo'>): string {
  if (valor === null || valor === undefined || valor === '') return ''
  if (tipo === 'dinheiro') return typeof valor === 'number' ? dinheiroDoPapel(valor) : ''
  return tipo === 'data' ? dataDaCelula(String(valor)) : String(valor)
}

const VAZIA = '<span style="color:#94a3b8">—</span>'
const quantasLinhas = (n: number): string => `${n} ${n === 1 ? 'linha' : 'linhas'}`

function pe({ colunas, linhas, totais }: RelatorioDoAcervo): string {
  const primeiraComTotal = colunas.findIndex(({ chave }) => Object.hasOwn(totais, chave))
  // Covers two cases: -1, when no column has a total, and 0, when there is no column left of the
  // first total to hold the line count. With five columns and the first total at index 3, the
  // count spans 3 and two cells follow.
  if (primeiraComTotal <= 0) return ''
  const celulas = colunas.slice(primeiraComTotal).map(({ chave, alinhamento }) => {
    const total = totais[chave]
    return `<td${classeDoAlinhamento(alinhamento)}>${total === undefined ? '' : dinheiroDoPapel(total)}</td>`
  })
  return `<tr><td colspan="${primeiraComTotal}">${quantasLinhas(linhas.length)}</td>${celulas.join('')}</tr>`
}

export interface EmissaoDoRelatorio {
  marca: MarcaDoPapel
  /** O que os filtros escolheram, por escrito. */
  recorte?: string
  agoraMs: number
}

export function papelDoRelatorioDoAcervo(
  relatorio: RelatorioDoAcervo,
  { marca, recorte, agoraMs }: EmissaoDoRelatorio,
): string {
  const { titulo, colunas, linhas, destaques } = relatorio
  // The dash replaces an empty cell after the escaping, since it is markup and would otherwise be
  // printed as text.
  const corpo = linhas.map(
    linha =>
      `<tr>${colunas
        .map(
          coluna =>
            `<td${classeDoAlinhamento(coluna.alinhamento)}>${escaparHtml(celulaDoRelatorio(linha[coluna.chave], coluna)) || VAZIA}</td>`,
        )
        .join('')}</tr>`,
  )
  // Spans the full width and stands in for the body when there are no rows.
  const vazio = `<tr><td colspan="${colunas.length}">Nada neste recorte.</td></tr>`
  return montarPapel({
    relatorio: 'relatorio-patrimonio',
    marca,
    titulo,
    identificacao: recorte || 'Acervo completo',
    selo: { texto: quantasLinhas(linhas.length) },
    corpo:
      destaquesDoPapel(destaques) +
      secaoDoPapel(
        titulo,
        tabelaDoPapel(
          colunas.map(coluna => ({ ...coluna, cabecalho: coluna.titulo })),
          corpo.length ? corpo : [vazio],
          pe(relatorio),
        ),
      ),
    densidade: densidadePelasLinhas(linhas.length),
    rodape: `Emitido em ${dataHoraBr(agoraMs)}.`,
    tituloJanela: `${titulo} — patrimônio`,
  })
}
