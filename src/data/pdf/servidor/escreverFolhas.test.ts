/*
 * Checks that a section's rule keeps clear of the QR code wherever the section falls. From zero to
 * eleven lines precede it, which takes the section from beside the code to below it.
 */
import { PDF } from '@libpdf/core'
import { expect, test, vi } from 'vitest'
import { type Bloco, escreverFolhas } from './escreverFolhas'
import { porLetras } from './letras'

const LADO = 110

test('a linha de uma seção nunca passa por cima do código QR, venha ela onde vier', async () => {
  for (let antes = 0; antes < 12; antes++) {
    const pdf = PDF.create()
    const folha = pdf.addPage({ width: 595, height: 842 })
    // Every page request returns this same sheet, so the spies on it see what escreverFolhas
    // draws.
    vi.spyOn(pdf, 'addPage').mockReturnValue(folha)
    const [linha, desenho] = [vi.spyOn(folha, 'drawLine'), vi.spyOn(folha, 'drawSvgPath')]
    const blocos: Bloco[] = [
      ...Array.from({ length: antes }, (): Bloco => ({ estilo: 'par', rotulo: 'Total', texto: 'R$ 1,00' })),
      { estilo: 'secao', texto: 'Eventos' },
    ]
    escreverFolhas(pdf, await porLetras(pdf), { blocos, rodape: '', qr: 'pix', ladoDoQr: LADO }, new Map())
    const qr = desenho.mock.calls[0]![1]!
    const { end } = linha.mock.calls[0]![0]
    // PDF heights grow upwards and the code hangs down from qr.y, so its bottom is qr.y less LADO.
    // The rule must end left of the code or lie under that bottom.
    expect(end.x < qr.x! || end.y < qr.y! - LADO, `depois de ${antes} linhas`).toBe(true)
  }
})
