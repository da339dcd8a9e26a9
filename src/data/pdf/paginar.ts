import { type Corte, cortarEmPaginas, type FolhaDoPdf, type FolhaPropria, type QuebraDoPapel } from './paginas'

/*
 * O PDF é o papel da tela cortado de página em página. Antes do corte, este arquivo faz o que o navegador faz ao imprimir:
 * o que a quebra partiria desce inteiro para a página seguinte, e o cabeçalho, o rodapé e o alto das tabelas se repetem.
 */

const MARGEM_PX = (8 / 25.4) * 96

interface Quebras {
  /** Onde começa e onde termina o espaço do corpo na página k. */
  inicio: (k: number) => number
  fim: (k: number) => number
  paginaDe: (y: number) => number
}

const alturaDe = (elemento: Element | null): number => elemento?.getBoundingClientRect().height ?? 0
const estiloDe = (elemento: Element): CSSStyleDeclaration =>
  elemento.ownerDocument.defaultView!.getComputedStyle(elemento)
const naoSeParte = (elemento: Element): boolean =>
  /^(TR|IMG|SVG|CANVAS)$/i.test(elemento.tagName) || estiloDe(elemento).breakInside.startsWith('avoid')
const ehTexto = (no: Node): boolean =>
  no.nodeType !== Node.ELEMENT_NODE ||
  (estiloDe(no as Element).display.startsWith('inline') && !naoSeParte(no as Element))
const soTemTexto = (elemento: Element): boolean => [...elemento.children].every(ehTexto)

const aparece = (elemento: Element): boolean => elemento.getClientRects().length > 0

/** O que fica logo acima de quem vem depois do elemento: a última linha da tabela, o último parágrafo da seção. */
function ultimaParte(elemento: HTMLElement): HTMLElement {
  const ultimo = [...elemento.children].findLast(aparece) as HTMLElement | undefined
  return !ultimo || naoSeParte(elemento) || soTemTexto(elemento) ? elemento : ultimaParte(ultimo)
}

/**
 * Quem desce junto: o primeiro de um grupo leva o grupo, o título não fica sozinho no fim da página, e o total e as
 * assinaturas, no alto da outra.
 */
function quemDesce(elemento: HTMLElement, corpo: Element): HTMLElement {
  const anterior = elemento.previousElementSibling as HTMLElement | null
  if (anterior && (estiloDe(anterior).breakAfter === 'avoid' || estiloDe(elemento).breakBefore === 'avoid'))
    return quemDesce(ultimaParte(anterior), corpo)
  const pai = elemento.parentElement
  const ehOPrimeiro = !anterior || anterior.tagName === 'THEAD'
  return ehOPrimeiro && pai && pai !== corpo ? quemDesce(pai, corpo) : elemento
}

/** Uma linha de tabela não tem margem: quem a empurra é uma linha vazia, seguida do cabeçalho repetido. */
function descerLinha(linha: HTMLElement, ate: number): void {
  const cabecalho = linha.closest('table')?.tHead
  const vazia = linha.ownerDocument.createElement('tr')
  const celula = vazia.insertCell()
  celula.colSpan = 100
  celula.style.cssText = `height:${ate - linha.getBoundingClientRect().top}px;padding:0;border:0;background:none`
  linha.before(vazia, ...[...(cabecalho?.rows ?? [])].map(repetida => repetida.cloneNode(true)))
}

function descerBloco(bloco: HTMLElement, ate: number): void {
  const margem = Number.parseFloat(estiloDe(bloco).marginTop) || 0
  bloco.style.marginTop = `${margem + ate - bloco.getBoundingClientRect().top}px`
  // Margens vizinhas se fundem: o que faltou vai agora.
  const falta = ate - bloco.getBoundingClientRect().top
  if (falta > 0.5) bloco.style.marginTop = `${Number.parseFloat(bloco.style.marginTop) + falta}px`
}

/** Falso quando não há para onde descer: o elemento já está no alto da página. */
function descer(elemento: HTMLElement, corpo: Element, quebras: Quebras, k: number): boolean {
  const noMeioDaPagina = (quem: HTMLElement) => {
    const { top } = quem.getBoundingClientRect()
    return quebras.paginaDe(top) === k && top > quebras.inicio(k) + 1
  }
  const grupo = quemDesce(elemento, corpo)
  const alvo = noMeioDaPagina(grupo) ? grupo : elemento
  if (!noMeioDaPagina(alvo)) return false
  if (alvo.tagName === 'TR') descerLinha(alvo, quebras.inicio(k + 1))
  else descerBloco(alvo, quebras.inicio(k + 1))
  return true
}

