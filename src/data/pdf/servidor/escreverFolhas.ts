/*
 * Lays out a list of blocks as text on A4 sheets, from top to bottom, with a footer on each sheet
 * and an optional QR code at the top right of the first. A shared cursor, y, holds the height
 * still free and falls as things are written, since PDF coordinates grow upwards. Blocks ask for
 * room before drawing, which may open a new sheet and put the cursor back at the top. Text beside
 * the code is wrapped to a narrower column, chosen from the cursor's height.
 */
import { type PDF, type PDFPage, rgb } from '@libpdf/core'
import { desenhoDoQr } from '@/data/qr/desenhoDoQr'
import { emLinhas, type Letras, letraDoNome, queSeEscreve, tamanhoQueCabe } from './letras'

/** O que se escreve numa folha, de cima para baixo. */
export type Bloco =
  | { estilo: 'titulo' | 'secao' | 'pessoa' | 'texto' | 'miudo'; texto: string }
  | { estilo: 'par'; rotulo: string; texto: string }
  /** O que se copia do arquivo letra por letra: fica numa linha só, na letra em que couber. */
  | { estilo: 'codigo'; texto: string }
  | { estilo: 'assinatura'; marca: { desenho: string } | { aMao: string } }

export interface Folhas {
  blocos: Bloco[]
  /** Embaixo de cada página. */
  rodape: string
  /** O que diz o código QR do alto da primeira. */
  qr: string | null
  /**
   * Side of the code in points; LADO_DO_QR applies when it is left out.
   */
  ladoDoQr?: number
}

const FOLHA = { largura: 595.28, altura: 841.89, margem: 48 }
const LARGURA = FOLHA.largura - 2 * FOLHA.margem
const COLUNA_DO_ROTULO = 120
const LADO_DO_QR = 64
/** Sem nada à volta, a câmera não acha o código. */
const VAO_DO_QR = 12
const ASSINATURA = { w: 170, h: 46 }
const CINZA = rgb(0.38, 0.42, 0.48)
const PRETO = rgb(0.07, 0.09, 0.15)
const LINHA = rgb(0.85, 0.87, 0.9)

type DeTexto = Extract<Bloco, { estilo: 'titulo' | 'secao' | 'pessoa' | 'texto' | 'miudo' }>['estilo']

const ESTILOS: Record<DeTexto, { size: number; antes: number; letra: 'comum' | 'forte'; cor: typeof PRETO }> = {
  titulo: { size: 16, antes: 0, letra: 'forte', cor: PRETO },
  secao: { size: 11, antes: 14, letra: 'forte', cor: PRETO },
  pessoa: { size: 10, antes: 10, letra: 'forte', cor: PRETO },
  texto: { size: 10, antes: 2, letra: 'comum', cor: PRETO },
  miudo: { size: 7.5, antes: 14, letra: 'comum', cor: CINZA },
}
const TAMANHO_DO_PAR = 8.5
const TAMANHO_DO_CODIGO = 8.5

