/*
 * Builds, as plain strings, the CSS that gives a paper its look on screen and in print.
 * `montarPapel` joins the font rule, the page rule and the layout style into one sheet, and the
 * classes used here are the ones its HTML carries. The fixed blocks read the brand colours from
 * custom properties that `estiloDoLayout` sets on `body`, so one text serves any brand. A
 * watermark has to go through `marcaQueCabe` before its style is written, because the style uses
 * the size as it comes. Colours and fonts are also written as they come, so they must already be
 * valid CSS values.
 */
import { larguraDoTexto } from '../ui/graficos/medidas'
import {
  type DesenhoDoLayout,
  FONTE_DO_PAPEL,
  FONTES_DO_LAYOUT,
  type MarcaDagua,
  type Numeracao,
  type TemaDoLayout,
} from './desenho'

/** Servido com o sistema: só o papel que usa a fonte a busca. */
export const ENDERECO_DA_FONTE = '/fontes/papel.woff2'

/**
 * The weight range declares one variable file for everything from 200 to 800. Without it the
 * browser would take the file as a single weight and thicken the 700 and 800 text artificially.
 */
export const fonteEmbutida = (endereco: string): string =>
  `@font-face{font-family:'${FONTE_DO_PAPEL}';font-weight:200 800;font-style:normal;src:url("${endereco}") format("woff2")}`

/**
 * The tables keyed by this type, here and in `montarPapel`, make the compiler ask for an entry for
 * a new value, but the comparisons with 'paisagem' do not: they would treat it as portrait.
 */
export type Orientacao = 'retrato' | 'paisagem'

/**
 * The inner double quotes belong to the CSS, which joins literal text and counters: the first
 * format prints "Página 2 de 5". The browser fills the counters while paginating, so `pages` is
 * the total of the whole print job, including papers stitched together.
 */
const CONTEUDO_DA_NUMERACAO: Record<Numeracao['formato'], string> = {
  'pagina-x-de-y': '"Página " counter(page) " de " counter(pages)',
  'x-de-y': 'counter(page) " de " counter(pages)',
  'pagina-x': '"Página " counter(page)',
}
/**
 * These are the names of CSS page margin boxes; `regraDaPagina` puts the @ before them.
 */
const CANTO_DA_NUMERACAO: Record<Numeracao['posicao'], string> = {
  esquerda: 'bottom-left',
  centro: 'bottom-center',
  direita: 'bottom-right',
}

/**
 * The margins here and the measures in `FOLHA` must change together. A4 is 210 by 297 mm, so 8 mm
 * above and below and 10 mm at each side leave 190 by 281 mm in portrait and 277 by 194 mm in
 * landscape, exactly the `--largura` and `--altura` set there.
 */
export function regraDaPagina(
  orientacao: Orientacao = 'retrato',
  numeracao: Numeracao | null = null,
  fonte = FONTES_DO_LAYOUT.sistema.pilha as string,
): string {
  // The number lives in the bottom margin of the page, so it takes no height from the body or the
  // footer. Margin boxes do not inherit from `body`, which is why the font is spelled out here.
  const numero = numeracao?.ativo
    ? `@${CANTO_DA_NUMERACAO[numeracao.posicao]}{content:${CONTEUDO_DA_NUMERACAO[numeracao.formato]};font:7pt ${fonte};color:#64748b;vertical-align:top;padding-top:.3mm;white-space:nowrap}`
    : ''
  return `@page{size:A4${orientacao === 'paisagem' ? ' landscape' : ''};margin:8mm 10mm;${numero}}`
}

/*
 * A folha tem na tela a largura da área impressa mais as margens. Na impressão quem dá as margens é a regra da página, e
 * o quadro toma a altura dela: assim as assinaturas e o rodapé ficam no pé também num papel curto. Um milímetro a menos,
 * para que um arredondamento não abra uma página em branco. Num papel comprido o corpo não pode ter altura mínima: o
 * navegador a conta sem os cabeçalhos que repete, e o fim do corpo passaria por cima do rodapé.
 * Impressa, a linha do corpo toma a altura que sobra no quadro: se a pedisse inteira, o Firefox somava-lhe o cabeçalho e o
 * rodapé, e abria outra folha.
 */
