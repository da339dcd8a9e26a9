/*
 * Compares whole generated files with expected records, column by column, for three banks, then
 * checks which inputs are refused, how keys are normalised and how payments with the same key are
 * merged. An expected record starts as blanks and is filled by position, from a part common to the
 * banks and then from the bank's own, so a stray character in any column fails the comparison. The
 * file tests share one account and one list of payments, changed case by case.
 */
import { expect, test } from 'vitest'
import { montarRemessaCnab240 } from './cnab240'
import { agruparPorChavePix, normalizarChaveDaRemessa } from './pagamentos'
import type { ContaDaRemessa, PagamentoDaRemessa } from './tipos'

const ALEATORIA = 'bc6fba3c-b22a-44dd-a7db-c4d76ebceee0'
/**
 * The values come as a person would type them and the file must even them out: agencia 412 becomes
 * 00412, and the cnpj loses its punctuation but keeps its letters.
 */
const CONTA = {
  nomeEmpresa: 'Serviços Sol',
  cnpj: '12.ABC.345/01DE-35',
  agencia: '412',
  agenciaDv: 'x',
  conta: '20931',
  contaDv: '7',
}
/**
 * The first payment already stands for two titles, and its name has a line break, an accent and
 * characters outside ASCII: it must come out as JOAO AVILA. The amounts 123450, 1 and 2 add up to
 * the 123453 cents of the lot trailer.
 */
const PAGAMENTOS: PagamentoDaRemessa[] = [
  {
    ids: ['a', 'b'],
    nome: 'João\r\nÁvila 日本',
    cpf: '529.982.247-25',
    chavePix: 'PIX@Sol.example',
    valorCentavos: 1_234_50,
    referencia: 'NF 7',
  },
  { id: 'c', nome: 'B', chavePix: '(21) 98765-4321', valorCentavos: 1 },
  { id: 'd', nome: 'C'.repeat(40), cpf: CONTA.cnpj, chavePix: ALEATORIA, valorCentavos: 2 },
]

/**
 * The moment is fixed because the file header carries it: 01:02:03 UTC on the 2nd is expected
 * there as 22:02:03 on the 1st, three hours behind.
 */
const montar = (conta: Partial<ContaDaRemessa>, pagamentos = PAGAMENTOS) =>
  montarRemessaCnab240({
    conta: { ...CONTA, bancoCodigo: '237', convenio: '4900123456', ...conta },
    pagamentos,
    dataPagamento: '2026-05-04',
    nsa: 12,
    agora: new Date('2026-05-02T01:02:03Z'),
  })

/** Por registro, o que começa em cada posição. O que não está aqui nem em `COMUM` tem de estar em branco. */
type Campos = Record<number, Record<number, string>>
const z = (n: number) => '0'.repeat(n)
const EMPRESA = { 18: '212ABC34501DE35', 53: '00412', 59: '000000020931', 73: 'SERVICOS SOL' }
/**
 * Outer keys are the index of the record in the file: 0 and 1 are the headers, 2 and 3 the A and B
 * segments of the first payment, 8 and 9 the trailers. Inner keys are columns counted from 1.
 */
const COMUM: Campos = {
  0: { 4: '00000', ...EMPRESA, 143: '101052026220203', 167: z(5) },
  1: { 4: '00011C2045', ...EMPRESA, 173: z(5), 213: z(5) },
  2: {
    4: '0001300001A000',
    21: z(8),
    30: z(12),
    44: 'JOAO AVILA',
    94: '04052026',
    115: z(5),
    120: '000000000123450',
    155: z(23),
    230: '0',
  },
  3: { 4: '00013', 14: 'B', 18: '100052998224725', 128: 'pix@sol.example' },
  8: { 4: '00015', 18: '000008000000000000123453', 42: z(18) },
  9: { 4: '99999', 18: '000001000010' },
}
const DIGITOS = { 58: 'X', 71: '7' }
const CONVENIO_033 = { 33: '00330412004900123456', ...DIGITOS }

