/**
 * Adds a style block for screens up to 820px wide to a paper's HTML, undoing fixed widths and
 * letting tables and boxes wrap.
 */
const TELA_ESTREITA = `<style data-portal-tela-estreita>@media (max-width: 820px) {
.folha { width: auto !important; min-height: 0 !important; margin: 0 !important; padding: 12px !important; box-shadow: none !important }
section { padding-left: 12px !important; padding-right: 12px !important; margin-left: 0 !important; margin-right: 0 !important }
section section { padding-left: 0 !important; padding-right: 0 !important }
table th, table td, .esp-dados th, .esp-dados td { white-space: normal !important; overflow-wrap: anywhere }
.dados th, .dados td { padding-left: 2px !important; padding-right: 2px !important }
.dados th { font-size: 6pt }
.resumo, .celulas, .esp-kpis { flex-wrap: wrap !important }
.celulas { flex-basis: 100% !important }
.celulas > div { flex: 1 0 30% !important; overflow-wrap: break-word }
}</style>`

/** Um papel feito para A4 cabe no celular sem se ler de lado. */
export function comEstiloDeTelaEstreita(html: string): string {
  // Inserting before the last closing body tag puts these rules after styles that come earlier in
  // the page. That matters for those without !important, such as the 6pt header size, where the
  // later of two equal rules wins.
  const fim = html.lastIndexOf('</body>')
  // HTML with no such tag, such as a fragment, gets the block at its end.
  return fim < 0 ? html + TELA_ESTREITA : html.slice(0, fim) + TELA_ESTREITA + html.slice(fim)
}
