import { prepararPapel } from '../papel/ajuste'
import { FONTE_DO_PAPEL } from '../papel/desenho'
import { META_DAS_MARCAS } from '../papel/documentoLayout'
import { ENDERECO_DA_FONTE } from '../papel/estilo'
import { semScripts } from '../papel/html'
import { type Entrega, entregarArquivo } from './entrega'
import { desenharMarcasNaPagina } from './marcas'
import { paginar } from './paginar'
import {
  DEITADA,
  EM_PE,
  type FolhaDoPdf,
  type LugarDeAssinatura,
  lerMarcasDoPapel,
  lugaresNaPagina,
  type MedidaDoLugar,
  sobraNaQuebra,
} from './paginas'
import { abrirFotosDoRetrato, enderecoEmDados, retratar } from './retrato'

/** Pontos da imagem para cada ponto da tela: 192 por polegada no papel. */
const NITIDEZ = 2
const QUALIDADE = 0.82

/** O papel sem a ordem de se imprimir ao abrir. */
export const semImpressaoAutomatica = (html: string | null | undefined): string =>
  (html ?? '').replaceAll('window.print()', 'void 0')

let fonteEmDados: Promise<string> | null = null

async function comFonteDoPapel(html: string): Promise<string> {
  if (!html.includes(`'${FONTE_DO_PAPEL}'`)) return html
  fonteEmDados ??= enderecoEmDados(ENDERECO_DA_FONTE)
  try {
    const dados = await fonteEmDados
    return html.replace(new RegExp(`url\\("[^"]*${ENDERECO_DA_FONTE}"\\)`, 'g'), () => `url("${dados}")`)
  } catch (erro) {
    fonteEmDados = null
    console.warn('não consegui carregar a fonte do papel no app; o PDF sai com a de reserva', erro)
    return html
  }
}

const ESTILO_DO_PDF = ({ px }: FolhaDoPdf) => `
html,body{background:#fff!important}
body{margin:0!important;width:${px.largura}px}
.folha{box-sizing:border-box!important;width:${px.largura}px!important;margin:0!important;box-shadow:none!important}
.marca-dagua{display:none!important}`

const quadroDesenhado = (): Promise<void> =>
  // Numa aba escondida o navegador não desenha quadros: o relógio responde por eles.
  new Promise(pronto => {
    const relogio = setTimeout(pronto, 100)
    requestAnimationFrame(() => {
      clearTimeout(relogio)
      pronto()
    })
  })

/** Monta o papel fora da vista, sem rodar nada do que está escrito nele, e o desmonta no fim. */
async function comPapelMontado<T>(
  html: string,
  usar: (documento: Document, quadro: HTMLIFrameElement, folha: FolhaDoPdf) => Promise<T>,
): Promise<T> {
  const quadro = document.createElement('iframe')
  quadro.setAttribute('sandbox', 'allow-same-origin')
  quadro.setAttribute('aria-hidden', 'true')
  quadro.tabIndex = -1
  quadro.srcdoc = semScripts(await comFonteDoPapel(html))
  const montado = new Promise(pronto => quadro.addEventListener('load', pronto, { once: true }))
  const folha = /<body\b[^>]*\bdata-orientacao="paisagem"/i.test(html) ? DEITADA : EM_PE
  quadro.style.cssText = `position:fixed;left:-20000px;top:0;border:0;width:${folha.px.largura}px;height:${Math.ceil(folha.px.altura)}px`
  document.body.append(quadro)
  try {
    await montado
    const documento = quadro.contentDocument!
    const estilo = documento.createElement('style')
    estilo.textContent = ESTILO_DO_PDF(folha)
    documento.head.append(estilo)
    await prepararPapel(documento)
    return await usar(documento, quadro, folha)
  } finally {
    quadro.remove()
  }
}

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
  for (let vez = 0; vez < 3; vez++) {
    const partido = medidasDosLugares(raiz)
      .map(({ elemento, medida }) => ({ elemento, sobra: sobraNaQuebra(medida.topo, medida.altura, px.altura) }))
      .find(({ sobra }) => sobra > 0)
    if (!partido) break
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

const comoJpeg = (tela: HTMLCanvasElement): Promise<Uint8Array> =>
  new Promise((pronto, falhou) =>
    tela.toBlob(
      async imagem =>
        imagem ? pronto(new Uint8Array(await imagem.arrayBuffer())) : falhou(new Error('a página não virou imagem')),
      'image/jpeg',
      QUALIDADE,
    ),
  )

async function escreverPdf(documento: Document, folha: FolhaDoPdf, paginas: number): Promise<Blob> {
  const { jsPDF } = await import('jspdf')
  const { pt, px } = folha
  const marcas = lerMarcasDoPapel(documento.querySelector<HTMLMetaElement>(`meta[name="${META_DAS_MARCAS}"]`)?.content)
  const retrato = await retratar(documento, folha, paginas)
  const orientation = pt.largura > pt.altura ? 'landscape' : 'portrait'
  const pdf = new jsPDF({ unit: 'pt', format: [pt.largura, pt.altura], orientation, compress: true })
  const tela = document.createElement('canvas')
  tela.width = Math.round(px.largura * NITIDEZ)
  tela.height = Math.round(px.altura * NITIDEZ)
  // Cada página é lida logo depois de desenhada: pela placa de vídeo, a ida e a volta levam o dobro do tempo.
  const pincel = tela.getContext('2d', { alpha: false, willReadFrequently: true })
  if (!pincel) throw new Error('este navegador não desenha imagens')
  await abrirFotosDoRetrato(retrato, pincel)
  for (let pagina = 1; pagina <= paginas; pagina++) {
    pincel.setTransform(1, 0, 0, 1, 0, 0)
    pincel.fillStyle = '#ffffff'
    pincel.fillRect(0, 0, tela.width, tela.height)
    pincel.setTransform(NITIDEZ, 0, 0, NITIDEZ, 0, -(pagina - 1) * px.altura * NITIDEZ)
    pincel.drawImage(retrato, 0, 0)
    if (pagina > 1) pdf.addPage([pt.largura, pt.altura], orientation)
    pdf.addImage(await comoJpeg(tela), 'JPEG', 0, 0, pt.largura, pt.altura)
    desenharMarcasNaPagina(pdf, marcas, folha, pagina, paginas)
  }
  return pdf.output('blob')
}

export const pdfDoDocumento = (html: string): Promise<Blob> =>
  comPapelMontado(html, (documento, _quadro, folha) => escreverPdf(documento, folha, paginar(documento, folha)))

/** O PDF e, para a assinatura eletrônica, onde cada lugar de assinar ficou nele. */
export const pdfDoDocumentoComLugares = (html: string): Promise<{ blob: Blob; lugares: LugarDeAssinatura[] }> =>
  comPapelMontado(html, async (documento, quadro, folha) => {
    const paginas = paginar(documento, folha)
    const lugares = await medirLugares(documento.body, quadro, folha)
    const depois = Math.ceil((documento.body.scrollHeight - 2) / folha.px.altura)
    return { blob: await escreverPdf(documento, folha, Math.max(paginas, depois)), lugares }
  })

export const exportarPdf = async (html: string, nomeDoArquivo: string): Promise<Entrega> =>
  entregarArquivo(await pdfDoDocumento(html), nomeDoArquivo, 'application/pdf')
