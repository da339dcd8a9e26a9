/*
 * Builds a complete, self-contained HTML page for a list to be printed and opens it. The caller
 * describes the paper as plain text: heading data, columns, rows, an optional total and signature
 * lines. Texts are escaped while the page is put together, so callers must pass them raw. The page
 * then calls the print dialog by itself once loaded.
 */
import { agoraEmMs } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { escaparHtml, partirPalavrasCompridas } from '@/data/papel/html'

/**
 * Cells match `colunas` by position, in `linhas` and in `total` alike, so adding a column means
 * adding a cell to each of them.
 */
export interface PapelDeLista {
  titulo: string
  identificacao: string
  nomeDoArquivo: string
  /**
   * An empty `valor` is printed as a dash.
   */
  dados: readonly { rotulo: string; valor: string }[]
  /**
   * `largura` is a CSS width, such as "20%"; without it the browser sizes the column.
   */
  colunas: readonly { titulo: string; direita?: boolean; largura?: string }[]
  linhas: readonly (readonly string[])[]
  /**
   * Null or absent leaves out the table footer altogether.
   */
  total?: readonly string[] | null
  observacao?: string
  rubricas: readonly string[]
}

/** A célula que se preenche à caneta. */
export const PARA_MARCAR = '[ ]'

/**
 * Kept inline so the page depends on no other file. The `break-inside` rules stop a row, the note
 * or the signatures from being split between two sheets.
 */
const ESTILO = `@page{size:A4;margin:8mm}
*{box-sizing:border-box}
body{margin:0;font:11.5px/1.4 system-ui,"Segoe UI",Roboto,Arial,sans-serif;color:#0f172a;-webkit-print-color-adjust:exact;print-color-adjust:exact}
header{display:flex;justify-content:space-between;align-items:flex-start;gap:16px;padding-bottom:8px;border-bottom:2px solid #0f172a}
h1{margin:0;font-size:17px;font-weight:600}
header p{margin:2px 0 0;color:#475569}
.numero{flex:none;max-width:50%;font-size:14px;font-variant-numeric:tabular-nums}
dl{display:grid;grid-template-columns:repeat(3,1fr);gap:8px 16px;margin:12px 0}
dt{font-size:9.5px;color:#64748b}
dd{margin:0;font-size:12px}
table{width:100%;border-collapse:collapse}
th{padding:4px 6px;border-bottom:1.5px solid #0f172a;font-size:9.5px;text-align:left}
td{padding:5px 6px;border-bottom:1px solid #e2e8f0}
tr{break-inside:avoid}
tfoot td{border-top:1.5px solid #0f172a;border-bottom:0;font-weight:600}
.direita{text-align:right;font-variant-numeric:tabular-nums}
.caixa{display:inline-block;width:13px;height:13px;border:1.2px solid #334155}
.observacao{margin-top:12px;padding:8px 10px;border:1px solid #cbd5e1;break-inside:avoid}
.rubricas{display:flex;gap:24px;margin-top:36px;break-inside:avoid}
.rubricas div{flex:1;padding-top:4px;border-top:1px solid #0f172a;font-size:10px;text-align:center}`

/**
 * Milliseconds from the page's load event to the print dialog.
 */
const ESPERA_MS = 250

export function htmlDoPapelDeLista(papel: PapelDeLista): string {
  const { titulo, identificacao, nomeDoArquivo, dados, colunas, linhas, total, observacao, rubricas } = papel
  // Serves body and footer rows. The marker must be the whole cell: "[ ]" becomes a box, while "[
  // ] ok" is printed as text. A cell beyond the last column is still written, without alignment.
  const fila = (celulas: readonly string[]) =>
    `<tr>${celulas
      .map((celula, i) => {
        const conteudo = celula === PARA_MARCAR ? '<span class="caixa"></span>' : escaparHtml(celula)
        return `<td${colunas[i]?.direita ? ' class="direita"' : ''}>${conteudo}</td>`
      })
      .join('')}</tr>`
  // Headings take alignment from the same `direita` flag as the cells, which keeps numbers under
  // their titles.
  const cabecalho = colunas.map(({ titulo: nome, direita, largura }) => {
    const estilo = largura ? ` style="width:${escaparHtml(largura)}"` : ''
    return `<th${direita ? ' class="direita"' : ''}${estilo}>${escaparHtml(nome)}</th>`
  })
  // Long words are split in the visible body alone; the style and the script stay outside that
  // call so their code is not altered. The title carries the file name because browsers usually
  // suggest it when the print is saved as PDF.
  return `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"/><title>${escaparHtml(nomeDoArquivo)}</title><style>${ESTILO}</style></head>
<body>${partirPalavrasCompridas(`<header><div><h1>${escaparHtml(titulo)}</h1><p>Emitido em ${dataHoraBr(agoraEmMs())}</p></div><div class="numero">${escaparHtml(identificacao)}</div></header>
<dl>${dados.map(({ rotulo, valor }) => `<div><dt>${escaparHtml(rotulo)}</dt><dd>${escaparHtml(valor || '—')}</dd></div>`).join('')}</dl>
<table><thead><tr>${cabecalho.join('')}</tr></thead><tbody>${linhas.map(fila).join('')}</tbody>${total ? `<tfoot>${fila(total)}</tfoot>` : ''}</table>
${observacao ? `<div class="observacao">${escaparHtml(observacao)}</div>` : ''}
<div class="rubricas">${rubricas.map(rotulo => `<div>${escaparHtml(rotulo)}</div>`).join('')}</div>`)}
<script>addEventListener('load', () => setTimeout(() => window.print(), ${ESPERA_MS}))</script></body></html>`
}

/** Uma lista para levar na mão, sem o cabeçalho da empresa. Responde o que dizer quando não se abriu. */
export const imprimirPapelDeLista = (papel: PapelDeLista): string | null =>
  abrirPapel(htmlDoPapelDeLista(papel), papel.nomeDoArquivo)
