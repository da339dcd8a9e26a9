/**
 * Holds the stylesheet of the printed and on-screen payslip, and builds its page setup from the
 * colours and the orientation. Fixed rules refer to `--cor`, `--sobre`, `--largura` and
 * `--altura`, which `estiloDoContracheque` defines on `body`. The `cabem-N` and `apertada` classes
 * shrink the font together with `--vao` and `--celula`, so gaps and cell padding tighten with the
 * text. In print, a sheet gives up its own width, padding and shadow, since the page margin takes
 * over, and each sheet after the first starts a new page.
 */
const BLOCOS = `
*{box-sizing:border-box}
body{margin:0;background:#eef2f7;color:#0f172a;font:10pt/1.35 system-ui,"Segoe UI",Roboto,Arial,sans-serif;font-variant-numeric:tabular-nums;-webkit-print-color-adjust:exact;print-color-adjust:exact}
p,h1,h2{margin:0}
h1{font-size:1.7em}
small{color:#64748b;font-size:.82em}
em{padding:0 .35em;border-radius:.3em;background:#f1f5f9;color:#475569;font-size:.82em;font-style:normal}
.folha{display:flex;flex-direction:column;box-sizing:content-box;width:var(--largura);min-height:var(--altura);margin:4mm auto;padding:8mm 10mm;background:#fff;box-shadow:0 1px 6px rgb(15 23 42/.18)}
article{display:flex;flex-direction:column;gap:var(--vao,1em);overflow-wrap:break-word}
.cabem-1>article{flex:1}
.cabem-2{font-size:8pt;--vao:.6em;--celula:.15em}
.cabem-3{font-size:6.5pt;--vao:.45em;--celula:.08em}
.cabem-1.apertada{font-size:8.5pt;--vao:.7em;--celula:.2em}
.cabem-2.apertada{font-size:6.8pt;--vao:.45em;--celula:.08em}
.cabem-3.apertada{font-size:5.6pt;--vao:.3em;--celula:0}
.cabem-2>article{min-height:calc(var(--altura)/2 - 4mm);break-inside:avoid}
.cabem-3>article{min-height:calc(var(--altura)/3 - 5mm);break-inside:avoid}
.corte{height:0;margin:3mm 0;border-top:1px dashed #94a3b8;color:#64748b;font-size:6pt;text-align:center}
.corte span{position:relative;top:-.8em;padding:0 .6em;background:#fff}
.topo{display:flex;justify-content:space-between;gap:2em;padding-bottom:.6em;border-bottom:2px solid var(--cor)}
.marca{display:flex;align-items:center;gap:.9em;min-width:0}
.marca img{max-width:11em;max-height:3.6em;object-fit:contain}
.empresa>*,td small,.linha small,.recebe>*,.fatos>div>*{display:block}
.empresa b{font-size:1.2em;line-height:1.2}
.topo .titulo{flex:none;max-width:52%;text-align:right}
.fatos{display:flex;flex-wrap:wrap;gap:.4em 1.8em;padding:.5em .7em;border:1px solid #cbd5e1;border-radius:.35em;break-inside:avoid}
.fatos span{color:#64748b;font-size:.78em}
.fatos b{font-weight:600}
.bases,.totais{flex-wrap:nowrap;gap:.6em;text-align:right}
.bases>div,.totais>div{flex:1 1 0}
.totais{background:#f8fafc}
.totais>div:last-child b{font-size:1.3em;font-weight:800;line-height:1.1}
table{width:100%;border-collapse:collapse}
tr{break-inside:avoid}
th,td{padding:var(--celula,.35em) .6em;text-align:left;vertical-align:top}
th{border-bottom:1px solid var(--cor);background:#f1f5f9;font-size:.86em}
td{border-bottom:1px solid #e2e8f0}
.num{text-align:right}
td.num:nth-last-child(-n+2){white-space:nowrap}
.com-total tbody tr:last-child{font-weight:700}
.protocolo td{height:11mm;vertical-align:bottom}
.protocolo th:last-child{width:34%}
.anual{font-size:.8em}
.lados{display:grid;grid-template-columns:1fr 1fr;gap:1.2em;align-items:start}
.nota{padding:.5em .8em;border-left:3px solid var(--cor);background:#f8fafc;font-size:.92em}
.recibo,.fecho,.recebido{break-inside:avoid}
.recebido{padding:.6em .8em;border:1px solid #334155;border-radius:.35em}
.fecho{display:flex;flex-direction:column;gap:var(--vao,1em)}
.assinatura{display:flex;align-items:flex-end;gap:2.5em;margin-top:2.6em}
.risco{flex:1;border-top:1px solid #334155;font-size:.86em;text-align:center}
.digital{display:grid;place-items:end center;width:24mm;height:28mm;border:1px solid #334155;color:#64748b;font-size:.75em}
.autenticidade{display:flex;align-items:center;gap:1em;font-size:.86em}
.autenticidade img{width:6.5em;height:6.5em}
.faixa{display:flex;align-items:center;justify-content:space-between;gap:1.5em;padding:1em 1.2em;border-radius:.6em;background:var(--cor);color:var(--sobre)}
.faixa small{color:inherit}
.titulo+.recebe{text-align:right}
.recebe b{font-size:2em;line-height:1.15}
.em-linha,.legenda{display:flex;flex-wrap:wrap;gap:.2em 1.4em}
.barra{display:flex;height:1.3em;margin-bottom:.5em;overflow:hidden;border:1px solid #64748b;border-radius:.3em}
.legenda{font-size:.86em}
.legenda i{display:inline-block;width:.9em;height:.9em;margin-right:.4em;border:1px solid #64748b;vertical-align:-.1em}
.pe{display:flex;justify-content:space-between;gap:0 2em;margin-top:auto;padding-top:.5em;border-top:1px solid #e2e8f0}
.linha,summary{display:flex;justify-content:space-between;gap:1em;padding:.35em .7em}
.linha b,summary b{white-space:nowrap}
.linha b{font-weight:500}
.quadro{border:1px solid #94a3b8;break-inside:avoid}
.quadro h2{padding:.3em .7em;background:#f1f5f9;font-size:.92em}
.quadro p{padding:.35em .7em}
.sem-borda{justify-content:space-between;border:0}
.celular{box-sizing:border-box;gap:12px;width:auto;max-width:420px;min-height:0;margin:0 auto;padding:16px;font-size:14px}
.celular .pe{flex-direction:column}
details{border:1px solid #e2e8f0;border-radius:.6em}
summary{padding:.8em .7em;font-weight:700;cursor:pointer}
details .linha{border-top:1px solid #f1f5f9}
@media print{
body{background:none}
.folha{width:auto;margin:0 auto;padding:0;box-shadow:none}
.celular{padding:16px}
.folha~.folha{break-before:page}
}`

/** A altura tem um milímetro a menos que a área impressa: um arredondamento abriria uma página em branco. */
export function estiloDoContracheque(cor: string, corDoTexto: string, paisagem: boolean): string {
  // A4 is 210 by 297 mm and the margins take 8 mm above and below and 10 mm at each side. Upright,
  // that leaves 190 by 281, hence 280; on its side, 277 by 194, hence 193. Upright with two
  // documents to a sheet, each is at least 280/2 − 4 = 136 mm high, so both take 272 and the cut
  // line's 6 mm of margins still fit. With three, 88.3 each makes 265, plus 12 mm for two cuts.
  // Changing the margins means redoing these numbers.
  const [largura, altura] = paisagem ? [277, 193] : [190, 280]
  // The margins written here must agree with the sizes above. Both colours go into the CSS
  // unchanged, so they have to be valid colour values. The variables reach every sheet by
  // inheritance from `body`; a `.folha` placed outside it, or under a rule that redefines them,
  // would take other sizes.
  return `@page{size:A4${paisagem ? ' landscape' : ''};margin:8mm 10mm}
body{--cor:${cor};--sobre:${corDoTexto};--largura:${largura}mm;--altura:${altura}mm}${BLOCOS}`
}
