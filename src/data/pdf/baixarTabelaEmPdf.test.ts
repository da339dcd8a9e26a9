/*
 * Feeds one row of 400 words between two short ones and checks that the long row spreads over
 * several pages with nothing lost. Delivery is mocked, so the bytes are caught there and the drawn
 * words are read back from the raw PDF.
 */
import { expect, test, vi } from 'vitest'
import { baixarTabelaEmPdf } from './baixarTabelaEmPdf'
import { baixar } from './entrega'

vi.mock('./entrega', () => ({ baixar: vi.fn() }))

test('a linha mais alta do que a página continua na seguinte, sob o mesmo cabeçalho, e nada se perde', async () => {
  const palavras = Array.from({ length: 400 }, (_, i) => `palavra${i}`)
  const coluna = (texto: string) => ({ Quando: '28/12', Quem: 'Ana', Empresa: 'Alfa', Antes: '', Depois: texto })
  await baixarTabelaEmPdf('Consulta', 'Alfa', [coluna('curta'), coluna(palavras.join(' ')), coluna('final')], 'c')
  const [bytes] = vi.mocked(baixar).mock.lastCall as unknown as [Uint8Array]
  // Each page's stream ends in "endstream", and its strings are written as (text) Tj; pieces that
  // draw no text are dropped.
  const paginas = new TextDecoder('latin1')
    .decode(bytes)
    .split('endstream')
    .map(pagina => Array.from(pagina.matchAll(/\((.*?)\) Tj/g), ([, texto]) => texto!))
    .filter(({ length }) => length)
  expect(paginas.length).toBeGreaterThan(1)
  expect(paginas.every(textos => textos.includes('Quando'))).toBe(true)
  // Uma página não leva mais do que cabe nela.
  expect(Math.max(...paginas.map(({ length }) => length))).toBeLessThan(70)
  const escritas = paginas.flatMap(textos => textos.join(' ').split(' '))
  // Strict equality also catches a word drawn twice or out of order where the row was cut.
  expect(escritas.filter(palavra => /^palavra|^curta|^final/.test(palavra))).toEqual(['curta', ...palavras, 'final'])
})
