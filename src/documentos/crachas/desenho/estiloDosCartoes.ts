import { ALTURA_DA_LINHA } from './ajustarTexto'

/** Um cartão desenhado, no estúdio e no papel. Tudo se mede em `--u`, um centésimo da altura dele. */
export const estiloDosCartoes = `
.cracha{position:relative;flex:none;overflow:hidden;background:#fff;color:#0f172a;line-height:${ALTURA_DA_LINHA};text-rendering:geometricPrecision;-webkit-print-color-adjust:exact;print-color-adjust:exact}
.cracha.com-corte{outline:.1mm dashed #94a3b8}
.cracha *{box-sizing:border-box}
.cracha .arte{position:absolute;inset:0}
.cracha [data-el]{position:absolute;overflow:hidden}
.cracha [data-el].solto{overflow:visible}
.cracha img,.cracha .figura{display:block;width:100%;height:100%;max-width:none;object-fit:cover;background:center/cover no-repeat}
.cracha .inteira{object-fit:contain;background-size:contain}
.cracha svg{display:block;width:100%;height:100%;overflow:visible}
.cracha .letras{display:flex;align-items:center;overflow:visible}
.cracha .letras>span{min-width:0;white-space:nowrap}
.cracha .letras.linhas>span{white-space:pre-line;overflow-wrap:anywhere}
.cracha .letras.duas>span{white-space:pre}
.cracha .assina{display:flex;flex-direction:column;justify-content:flex-end;align-items:stretch;text-align:center}
.cracha .assina .rubrica{flex:1;min-height:0}
.cracha .assina .risco{border-top:calc(var(--u)*.25) solid;margin-top:calc(var(--u)*.2)}
.cracha .assina div{white-space:nowrap}
.cracha .vago{display:flex;align-items:center;justify-content:center;width:100%;height:100%;text-align:center;color:#475569;background:#e2e8f0b3}
.cracha .sem-valor>span{opacity:.62}
.cracha .vazio{outline:calc(var(--u)*.3) dashed #b45309;color:#92400e!important;background:#fef3c7!important}
.cracha .qr{position:relative}
.cracha .qr small{position:absolute;inset:auto 0 0;background:#ffffffd9;color:#334155;text-align:center}
`
