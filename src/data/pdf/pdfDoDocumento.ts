/*
 * Turns a paper's HTML into a PDF whose pages are JPEG pictures of the paper as the browser lays
 * it out. The sheet size is settled first, then the paper is mounted in a hidden iframe, cut into
 * page slices, pictured once as a whole and painted slice by slice on a shared canvas. When
 * signature places are wanted, they are moved off the page breaks and measured before the picture
 * is taken, since that changes the layout. The iframe lives only as long as the callback that uses
 * it.
 */
import { embutirFontes } from '../fontes/embutirFontes'
import { prepararPapel } from '../papel/ajuste'
import { META_DAS_MARCAS } from '../papel/documentoLayout'
import { semScripts } from '../papel/html'
import { type Entrega, entregarArquivo } from './entrega'
import { desenharMarcasNaPagina } from './marcas'
import { cortarNasQuebras, paginar } from './paginar'
import {
  type Corte,
  DEITADA,
  EM_PE,
  type FolhaDoPdf,
  type FolhaPropria,
  type LugarDeAssinatura,
  lerFolhaPropria,
  lerMarcasDoPapel,
  lugaresNaPagina,
  type MedidaDoLugar,
  sobraNaQuebra,
} from './paginas'
import { abrirFundosNoSafari, retratar } from './retrato'

/** Pontos da imagem para cada ponto da tela: 192 por polegada no papel. */
const NITIDEZ = 2
const QUALIDADE = 0.82

/**
 * The watermark in the HTML is hidden because the marks are read from the paper's meta tag and
 * drawn on each PDF page by desenharMarcasNaPagina.
 */
const ESTILO_DO_PDF = (largura: number) => `
html,body{background:#fff!important}
body{margin:0!important;width:${largura}px}
.folha{box-sizing:border-box!important;width:${largura}px!important;margin:0!important;box-shadow:none!important}
.marca-dagua{display:none!important}`

const quadroDesenhado = (): Promise<void> =>
  // Numa aba escondida o navegador não desenha quadros: o relógio responde por eles.
  new Promise(pronto => {
    // Whichever comes first settles the promise. A frame that arrives after the 100 ms calls
    // pronto again with no effect.
    const relogio = setTimeout(pronto, 100)
    requestAnimationFrame(() => {
      clearTimeout(relogio)
      pronto()
    })
  })

const folhaA4 = (html: string): FolhaDoPdf => (/<body\b[^>]*\bdata-orientacao="paisagem"/i.test(html) ? DEITADA : EM_PE)

/**
 * The presence of margem is what tells a sheet with its own size from an A4 one; an A4 sheet gets
 * zero here.
 */
const margemDe = (folha: FolhaDoPdf | FolhaPropria): FolhaPropria['margem'] =>
  'margem' in folha ? folha.margem : { alto: 0, lado: 0 }

function usarEstiloDaImpressao(documento: Document): void {
  for (const estilo of documento.querySelectorAll('style'))
    estilo.textContent = estilo.textContent
      .replace(/@media\s+print\b/g, '@media all')
      .replace(/@media\s+screen\b/g, '@media not all')
}

/** As extensões que escurecem ou traduzem páginas entram também no quadro escondido, e mudariam o papel que o cliente recebe. */
const semExtensoes = (html: string): string =>
  html.replace(/^\s*(<!doctype[^>]*>)?/i, '$&<html translate="no"><meta name="darkreader-lock">')

/** Monta o papel fora da vista, sem rodar nada do que está escrito nele, e o desmonta no fim. */
async function comPapelMontado<T>(
  html: string,
  folha: FolhaDoPdf | FolhaPropria,
  usar: (documento: Document, quadro: HTMLIFrameElement) => Promise<T>,
): Promise<T> {
  const quadro = document.createElement('iframe')
  // Without allow-scripts nothing in the paper runs; allow-same-origin is still needed, or
  // contentDocument would be null and the paper could not be measured.
  quadro.setAttribute('sandbox', 'allow-same-origin')
  quadro.setAttribute('aria-hidden', 'true')
  quadro.tabIndex = -1
  quadro.srcdoc = semExtensoes(await embutirFontes(semScripts(html)))
  // The listener is in place before the iframe enters the page, so the load event cannot be
  // missed.
  const montado = new Promise(pronto => quadro.addEventListener('load', pronto, { once: true }))
  // The iframe is as wide as the area inside the side margins, so lines wrap as they will on the
  // page: a 1000 px sheet with 40 px margins is laid out at 920.
  const largura = folha.px.largura - 2 * margemDe(folha).lado
  quadro.style.cssText = `position:fixed;left:-20000px;top:0;border:0;width:${largura}px;height:${Math.ceil(folha.px.altura)}px`
  document.body.append(quadro)
  try {
    await montado
    const documento = quadro.contentDocument!
    const estilo = documento.createElement('style')
    if ('margem' in folha) usarEstiloDaImpressao(documento)
    estilo.textContent = ESTILO_DO_PDF(largura)
    // Appended last in the head, so these rules win over earlier ones of equal weight, and before
    // prepararPapel, which thus works on the paper at its final width.
    documento.head.append(estilo)
    await prepararPapel(documento)
    return await usar(documento, quadro)
  } finally {
    // Runs on failure too, so no hidden iframe is left behind. Whatever usar returns must not
    // depend on the document afterwards.
    quadro.remove()
  }
}

