/*
 * Exercises the import from the bytes of a file to the saved leads. Most of the spreadsheet cases
 * run the reader, the column matching and the row check in sequence, so they also hold the three
 * to the same row numbers and column positions. The last test skips the check and hands rows to
 * `importarLeads` against the test environment, to see what happens when the data changed in
 * between.
 */
import { utils, write } from '@e965/xlsx'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { casarColunas, lerPlanilhaDeLeads } from './colunas'
import { conferirLinhasDaImportacao, lerValorEmReais } from './conferirLinhas'
import { importarLeads } from './importarLeads'

const DIA = '2027-03-10'
/**
 * The stage "Visita" is what later appears in brackets in the reason for a duplicate.
 */
const lead = (campos: Partial<Oportunidade>): Oportunidade => ({ id: 'l1', nome: 'Ipê', etapa: 'Visita', ...campos })

/** Como o Excel brasileiro salva um CSV: Windows-1252, ponto e vírgula. */
const doExcel = (texto: string) => new File([Buffer.from(texto, 'latin1')], 'prospects.csv')

// The null cases matter most: "12,345" could be twelve and a fraction or twelve thousand, and a
// wrong guess would be off by a factor of a thousand.
test.each([
  ['R$ 1.234,56', 123_456],
  ['1.234', 123_400],
  ['1234.5', 123_450],
  ['12,5', 1_250],
  ['1,234.56', null],
  ['1.23.4', null],
  ['12,345', null],
  ['-5', null],
  ['a combinar', null],
])('"%s" são %s centavos', (texto, centavos) => expect(lerValorEmReais(texto)).toBe(centavos))

// "Nome do contato" contains "nome", but "Empresa" has already matched the company exactly.
// "Cidade/UF" fits two fields and goes to the city, which is tried first. "Valor estimado" wins
// over an earlier column that merely contains "valor".
test.each([
  [
    ['Empresa', 'Nome do contato', 'E-mail', 'Fornecedor atual', 'Vencimento do contrato'],
    { nome: 0, contato: 1, email: 2, fornecedorAtual: 3, vencimentoContratoAtual: 4 },
  ],
  [['Nome', 'Cidade/UF', 'Valor'], { nome: 0, cidade: 1, valor: 2 }],
  [['Valor do contrato atual', 'Valor estimado', 'Cliente'], { valor: 1, nome: 2 }],
])('%j', (cabecalhos, mapa) => expect(casarColunas(cabecalhos)).toEqual(mapa))

// The blank row 4 disappears without shifting the numbers, so 5 comes after 3. The quoted note
// spans two lines of text and still belongs to row 2.
test('cada linha do arquivo tem o seu destino, com todos os motivos de uma vez', async () => {
  const arquivo = doExcel(`Empresa;CNPJ;Valor;Contato;E-mail;UF;Serviços;Vencimento;Obs
Condomínio Ipê;11.222.333/0001-81;"R$ 1.234,56";;SINDICA@IPE.COM;rj;Portaria / Limpeza;5/6/2027;"Pediu visita
na terça"
;123;muito;;;;;;
;;;;;;;;
Outro nome;11222333000181;;;;;;;
Maria da Silva;529.982.247-25;;;;;;;
Frigorífico;19.131.243/0001-97;;;;;;;
padaria são joão;;;;;;;;`)
  const { cabecalhos, linhas } = await lerPlanilhaDeLeads(arquivo)
  // Row 7 repeats the client by CNPJ and the first lead by name; the expected reason names the
  // client, so the document match must come first.
  const conferidas = conferirLinhasDaImportacao(
    linhas,
    casarColunas(cabecalhos),
    [lead({ nome: 'Frigorifico', cnpj: '' }), lead({ id: 'l2', nome: 'Padaria São João' })],
    [{ id: 'c1', nome: 'Frigo S.A.', cnpj: '19131243000197' }],
    DIA,
  )
  expect(conferidas.map(({ numero, estado, motivo }) => `${numero} ${estado} ${motivo}`.trim())).toEqual([
    '2 novo',
    '3 erro Sem o nome da empresa; CNPJ inválido: "123" (confira os 14 dígitos); Valor ilegível: "muito" (use 1.234,56)',
    '5 duplicado Mesmo CNPJ que a linha 2 desta planilha',
    '6 novo',
    '7 duplicado Mesmo CNPJ que o cliente "Frigo S.A."',
    '8 duplicado Mesmo nome que o lead "Padaria São João" (Visita)',
  ])
  // Shows the clean-up on the way: "rj" in capitals, the day before the month in 5/6/2027, the
  // e-mail in lower case, and a contact kept without a name.
  expect(conferidas[0]!.lead).toEqual({
    nome: 'Condomínio Ipê',
    etapa: 'Lead',
    cnpj: '11.222.333/0001-81',
    uf: 'RJ',
    vencimentoContratoAtual: '2027-06-05',
    valorEstimadoCentavos: 123_456,
    contatos: [{ id: 'contato-1', nome: '', email: 'sindica@ipe.com', principal: true }],
    servicos: ['Portaria', 'Limpeza'],
    abertoEm: DIA,
    eventos: [{ etapa: 'Lead', em: DIA }],
    atividades: [{ id: 'importacao-obs', tipo: 'Anotação', texto: 'Pediu visita\nna terça', em: DIA }],
  })
})