const FOLHA = `
*{box-sizing:border-box}
html{-webkit-text-size-adjust:100%}
body{margin:0;background:#eef2f7;line-height:1.4;font-size:var(--letra);-webkit-print-color-adjust:exact;print-color-adjust:exact}
.confortavel{--letra:10pt;--celula:1.5mm;--vao:4.5mm}
.media{--letra:9pt;--celula:1.1mm;--vao:3.4mm}
.compacta{--letra:8pt;--celula:.7mm;--vao:2.4mm}
.folha{--largura:190mm;--altura:281mm;position:relative;box-sizing:content-box;width:var(--largura);min-height:var(--altura);margin:6mm auto;padding:8mm 10mm;background:#fff;box-shadow:0 1px 6px rgb(15 23 42/.18)}
[data-orientacao=paisagem] .folha{--largura:277mm;--altura:194mm}
.quadro{width:100%;height:var(--altura);border-collapse:collapse;border-spacing:0;table-layout:fixed}
.quadro>*>tr>td{height:auto;padding:0;border:0;background:none;color:inherit;font:inherit;font-variant-numeric:inherit;text-align:inherit;vertical-align:top}
.quadro>thead>tr>td{padding-bottom:4mm}
.quadro>tbody,.quadro>tbody>tr,.quadro>tbody>tr>td{height:100%;break-inside:auto}
.quadro>tfoot>tr>td{vertical-align:bottom}
.corpo{display:flex;flex-direction:column;min-height:100%}
.corpo>*{flex:none}
.corpo>.assinaturas:not(.assinaturas~*),.corpo>.lugares-assin{margin-top:auto}
.rodape-papel,.reserva-rodape{display:none}
.marca-dagua{position:fixed;top:50%;left:50%;z-index:50;font-weight:800;letter-spacing:.06em;line-height:1;white-space:nowrap;pointer-events:none}
.marca-dagua~.marca-dagua{display:none}
@media print{
body{background:none}
.folha{width:auto;min-height:0;margin:0;padding:0;box-shadow:none}
.folha~.folha{break-before:page}
.quadro{height:calc(var(--altura) - 1mm)}
.quadro>tbody,.quadro>tbody>tr,.quadro>tbody>tr>td{height:auto}
.quadro>thead{display:table-header-group}
.corpo{min-height:0}
.cabe .corpo{min-height:100%}
.quadro.topo-uma-vez>thead{display:table-row-group}
.quadro>tfoot{display:table-footer-group}
.rodape-tela{display:none}
.reserva-rodape{display:block;visibility:hidden}
.rodape-papel{display:block;position:fixed;right:0;bottom:0;left:0}
.rodape-papel~.rodape-papel{display:none}
.costurado .rodape-tela{display:block}
.costurado .rodape-papel,.costurado .reserva-rodape{display:none}
}`

/**
 * Dresses the markup of `topoPadrao`. The label colours are only a fallback: `htmlDaEtiqueta`
 * writes its own inline when the label brings a valid colour. `.rodape` also serves papers with a
 * drawn layout, so this block is needed even without the system header.
 */
const CABECALHO = `
.topo{display:flex;justify-content:space-between;align-items:flex-start;gap:8mm;padding-bottom:3mm;border-bottom:.5mm solid var(--marca)}
.marca{display:flex;flex:1;align-items:center;gap:3.5mm;min-width:0}
.marca img{flex:none;max-width:42mm;max-height:15mm;object-fit:contain}
.nome{font-size:12pt;font-weight:700;line-height:1.2}
.sub{margin-top:.6mm;color:#64748b;font-size:7.5pt;line-height:1.35}
.doc{max-width:55%;text-align:right}
.rot{color:#475569;font-size:8.5pt}
.num{font-size:14pt;font-weight:700;line-height:1.25}
.selo{display:inline-block;margin-top:1mm;padding:.5mm 2.4mm;border-radius:20px;background:#e2e8f0;color:#334155;font-size:6.5pt;font-weight:800;letter-spacing:.1em;text-transform:uppercase}
.rodape{margin-top:3mm;padding-top:1.6mm;border-top:.2mm solid #cbd5e1;color:#64748b;font-size:7pt;line-height:1.4}`

/** O das faixas, para quem as mostra fora de um papel. */
export const ESTILO_DAS_FAIXAS = `
.faixa{position:relative;overflow:hidden}
.faixa-rodape{margin-top:3mm}
.rodape+.faixa-rodape{margin-top:0}
.el{position:absolute}
.el>svg,.el>img{display:block;width:100%;height:100%}
.el>svg{overflow:visible}
.tx{display:flex;flex-direction:column;width:100%;height:100%;overflow:hidden}
.tx>span{display:block;flex:none;min-width:0;max-width:100%;overflow-wrap:anywhere}
.tx.uma>span{overflow:hidden;white-space:nowrap;text-overflow:ellipsis}
.sl{display:flex;align-items:center;width:100%;height:100%}
.sl>span{max-width:100%;overflow:hidden;padding:.35em 1em;border-radius:20px;font-weight:800;line-height:1.2;letter-spacing:.12em;text-overflow:ellipsis;text-transform:uppercase;white-space:nowrap}`

