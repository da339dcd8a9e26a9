/*
 * Checks that broken content is rejected with the Portuguese explanation, after pointing the
 * reader to a worker file resolved from the installed package.
 */
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'
import { definirWorkerDoPdf, linhasDoArquivoPdf } from './leitor'

test('um arquivo quebrado diz em português por que não abriu', async () => {
  definirWorkerDoPdf(createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.worker.min.mjs'))
  const quebrado = new Blob(['%PDF-1.7 quebrado'])
  await expect(linhasDoArquivoPdf(quebrado)).rejects.toThrow('não é um PDF, ou veio pela metade')
})
