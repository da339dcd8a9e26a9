/*
 * Builds small spreadsheets and CSV texts in memory and checks what lerPlanilhaDePessoas makes of
 * them: which row is the header, which field each column gets, how cells turn into text and which
 * row numbers come back. The sheets go through the arquivo helper and the CSVs are written
 * straight into a Blob, so the reader gets raw bytes in both cases. Two tables call adivinharCampo
 * and valorDaCelula directly, without a file. The tests share no state and can run in any order.
 */
import { type BookType, utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { adivinharCampo } from './adivinharCampo'
import { planilhaDeExemplo, valorDaCelula } from './camposDaPlanilha'
import { avisoDasDatas } from './conferirColunas'
import { lerPlanilhaDePessoas } from './lerPlanilha'

/**
 * The keys of formatos are cell addresses such as B4, and each must point to a cell that linhas
 * filled, since a missing cell is undefined here and setting its z would throw.
 */
function arquivo(linhas: unknown[][], formatos: Record<string, string> = {}, bookType: BookType = 'xlsx'): Blob {
  const aba = utils.aoa_to_sheet(linhas)
  for (const [celula, z] of Object.entries(formatos)) aba[celula].z = z
  return new Blob([write(utils.book_new(aba, 'Folha'), { type: 'array', bookType }) as ArrayBuffer])
}
const camposDe = async (blob: Blob) => (await lerPlanilhaDePessoas(blob)).colunas.map(({ campo }) => campo)

test.each<BookType>(['xlsx', 'biff8'])(
  'em %s, o cabeçalho vem depois do título, e datas, zeros e centavos se leem como são',
  async tipo => {
    // The pair of nulls between the two people stands for an empty row: it must be dropped without
    // ending the reading, so totalLinhas is 2.
    const linhas = [
      ['Relatório'],
      [],
      ['Nome', 'CPF', 'Admissão', 'Salário', 'Matrícula', ''],
      ['Ana Lima', 1234567890, 45356, 2150.5, 12, 'x'],
      [null, null],
      ['Bia Reis', '529.982.247-25', '', '', ''],
    ]
    // The addresses point to row 4, Ana's, because the title, the blank row and the header come
    // first. The mask decides the text: 1234567890 becomes 012.345.678-90, 45356 becomes
    // 05/03/2024 and 12 becomes 00012. The salary goes by its value instead, so "R$" does not
    // appear in 2150,5.
    const formatos = { B4: '000\\.000\\.000\\-00', C4: 'm/d/yy', D4: '"R$" #,##0.00', E4: '00000' }
    const { colunas, linhas: lidas, totalLinhas, nomeAba } = await lerPlanilhaDePessoas(arquivo(linhas, formatos, tipo))
    expect([nomeAba, totalLinhas]).toEqual(['Folha', 2])
    expect(lidas).toEqual([
      ['Ana Lima', '012.345.678-90', '05/03/2024', '2150,5', '00012', 'x'],
      ['Bia Reis', '529.982.247-25', '', '', '', ''],
    ])
    // The sixth column has no title and exists only because of the "x" below it, as the width runs
    // to the last filled cell from the header down. Its name is the index plus one.
    expect(colunas.at(-1)).toMatchObject({ indice: 5, cabecalho: 'Coluna 6', campo: 'ignorar', amostras: ['x'] })
  },
)

test.each([
  ['a data e a página', ['Emissão: 01/12/2026', '', 'Página 1']],
  ['os títulos de grupos de colunas', ['Dados pessoais', '', 'Contrato']],
])('o cabeçalho é o que diz os campos, e não %s', async (_, antes) => {
  // The row in antes also has two cells that pass as titles, so counting titles is not enough.
  // This one wins because its titles name at least two different fields.
  const cabecalho = ['Nome do Funcionário', 'C.P.F.', 'Função']
  const blob = arquivo([['RELAÇÃO DE PESSOAL'], antes, cabecalho, ['Ana Lima', '52998224725', 'Vigilante']])
  expect(await camposDe(blob)).toEqual(['nome', 'cpf', 'cargo'])
})

test('o dígito que vem na coluna ao lado junta-se à agência e à conta', async () => {
  // Ana's 1234 takes the 5 beside it and 12345 takes the 6, while the last "Dig." follows neither
  // a branch nor an account and is not joined. Bia shows the two exceptions: an empty digit leaves
  // 0001 alone, and 54321-0 already has its hyphen, so the 0 is not added again.
  const linhas = [
    ['Nome', 'Agência', 'Dig.', 'Conta', 'D.V.', 'Dig.'],
    ['Ana Lima', '1234', '5', '12345', '6', '7'],
    ['Bia Reis', '0001', '', '54321-0', '0', ''],
  ]
  const { colunas, linhas: lidas } = await lerPlanilhaDePessoas(arquivo(linhas))
  expect(lidas.map(linha => [linha[1], linha[3]])).toEqual([
    ['1234-5', '12345-6'],
    ['0001', '54321-0'],
  ])
  // Samples are taken after the digits are joined, so the person sees the full account number.
  expect(colunas[3]).toMatchObject({ campo: 'conta', amostras: ['12345-6', '54321-0'] })
  // Only the column directly to the right is tried, and here it belongs to the branch, not to the
  // account: 12345 must not become 12345-5.
  const deOutra = arquivo([
    ['Agência', 'Conta', 'Dígito da agência'],
    ['1234', '12345', '5'],
  ])
  expect((await lerPlanilhaDePessoas(deOutra)).linhas).toEqual([['1234', '12345', '5']])
})

test('um arquivo que não é planilha é recusado, com o nome que tiver', async () => {
  const foto = new Blob([Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 0, 0, 0, 13)])
  // The Blob has neither name nor type, so the refusal has to come from the content.
  await expect(lerPlanilhaDePessoas(foto)).rejects.toThrow('Não consegui ler este arquivo como planilha.')
})