/*
 * O fim do corpo, e o que vem antes das assinaturas, ficam sem margem embaixo: caída na quebra da página, ela abriria uma
 * folha vazia, ou separaria as assinaturas do que assinam.
 */
const BLOCOS = `
p{margin:0 0 2mm}
p+h2{margin-top:3.5mm}
h2{margin:0 0 1.6mm;font-size:calc(var(--letra) - .5pt);font-weight:700;letter-spacing:.01em;break-after:avoid}
.secao{margin:0 0 var(--vao)}
.nota{margin:0 0 var(--vao);padding:2mm 3mm;border-left:.8mm solid #94a3b8;border-radius:.6mm;background:#f8fafc;break-inside:avoid}
.nota.atencao{border-color:#d97706;background:#fffbeb}
.nota.ok{border-color:#059669;background:#ecfdf5}
.destaques{display:flex;flex-wrap:wrap;gap:2.5mm;margin:0 .3mm var(--vao) 0;break-inside:avoid}
.destaque{flex:1 1 0;max-width:100%;padding:2mm 3mm;border:.25mm solid #cbd5e1;border-radius:1.2mm;overflow-wrap:break-word}
.destaque.ok{border-color:#059669;background:#ecfdf5}
.destaque.atencao{border-color:#d97706;background:#fffbeb}
.destaque>*{display:block}
.destaque span{color:#64748b;font-size:7.5pt}
.destaque b{font-size:calc(var(--letra) + 2.5pt);line-height:1.3;font-variant-numeric:tabular-nums}
.destaque small{color:#64748b;font-size:7pt;line-height:1.3}
.dados{width:100%;border-collapse:separate;border-spacing:0;font-variant-numeric:tabular-nums}
.dados thead{display:table-header-group}
.dados tfoot{display:table-row-group;break-before:avoid}
.dados tr{break-inside:avoid}
.dados th{padding:var(--celula) 1.6mm;text-align:left;vertical-align:bottom;font-size:calc(var(--letra) - 1pt);font-weight:700}
.dados td{padding:var(--celula) 1.6mm;vertical-align:top;overflow-wrap:break-word}
.dados tfoot td{font-weight:700}
.dados tbody:not(:last-child)>tr:last-child>td{border-bottom:0}
.dados .dir{text-align:right}
.dados .cen{text-align:center}
.assinaturas,.lugares-assin{display:flex;flex-wrap:wrap;justify-content:center;gap:7mm 12mm;padding-top:9mm;break-before:avoid;break-inside:avoid}
.corpo>:is(:last-child,:has(+:is(.assinaturas,.lugares-assin))),.corpo>:is(:last-child,:has(+:is(.assinaturas,.lugares-assin)))>:last-child{margin-bottom:0}
.assin,.lugar-assin{display:flex;flex:1 1 70mm;flex-direction:column;align-items:center;justify-content:flex-end;max-width:85mm;text-align:center;font-size:8.5pt;line-height:1.35;break-inside:avoid}
.assin img{max-width:60mm;height:16mm;object-fit:contain}
.assin.feita b{width:100%;padding-top:1mm;border-top:.25mm solid #94a3b8}
.declara{margin:1mm 0 2mm;color:#334155}
.risco{width:100%;height:13mm;margin-bottom:1mm;border-bottom:.25mm solid #334155}
.lugar-assin .area{width:100%;height:16mm}
.lugar-assin .risco{height:0}
.cargo,.det{color:#64748b;font-size:7.5pt}
img{max-width:100%}`

/**
 * Each text is added after `BLOCOS` and counts on that order: `grade` replaces
 * `border-collapse:separate` with a selector of equal weight, so it wins only by coming later. The
 * rule in `BLOCOS` that removes the line under the last row before a `tfoot` is more specific and
 * still holds in every style.
 */