// Thirteen digits gain one zero and ten digits gain one. Twelve are filled up to fourteen as well,
// but the result is not a valid document, so the lead has no `cnpj`.
test.each([
  ['1234567000195', '01.234.567/0001-95'],
  ['1234567890', '012.345.678-90'],
  ['234567000195', undefined],
])('de uma coluna de números, que perde os zeros da frente, o documento %s é %s', (celula, cnpj) => {
  const linhas = [{ numero: 2, celulas: ['Ipê', celula] }]
  expect(conferirLinhasDaImportacao(linhas, { nome: 0, cnpj: 1 }, [], [], DIA)[0]?.lead.cnpj).toBe(cnpj)
})

test('o estado por extenso e a conta do Excel com todas as casas não se perdem', async () => {
  // The sum is made here on purpose, to put the stray decimals of floating point in the cell.
  // Unless the reader rounds them to two places, no pattern of `lerValorEmReais` accepts the
  // value.
  const folha = utils.aoa_to_sheet([
    ['Nome', 'Valor', 'Estado', 'CNPJ'],
    ['Ipê', 4500.1 + 0.2, 'São Paulo', 11222333000181],
  ])
  const arquivo = new File([write({ SheetNames: ['a'], Sheets: { a: folha } }, { type: 'buffer' })], 'leads.xlsx')
  const { cabecalhos, linhas } = await lerPlanilhaDeLeads(arquivo)
  const [nova] = conferirLinhasDaImportacao(linhas, casarColunas(cabecalhos), [], [], DIA)
  expect(nova!.lead).toMatchObject({ valorEstimadoCentavos: 450_030, uf: 'SP', cnpj: '11.222.333/0001-81' })
})

test('um CNPJ com letras se importa', async () => {
  // Typed in lower case and without punctuation, it must come out in capitals and formatted.
  const { cabecalhos, linhas } = await lerPlanilhaDeLeads(doExcel('Nome;CNPJ\nNova;12abc34501de35'))
  const [nova] = conferirLinhasDaImportacao(linhas, casarColunas(cabecalhos), [], [], DIA)
  expect(nova).toMatchObject({ estado: 'novo', lead: { cnpj: '12.ABC.345/01DE-35' } })
})

test('a linha que outra pessoa cadastrou enquanto isso não segura as outras', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  // Saved directly on the server, it plays the colleague who registered the company after the
  // check had called row 2 new.
  await servidor.banco.gravar(`${raiz}/oportunidades/l1`, lead({ nome: 'Já está', cnpj: '11.222.333/0001-81' }))
  // Marks the row "novo" by hand, as an outdated check would have done.
  const nova = (numero: number, nome: string, cnpj?: string) => ({
    numero,
    lead: { nome, etapa: 'Lead' as const, ...(cnpj && { cnpj }), eventos: [{ etapa: 'Lead' as const, em: DIA }] },
    estado: 'novo' as const,
    motivo: '',
  })
  // The CNPJ is bare digits here and punctuated in the saved lead; the two must still collide.
  const linhas = [nova(2, 'Ipê', '11222333000181'), nova(3, 'Acácia')]
  const resultado = await importarLeads(linhas, { nome: 'Ana', uid: 'u1' }, () => {})
  expect(resultado).toMatchObject([
    { numero: 2, estado: 'duplicado' },
    { numero: 3, estado: 'importado' },
  ])
  // Sem CNPJ, um colega manda a mesma linha.
  expect(await importarLeads(linhas.slice(1), { nome: 'Bia', uid: 'u2' }, () => {})).toMatchObject([
    { numero: 3, estado: 'duplicado' },
  ])
  // Two remain: the lead saved beforehand and Acácia. Ana is still in charge, so Bia's attempt
  // overwrote nothing.
  const gravados = await servidor.banco.buscar<Oportunidade>(`${raiz}/oportunidades`)
  expect(gravados).toHaveLength(2)
  expect(gravados.find(({ nome }) => nome === 'Acácia')).toMatchObject({
    responsavel: 'Ana',
    responsavelUid: 'u1',
    eventos: [{ por: 'Ana' }],
  })
})