/**
 * Positions are taken relative to the root's own corner, so they don't depend on where the root
 * sits in the iframe.
 */
const medidasDosLugares = (raiz: HTMLElement): { elemento: HTMLElement; medida: MedidaDoLugar }[] => {
  const origem = raiz.getBoundingClientRect()
  return [...raiz.querySelectorAll<HTMLElement>('[data-lugar]')].map(elemento => {
    const { top, left, width, height } = elemento.getBoundingClientRect()
    return {
      elemento,
      medida: {
        marca: (elemento.dataset.lugar ?? '').trim(),
        topo: top - origem.top,
        esquerda: left - origem.left,
        largura: width,
        altura: height,
      },
    }
  })
}

/** Tira cada lugar de assinatura de cima das quebras de página e diz onde ele ficou. */
async function medirLugares(
  raiz: HTMLElement,
  quadro: HTMLIFrameElement,
  { px }: FolhaDoPdf,
): Promise<LugarDeAssinatura[]> {
  // Each round moves just the first split place, then measures again, because the move pushes down
  // everything after it. On an A4 page of 1122.93 px, a 60 px place at 1100 has 23 px left before
  // the break; its block gains 27 px of margin and the place starts at 1127. Three rounds are the
  // limit.
  for (let vez = 0; vez < 3; vez++) {
    const partido = medidasDosLugares(raiz)
      .map(({ elemento, medida }) => ({ elemento, sobra: sobraNaQuebra(medida.topo, medida.altura, px.altura) }))
      .find(({ sobra }) => sobra > 0)
    if (!partido) break
    // The whole enclosing block moves when there is one, so places that share it stay side by
    // side.
    const bloco = partido.elemento.closest<HTMLElement>('[data-lugar-bloco]') ?? partido.elemento
    const margem = Number.parseFloat(quadro.contentWindow!.getComputedStyle(bloco).marginTop) || 0
    bloco.style.marginTop = `${margem + partido.sobra + 4}px`
    quadro.style.height = `${Math.max(raiz.scrollHeight, 100)}px`
    await quadroDesenhado()
    await quadroDesenhado()
  }
  return lugaresNaPagina(
    medidasDosLugares(raiz).map(({ medida }) => medida),
    px.largura,
    px.altura,
  )
}

/**
 * toBlob gives null when the canvas can't be encoded; that becomes a rejection, which stops the
 * PDF instead of leaving a page out.
 */
const comoJpeg = (tela: HTMLCanvasElement): Promise<Uint8Array> =>
  new Promise((pronto, falhou) =>
    tela.toBlob(
      async imagem =>
        imagem ? pronto(new Uint8Array(await imagem.arrayBuffer())) : falhou(new Error('a página não virou imagem')),
      'image/jpeg',
      QUALIDADE,
    ),
  )

