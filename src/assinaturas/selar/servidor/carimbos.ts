import { ops, type PDF, type PDFPage, rgb } from '@libpdf/core'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Letras, letraDoNome, queSeEscreve, tamanhoQueCabe } from '@/data/pdf/servidor/letras'
import type { CampoDeAssinatura } from '../../tipos'
import { type Caixa, paginaComoSeVe } from './paginaComoSeVe'

/** O que vai num lugar da página: um desenho em PNG, um nome à mão, ou um texto comum. */
export type Marca = { desenho: Uint8Array } | { aMao: string } | { texto: string }

export interface Carimbo extends Pick<CampoDeAssinatura, 'documentoId' | 'pagina' | 'x' | 'y' | 'w' | 'h'> {
  marca: Marca
  /** Em letra miúda, embaixo: de quem é, e de quando. */
  legenda?: string[]
}

interface Lugar {
  x: number
  y: number
  w: number
  h: number
}

const PRETO = rgb(0.07, 0.09, 0.15)
const AZUL = rgb(0.08, 0.16, 0.45)
const ALTURA_PARA_LEGENDA = 20
const MAIOR_LETRA = { texto: 11, aMao: 28, legenda: 6 }

interface Tinta {
  pdf: PDF
  letras: Letras
  /** O mesmo desenho vai a vários lugares, e guarda-se uma vez só. */
  desenhos: Map<Uint8Array, ReturnType<PDF['embedPng']>>
}

function escrever(page: PDFPage, { letras }: Tinta, marca: { aMao: string } | { texto: string }, lugar: Lugar): void {
  const { x, y, w, h } = lugar
  const aMao = 'aMao' in marca
  const letra = aMao ? letraDoNome(letras, marca.aMao) : letras.comum
  const texto = queSeEscreve(letra, aMao ? marca.aMao : marca.texto)
  const size = tamanhoQueCabe(letra, texto, w, Math.min(h * 0.8, aMao ? MAIOR_LETRA.aMao : MAIOR_LETRA.texto))
  page.drawText(texto, { x, y: y + (h - size) / 2 + size * 0.2, size, font: letra, color: aMao ? AZUL : PRETO })
}

function desenhar(page: PDFPage, { pdf, desenhos }: Tinta, png: Uint8Array, { x, y, w, h }: Lugar): void {
  const imagem = desenhos.get(png) ?? pdf.embedPng(png)
  desenhos.set(png, imagem)
  const escala = Math.min(w / imagem.width, h / imagem.height)
  const [width, height] = [imagem.width * escala, imagem.height * escala]
  page.drawImage(imagem, { x: x + (w - width) / 2, y: y + (h - height) / 2, width, height })
}

function carimbar(page: PDFPage, tinta: Tinta, { marca, legenda = [] }: Carimbo, lugar: Lugar): void {
  const { x, y, w, h } = lugar
  const linhas = h >= ALTURA_PARA_LEGENDA ? legenda : []
  const letra = tinta.letras.comum
  const alturaDaLinha = Math.min(MAIOR_LETRA.legenda, (h * 0.4) / Math.max(linhas.length, 1)) * 1.15
  for (const [i, linha] of linhas.entries()) {
    const texto = queSeEscreve(letra, linha)
    const size = tamanhoQueCabe(letra, texto, w, alturaDaLinha / 1.15)
    page.drawText(texto, {
      x,
      y: y + (linhas.length - 1 - i) * alturaDaLinha + size * 0.2,
      size,
      font: letra,
      color: PRETO,
    })
  }
  const ocupado = linhas.length * alturaDaLinha
  const resto = { x, y: y + ocupado, w, h: h - ocupado }
  if ('desenho' in marca) desenhar(page, tinta, marca.desenho, resto)
  else escrever(page, tinta, marca, resto)
}

/** A biblioteca dá o segundo canto da caixa onde diz o tamanho dela; e os cantos podem vir trocados no arquivo. */
const caixaDosCantos = ({ x, y, width: x2, height: y2 }: Caixa): Caixa => ({
  x: Math.min(x, x2),
  y: Math.min(y, y2),
  width: Math.abs(x2 - x),
  height: Math.abs(y2 - y),
})

/** Põe cada carimbo no lugar em que quem enviou o viu. */
export function porCarimbos(pdf: PDF, letras: Letras, paginas: Map<string, PDFPage[]>, carimbos: Carimbo[]): void {
  const tinta: Tinta = { pdf, letras, desenhos: new Map() }
  const porPagina = agruparPor(carimbos, ({ documentoId, pagina }) => paginas.get(documentoId)?.[pagina - 1])
  for (const [page, doLugar] of porPagina) {
    if (!page) throw new Error('um campo está numa página que o documento não tem')
    const [papel, corte] = [page.getMediaBox(), page.getCropBox()].map(caixaDosCantos)
    const { largura, altura, matriz } = paginaComoSeVe(papel!, corte!, page.rotation)
    // A biblioteca fecha o que a página já tinha só ao segundo acréscimo: numa em branco, levaria a matriz com ele.
    page.drawOperators([ops.pushGraphicsState(), ops.popGraphicsState()])
    page.drawOperators([ops.pushGraphicsState(), ops.concatMatrix(...matriz)])
    for (const carimbo of doLugar) {
      const { x, y, w, h } = carimbo
      carimbar(page, tinta, carimbo, { x: x * largura, y: (1 - y - h) * altura, w: w * largura, h: h * altura })
    }
    page.drawOperators([ops.popGraphicsState()])
  }
}
