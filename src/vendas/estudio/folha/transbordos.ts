/** O que não cabe num slide: os espaços do layout, pela chave, e se há mais texto do conteúdo fora do lugar. */
export interface Transbordos {
  espacos: string[]
  conteudo: boolean
}

/**
 * Window coordinates in a plain object, which areaVisivel can shrink side by side.
 */
interface CaixaNaTela {
  left: number
  top: number
  right: number
  bottom: number
}

interface LinhaDeTexto {
  /**
   * The whole box of the line as the browser gives it; leaving the area is judged by this one, and
   * overlap by `miolo`.
   */
  caixa: CaixaNaTela
  /** A altura da letra, sem a entrelinha que sobra. */
  miolo: CaixaNaTela
  pai: HTMLElement
}

/** Em pontos do slide. */
const TOLERANCIA = 3
/**
 * Extra vertical slack as a share of the letter: at 20 pixels it is 6, while below 10 the fixed
 * tolerance of 3 is larger.
 */
const PARTE_DA_LETRA = 0.3

const temCaixa = ({ width, height }: DOMRect) => width > 0 && height > 0
const corta = ({ overflowX, overflowY }: CSSStyleDeclaration) => overflowX !== 'visible' || overflowY !== 'visible'
const tamanhoDaLetra = ({ fontSize }: CSSStyleDeclaration) => Number.parseFloat(fontSize) || 16

/**
 * A space holding just its hint counts as empty. One more child node, even blank text, is enough
 * to make this false.
 */
const soTemDica = (elemento: Element) =>
  elemento.childNodes.length === 1 && elemento.firstElementChild?.classList.contains('tk-dica') === true

/** A parte do slide em que o elemento se vê: o que fica fora das caixas que o contêm é cortado. */
function areaVisivel(elemento: HTMLElement, slide: HTMLElement, comEle: boolean): CaixaNaTela {
  // Starts as the whole slide and shrinks to the part shared with each box on the way up that
  // cuts. `.tk-miolo` bounds the area even when its style cuts nothing.
  const { left, top, right, bottom } = slide.getBoundingClientRect()
  const area = { left, top, right, bottom }
  for (let atual = comEle ? elemento : elemento.parentElement; atual && atual !== slide; atual = atual.parentElement) {
    if (!atual.classList.contains('tk-miolo') && !corta(getComputedStyle(atual))) continue
    const caixa = atual.getBoundingClientRect()
    area.left = Math.max(area.left, caixa.left)
    area.top = Math.max(area.top, caixa.top)
    area.right = Math.min(area.right, caixa.right)
    area.bottom = Math.min(area.bottom, caixa.bottom)
  }
  return area
}

function mioloDaLinha({ left, right, top, bottom, height }: DOMRect, pai: HTMLElement, escala: number): CaixaNaTela {
  // A line height of 'normal' is not a number, and then the full height is used. With a box of 40
  // and a line height of 30, 5 comes off above and 5 below.
  const entrelinha = Number.parseFloat(getComputedStyle(pai).lineHeight)
  const altura = Number.isFinite(entrelinha) ? Math.min(height, entrelinha * escala) : height
  const folga = (height - altura) / 2
  return { left, right, top: top + folga, bottom: bottom - folga }
}

/** Cada linha escrita dentro do elemento, como ela saiu na tela. */
function linhasDeTexto(elemento: HTMLElement, semEspacos: boolean, escala = 1): LinhaDeTexto[] {
  if (soTemDica(elemento)) return []
  const textos = document.createTreeWalker(elemento, NodeFilter.SHOW_TEXT)
  const linhas: LinhaDeTexto[] = []
  for (let no = textos.nextNode(); no; no = textos.nextNode()) {
    const pai = no.parentElement
    // Blank text and hints are not content and must not count as overflow.
    if (!pai || !no.textContent?.trim() || pai.closest('.tk-dica')) continue
    if (semEspacos && pai.closest('[data-espaco]')) continue
    const trecho = document.createRange()
    // A range over the text node gives a box per written line, where the parent's own box would
    // hide how the text broke.
    trecho.selectNodeContents(no)
    for (const caixa of trecho.getClientRects())
      if (temCaixa(caixa)) linhas.push({ caixa, pai, miolo: mioloDaLinha(caixa, pai, escala) })
  }
  return linhas
}

