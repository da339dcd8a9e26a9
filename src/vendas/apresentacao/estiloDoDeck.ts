/*
 * Holds the CSS of the slides as two strings: one that every place showing a slide needs, and one
 * with the outlines, cursors and click rules of the editor. The exported page takes only the
 * first; the studio installs both, followed by the layouts' own CSS. Colours, fonts and radii come
 * from custom properties, so the same rules serve any theme. Many overrides for `.tk-escuro` and
 * `.tk-f-a4Retrato` have the same specificity as the rule they change and win only by coming
 * later, so moving rules around can silently change the look.
 */
import { CHAVES_DOS_FORMATOS, formatosDoDeck } from './formatos'

/**
 * Side padding of the slide's content in pixels, for the wide formats and for the upright one. The
 * body and the footer both read it, so the footer's edges stay in line with the text; changing the
 * number in just one of those rules would break that. A slide 1600 wide keeps 1600 - 2*110 =
 * 1380px for its content, and the upright one, 1131 wide, keeps 1131 - 2*88 = 955px. The `--rec-*`
 * properties add to these distances when something takes up an edge of the slide, and count as 0px
 * when unset.
 */
const LARGURA_DO_LADO = { deitado: 110, emPe: 88 }

/**
 * One sizing rule per format, such as `.tk-f-tela{width:1600px;height:900px}`, so a format added
 * to the table gets its size here by itself. The class is made from the format's key, and the
 * rules for `.tk-f-a4Retrato` further down spell that key out: renaming it in the table would
 * leave them matching nothing. The size is always the full one; whoever shows the slide smaller
 * scales it from outside, as the thumbnail and the page's column do, so lengths in the slide's CSS
 * can be written for the full size.
 */
const tamanhos = CHAVES_DOS_FORMATOS.map(
  formato => `.tk-f-${formato}{width:${formatosDoDeck[formato].w}px;height:${formatosDoDeck[formato].h}px}`,
).join('\n')

