/*
 * Checks that a PDF reader that fails to load becomes an actionable Portuguese sentence.
 */
import { expect, test, vi } from 'vitest'
import { lerPdfEscolhido } from './lerPdf'

// The rejection happens before the inner `try` of `lerPdf`, so it is `lerPdfEscolhido` that turns
// it into `erro`.
vi.mock('@/data/pdf/leitor', () => ({
  leitorDePdfComWorker: () =>
    Promise.reject(new TypeError('Failed to fetch dynamically imported module: https://casa/pdf.mjs')),
}))

test('o leitor de PDF que não chegou diz o que fazer, e não um endereço em inglês', async () => {
  const lido = await lerPdfEscolhido(new File(['%PDF-1.7'], 'termo.pdf', { type: 'application/pdf' }))
  expect(lido).toEqual({
    erro: expect.stringMatching(/^Não consegui ler "termo\.pdf": Esta parte do sistema .* recarregue a página\.$/),
  })
})