function primeiroAbaixoDe(no: Text, fim: number): number {
  const letra = no.ownerDocument.createRange()
  let [de, ate] = [0, no.length]
  while (de < ate) {
    const meio = (de + ate) >> 1
    letra.setStart(no, meio)
    letra.setEnd(no, meio + 1)
    const { bottom, height } = letra.getBoundingClientRect()
    if (height && bottom > fim) ate = meio
    else de = meio + 1
  }
  return de
}

/**
 * Um parágrafo se parte entre duas linhas. O vão é um bloco flutuante da largura toda: uma quebra de linha comum deixaria
 * sem justificar a última linha da página.
 */
function partirTexto(paragrafo: HTMLElement, quebras: Quebras, k: number): void {
  const documento = paragrafo.ownerDocument
  const percurso = documento.createTreeWalker(paragrafo, NodeFilter.SHOW_TEXT)
  const trecho = documento.createRange()
  for (let no = percurso.nextNode() as Text | null; no; no = percurso.nextNode() as Text | null) {
    trecho.selectNodeContents(no)
    if (trecho.getBoundingClientRect().bottom <= quebras.fim(k)) continue
    const corte = primeiroAbaixoDe(no, quebras.fim(k))
    if (corte >= no.length) continue
    const resto = no.splitText(corte)
    trecho.setStart(resto, 0)
    trecho.setEnd(resto, 1)
    const vao = documento.createElement('span')
    vao.style.cssText = `float:left;width:100%;height:${quebras.inicio(k + 1) - trecho.getBoundingClientRect().top}px`
    resto.before(vao)
    k++
  }
}

/** O texto ao lado de blocos ganha um bloco seu, que se parte como os outros. */
function juntarTextoSolto(pai: Element): void {
  let bloco: Element | null = null
  for (const no of [...pai.childNodes]) {
    if (!ehTexto(no)) bloco = null
    else if (!bloco && no.textContent?.trim()) {
      bloco = pai.ownerDocument.createElement('div')
      no.before(bloco)
    }
    if (ehTexto(no)) bloco?.append(no)
  }
}

/** Cada página tem as suas colunas, do mesmo tamanho. */
function partirColunas(colunas: HTMLElement, quebras: Quebras, k: number): void {
  const passa = () => colunas.getBoundingClientRect().bottom > quebras.fim(k)
  const resto = colunas.cloneNode() as HTMLElement
  colunas.after(resto)
  // No alto da página fica ao menos um, mesmo que não caiba: mais abaixo não caberia também.
  const ficam = colunas.getBoundingClientRect().top > quebras.inicio(k) + 1 ? 0 : 1
  while (colunas.children.length > ficam && passa()) resto.prepend(colunas.lastElementChild!)
  if (resto.firstElementChild) {
    descerBloco(resto, quebras.inicio(k + 1))
    partirColunas(resto, quebras, k + 1)
  } else resto.remove()
}

function acomodar(pai: Element, corpo: Element, quebras: Quebras): void {
  juntarTextoSolto(pai)
  for (const filho of [...pai.children] as HTMLElement[]) {
    const caixa = filho.getBoundingClientRect()
    if (!caixa.height && !caixa.width) continue
    const k = quebras.paginaDe(caixa.top)
    const fim = quebras.fim(k)
    const { breakBefore, columnCount, lineHeight } = estiloDe(filho)
    if (breakBefore === 'page' && descer(filho, corpo, quebras, k)) continue
    if (caixa.bottom <= fim + 0.5) continue

    const texto = soTemTexto(filho)
    // Uma linha sozinha no fim da página vai com as outras.
    const umaLinhaSo = texto && fim - caixa.top < 2 * (Number.parseFloat(lineHeight) || 20)
    const cabeNumaPagina = caixa.height <= quebras.fim(k + 1) - quebras.inicio(k + 1)
    if (cabeNumaPagina && (umaLinhaSo || naoSeParte(filho)) && descer(filho, corpo, quebras, k)) continue
    if (texto) partirTexto(filho, quebras, k)
    else if (columnCount !== 'auto') partirColunas(filho, quebras, k)
    else acomodar(filho, corpo, quebras)
  }
}

