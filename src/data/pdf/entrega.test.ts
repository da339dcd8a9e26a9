// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { ehCelularOuTablet, entregarArquivo, entregarPdf } from './entrega'

const baixados: string[] = []
// Records the file name instead of downloading. It has to be a function, not an arrow, to receive
// the clicked link as this.
vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
  baixados.push(this.download)
})
const arquivo = new Blob(['%PDF'])
const entregar = () => entregarArquivo(arquivo, 'recibo.pdf', 'application/pdf')

/**
 * canShare accepts everything here, so the browser path depends only on the user agent and on
 * whether share exists.
 */
function noAparelho(userAgent: string, compartilhar?: () => Promise<void>): void {
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints: 0, share: compartilhar, canShare: () => true })
}
/**
 * Sets both name and message because the browser path recognises a cancellation by the name, and
 * the app path by the message.
 */
const falhar = (nome: string, mensagem: string) => async () => {
  throw Object.assign(new Error(mensagem), { name: nome })
}

// The list of downloads and the app bridge are shared by the tests; left over, they would change
// the counts and the path of the next one.
afterEach(() => {
  vi.unstubAllGlobals()
  globalThis.ponteDoAplicativo = undefined
  baixados.length = 0
})

// Touch points only matter for Macintosh: with 5 it counts as a tablet, with 0 as a computer,
// while Windows stays a computer even with 10.
test.each([
  ['Android 14', 0, true],
  ['iPhone', 5, true],
  ['Macintosh', 5, true],
  ['Macintosh', 0, false],
  ['Windows NT 10.0', 10, false],
])('%s com %d toques', (userAgent, maxTouchPoints, celular) =>
  expect(ehCelularOuTablet({ userAgent, maxTouchPoints })).toBe(celular),
)

// The last column counts downloads. Closing the sheet must not start one, whereas a sheet that
// fails must fall back to exactly one.
test.each([
  ['compartilha no celular', 'Android', async () => {}, 'compartilhado', 0],
  ['respeita quem fecha a folha', 'Android', falhar('AbortError', ''), 'cancelado', 0],
  ['baixa quando a folha falha', 'Android', falhar('NotAllowedError', ''), 'baixado', 1],
  ['baixa no computador', 'Windows NT 10.0', async () => {}, 'baixado', 1],
  ['baixa onde não há folha', 'Android', undefined, 'baixado', 1],
])('%s', async (_, aparelho, compartilhar, entrega, baixou) => {
  noAparelho(aparelho, compartilhar)
  expect(await entregar()).toBe(entrega)
  expect(baixados).toHaveLength(baixou)
})

test('um PDF sai sempre com o nome de um', async () => {
  noAparelho('Windows NT 10.0')
  // The extension is compared without regard to case, so Anexo.PDF keeps its name and does not
  // become Anexo.PDF.pdf.
  for (const nome of ['Contrato', 'Anexo.PDF']) await entregarPdf(new Uint8Array([1]), nome)
  expect(baixados).toEqual(['Contrato.pdf', 'Anexo.PDF'])
})

test('no aplicativo o arquivo vai inteiro para a folha do aparelho; outra falha chega a quem pediu', async () => {
  noAparelho('Android TarvoApp')
  const gravarTemporario = vi.fn(async (nome: string, _base64: string) => `file:///${nome}`)
  const compartilhar = vi.fn(async (_pedido: { titulo: string; arquivo: string }) => {})
  globalThis.ponteDoAplicativo = { gravarTemporario, compartilhar }
  expect(await entregar()).toBe('compartilhado')
  expect(gravarTemporario).toHaveBeenCalledWith('recibo.pdf', btoa('%PDF'))
  expect(compartilhar).toHaveBeenCalledWith({ titulo: 'recibo.pdf', arquivo: 'file:///recibo.pdf' })
  // The message alone marks this as a cancellation, as the error keeps the plain name Error.
  compartilhar.mockRejectedValueOnce(new Error('Share Canceled'))
  expect(await entregar()).toBe('cancelado')
  compartilhar.mockRejectedValueOnce(new Error('sem espaço'))
  // In the app there is no fallback to a download, so the original error must reach the caller.
  await expect(entregar()).rejects.toThrow('sem espaço')
})