test('o CSV do Excel brasileiro: ponto e vírgula, acentos do Windows e nada convertido', async () => {
  const texto = 'Nome;CPF;Salário\r\nJoão Melo;01234567890;1.234,56'
  // One byte per character, as in Windows-1252, where "ã" is a single byte. A Blob made from the
  // string itself would be UTF-8 and would not test the accents. This works only while the
  // characters of texto stay below code 256.
  const blob = new Blob([Uint8Array.from(texto, letra => letra.charCodeAt(0))])
  expect((await lerPlanilhaDePessoas(blob)).linhas).toEqual([['João Melo', '01234567890', '1.234,56']])
  expect(await camposDe(blob)).toEqual(['nome', 'cpf', 'salario'])
})

test.each([
  [
    ['Nome', 'CPF', 'CPF do cônjuge'],
    ['nome', 'cpf', 'ignorar'],
  ],
  [
    ['Nome', 'Vale', 'Salário'],
    ['nome', 'ignorar', 'salario'],
  ],
  [
    ['Funcionário', 'Nome'],
    ['nome', 'ignorar'],
  ],
])('das colunas %j, ficam %j', async (titulos, campos) => {
  // Money goes under "Vale" and "Salário" so that both compete for the salary, and the title that
  // says it wins. With "Funcionário" and "Nome" the left one stays, since a later column must be
  // strictly stronger to replace it.
  const dinheiro = titulos.map(titulo => (/Vale|Sal/.test(titulo) ? '150,00' : titulo))
  expect(await camposDe(arquivo([titulos, dinheiro]))).toEqual(campos)
})

// The cells can overrule the title: three e-mails in four samples turn "Telefone" into email at
// 0.75, but three in five do not, and tel stands at 0.9. The confidence is compared with closeTo
// because it is a fraction.
test.each([
  ['Nome completo da mãe', [], 'nomeMae', 0.65],
  ['Data de Admissão', ['01/02/2024', '5/3/24'], 'admissao', 1],
  ['Telefone', ['ana@x.com', 'bia@x.com', 'caio@x.com', '—'], 'email', 0.75],
  ['Telefone', ['ana@x.com', 'bia@x.com', 'caio@x.com', '1', '2'], 'tel', 0.9],
  ['', ['529.982.247-25', '111.444.777-35'], 'cpf', 1],
  ['Observações', ['x'], 'ignorar', 0],
  ['Valor da diária', ['180,00', 'R$ 200,00'], 'ignorar', 0],
  ['Remuneração diária', ['180,00'], 'ignorar', 0],
  ['Conta Salário', ['12345-6'], 'conta', 0.65],
  ['Estado civil', ['Solteiro'], 'ignorar', 0],
  ['Banco de Horas', ['12:30', '02:15'], 'ignorar', 0],
])('"%s" com %j é %s (%d)', (titulo, amostras, campo, confianca) =>
  expect(adivinharCampo(titulo, amostras)).toEqual({ campo, confianca: expect.closeTo(confianca) }),
)