function repetir(
  elemento: Element | null | undefined,
  folha: HTMLElement,
  onde: { top?: number; bottom?: number },
): void {
  if (!elemento) return
  const copia = folha.ownerDocument.createElement('div')
  const [lado, distancia] = onde.top === undefined ? ['bottom', onde.bottom] : ['top', onde.top]
  copia.style.cssText = `position:absolute;left:10mm;right:10mm;${lado}:${distancia}px`
  copia.append(...[...elemento.childNodes].map(no => no.cloneNode(true)))
  folha.append(copia)
}

/** A folha toma um número inteiro de páginas. */
function paginarFolha(folha: HTMLElement, { px }: FolhaDoPdf): void {
  const quadro = folha.querySelector<HTMLTableElement>(':scope>.quadro')
  const corpo = quadro?.querySelector<HTMLElement>('.corpo')
  if (!quadro || !corpo || folha.getBoundingClientRect().height <= px.altura + 1) {
    folha.style.height = `${px.altura}px`
    return
  }
  const { tHead: cabeca, tFoot: pe } = quadro
  const repeteTopo = !quadro.classList.contains('topo-uma-vez')
  const alturaDaCabeca = repeteTopo ? alturaDe(cabeca) : 0
  const alturaDoPe = alturaDe(pe)
  const alto = folha.getBoundingClientRect().top
  const inicioDoCorpo = corpo.getBoundingClientRect().top
  const quebras: Quebras = {
    inicio: k => (k === 0 ? inicioDoCorpo : alto + k * px.altura + MARGEM_PX + alturaDaCabeca),
    fim: k => alto + (k + 1) * px.altura - MARGEM_PX - alturaDoPe,
    paginaDe: y => Math.floor((y - alto + 0.5) / px.altura),
  }
  quadro.style.height = 'auto'
  corpo.style.minHeight = '0'
  acomodar(corpo, corpo, quebras)

  const ultima = quebras.paginaDe(corpo.getBoundingClientRect().bottom - 1)
  const paginas = corpo.getBoundingClientRect().bottom > quebras.fim(ultima) + 1 ? ultima + 2 : ultima + 1
  folha.style.height = `${paginas * px.altura}px`
  quadro.style.height = `${paginas * px.altura - 2 * MARGEM_PX}px`
  for (let k = 1; k < paginas; k++) {
    if (repeteTopo) repetir(cabeca?.rows[0]?.cells[0], folha, { top: k * px.altura + MARGEM_PX })
    repetir(pe?.querySelector('.rodape-tela'), folha, { bottom: k * px.altura + MARGEM_PX })
  }
}

/** Devolve quantas páginas o papel tomou. */
export function paginar(documento: Document, folhaDoPdf: FolhaDoPdf): number {
  for (const folha of documento.querySelectorAll<HTMLElement>('.folha')) paginarFolha(folha, folhaDoPdf)
  return Math.max(1, Math.ceil((documento.body.scrollHeight - 2) / folhaDoPdf.px.altura))
}

type Vizinho = 'previousElementSibling' | 'nextElementSibling'

function vizinhoVisivel(elemento: Element, lado: Vizinho): Element | null {
  for (let irmao = elemento[lado]; irmao; irmao = irmao[lado]) if (aparece(irmao)) return irmao
  return elemento.parentElement && vizinhoVisivel(elemento.parentElement, lado)
}

/** Para o papel que tem o tamanho dele: as páginas são as que o próprio papel marca, e nada desce de lugar. */
export function cortarNasQuebras(documento: Document, { px, margem }: FolhaPropria): Corte[] {
  const origem = documento.body.getBoundingClientRect().top
  const lugarDe = (elemento: Element) => {
    const { top, bottom } = elemento.getBoundingClientRect()
    return { topo: top - origem, baixo: bottom - origem }
  }
  const quebraEntre = (antes: Element | null, depois: Element | null): QuebraDoPapel[] =>
    antes && depois ? [{ acaba: lugarDe(antes).baixo, recomeca: lugarDe(depois).topo }] : []
  const visiveis = [...documento.body.querySelectorAll('*')].filter(aparece)
  return cortarEmPaginas({
    pagina: px.altura - 2 * margem.alto,
    fim: documento.body.scrollHeight,
    quebras: visiveis.flatMap(elemento => {
      const { breakBefore, breakAfter } = estiloDe(elemento)
      return [
        ...(breakBefore === 'page' ? quebraEntre(vizinhoVisivel(elemento, 'previousElementSibling'), elemento) : []),
        ...(breakAfter === 'page' ? quebraEntre(elemento, vizinhoVisivel(elemento, 'nextElementSibling')) : []),
      ]
    }),
    inteiros: visiveis.filter(naoSeParte).map(lugarDe),
  })
}