/** Escreve de cima para baixo, e abre outra folha quando esta acaba. */
export function escreverFolhas(
  pdf: PDF,
  letras: Letras,
  { blocos, rodape, qr, ladoDoQr = LADO_DO_QR }: Folhas,
  desenhos: ReadonlyMap<string, Uint8Array>,
): void {
  let folha: PDFPage
  let y = 0
  /** Ao lado do código QR a coluna é mais estreita. */
  let fimDoQr = Number.POSITIVE_INFINITY

  // fimDoQr goes back to infinity because the code is only on the first sheet, so later ones use
  // the full width. The footer is written at once, at 24 points, half the margin, where the body
  // never descends.
  function novaFolha(): void {
    folha = pdf.addPage({ width: FOLHA.largura, height: FOLHA.altura })
    y = FOLHA.altura - FOLHA.margem
    fimDoQr = Number.POSITIVE_INFINITY
    const embaixo = queSeEscreve(letras.comum, rodape)
    folha.drawText(embaixo, {
      x: FOLHA.margem,
      y: FOLHA.margem / 2,
      size: tamanhoQueCabe(letras.comum, embaixo, LARGURA, 7.5),
      font: letras.comum,
      color: CINZA,
    })
  }
  // The bottom margin is the limit: a line of 8.5 needs 11.475 points, so it fits with y at 60,
  // leaving 48.525, and opens a new sheet with y at 59.
  function precisarDe(altura: number): void {
    if (y - altura < FOLHA.margem) novaFolha()
  }
  // With the default code, the width is 423.28 points beside it and 499.28 below it or on other
  // sheets. Callers take the width at the current y, so room must be asked for first if a new
  // sheet could change it.
  const larguraAqui = () => (y > fimDoQr ? LARGURA - ladoDoQr - VAO_DO_QR : LARGURA)

  function escreverLinhas(linhas: string[], x: number, size: number, letra: 'comum' | 'forte', cor: typeof PRETO) {
    for (const linha of linhas) {
      precisarDe(size * 1.35)
      // The cursor drops a full line before writing, and the baseline sits 0.3 of the size above
      // it, which leaves room for the letters' tails.
      y -= size * 1.35
      folha.drawText(linha, { x, y: y + size * 0.3, size, font: letras[letra], color: cor })
    }
  }

  function porBloco(bloco: Bloco): void {
    if (bloco.estilo === 'par') {
      const size = TAMANHO_DO_PAR
      const largura = COLUNA_DO_ROTULO - 8
      const rotulo = emLinhas(letras.comum, bloco.rotulo, size, largura)
      // The value is wrapped once, at the width found where the block starts, and keeps that
      // wrapping even if its lines run past the code.
      const valor = emLinhas(letras.comum, bloco.texto, size, larguraAqui() - COLUNA_DO_ROTULO)
      // As duas colunas andam juntas, linha a linha, mesmo que a folha acabe no meio.
      for (let i = 0; i < Math.max(rotulo.length, valor.length); i++) {
        precisarDe(size * 1.35)
        y -= size * 1.35
        const aqui = { y: y + size * 0.3, size, font: letras.comum }
        // The shorter column simply runs out: its missing lines are skipped while the other goes
        // on.
        if (rotulo[i]) folha.drawText(rotulo[i]!, { ...aqui, x: FOLHA.margem, color: CINZA })
        if (valor[i]) folha.drawText(valor[i]!, { ...aqui, x: FOLHA.margem + COLUNA_DO_ROTULO, color: PRETO })
      }
      return
    }
    if (bloco.estilo === 'codigo') {
      const codigo = queSeEscreve(letras.comum, bloco.texto)
      // The text is not wrapped, since a break would spoil copying it; the size gives way instead,
      // starting from TAMANHO_DO_CODIGO.
      const size = tamanhoQueCabe(letras.comum, codigo, larguraAqui(), TAMANHO_DO_CODIGO)
      escreverLinhas([codigo], FOLHA.margem, size, 'comum', PRETO)
      return
    }
    if (bloco.estilo === 'assinatura') {
      // The box is reserved whole, so a signature is not split between sheets.
      precisarDe(ASSINATURA.h + 6)
      y -= ASSINATURA.h + 4
      const x = FOLHA.margem + COLUNA_DO_ROTULO
      const { marca } = bloco
      if ('aMao' in marca) {
        const letra = letraDoNome(letras, marca.aMao)
        const texto = queSeEscreve(letra, marca.aMao)
        const size = tamanhoQueCabe(letra, texto, ASSINATURA.w, 24)
        folha.drawText(texto, { x, y: y + ASSINATURA.h / 3, size, font: letra, color: PRETO })
      } else {
        // desenhos must already hold the PNG under this key; a missing entry is not handled here.
        const imagem = pdf.embedPng(desenhos.get(marca.desenho)!)
        // The smaller ratio keeps the proportions inside the 170 by 46 box: a 600 by 200 image is
        // scaled by 0.23 and comes out at 138 by 46.
        const escala = Math.min(ASSINATURA.w / imagem.width, ASSINATURA.h / imagem.height)
        folha.drawImage(imagem, { x, y, width: imagem.width * escala, height: imagem.height * escala })
      }
      return
    }
    const { size, antes, letra, cor } = ESTILOS[bloco.estilo]
    // Um título nunca fica sozinho no fim da folha.
    precisarDe(antes + size * (letra === 'forte' ? 5 : 1.35))
    // The gap is taken off before the width is read. A rule that counts as below the code can rise
    // at most 6 points above fimDoQr, and the 12 points of VAO_DO_QR keep it under the code.
    y -= antes
    if (bloco.estilo === 'secao')
      folha.drawLine({
        start: { x: FOLHA.margem, y: y + 6 },
        end: { x: FOLHA.margem + larguraAqui(), y: y + 6 },
        color: LINHA,
        thickness: 0.7,
      })
    escreverLinhas(emLinhas(letras[letra], bloco.texto, size, larguraAqui()), FOLHA.margem, size, letra, cor)
  }

  // The first sheet must exist before the code is drawn, and novaFolha would reset fimDoQr if it
  // ran after it was set.
  novaFolha()
  if (qr) {
    const { lado, tracado } = desenhoDoQr(qr, 0)
    fimDoQr = y - ladoDoQr - VAO_DO_QR
    // The path is drawn downwards from y, its top, and scaled from its own side to ladoDoQr; its
    // right edge meets the right margin.
    folha!.drawSvgPath(tracado, {
      x: FOLHA.margem + LARGURA - ladoDoQr,
      y,
      scale: ladoDoQr / lado,
      color: PRETO,
    })
  }
  for (const bloco of blocos) porBloco(bloco)
}
