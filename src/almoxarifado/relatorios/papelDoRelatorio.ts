/*
 * Builds the printable HTML of a warehouse report and opens it. papelDoRelatorio joins the
 * highlights, the explanation with its filters, the notes and the table, in that order, and hands
 * the body to montarPapel; abrirRelatorioDoAlmox passes the result to abrirPapel. The blocks are
 * plain strings, so cells, totals, paragraphs and footer are escaped here before they are joined.
 */
import { abrirPapel } from '@/data/papel/abrir'
import {
  classeDoAlinhamento,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pluralizar } from '@/data/texto/basico'
import type { ColunaDoRelatorio, NumeroDoResumo } from './modelo'

/** Com tantas colunas, a folha se deita. */
const COLUNAS_PARA_PAISAGEM = 8
/**
 * Only the first four summary numbers reach the paper, so their order in resumo decides which.
 */
const NUMEROS_NO_PAPEL = 4

export interface PapelDoRelatorioDoAlmox<L = unknown> {
  titulo: string
  tituloDoPapel?: string
  marca: MarcaDoPapel
  colunas: readonly ColunaDoRelatorio<L>[]
  linhas: readonly L[]
  resumo: readonly NumeroDoResumo[]
  explicacao: string
  filtros: readonly string[]
  notas: readonly string[]
  emitidoPor: string
}

const alinhamentoDe = ({ numero }: ColunaDoRelatorio) => (numero ? 'direita' : undefined)

function tabela<L>(colunas: readonly ColunaDoRelatorio<L>[], linhas: readonly L[]): string {
  // celula must return text already escaped, since it goes between the tags as it is.
  const fila = (celula: (coluna: ColunaDoRelatorio<L>, lugar: number) => string) =>
    `<tr>${colunas.map((coluna, i) => `<td${classeDoAlinhamento(alinhamentoDe(coluna as ColunaDoRelatorio))}>${celula(coluna, i)}</td>`).join('')}</tr>`
  // false when no column has a total, and then passed on as undefined so that there is no total
  // row. The first column reads "Total" unless it brings a total of its own.
  const total =
    colunas.some(coluna => coluna.total) &&
    fila((coluna, i) => `<b>${escaparHtml(coluna.total ?? (i === 0 ? 'Total' : ''))}</b>`)
  return tabelaDoPapel(
    colunas.map(coluna => ({
      cabecalho: coluna.titulo,
      alinhamento: alinhamentoDe(coluna as ColunaDoRelatorio),
      largura: coluna.larguraNoPapel,
    })),
    linhas.map(linha => fila(coluna => escaparHtml(coluna.texto(linha)))),
    total || undefined,
  )
}

export function papelDoRelatorio<L>(papel: PapelDoRelatorioDoAlmox<L>): string {
  const { colunas, linhas, resumo, explicacao, filtros, notas, emitidoPor } = papel
  const titulo = papel.tituloDoPapel ?? papel.titulo
  // An empty explanation and the false left by an empty filter list are both removed, so no blank
  // paragraph is printed.
  const sobre = [explicacao, filtros.length > 0 && `Filtros: ${filtros.join(' · ')}`].filter(Boolean)
  const paragrafos = (textos: readonly unknown[]) => textos.map(texto => `<p>${escaparHtml(texto)}</p>`).join('')
  // An empty report prints a note in place of the table. From eight columns on the orientation is
  // paisagem; with fewer it is left undefined for montarPapel.
  return montarPapel({
    relatorio: 'almox-relatorio',
    marca: papel.marca,
    titulo,
    identificacao: pluralizar(linhas.length, 'linha', 'linhas'),
    corpo: [
      destaquesDoPapel(resumo.slice(0, NUMEROS_NO_PAPEL).map(({ rotulo, valor }) => ({ rotulo, valor }))),
      secaoDoPapel('Sobre este relatório', paragrafos(sobre)),
      notas.length ? notaDoPapel(paragrafos(notas)) : '',
      linhas.length ? tabela(colunas, linhas) : notaDoPapel('Nenhuma linha neste recorte.'),
    ].join(''),
    rodape: escaparHtml(
      `Relatório do almoxarifado gerado pelo sistema${emitidoPor && ` por ${emitidoPor}`}. Reflete os lançamentos gravados até o momento da emissão.`,
    ),
    tituloJanela: titulo,
    densidade: densidadePelasLinhas(linhas.length),
    orientacao: colunas.length >= COLUNAS_PARA_PAISAGEM ? 'paisagem' : undefined,
  })
}

/** Responde o que dizer quando o papel não se abriu. */
export const abrirRelatorioDoAlmox = <L>(papel: PapelDoRelatorioDoAlmox<L>): string | null =>
  abrirPapel(papelDoRelatorio(papel), 'o relatório')
