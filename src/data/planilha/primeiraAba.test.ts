/*
 * Runs `lerPrimeiraAba` on files built in memory: xlsx through the library, .ods zipped by hand,
 * and CSV as encoded text. The cases cover what a cell's format does to its value, the limits that
 * refuse a file before it fills the memory, and the choice of CSV separator.
 */
import { utils, write } from '@e965/xlsx'
import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { lerPrimeiraAba } from './primeiraAba'

test('horas digitadas numa planilha saem como horas, mesmo passando de um dia', () => {
  // The file stores days: 3.5 hours is about 0.146, below 1, so only the time is written, "03:30".
  // 30 hours is 1.25, and the `[h]` format keeps the text as the spreadsheet shows it.
  const celulas = [3.5, 30].map(horas => ({ t: 'n', v: horas / 24, z: '[h]:mm' }))
  const arquivo = write(utils.book_new(utils.aoa_to_sheet([celulas])), { type: 'array', bookType: 'xlsx' })
  expect(lerPrimeiraAba(arquivo).linhas).toEqual([['03:30', '30:00']])
})

/** Um "x" em cada linha, a partir desta célula. */
function planilhaDesde(coluna: string, linha: number, linhas = 1): ArrayBuffer {
  const lugares = Array.from({ length: linhas }, (_, i) => `${coluna}${linha + i}`)
  const celulas = Object.fromEntries(lugares.map(lugar => [lugar, { t: 's', v: 'x' }]))
  const aba = { ...celulas, '!ref': `${lugares[0]}:${lugares.at(-1)}` }
  return write(utils.book_new(aba), { type: 'array', bookType: 'xlsx' })
}

test('uma planilha pequena não enche a memória com as linhas e colunas que diz ter', () => {
  // Empty rows above the first filled one stay, so index 2 is still row 3.
  expect(lerPrimeiraAba(planilhaDesde('A', 3)).linhas).toEqual([[], [], ['x']])
  // This row lies beyond the 1,048,576 that are read, so nothing is left.
  expect(lerPrimeiraAba(planilhaDesde('A', 99_999_999)).linhas).toEqual([])
  // A row counts up to its last filled cell. XFD is column 16,384, and 16,384 × 1,300 =
  // 21,299,200, over the limit of 20,000,000, though only 1,300 cells hold anything.
  expect(() => lerPrimeiraAba(planilhaDesde('XFD', 1, 1_300))).toThrow('células demais')
})

/** Uma linha que se repete, de uma célula que se repete, e as vazias que os programas põem até ao fim da aba. */
function odsCom(linhas: number, colunas: number): ArrayBuffer {
  // Left without its closing, to be written below both as `/>` and as an opening and closing pair:
  // neither may count as filled.
  const vazias = '<table:table-cell table:number-columns-repeated="16000"'
  const conteudo = `<office:spreadsheet><table:table table:name="A"><table:table-row table:number-rows-repeated="${linhas}">
    <table:table-cell table:number-columns-repeated="${colunas}" office:value-type="string"><text:p>x</text:p></table:table-cell>
    ${vazias}/></table:table-row><table:table-row table:number-rows-repeated="1000000">${vazias}/>${vazias}></table:table-cell>
    </table:table-row></table:table></office:spreadsheet>`
  const partes = { 'META-INF/manifest.xml': '<manifest/>', 'styles.xml': '<styles/>', 'content.xml': conteudo }
  const emBytes = Object.entries(partes).map(([nome, texto]) => [nome, strToU8(texto)])
  return zipSync(Object.fromEntries(emBytes)).buffer as ArrayBuffer
}

test('um .ods repete o que diz que se repete, se isso couber na memória', () => {
  expect(lerPrimeiraAba(odsCom(2, 3)).linhas).toEqual([Array(3).fill('x'), Array(3).fill('x')])
  // 600,000 × 10 = 6,000,000 filled cells, over the 5,000,000 allowed for an .ods.
  expect(() => lerPrimeiraAba(odsCom(600_000, 10))).toThrow('células demais')
})

test('um CSV com mais linhas do que cabem numa planilha lê-se até à última', () => {
  const arquivo = new TextEncoder().encode(`${'1\n'.repeat(1_100_000)}fim`).buffer
  const { linhas } = lerPrimeiraAba(arquivo, true)
  expect([linhas.length, linhas.at(-1)]).toEqual([1_100_001, ['fim']])
})

test('num CSV, ="00123" é o texto 00123, e o resto que começa com "=" fica como está', () => {
  // Inside a quoted cell the quotes are doubled: `"=""007"""` is first read as `="007"`, and then
  // gives 007.
  const arquivo = new TextEncoder().encode('Matrícula;Obs\n="00123";=1+1\n"=""007""";"a;b"').buffer
  expect(lerPrimeiraAba(arquivo).linhas.slice(1)).toEqual([
    ['00123', '=1+1'],
    ['007', 'a;b'],
  ])
})

// In the second case the title has a comma that the next line lacks, so the choice passes to
// `Nome;Cargo`.
test.each([
  ['Nome;Endereço\nAna;Rua A, 50, casa 2, fundos', ['Ana', 'Rua A, 50, casa 2, fundos']],
  ['Equipe, maio de 2027\nNome;Cargo\nSilva, Ana;Vigia', ['Silva, Ana', 'Vigia']],
  ['Nome,Serviços\nIpê,Portaria; Limpeza; Jardim', ['Ipê', 'Portaria; Limpeza; Jardim']],
  ['Nome, Valor, Obs\r\nIpê, "1.234,56" ,"TV ""42""\r\nnova"', ['Ipê', '1.234,56', 'TV "42"\nnova']],
  ['Nome|TV\nAna|42" e 50"', ['Ana', '42" e 50"']],
])('o CSV %j separa as células pelo cabeçalho', (texto, ultima) =>
  expect(
    lerPrimeiraAba(new TextEncoder().encode(texto).buffer)
      .linhas.at(-1)!
      .map(celula => String(celula).trim()),
  ).toEqual(ultima),
)
