/*
 * Covers the reading side of the import, from single cells to whole files matched with employee
 * records. The table tests fix how amounts, dates and payroll types are recognised. The others
 * build a CSV or a workbook in memory and run it through lerArquivoDeContracheques and
 * linhasDaImportacao, with no server involved. What they mostly guard is that a payslip reaches
 * the right person and that a doubtful value is refused instead of guessed.
 */
import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { centavosDaPlanilha, dataDaPlanilha } from './celulas'
import { lerArquivoDeContracheques } from './lerArquivo'
import { linhasDaImportacao, resumoDaImportacao } from './linhasDaImportacao'
import { planilhaDeContracheques } from './paraTestes'
import { sugerirTipoDaImportacao } from './sugerirTipo'
import type { ReciboImportado } from './tipos'

// A dot before three digits separates thousands, so "1.234" is 123400 cents, whereas "1.5" is one
// and a half. "1,234.50" fits neither pattern and is refused. An empty cell gives null, which is
// not the same as unreadable.
test.each([
  [10.01, 1001],
  [10.005, Number.NaN],
  ['R$ 1.234,5', 123450],
  ['1.234', 123400],
  ['1.5', 150],
  ['(10,00)', -1000],
  [' ', null],
  ['12 de março', Number.NaN],
  ['1,234.50', Number.NaN],
])('a quantia %s', (celula, centavos) => expect(centavosDaPlanilha(celula)).toBe(centavos))

// The day comes before the month, and a time after the date is ignored. 31/02 has the right shape
// but is no real day, and the number 2024 is too low to be a serial date.
test.each([
  [45000, '2023-03-15'],
  ['5/3/2024 00:00', '2024-03-05'],
  ['2024-02-29', '2024-02-29'],
  ['31/02/2024', ''],
  [2024, ''],
])('a data %s', (celula, dia) => expect(dataDaPlanilha(celula)).toBe(dia))

// A leading dash marks a deduction. An advance that is deducted belongs to an ordinary month, or
// to the second instalment when a 13th is paid. The file name settles the single instalment, but a
// loose 13 in a name or description proves nothing.
test.each([
  [['Salário base', '-Adiantamento'], 'a.xls', 'mensal'],
  [['Adiantamento salarial'], 'a.xls', 'adiantamento'],
  [['1/3 de férias'], 'a.xls', 'ferias'],
  [['13º salário 1ª parcela'], 'a.xls', 'decimo1'],
  [['13º salário', '-Adiantamento do 13º'], 'a.xls', 'decimo2'],
  [['13º salário'], '13_parcela-unica.xls', 'decimo_unica'],
  [['Salário', 'Atraso do dia 13'], 'folha-13.xls', 'mensal'],
])('%j em %s parece %s', (descricoes, nome, tipo) => {
  const verbas = descricoes.map(descricao => ({ descricao, provento: descricao.startsWith('-') ? null : 1 }))
  expect(sugerirTipoDaImportacao({ recibos: [{ verbas } as ReciboImportado] }, nome).tipo).toBe(tipo)
})

const EMPRESAS = [{ id: 'e', nome: 'Alfa' }] as Empresa[]
/**
 * Ana's CPF begins with zero and Bia's registration has leading zeros, the two things spreadsheets
 * tend to drop.
 */
const FICHAS = [
  { id: 'ana', nome: 'Ana Lima', cpf: '012.345.678-90', matricula: '1' },
  { id: 'bia', nome: 'Bia Reis', cpf: '222.222.222-22', matricula: '0002' },
  { id: 'caio', nome: 'Caio Luz', cpf: '333.333.333-33', matricula: '3' },
  { id: 'duda', nome: 'Duda Paz', cpf: '444.444.444-44', matricula: '4' },
] as Funcionario[]

const linhasDe = async (arquivo: File, tipo: 'mensal' | 'ferias' = 'mensal') =>
  linhasDaImportacao((await lerArquivoDeContracheques(arquivo)).lido.recibos, tipo, {
    fichas: FICHAS,
    empresas: EMPRESAS,
  })