// An empty result means the cell gives no usable value, as with 31/02/2024 or a month placed
// first. Zeros lost on the left come back: 5032024 is read as 05/03/2024 and 1310100 as 01310-100.
// Phones that do not fit one Brazilian number stay as typed.
test.each([
  ['cpf', '1234567890', '012.345.678-90'],
  ['cpf', '000.000.000-00', ''],
  ['admissao', '31/02/2024', ''],
  ['dataNasc', '25.12.81', '1981-12-25'],
  ['admissao', '05-mar-2024', '2024-03-05'],
  ['admissao', '15 de março de 1980', '1980-03-15'],
  ['admissao', '5032024', '2024-03-05'],
  ['admissao', '45356', '2024-03-05'],
  ['admissao', '3/15/2024', ''],
  ['horaEntrada', '6h30', '06:30'],
  ['uf', 'Paraná', ''],
  ['uf', 'rj', 'RJ'],
  ['cep', '1310100', '01310-100'],
  ['banco', '1', '001'],
  ['tel', '5521998765432', '(21) 99876-5432'],
  ['tel', '+51 987 654 321', '+51 987 654 321'],
  ['tel', '99876-5432 / 2222-3333', '99876-5432 / 2222-3333'],
] as const)('%s "%s" fica "%s"', (campo, celula, valor) => expect(valorDaCelula(campo, celula)).toBe(valor))

test('uma coluna de datas com o mês antes do dia se avisa, e a de outra coisa não', async () => {
  // 03/05/2024 is valid in either order, so only 3/15/2024 gives the column away. The RG column
  // holds a similar text to prove that the field matters too.
  const { colunas, linhas } = await lerPlanilhaDePessoas(
    new Blob(['Nome;Admissão;RG\nAna Lima;03/05/2024;1\nBia Reis;3/15/2024;3-15-2024']),
  )
  // Eleven characters are the nine of the date plus its two quotation marks, which leaves the rest
  // of the wording free to change.
  expect(colunas.map(coluna => avisoDasDatas(coluna, linhas)?.slice(0, 11))).toEqual([
    undefined,
    '“3/15/2024”',
    undefined,
  ])
})

test('o modelo se lê de volta: cada título traz o seu campo, e a pessoa de exemplo serve', async () => {
  const [titulos, pessoa] = planilhaDeExemplo()
  const { colunas, linhas } = await lerPlanilhaDePessoas(arquivo([titulos, pessoa]))
  // A field added to or removed from the example sheet changes this number. Two titles guessed as
  // the same field would also fail, as one of them becomes "ignorar".
  expect(new Set(colunas.map(({ campo }) => campo)).size).toBe(23)
  expect(colunas.some(({ campo }) => campo === 'ignorar')).toBe(false)
  expect(colunas.every(({ campo, indice }) => campo !== 'ignorar' && valorDaCelula(campo, linhas[0]![indice]!))).toBe(
    true,
  )
})

test('num CSV as linhas vazias contam, e a coluna que só tem valores lá embaixo não é vazia', async () => {
  const texto = `\nNome;Outro\n\n${'Ana Lima;\n'.repeat(40)}Bia Reis;bia@x.com`
  const { colunas, numerosDasLinhas } = await lerPlanilhaDePessoas(new Blob([texto]))
  expect(colunas[1]).toMatchObject({ campo: 'email', amostras: ['bia@x.com'] })
  expect([numerosDasLinhas[0], numerosDasLinhas.at(-1)]).toEqual([4, 44])
})