async function escreverPdf(
  documento: Document,
  folha: FolhaDoPdf | FolhaPropria,
  cortes: readonly Corte[],
): Promise<Blob> {
  const { jsPDF } = await import('jspdf')
  const { pt, px } = folha
  const margem = margemDe(folha)
  const marcas = lerMarcasDoPapel(documento.querySelector<HTMLMetaElement>(`meta[name="${META_DAS_MARCAS}"]`)?.content)
  // cortes must hold at least one slice. The last one's end sets the height of the single picture
  // from which the pages are cut.
  const { topo, altura } = cortes.at(-1)!
  const largura = px.largura - 2 * margem.lado
  const retrato = await retratar(documento, largura, Math.ceil(topo + altura))
  const orientation = pt.largura > pt.altura ? 'landscape' : 'portrait'
  const pdf = new jsPDF({ unit: 'pt', format: [pt.largura, pt.altura], orientation, compress: true })
  const tela = document.createElement('canvas')
  tela.width = Math.round(px.largura * NITIDEZ)
  tela.height = Math.round(px.altura * NITIDEZ)
  // Cada página é lida logo depois de desenhada: pela placa de vídeo, a ida e a volta levam o dobro do tempo.
  const pincel = tela.getContext('2d', { alpha: false, willReadFrequently: true })
  if (!pincel) throw new Error('este navegador não desenha imagens')
  const desenhar = (corte: Corte) => {
    pincel.setTransform(NITIDEZ, 0, 0, NITIDEZ, 0, 0)
    pincel.fillStyle = '#ffffff'
    // The canvas is reused, so the previous page has to be painted over. The extra pixel covers
    // the fraction lost when the canvas size is rounded.
    pincel.fillRect(0, 0, px.largura + 1, px.altura + 1)
    pincel.save()
    pincel.beginPath()
    // Clipping to the slice matters when it is shorter than the page: otherwise the start of the
    // next slice would show below it, and again on the next page.
    pincel.rect(margem.lado, margem.alto, largura, corte.altura)
    pincel.clip()
    // The picture slides up by the slice's top: with no margin, a slice starting at 1122.93 is
    // drawn at y -1122.93.
    pincel.drawImage(retrato, margem.lado, margem.alto - corte.topo)
    pincel.restore()
  }
  // The rehearsal uses the same function and slices as the final pass, so each position and size
  // has been drawn once before it counts.
  await abrirFundosNoSafari(() => cortes.forEach(desenhar))
  for (const [i, corte] of cortes.entries()) {
    // Order matters here: the canvas holds one page at a time, so it must be turned into a JPEG
    // before the next slice is drawn.
    desenhar(corte)
    // A new jsPDF document already has its first page, so pages are added from the second slice
    // on.
    if (i > 0) pdf.addPage([pt.largura, pt.altura], orientation)
    pdf.addImage(await comoJpeg(tela), 'JPEG', 0, 0, pt.largura, pt.altura)
    // Marks go on after the image, which covers the whole page and would otherwise hide them.
    desenharMarcasNaPagina(pdf, marcas, folha, i + 1, cortes.length)
  }
  return pdf.output('blob')
}

const paginasInteiras = ({ px }: FolhaDoPdf, quantas: number): Corte[] =>
  Array.from({ length: quantas }, (_, i) => ({ topo: i * px.altura, altura: px.altura }))

/** O papel sai em A4, ou no tamanho que a regra de página dele diz em milímetros, como sairia na impressora. */
export function pdfDoDocumento(html: string): Promise<Blob> {
  const propria = lerFolhaPropria(html)
  // A paper with its own size is cut where it asks for page breaks, so its slices may differ in
  // height; an A4 one gets equal slices, as many as paginar says.
  if (propria)
    return comPapelMontado(html, propria, documento =>
      escreverPdf(documento, propria, cortarNasQuebras(documento, propria)),
    )
  const folha = folhaA4(html)
  return comPapelMontado(html, folha, documento =>
    escreverPdf(documento, folha, paginasInteiras(folha, paginar(documento, folha))),
  )
}

/** O PDF e, para a assinatura eletrônica, onde cada lugar de assinar ficou nele. */
export function pdfDoDocumentoComLugares(html: string): Promise<{ blob: Blob; lugares: LugarDeAssinatura[] }> {
  const folha = folhaA4(html)
  return comPapelMontado(html, folha, async (documento, quadro) => {
    const paginas = paginar(documento, folha)
    const lugares = await medirLugares(documento.body, quadro, folha)
    // Moving the places may have made the paper longer, so pages are counted again. Up to 2 px of
    // excess adds no page: a height of 2247 gives 2245 / 1122.93, rounded up to 2, where the full
    // height would give 3. The larger of the two counts is kept.
    const depois = Math.ceil((documento.body.scrollHeight - 2) / folha.px.altura)
    const cortes = paginasInteiras(folha, Math.max(paginas, depois))
    return { blob: await escreverPdf(documento, folha, cortes), lugares }
  })
}

export const exportarPdf = async (html: string, nomeDoArquivo: string): Promise<Entrega> =>
  entregarArquivo(await pdfDoDocumento(html), nomeDoArquivo, 'application/pdf')