test('ninguém recebe o contracheque de outro, nem um valor que não se leu', async () => {
  // Ana's ten digits regain their zero, which makes the second row a duplicate. Bia is found by
  // "2" against "0002", with a warning. Caio's unknown CPF is final: his valid registration is not
  // tried instead. Registration 3 under another name is refused, a name alone identifies nobody,
  // and Duda's net is text.
  const texto = planilhaDeContracheques('10/2026', [
    { nome: 'Ana Lima', cpf: '1234567890' },
    { nome: 'ANA LIMA', cpf: '012.345.678-90' },
    { nome: 'Bia Reis', matricula: '2', liquido: 1 },
    { nome: 'Caio Luz', cpf: '99999999999', matricula: '3' },
    { nome: 'Outro Nome', matricula: '3' },
    { nome: 'Caio Luz' },
    { nome: 'Duda Paz', cpf: '44444444444', liquido: 'ver RH' },
  ])
  const linhas = await linhasDe(new File([texto], 'FOLHA.CSV'))
  // Shows the first reason for a refused line, or the situation and the person for an accepted
  // one.
  expect(linhas.map(({ situacao, funcionarioId, fora }) => fora[0] ?? `${situacao} ${funcionarioId}`)).toEqual([
    'vai ana',
    'Esta pessoa já tem um recibo desta competência na importação: vale o primeiro.',
    'aviso bia',
    'Ninguém no cadastro tem este CPF.',
    'No cadastro, a matrícula 3 é de Caio Luz.',
    'Ninguém no cadastro tem esta matrícula nesta empresa.',
    'Não consegui ler o valor de "Líquido".',
  ])
  // Duda's unreadable net must not reach the sum, which would otherwise be NaN.
  expect(resumoDaImportacao(linhas)).toMatchObject({
    fora: 5,
    naoFecham: 1,
    liquido: 190000,
    competencias: ['2026-10'],
  })
})

test('quem se transferiu depois recebe o da empresa em que estava no mês, também pela matrícula', async () => {
  // Ana belongs to alfa up to and including October and to beta from then on.
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'alfa', ate: '2026-10', ultimoDia: '2026-10-31' }]
  const fichas = [{ ...FICHAS[0]!, empresaId: 'beta', empresasAnteriores }] as Funcionario[]
  const empresas = ['alfa', 'beta'].map(id => ({ id, nome: id })) as Empresa[]
  async function empresaDe(mes: string, pessoa: { cpf?: string; matricula?: string }, empresaId = '') {
    const texto = planilhaDeContracheques(mes, [{ nome: 'Ana Lima', ...pessoa }])
    const { lido } = await lerArquivoDeContracheques(new File([texto], 'a.csv'))
    const [linha] = linhasDaImportacao(lido.recibos, 'mensal', { fichas, empresas, empresaId })
    // An empty list of warnings prints as nothing, hence the trailing space in the expected "alfa
    // " and "beta ".
    return `${linha?.empresaId} ${linha?.avisos}`
  }
  expect([
    await empresaDe('10/2026', { cpf: '01234567890' }),
    await empresaDe('11/2026', { cpf: '01234567890' }),
    await empresaDe('10/2026', { matricula: '1' }, 'alfa'),
  ]).toEqual(['alfa ', 'beta ', 'alfa Achado pela matrícula, sem conferir o CPF.'])
})

test('sem CPF no arquivo, vale a matrícula que a pessoa tinha no mês, e não a que outra ganhou noutra empresa', async () => {
  // In October Ana still had 9 at alfa; her present 2 belongs to beta.
  const daAlfa = { transferenciaId: 't', empresaId: 'alfa', ate: '2026-10', ultimoDia: '2026-10-31', matricula: '9' }
  // This earlier contract covers October, while Caio's current one, with registration 31, starts
  // only in December.
  const contrato = { admissao: '2024-01-02', desligamentoEm: '2026-11-20', matricula: '0007' }
  const fichas = [
    { ...FICHAS[0]!, matricula: '2', empresaId: 'beta', empresasAnteriores: [daAlfa] },
    { ...FICHAS[1]!, empresaId: 'alfa' },
    { ...FICHAS[2]!, matricula: '31', empresaId: 'alfa', admissao: '2026-12-01', contratosAnteriores: [contrato] },
  ] as Funcionario[]
  // At alfa in October, 2 is therefore Bia and not Ana, and 7 is Caio through his old "0007". "Bia
  // dos Reis" still passes as Bia Reis.
  const pessoas = [
    { nome: 'Ana Lima', matricula: '9' },
    { nome: 'Bia dos Reis', matricula: '2' },
    { nome: 'Caio Luz', matricula: '7' },
  ]
  const { lido } = await lerArquivoDeContracheques(new File([planilhaDeContracheques('10/2026', pessoas)], 'a.csv'))
  const empresas = ['alfa', 'beta'].map(id => ({ id, nome: id })) as Empresa[]
  const linhas = linhasDaImportacao(lido.recibos, 'mensal', { fichas, empresas, empresaId: 'alfa' })
  expect(linhas.map(({ fora, funcionarioId }) => fora[0] ?? funcionarioId)).toEqual(['ana', 'bia', 'caio'])
})