const temTextoProprio = (elemento: Element) =>
  [...elemento.childNodes].some(no => no.nodeType === Node.TEXT_NODE && no.textContent?.trim())

function textoEscapa(
  elemento: HTMLElement,
  slide: HTMLElement,
  tolerancia: number,
  escala: number,
  semEspacos: boolean,
): boolean {
  const foraDaArea = ({ caixa, pai }: LinhaDeTexto) => {
    // The parent's own box counts as well, since it may be the one that cuts the text.
    const area = areaVisivel(pai, slide, true)
    // Vertically a line box is taller than its ink, so larger letters get more slack: at 40 pixels
    // and scale 1 it is 12, against 3 sideways.
    const emPe = Math.max(tolerancia, tamanhoDaLetra(getComputedStyle(pai)) * PARTE_DA_LETRA * escala)
    return (
      caixa.bottom > area.bottom + emPe ||
      caixa.top < area.top - emPe ||
      caixa.right > area.right + tolerancia ||
      caixa.left < area.left - tolerancia
    )
  }
  if (linhasDeTexto(elemento, semEspacos, escala).some(foraDaArea)) return true
  // A second look, at elements that cut their own text. Scroll and client sizes ignore the scale,
  // hence the unscaled TOLERANCIA here.
  return [...elemento.querySelectorAll<HTMLElement>('*')].some(dentro => {
    if ((semEspacos && dentro.closest('[data-espaco]')) || !temTextoProprio(dentro)) return false
    const estilo = getComputedStyle(dentro)
    const folga = Math.max(TOLERANCIA, tamanhoDaLetra(estilo) * PARTE_DA_LETRA)
    return (
      corta(estilo) &&
      (dentro.scrollWidth > dentro.clientWidth + folga || dentro.scrollHeight > dentro.clientHeight + folga)
    )
  })
}

function espacoNaoCabe(espaco: HTMLElement, slide: HTMLElement, tolerancia: number, escala: number): boolean {
  const caixa = espaco.getBoundingClientRect()
  // A space with only its hint, or without size, has nothing that could fail to fit.
  if (soTemDica(espaco) || !temCaixa(caixa)) return false
  // The space's own box stays out: the question is whether it leaves the boxes around it.
  const area = areaVisivel(espaco, slide, false)
  const passa =
    caixa.bottom > area.bottom + tolerancia ||
    caixa.top < area.top - tolerancia ||
    caixa.right > area.right + tolerancia ||
    caixa.left < area.left - tolerancia
  if (passa) return true
  const estilo = getComputedStyle(espaco)
  const folga = Math.max(TOLERANCIA, tamanhoDaLetra(estilo) * PARTE_DA_LETRA)
  if (corta(estilo) && espaco.scrollHeight > espaco.clientHeight + folga) return true
  return textoEscapa(espaco, slide, tolerancia, escala, false)
}

/**
 * Negative when the boxes are apart on that axis: one ending at 100 and another starting at 120
 * give -20.
 */
const emComum = (a: CaixaNaTela, b: CaixaNaTela) => ({
  largura: Math.min(a.right, b.right) - Math.max(a.left, b.left),
  altura: Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top),
})

/** Duas linhas que só se tocam nos cantos não se atrapalham. */
function seCobrem(a: CaixaNaTela, b: CaixaNaTela, tolerancia: number): boolean {
  const { largura, altura } = emComum(a, b)
  // Measured by the smaller line: at 24 high, two lines must share more than 6 in width and more
  // than 8 in height.
  const menor = Math.min(a.bottom - a.top, b.bottom - b.top)
  return largura > Math.max(tolerancia, menor / 4) && altura > Math.max(tolerancia, menor / 3)
}

