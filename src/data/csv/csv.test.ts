// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { celulaCsv, centavosParaCsv, dataParaCsv, exportarCsv, montarCsv } from './csv'

// An apostrophe goes before text that opens like a formula, unless the whole of it reads as a
// number. "-2+3" has a second sign in the middle, so it is marked, while "-12,5%" passes as it is.
test.each([
  ['=HYPERLINK("x")', `"'=HYPERLINK(""x"")"`],
  ['@soma', `"'@soma"`],
  ['-2+3', `"'-2+3"`],
  ['\tx', `"'\tx"`],
  ['-1.234,56', '"-1.234,56"'],
  ['+5', '"+5"'],
  ['-12,5%', '"-12,5%"'],
  [-5, '"-5"'],
  [null, '""'],
])('célula %s', (valor, celula) => expect(celulaCsv(valor)).toBe(celula))

test('as colunas são as da primeira linha, e a última linha não quebra', () => {
  const linhas = [
    { Nome: 'Ana', Valor: 1 },
    { Valor: 2, Extra: 'não sai' },
  ]
  // The second row has no Nome, so its cell comes out empty, and Extra is dropped because the
  // first row does not have it.
  expect(montarCsv(linhas)).toBe('"Nome";"Valor"\r\n"Ana";"1"\r\n"";"2"')
  expect(montarCsv(linhas, { separador: ',' })).toContain('"Nome","Valor"')
})

test('o arquivo baixado tem a marca de UTF-8 e o nome certo; sem linha não há arquivo', async () => {
  const guardados: Blob[] = []
  const nomes: string[] = []
  // push returns the new length, so each blob gets its own address, blob:1 and then blob:2, and
  // stays at hand for its content to be read below.
  vi.spyOn(URL, 'createObjectURL').mockImplementation(arquivo => `blob:${guardados.push(arquivo as Blob)}`)
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    nomes.push(this.download)
  })
  expect(exportarCsv([], 'vazio')).toBe(false)
  expect(exportarCsv([{ a: 'é' }], 'lista')).toBe(true)
  expect(exportarCsv([{ a: 1 }], 'lista.csv', { bom: false })).toBe(true)
  expect(nomes).toEqual(['lista.csv', 'lista.csv'])
  // The first three bytes are U+FEFF in UTF-8, and 0x22 is the quote that opens the header cell.
  expect([...new Uint8Array((await guardados[0]?.arrayBuffer()) ?? [])].slice(0, 4)).toEqual([0xef, 0xbb, 0xbf, 0x22])
  expect(await guardados[1]?.text()).toBe('"a"\r\n"1"')
})

test.each([
  [123_456, '1234,56'],
  [-5, '-0,05'],
  [Number.NaN, '0,00'],
  ['12', '0,00'],
])('%s centavos no CSV', (centavos, texto) => expect(centavosParaCsv(centavos)).toBe(texto))

// The day is taken from the text as written, with no change of time zone; a date not in
// year-month-day order gives an empty cell.
test.each([
  ['2024-03-01', '01/03/2024'],
  ['2024-03-01T22:00:00Z', '01/03/2024'],
  ['01/03/2024', ''],
  [null, ''],
])('data %s no CSV', (data, texto) => expect(dataParaCsv(data)).toBe(texto))
