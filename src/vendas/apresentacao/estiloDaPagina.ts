/*
 * Builds the stylesheet that wraps the slides of an exported page, in three arrangements. On
 * screen the slides stand scaled down in a column. While the body carries `tk-apresentando`, the
 * bar and the column give way to a fixed stage. On paper each slide is zoomed to fill its sheet.
 * The print block comes last because its selector for the slide is the same as the one for the
 * column, so only the order lets it undo the screen's transform and margins.
 */
import { formatosDoDeck } from './formatos'
import type { ChaveDoFormato } from './tipos'

/** O slide ocupa a folha, menos um milésimo: um arredondamento a mais abriria outra página. */
function zoomDeImpressao(formato: ChaveDoFormato): string {
  const { w, h, mm } = formatosDoDeck[formato]
  // CSS fixes 96 pixels to the inch and an inch is 25.4 mm, so 297 mm come to about 1122.52px.
  const px = (milimetros: number) => (milimetros * 96) / 25.4
  // The tighter side decides, so neither overflows. For `tela`, 1122.52/1600 is 0.70157 and
  // 631.41/900 is 0.70156; the second wins and, less a thousandth, gives "0.70086".
  return (Math.min(px(mm[0]) / w, px(mm[1]) / h) * 0.999).toFixed(5)
}

/** Encolhido na tela, o slide devolve à pilha o espaço que já não toma. O Safari não encolhe com `zoom` as letras miúdas. */
function slideNaPilha(formato: ChaveDoFormato): string {
  const { w, h } = formatosDoDeck[formato]
  const zoom = 'var(--zoom-tela,.6)'
  // `transform` doesn't change the room an element takes in the layout, so a negative margin gives
  // it back: at .6 a side of 1600 yields 1600px*(.6 - 1) = -640px, leaving 960px.
  const sobra = (lado: number) => `calc(${lado}px*(${zoom} - 1))`
  // The origin at the top left corner leaves the spare room on the right and at the bottom, which
  // is where the two margins pull.
  return `transform:scale(${zoom});transform-origin:0 0;margin:0 ${sobra(w)} ${sobra(h)} 0`
}

/** Como o arquivo arruma os slides na tela, na apresentação e no papel. */
export const cssDaPagina = (formato: ChaveDoFormato): string => `
body{margin:0;background:#1f2328;font-family:var(--f-corpo)}
.tk-barra{position:sticky;top:0;z-index:50;display:flex;flex-wrap:wrap;align-items:center;gap:10px;padding:10px 24px;background:#14171b;color:#b6bec9;font:13px/1.4 system-ui,sans-serif}
.tk-barra button{font:inherit;font-weight:600;color:#f1f5f9;background:#2b313a;border:0;border-radius:8px;padding:9px 14px;cursor:pointer}
.tk-barra button:hover{background:#39414c}
.tk-barra button:focus-visible{outline:2px solid #a5b4fc;outline-offset:2px}
.tk-barra .tk-prim{background:#4f46e5;color:#fff}
.tk-barra .tk-prim:hover{background:#4338ca}
.tk-pilha{display:flex;flex-direction:column;align-items:center;gap:28px;padding:24px 0 60px}
.tk-pilha .tk-sl{${slideNaPilha(formato)};box-shadow:0 10px 40px rgba(0,0,0,.35)}
.tk-palco,.tk-notas,.tk-hud,.tk-sair{display:none}
.tk-apresentando{overflow:hidden;background:#000}
.tk-apresentando :is(.tk-barra,.tk-pilha){display:none}
.tk-apresentando .tk-palco{display:block;position:fixed;inset:0;overflow:hidden}
.tk-palco .tk-sl{position:absolute;left:50%;top:50%;transform-origin:center;box-shadow:none}
.tk-apresentando .tk-hud{display:flex;gap:18px;position:fixed;z-index:10;left:0;right:0;bottom:0;justify-content:center;padding:10px;font:13px/1.4 system-ui,sans-serif;color:#9aa4b2;opacity:0;transition:opacity .2s;pointer-events:none}
.tk-apresentando:hover .tk-hud{opacity:1}
.tk-apresentando.tk-com-notas .tk-notas{display:block;position:fixed;z-index:9;left:0;right:0;bottom:0;max-height:34%;overflow:auto;box-sizing:border-box;padding:22px 28px 44px;background:rgba(15,18,22,.9);color:#f1f5f9;font:18px/1.5 system-ui,sans-serif;white-space:pre-wrap}
@media (hover:none){
.tk-apresentando .tk-sair{display:block;position:fixed;z-index:11;top:10px;right:10px;width:44px;height:44px;border:0;border-radius:50%;background:rgba(15,18,22,.7);color:#f1f5f9;font:26px/1 system-ui,sans-serif}
}
@media (max-width:640px){
.tk-barra{padding:8px 12px;gap:8px}
.tk-barra span{display:none}
.tk-barra button{padding:8px 11px}
.tk-pilha{gap:14px;padding:14px 0 40px}
}
@media print{
body{background:#fff!important;overflow:visible!important}
:is(.tk-barra,.tk-palco,.tk-hud,.tk-notas,.tk-sair){display:none!important}
.tk-pilha{display:block!important;padding:0}
.tk-pilha .tk-sl{zoom:${zoomDeImpressao(formato)};transform:none;margin:0;box-shadow:none;break-after:page}
.tk-pilha .tk-sl:last-child{break-after:auto}
}`