/** O que todo slide precisa, onde quer que se mostre. */
export const cssDoDeck = `
.tk-deck{-webkit-print-color-adjust:exact;print-color-adjust:exact}
.tk-sl,.tk-sl *{box-sizing:border-box}
.tk-sl{position:relative;overflow:hidden;flex-shrink:0;color:var(--texto);font-family:var(--f-corpo);font-size:26px;line-height:1.45;text-align:left;overflow-wrap:break-word}
${tamanhos}
.tk-escuro{color:#f8fafc}
.tk-miolo{position:absolute;z-index:3;top:var(--rec-t,0px);right:var(--rec-d,0px);bottom:var(--rec-b,0px);left:var(--rec-e,0px);padding:96px ${LARGURA_DO_LADO.deitado}px 110px;display:flex;flex-direction:column}
.tk-f-a4Retrato .tk-miolo{padding:110px ${LARGURA_DO_LADO.emPe}px 120px}
.tk-sl :is(h1,h2,h3){margin:0;font-family:var(--f-tit);font-weight:var(--peso-tit);letter-spacing:-.01em;line-height:1.1}
.tk-sl :is(p,figure,blockquote){margin:0}
.tk-sl :is(ul,ol){margin:0;padding:0;list-style:none}
.tk-sl :is(b,strong){font-weight:700}
.tk-sl img{max-width:none}
.tk-sl .tk-tit{position:relative;font-size:60px;line-height:1.08;letter-spacing:-.015em;margin-bottom:30px}
.tk-f-a4Retrato .tk-tit{font-size:52px}
.tk-sl .tk-sub{font-size:28px;color:var(--texto2)}
.tk-sl :is(.tk-texto2,.tk-t2){color:var(--texto2)}
.tk-escuro :is(.tk-sub,.tk-texto2,.tk-t2){color:rgba(248,250,252,.8)}
.tk-sl .tk-rotulo{font-size:18px;font-weight:600;letter-spacing:.08em;text-transform:uppercase;color:var(--prim)}
.tk-sl .tk-cartao{background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio);padding:32px}
.tk-escuro .tk-cartao{background:rgba(255,255,255,.09);border-color:rgba(255,255,255,.2)}
.tk-sl .tk-ico{display:inline-flex;align-items:center;justify-content:center;flex-shrink:0;color:var(--prim)}
.tk-sl .tk-ico svg{display:block;width:100%;height:100%}
.tk-sl :is(.tk-img,.tk-img-vazia){overflow:hidden;border-radius:var(--raio)}
.tk-sl .tk-img img{display:block;width:100%;height:100%}
.tk-sl .tk-img-vazia{display:flex;align-items:center;justify-content:center;padding:12px;border:2px dashed var(--borda);background:repeating-linear-gradient(45deg,transparent 0 14px,color-mix(in srgb,var(--borda) 45%,transparent) 14px 28px)}
.tk-sl .tk-num{font-family:var(--f-tit);font-weight:800;letter-spacing:-.03em;line-height:1;color:var(--prim);font-variant-numeric:tabular-nums;overflow-wrap:normal}
.tk-escuro :is(.tk-rotulo,.tk-ico,.tk-num){color:var(--prim-escuro)}
.tk-sl .tk-tabela{width:100%;border-collapse:collapse;font-size:22px}
.tk-sl .tk-tabela th{padding:0 14px 12px;font-size:17px;font-weight:600;letter-spacing:.05em;text-transform:uppercase;text-align:left;color:var(--texto2);border-bottom:2px solid var(--texto)}
.tk-sl .tk-tabela td{padding:14px;border-bottom:1px solid var(--borda);vertical-align:top}
.tk-sl .tk-tabela tfoot td{font-weight:700;border-top:2px solid var(--texto);border-bottom:0}
.tk-sl .tk-tabela :is(th,td):first-child{padding-left:0}
.tk-sl .tk-tabela :is(th,td):last-child{padding-right:0}
.tk-sl .tk-tabela .tk-dir{text-align:right;font-variant-numeric:tabular-nums}
.tk-sl .tk-tabela .tk-cen{text-align:center;font-variant-numeric:tabular-nums}
.tk-escuro .tk-tabela th{color:rgba(248,250,252,.8);border-color:rgba(248,250,252,.8)}
.tk-escuro .tk-tabela td{border-color:rgba(248,250,252,.2)}
.tk-escuro .tk-tabela tfoot td{border-color:rgba(248,250,252,.8)}
.tk-encolhido{position:relative;flex:1;min-height:0}
.tk-encolhido>*{position:absolute;top:0;left:0;width:calc(100%/var(--escala));height:calc(100%/var(--escala));transform:scale(var(--escala));transform-origin:0 0}
.tk-livre-texto{width:100%;height:100%;overflow:hidden;line-height:1.25}
.tk-rodape{position:absolute;z-index:5;height:36px;bottom:calc(36px + var(--rec-b,0px));left:calc(${LARGURA_DO_LADO.deitado}px + var(--rec-e,0px));right:calc(${LARGURA_DO_LADO.deitado}px + var(--rec-d,0px));display:flex;align-items:center;justify-content:space-between;gap:24px;font-size:16px;color:var(--texto2)}
.tk-f-a4Retrato .tk-rodape{left:calc(${LARGURA_DO_LADO.emPe}px + var(--rec-e,0px));right:calc(${LARGURA_DO_LADO.emPe}px + var(--rec-d,0px))}
.tk-rodape img{max-height:32px;max-width:180px;object-fit:contain}
.tk-rod-texto{flex:1;min-width:0;text-align:center}
.tk-rod-num{font-variant-numeric:tabular-nums}
.tk-escuro .tk-rodape{color:rgba(248,250,252,.6)}
.tk-desconhecido{margin:auto;text-align:center;font-size:28px;color:#dc2626}
.ti-sublinhado .tk-tit::after{content:"";display:block;width:84px;height:6px;border-radius:3px;margin-top:22px;background:var(--prim)}
.ti-sublinhado .tk-escuro .tk-tit::after{background:var(--prim-escuro)}
.ti-barraLateral .tk-tit{padding-left:30px}
.ti-barraLateral .tk-tit::before{content:"";position:absolute;left:0;top:.08em;bottom:.08em;width:8px;border-radius:4px;background:var(--prim)}
.ti-barraLateral .tk-escuro .tk-tit::before{background:var(--prim-escuro)}
.ti-barraTopo .tk-sl:not(.tk-escuro)::before{content:"";position:absolute;z-index:1;top:0;left:0;right:0;height:14px;background:var(--prim)}
.ti-bloco .tk-tit{align-self:flex-start;width:fit-content;background:var(--prim);color:var(--sobre-prim);padding:10px 26px 14px;border-radius:calc(var(--raio)/2)}`

/** O que só a folha do estúdio usa: os espaços que se clicam e o que transborda. */
export const cssDoEditor = `
.tk-espaco{cursor:text;outline:2px dashed transparent;outline-offset:6px;transition:outline-color .12s}
.tk-espaco:hover{outline-color:color-mix(in srgb,var(--prim) 45%,transparent)}
.tk-espaco.tk-ativo{outline-color:var(--prim)}
.tk-escuro .tk-espaco:hover{outline-color:rgba(255,255,255,.45)}
.tk-escuro .tk-espaco.tk-ativo{outline-color:#fff}
.tk-espaco-lista{cursor:pointer}
.tk-dica{opacity:.5;font-style:italic}
.tk-img-vazia .tk-dica{font:italic 500 22px/1.3 var(--f-corpo);letter-spacing:normal;text-transform:none;text-align:center;overflow-wrap:anywhere}
.tk-sl .tk-transborda{outline:3px dashed #dc2626;outline-offset:4px}
[data-slide]{user-select:none}
[data-slide] [contenteditable=true]{user-select:text}
[data-slide] :is(.tk-miolo,.tk-miolo *,.tk-moldura,.tk-moldura *){pointer-events:none}
[data-slide] .tk-miolo :is([data-espaco],[data-espaco] *){pointer-events:auto}
[data-livre]{cursor:move}`