/**
 * The sheet has a title above the header, other accepted names for the columns and a total row
 * without a person, so the header search and the skipping of footers are tested along the way.
 */
function xlsx(provento: unknown): Uint8Array<ArrayBuffer> {
  const aba = utils.aoa_to_sheet([
    ['Recibos de férias'],
    'Período|Funcionário|CPF|Evento|Vencimentos|Descontos|Total de vencimentos|Total de descontos|Líquido|Início do gozo|Fim do gozo'.split(
      '|',
    ),
    [46296, 'Ana Lima', 1234567890, 'Férias', provento, null, 1500.1, null, 1500.1, 46300, 46309],
    [null, null, null, 'Total geral', 1500.1],
  ])
  return new Uint8Array(write(utils.book_new(aba), { type: 'array', bookType: 'xlsx' }))
}

test('numa planilha, datas e CPF vêm como números, e a fórmula com erro não vale zero', async () => {
  // Serial 46296 falls in October 2026, and the numeric CPF gets its zero back before it is
  // masked. The vacation runs from the 5th to the 14th, ten days with both ends counted.
  const [lida] = await linhasDe(new File([xlsx(1500.1)], 'a.xlsx'), 'ferias')
  expect(lida?.contracheque).toMatchObject({
    competencia: '2026-10',
    liquido: 150010,
    pessoa: { cpf: '***.345.678-**' },
    extras: { ferias: { gozoInicio: '2026-10-05', retorno: '2026-10-15', dias: 10 } },
  })
  // An error cell has to refuse the line: read as empty or zero, it would drop the vacation pay in
  // silence.
  const [comErro] = await linhasDe(new File([xlsx({ t: 'e', v: 0x17 })], 'a.xlsx'), 'ferias')
  expect(comErro?.fora).toEqual(['Não consegui ler o valor de "Férias".'])
})

const DE_DUAS = planilhaDeContracheques('10/2026', FICHAS.slice(0, 2))

// The last row has a single field, as a truncated one might, yet the file is accepted with both
// people.
test('um rodapé curto não é sinal de arquivo cortado', async () =>
  expect(await linhasDe(new File([`${DE_DUAS}\r\nTotal geral`], 'a.csv'))).toHaveLength(2))

// The two truncated CSVs end inside a row of a person, unlike the footer above. The last case
// opens well and has a header, so it brings no error, only missing columns.
test.each([
  ['de outro formato', 'a.ods', 'x', /^Este arquivo não é planilha/],
  ['cortado', 'a.xlsx', xlsx(1).slice(0, 900), /^Não consegui abrir a planilha \(/],
  ['cortado no meio de um valor', 'a.csv', DE_DUAS.slice(0, -12), /^O arquivo termina no meio de uma linha/],
  ['cortado no começo de uma pessoa', 'a.csv', `${DE_DUAS}\r\n10/2026;Ca`, /^O arquivo termina no meio de uma linha/],
  ['de outro assunto', 'a.csv', 'Nome;CPF\nAna;1', /^Competência,Descrição,Provento/],
])('um arquivo %s não traz ninguém', async (_, nome, conteudo, frase) => {
  const { erro, lido } = await lerArquivoDeContracheques(new File([conteudo], nome))
  // A file that opened has a null error, and then the list of missing columns is what gets
  // compared.
  expect(erro ?? lido.faltam.join()).toMatch(frase)
  expect(lido.recibos).toEqual([])
})