// The last item of a row holds columns 9 to 18 of three more records: segment B of the second
// payment, then A and B of the third. They show the numbering: 341 gives both segments of a
// payment the same number, while 237 and 033 number each segment in turn.
test.each<[string, Campos, string[]]>([
  [
    '237',
    {
      0: { 33: '4900123456', ...DIGITOS, 103: 'BRADESCO', 158: '000012103' },
      1: { 14: '046', 33: '4900123456', ...DIGITOS },
      2: { 18: '000', 74: 'NF 7', 102: `BRL${z(10)}` },
      3: { 9: '00002', 63: z(5), 118: z(8) },
      8: { 60: z(6) },
      9: { 30: z(6) },
    },
    ['00004B   0', '00005A0000', '00006B   2'],
  ],
  [
    '033',
    {
      0: { ...CONVENIO_033, 103: 'BANCO SANTANDER', 158: '000012060' },
      1: { 14: '031', ...CONVENIO_033, 218: '000' },
      2: { 18: '009', 74: 'R000012P00001', 102: `BRL${z(10)}`, 218: '01' },
      3: { 9: '00002B02' },
      8: { 60: z(6) },
    },
    ['00004B01 0', '00005A0000', '00006B04 2'],
  ],
  [
    '341',
    {
      0: { 15: '080', 72: '7', 103: 'BANCO ITAU SA', 158: z(9) },
      1: { 14: '040', 72: '7', 218: '000' },
      2: {
        18: '009',
        24: z(20),
        74: 'R000012P00001',
        102: 'REA',
        113: '04',
        178: 'NF 7',
        198: `${z(6)}00052998224725`,
      },
      3: { 9: '00001B02' },
    },
    ['00002B01 0', '00003A0000', '00003B04 2'],
  ],
])('o arquivo do banco %s, coluna por coluna', (bancoCodigo, proprios, seguintes) => {
  const { conteudo, ...resumo } = montar({ bancoCodigo })
  // Ten records of exactly 240 printable ASCII characters, and a CR LF after the last one too.
  expect(conteudo).toMatch(/^([ -~]{240}\r\n){10}$/)
  const registros = conteudo.split('\r\n')
  for (const n of Object.keys(COMUM).map(Number)) {
    const esperado = [...bancoCodigo.padEnd(240)]
    // Columns count from 1 and array indexes from 0, hence the subtraction. Taking out as many
    // characters as go in keeps the record at 240 and the later columns in place.
    for (const [posicao, valor] of Object.entries({ ...COMUM[n], ...proprios[n] }))
      esperado.splice(Number(posicao) - 1, valor.length, ...valor)
    expect(registros[n]).toBe(esperado.join(''))
  }
  expect(registros.slice(5, 8).map(registro => registro.slice(8, 18))).toEqual(seguintes)
  // Only the first label is compared, because toMatchObject lets the other labels and the file
  // name go unchecked.
  expect(resumo).toMatchObject({ totalRegistros: 3, totalCentavos: 1_234_53, vinculos: { R000012P00001: ['a', 'b'] } })
})

// The base is a payment of one cent to a mobile key, and each row spoils it or the account. The
// sizes sit just past the limit: 10 ** 15 has 16 digits for 15 positions, and the account number
// has 13 for 12. The long key has 50 + 1 + 45 + 4 = 100 characters.
test.each<[Partial<ContaDaRemessa>, Partial<PagamentoDaRemessa>, string]>([
  [{ bancoCodigo: '341' }, { chavePix: `${'a'.repeat(50)}@${'b'.repeat(45)}.com` }, 'com 100 caracteres'],
  [{}, { chavePix: '529.982.247-26' }, 'não é um CPF'],
  [{}, { chavePix: 'joão@sol.example' }, 'não é um CPF'],
  [{}, { chavePix: ' ' }, '1 pagamento(s) com problema:\n• B: sem chave PIX'],
  [{}, { valorCentavos: 0 }, 'valor zerado'],
  [{}, { valorCentavos: 10 ** 15 }, 'não cabe nas 15'],
  [{ conta: '1234567890123' }, {}, 'não cabe nas 12'],
  [{ bancoCodigo: '033', convenio: 'x' }, {}, 'CÓDIGO DO CONVÊNIO'],
])('%j com %j não dá arquivo', (conta, pagamento, frase) =>
  expect(() => montar(conta, [{ ...PAGAMENTOS[1]!, ...pagamento }])).toThrow(frase),
)

// Eleven bare digits stay as they are unless the type says celular, since they could be a CPF.
// Parentheses, or a 55 in front, are enough to make the same number a mobile without a type.
test.each([
  [ALEATORIA.toUpperCase(), undefined, ALEATORIA],
  ['(21) 98765-4321', undefined, '+5521987654321'],
  ['55 21 98765-4321', undefined, '+5521987654321'],
  ['21987654321', undefined, '21987654321'],
  ['21987654321', 'celular', '+5521987654321'],
  ['529.982.247-25', undefined, '52998224725'],
  ['12.abc.345/01de-35', undefined, '12ABC34501DE35'],
])('a chave %s (%s) vai como %s', (chave, tipo, esperada) =>
  expect(normalizarChaveDaRemessa(chave, tipo)).toBe(esperada),
)

test('a mesma chave, escrita como for, vira um pagamento; sem chave, ou com o valor por preencher, nada se junta', () => {
  // Items 0, 2 and 4 have the same CPF, but only 0 and 2 join, 10 + 10 = 20, because 4 has no
  // amount. Items 1 and 3 have no key, and stay apart even from each other.
  const chaves = ['529.982.247-25', '', '52998224725', '', '52998224725']
  const juntos = agruparPorChavePix(
    chaves.map((chavePix, i) => ({ id: `${i}`, nome: 'A', chavePix, valorCentavos: i < 4 ? 10 : 0, referencia: 'x' })),
  )
  expect(juntos.map(({ ids, valorCentavos, referencia }) => [ids, valorCentavos, referencia])).toEqual([
    [['0', '2'], 20, '2 DIARIAS'],
    [['1'], 10, 'x'],
    [['3'], 10, 'x'],
    [['4'], 0, 'x'],
  ])
  // Kept apart, the payment without an amount makes the file fail. Merged, it would vanish inside
  // the 20 of the other two.
  expect(() => montar({}, juntos.slice(0, 1).concat(juntos.slice(-1)))).toThrow('A: valor zerado')
})