/** `escala` é a do slide na tela: 1 no tamanho dele. */
function transbordosDoSlide(slide: HTMLElement, escala: number): Transbordos {
  // The floor keeps the tolerance above zero at tiny scales: 3 * 0.05 = 0.15.
  const f = Math.max(0.05, escala)
  const tolerancia = TOLERANCIA * f
  const espacos = new Set<string>()
  let conteudo = false
  // Blames the space around the text, or the slide's loose content when there is none.
  const marcar = (pai: HTMLElement) => {
    const chave = pai.closest<HTMLElement>('[data-espaco]')?.dataset.espaco
    if (chave) espacos.add(chave)
    else conteudo = true
  }

  for (const espaco of slide.querySelectorAll<HTMLElement>('[data-espaco]'))
    if (espaco.dataset.espaco && espacoNaoCabe(espaco, slide, tolerancia, f)) espacos.add(espaco.dataset.espaco)

  const miolo = slide.querySelector<HTMLElement>('.tk-miolo')
  if (!miolo) return { espacos: [...espacos], conteudo }
  // Text inside spaces is left out because the loop above has already judged it.
  conteudo = textoEscapa(miolo, slide, tolerancia, f, true)

  // Lines are grouped by their direct parent, so those of one parent are never compared with each
  // other. Here the text of the spaces is included.
  const grupos = new Map<HTMLElement, CaixaNaTela[]>()
  for (const linha of linhasDeTexto(miolo, false, f)) {
    const doPai = grupos.get(linha.pai)
    if (doPai) doPai.push(linha.miolo)
    else grupos.set(linha.pai, [linha.miolo])
  }
  const rodape = slide.querySelector<HTMLElement>('.tk-rodape')
  if (rodape?.textContent?.trim()) {
    const caixa = rodape.getBoundingClientRect()
    // Reaching below the footer's top is not enough: the line must also share width with it, so a
    // column beside a narrow footer passes.
    for (const [pai, linhas] of grupos)
      if (linhas.some(l => l.bottom > caixa.top + tolerancia && emComum(l, caixa).largura > tolerancia)) marcar(pai)
  }
  const lista = [...grupos]
  for (const [i, [pai, linhas]] of lista.entries())
    for (const [outro, deOutro] of lista.slice(i + 1)) {
      // Text nested in other text, such as a bold word in its paragraph, shares lines with it and
      // is no collision.
      if (pai.contains(outro) || outro.contains(pai)) continue
      if (!linhas.some(a => deOutro.some(b => seCobrem(a, b, tolerancia)))) continue
      // There is no telling which of the two is out of place, so both are marked.
      marcar(pai)
      marcar(outro)
    }
  return { espacos: [...espacos], conteudo }
}

export interface SlidesAMedir {
  /** As classes da raiz dos slides. */
  classe: string
  largura: number
  altura: number
  /** As propriedades do tema. */
  estilo: string
  slides: readonly { id: string; html: string }[]
}

/** Id do slide → o que não cabe nele; os que cabem faltam. Mede-se fora da vista, e a folha do estúdio não se mexe. */
export async function medirTransbordos({
  classe,
  largura,
  altura,
  estilo,
  slides,
}: SlidesAMedir): Promise<Map<string, Transbordos>> {
  const achados = new Map<string, Transbordos>()
  if (typeof document === 'undefined' || !slides.length) return achados
  // Measured before the fonts load, lines would break by the substitute's widths. A failed wait is
  // ignored and the measuring goes on.
  await Promise.resolve(document.fonts?.ready).catch(() => {})
  const bancada = document.createElement('div')
  bancada.className = classe
  bancada.setAttribute('aria-hidden', 'true')
  // The theme's properties are joined with no separator, so they must end in a semicolon. The
  // bench is moved far off rather than hidden, because an element that is not laid out has no
  // boxes to measure.
  bancada.style.cssText = `${estilo}position:fixed;left:-100000px;top:0;width:${largura}px;height:${altura}px;pointer-events:none`
  document.body.append(bancada)
  try {
    for (const { id, html } of slides) {
      // One bench serves all slides in turn, each replacing the one before.
      bancada.innerHTML = html
      const slide = bancada.firstElementChild
      if (!(slide instanceof HTMLElement)) continue
      // Scale 1, since the bench shows the slide at its own size.
      const achado = transbordosDoSlide(slide, 1)
      if (achado.espacos.length || achado.conteudo) achados.set(id, achado)
    }
  } finally {
    // Runs even if a measurement throws, so no bench stays behind in the page.
    bancada.remove()
  }
  return achados
}