const TABELAS: Record<TemaDoLayout['tabela'], string> = {
  padrao:
    '.dados th{border-bottom:1.5px solid var(--marca)}.dados td{border-bottom:.2mm solid #e2e8f0}.dados tfoot td{border-bottom:0;border-top:1.5px solid #94a3b8}',
  minimalista:
    '.dados{border-top:1px solid #0f172a;border-bottom:1px solid #0f172a}.dados th{border-bottom:.5px solid #0f172a}.dados tfoot td{border-top:.5px solid #0f172a}',
  escura:
    '.dados th{background:var(--marca);color:var(--sobre-marca)}.dados td{border-bottom:.2mm solid #e2e8f0}.dados tfoot td{border-bottom:0;border-top:1px solid var(--marca)}',
  grade: '.dados{border-collapse:collapse}.dados th,.dados td{border:1px solid #cbd5e1}.dados th{background:#f8fafc}',
  zebra: '.dados th{border-bottom:1px solid #94a3b8}.dados tbody tr:nth-child(even)>td{background:#f1f5f9}',
  linhas: '.dados th,.dados td{border-bottom:1px solid #cbd5e1}',
}

/**
 * The order matters for print too: a media query adds no weight to a selector, so an equal one in
 * a later block would override the print rules of `FOLHA`.
 */
const ESTILO_DO_PAPEL = [FOLHA, CABECALHO, ESTILO_DAS_FAIXAS, BLOCOS].join('')

/** Da área impressa, em pontos. */
const AREA_IMPRESSA: Record<Orientacao, { largura: number; altura: number }> = {
  retrato: { largura: 538, altura: 796 },
  paisagem: { largura: 785, altura: 550 },
}
/** As letras da marca são grossas e espaçadas. */
const ESPACO_DAS_LETRAS = 1.1

/** Uma marca-d'água comprida diminui até caber inteira na página, virada como está. */
export function marcaQueCabe(marca: MarcaDagua, orientacao: Orientacao): MarcaDagua {
  // Works out the box around the turned text for a font size of 1 pt, then how many times it fits
  // the page. With a length of 5 and 30 degrees in portrait, the box is about 4.83 wide and 3.37
  // high; 538 / 4.83 gives 111 and 796 / 3.37 gives 236, so the limit is 111. A size of 120 drops
  // to 111, and one of 80 stays.
  const angulo = (marca.angulo * Math.PI) / 180
  const deitada = Math.cos(angulo)
  // Tilting either way takes the same room, so the sine loses its sign. The cosine keeps its own
  // and relies on an angle between -90 and 90 degrees.
  const emPe = Math.abs(Math.sin(angulo))
  const comprimento = larguraDoTexto(marca.texto, ESPACO_DAS_LETRAS)
  const { largura, altura } = AREA_IMPRESSA[orientacao]
  // Width and height each set a limit and the smaller one rules. The lone `emPe` and `deitada`
  // terms are the share of the letter height, one font size because the mark has a line height of
  // 1.
  const cabe = Math.min(largura / (comprimento * deitada + emPe), altura / (comprimento * emPe + deitada))
  // Rounding down keeps the text within the limit, and the result is a copy, so the saved design
  // keeps the size that was chosen.
  return { ...marca, tamanho: Math.min(marca.tamanho, Math.floor(cabe)) }
}

/**
 * Opacity arrives as a percentage: 15 becomes 0.15. The shift must come before the turn in the
 * list; swapped, it would follow the tilted axes and the mark would leave the centre of the page.
 */
const estiloDaMarcaDagua = ({ cor, opacidade, angulo, tamanho }: MarcaDagua): string =>
  `.marca-dagua{color:${cor};opacity:${(opacidade / 100).toFixed(2)};font-size:${tamanho}pt;transform:translate(-50%,-50%) rotate(${angulo}deg)}`

/**
 * A null `layout` stands for the system look: dark text, the `padrao` table and no watermark.
 */
export interface AparenciaDoPapel {
  layout: DesenhoDoLayout | null
  /**
   * The whole font stack, ready for `font-family`, not the name of a theme option.
   */
  fonte: string
  corDaMarca: string
  /**
   * Must be readable over `corDaMarca`, since the `escura` table writes its headings with it;
   * `montarPapel` derives one from the other with `corSobre`.
   */
  corSobreAMarca: string
}

export function estiloDoLayout({ layout, fonte, corDaMarca, corSobreAMarca }: AparenciaDoPapel): string {
  // The properties sit on `body` so that the header, the sheets and the tables all inherit them.
  const corpo = `body{--marca:${corDaMarca};--sobre-marca:${corSobreAMarca};font-family:${fonte};color:${layout?.tema.corTexto ?? '#0f172a'}}`
  const marca = layout?.marcaDagua.ativo ? estiloDaMarcaDagua(layout.marcaDagua) : ''
  // The table style goes after the fixed blocks so that it can override them.
  return ESTILO_DO_PAPEL + corpo + TABELAS[layout?.tema.tabela ?? 'padrao'] + marca
}
