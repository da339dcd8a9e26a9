/*
 * Lays out up to twelve logos in a centred grid, as plain boxes, on a tinted band or with a
 * caption under each. The number of columns comes first, then a scale at which the rows and
 * captions fit, and whatever height remains is shared among the logo boxes. An item without a
 * usable image has its name written in the box, at the largest tested size that fits. The widths
 * and heights used in the estimates mirror paddings and gaps in the stylesheet, so the two have to
 * change together.
 */
import { fatiar } from '@/data/empresa/fatiar'
import { textoEmHtml } from '@/data/papel/html'
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import {
  alturaEstimada,
  caixaDoConteudo,
  escolherEscala,
  LARGURA_DO_CARACTERE,
  linhasEstimadas,
  semNegrito,
} from '../apresentacao/medidas'
import type { ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-logos'
const escuro = `${l}.tk-escuro`
const faixa = `${l}.tk-v-faixa`
const legenda = `${l}.tk-v-legenda`
const k = (px: number) => `calc(${px}px*var(--k,1))`

/**
 * The band uses a negative side margin with an equal padding, 110px or 88px in portrait, so its
 * background reaches further out while the logos keep their place. Images are set to contain so
 * that a logo is shown whole rather than cropped.
 */
const css = `${estiloDoCabecalho('logos')}
${l} .lg-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .lg-grade{display:flex;flex-wrap:wrap;justify-content:center}
${l} .lg-logo{display:flex;align-items:center;justify-content:center;padding:12px 24px;border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .lg-logo{border-color:rgba(255,255,255,.14)}
${l} .lg-img{width:78%;height:64%;border-radius:0}
${l} .lg-img img{object-fit:contain!important}
${l} .lg-tipo{font-family:var(--f-tit);font-weight:700;line-height:1.15;letter-spacing:-.01em;text-align:center;color:var(--texto2);overflow-wrap:anywhere}
${escuro} .lg-tipo{color:rgba(255,255,255,.82)}
${faixa} .lg-faixa-sangra{margin:0 -110px;padding:50px 110px;background:var(--sup);border:solid var(--borda);border-width:1px 0}
${faixa}.tk-f-a4Retrato .lg-faixa-sangra{margin:0 -88px;padding:50px 88px}
${faixa}.tk-escuro .lg-faixa-sangra{background:rgba(255,255,255,.05);border-color:rgba(255,255,255,.1)}
${faixa} .lg-logo{border:0;padding:8px 16px}
${faixa} .lg-img{width:84%;height:70%;filter:grayscale(1);opacity:.78}
${legenda} .lg-item{background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio);overflow:hidden}
${legenda}.tk-escuro .lg-item{background:rgba(255,255,255,.06);border-color:rgba(255,255,255,.14)}
${legenda} .lg-logo{background:var(--fundo);border:0;border-bottom:1px solid var(--borda);border-radius:0}
${legenda}.tk-escuro .lg-logo{background:none;border-color:rgba(255,255,255,.14)}
${l} .lg-leg{padding:${k(18)} 20px ${k(20)}}
${l} .lg-nome{font-family:var(--f-tit);font-weight:700;font-size:${k(20)};line-height:1.25;margin-bottom:4px}
${l} .lg-x{font-size:${k(18)};line-height:1.4;color:var(--texto2)}
${escuro} .lg-x{color:rgba(255,255,255,.72)}`

const { forte } = LARGURA_DO_CARACTERE

/**
 * In landscape one row holds up to four logos, or six on the band; beyond that they split into two
 * rows, the first taking the odd one. Seven in the plain grid give four columns, so four and
 * three.
 */
function colunasDosLogos(quantos: number, retrato: boolean, emFaixa: boolean): number {
  if (retrato) return quantos <= 4 ? 2 : 3
  return quantos <= (emFaixa ? 6 : 4) ? quantos : Math.ceil(quantos / 2)
}

/** O nome no lugar do logotipo, do maior tamanho em que cabe na caixa. */
function tamanhoDoLogoEmTexto(nome: string, largura: number, altura: number, inicial: number): number {
  for (let tamanho = inicial; tamanho >= 14; tamanho--) {
    const linhas = linhasEstimadas(nome, largura, tamanho, forte)
    if (linhas <= 3 && linhas * tamanho * 1.15 <= altura) return tamanho
  }
  return 13
}

const escrito = (titulo: string, texto: string): ItemDaLista => ({ titulo, texto })

export const logos: LayoutDeSlide = {
  id: 'logos',
  nome: 'Logos',
  grupo: 'Listas e números',
  descricao: 'Clientes atendidos, certificações ou parceiros: de 3 a 12 logos. Sem imagem, o nome vira logo em texto.',
  variantes: [
    { id: 'grade', nome: 'Grade limpa' },
    { id: 'faixa', nome: 'Faixa de fundo suave' },
    { id: 'legenda', nome: 'Com legenda por logo' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase', tipo: 'texto' },
    {
      chave: 'itens',
      rotulo: 'Logos',
      tipo: 'lista',
      min: 3,
      max: 12,
      dica: 'Imagem = a logo; título = o nome (aparece em texto se não houver imagem); texto = a legenda.',
    },
  ],
  // None of the example items has an image, so the example shows names written as logos.
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Quem já confia' },
    titulo: { t: 'texto', v: 'Operações que atendemos hoje' },
    intro: { t: 'texto', v: 'Condomínios, galpões, clínicas, escolas e indústrias, com equipe nossa em cada turno.' },
    itens: {
      t: 'lista',
      itens: [
        escrito('Residencial Mirante', 'Portaria 24 horas'),
        escrito('Rota Norte Logística', 'Vigilância e controle de docas'),
        escrito('Clínica Santa Inês', 'Recepção e limpeza'),
        escrito('Centro Empresarial Aurora', 'Portaria e bombeiro civil'),
        escrito('Colégio Horizonte', 'Controle de acesso na entrada e na saída'),
        escrito('Metalúrgica Serra Azul', 'Vigilância armada e rondas'),
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, retrato, imgDoItem, imagens, listaMarcada } = contexto
    const emFaixa = slide.variante === 'faixa'
    const comLegenda = slide.variante === 'legenda'
    const itens = contexto.lista('itens').slice(0, 12)
    const cabecalho = cabecalhoDoSlide(contexto)
    const { largura, altura } = caixaDoConteudo(contexto)
    // An empty list counts as one item, which keeps the divisions by the number of columns away
    // from zero.
    const colunas = colunasDosLogos(Math.max(1, itens.length), retrato, emFaixa)
    // These rows serve the measuring only. On the slide the wrapping comes from the width given to
    // each item, and both have to use the same number of columns.
    const linhas = fatiar(itens, colunas)
    const vao = emFaixa ? 28 : 20
    const daCelula = (largura - vao * (colunas - 1)) / colunas
    // The band spends 100px on its 50px padding above and below.
    const livre = altura - cabecalho.altura - (emFaixa ? 100 : 12)

    // The name counts towards the caption only for an item with an image, because otherwise it
    // stands in the logo box.
    const alturaDaLegenda = ({ titulo, texto, img }: ItemDaLista, e: number) =>
      18 * e +
      alturaEstimada(texto, daCelula - 40, 18 * e, 1.4) +
      (img && titulo ? alturaEstimada(titulo, daCelula - 40, 20 * e, 1.25, forte) : 0) +
      4
    // Each row is as high as its longest caption. Other variants draw no captions and add nothing.
    const dasLegendas = (e: number) =>
      comLegenda
        ? linhas.reduce((soma, linha) => soma + Math.max(...linha.map(item => alturaDaLegenda(item, e))) + 48 * e, 0)
        : 0
    const dosVaos = vao * Math.max(0, linhas.length - 1)
    // The scale is chosen with 96px per logo box at scale 1, before the real height of the boxes
    // is known.
    const escala = escolherEscala(e => linhas.length * 96 * e + dasLegendas(e) + dosVaos <= livre)
    const sobra = (livre - dosVaos - dasLegendas(escala)) / Math.max(1, linhas.length)
    // With 300px free, two rows, a 20px gap and no captions, each box gets 140. With 600px the
    // share would be 290 and the cap of 190 applies, or 130 on the band. The lower bound is 80
    // times the scale.
    const daCaixa = Math.round(Math.max(80 * escala, Math.min(emFaixa ? 130 : 190, sobra)))

    const html = itens.map(({ titulo, texto, img }) => {
      // An image id with no entry in imagens counts as no logo, and the name is written instead.
      const temLogo = Boolean(img && imagens[img])
      // The 48 and 24 are the box padding on both sides. The result goes straight into the HTML in
      // pixels, because the box height already reflects the scale.
      const letra = tamanhoDoLogoEmTexto(semNegrito(titulo), daCelula - 48, daCaixa - 24, emFaixa ? 28 : 34)
      const logo = temLogo
        ? imgDoItem(img, 'lg-img')
        : `<div class="lg-tipo" style="font-size:${letra}px">${textoEmHtml(titulo)}</div>`
      const nome = temLogo && titulo ? `<div class="lg-nome">${textoEmHtml(titulo)}</div>` : ''
      const frase = texto && `<div class="lg-x">${textoEmHtml(texto)}</div>`
      const abaixo = comLegenda ? `<div class="lg-leg">${nome}${frase}</div>` : ''
      const daLargura = `calc((100% - ${vao * (colunas - 1)}px)/${colunas})`
      return `<div class="lg-item" style="width:${daLargura}"><div class="lg-logo" style="height:${daCaixa}px">${logo}</div>${abaixo}</div>`
    })
    const grade = listaMarcada('itens', html.join(''), 'lg-grade', `gap:${vao}px;--k:${escala}`)
    const corpo = emFaixa ? `<div class="lg-faixa-sangra">${grade}</div>` : grade
    return `${cabecalho.html}<div class="lg-corpo">${corpo}</div>`
  },
}
