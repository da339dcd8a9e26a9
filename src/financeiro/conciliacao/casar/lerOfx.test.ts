/*
 * Feeds small hand-written statements to lerOfx, contasDoOfx and linhaDeSaldo and checks what
 * comes out. Most cases wrap a few fields in a closed transaction block and reuse one valid date,
 * so that only the field under test decides the result. The later cases put whole statements
 * together to check how accounts, periods and balances are kept apart.
 */
import { expect, test } from 'vitest'
import { ofxDeExemplo } from './demonstracao/ofx'
import { contasDoOfx, lerOfx, linhaDeSaldo } from './lerOfx'

const bloco = (campos: string) => `<STMTTRN>\n${campos}\n</STMTTRN>`
const DIA = '<DTPOSTED>20260305000000[-3:BRT]'

// The last separator starts the cents and a third decimal of 5 or more rounds up: 19.995 gives
// 1999 + 1 = 2000. Zero has to come out as plain 0, since toBe tells it from -0. An unreadable
// amount drops the block, hence undefined.
test.each([
  ['-0000001234.56', -1234_56],
  [' 1234,5 ', 1234_50],
  ['+1.234,56', 1234_56],
  ['19.995', 20_00],
  ['-0.00', 0],
  ['12', 12_00],
  ['R$ 1', undefined],
  ['.', undefined],
])('o valor "%s"', (texto, centavos) => {
  expect(lerOfx(bloco(`${DIA}<TRNAMT>${texto}<FITID>1`)).transacoes[0]?.valorCentavos).toBe(centavos)
})

test.each([
  ['SALDO ANTERIOR', true],
  ['Saldo do dia', true],
  ['S A L D O', true],
  ['SALDO DE SALARIO', false],
  ['SALDANHA LTDA', false],
  ['', false],
])('"%s" é linha de saldo: %s', (memo, eh) => expect(linhaDeSaldo(memo)).toBe(eh))

test('nenhum movimento se perde por identificador repetido ou ausente, e o que fica de fora vira aviso', () => {
  const extrato = lerOfx(
    [
      '<ORG>Azul<ACCTID>123-4',
      ...['9', '9', '9#2', '9', '10'].map(fitid => bloco(`${DIA}<TRNAMT>1<FITID>${fitid}`)),
      bloco('<trntype>debit</trntype><dtposted>20260301</dtposted><trnamt>-2</trnamt><name>Sol &amp; Mar</name>'),
      bloco('<DTPOSTED>20260231<TRNAMT>1'),
      bloco(`${DIA}<TRNAMT>      .  <MEMO>SALDO DO DIA`),
      `<STMTTRN>${DIA}<TRNAMT>7<FITID>cortado`,
      '<LEDGERBAL><BALAMT>-10,00<DTASOF>20260306',
    ].join('\r\n'),
  )
  // Same-day rows sort by identifier as text, so "10" precedes "9". The second "9" takes "9#2", so
  // the bank's own "9#2" becomes "9#2#2" and the third "9" moves on to "9#3".
  expect(extrato.transacoes.map(({ fitid }) => fitid).join(' ')).toBe('sem-fitid:2026-03-01:-200: 10 9 9#2 9#2#2 9#3')
  expect(extrato.transacoes[0]).toMatchObject({ memo: 'Sol & Mar', tipo: 'DEBIT' })
  expect(extrato).toMatchObject({ banco: 'Azul', conta: '123-4', de: '2026-03-01', ate: '2026-03-05' })
  expect(extrato).toMatchObject({ saldoCentavos: -10_00, saldoEm: '2026-03-06' })
  expect(extrato.avisos.join()).toMatch(/SALDO DO DIA.*1 .* legíveis.*1 .* identificador.*1 .* não chegou ao fim/)
  expect(lerOfx(undefined)).toMatchObject({ transacoes: [], de: null, saldoCentavos: null, avisos: [] })
})

test.each([
  ['<MEMO>PIX RECEBIDO<NAME>ANA LIMA', 'PIX RECEBIDO · ANA LIMA'],
  ['<MEMO>PIX RECEBIDO Ana Lima<NAME>ANA LIMA', 'PIX RECEBIDO Ana Lima'],
  ['<MEMO>ANA<NAME>ANA LIMA', 'ANA LIMA'],
])('%s é "%s", e sem o identificador a chave continua a ser a de MEMO', (campos, memo) => {
  const [linha] = lerOfx(bloco(`${DIA}<TRNAMT>1${campos}`)).transacoes
  const [, doMemo] = /<MEMO>([^<]*)/.exec(campos)!
  expect(linha).toMatchObject({ memo, fitid: `sem-fitid:2026-03-05:100:${doMemo}` })
})

// The text is cut before it is tested as a balance line. For "SALDO DE" the cut leaves a final "
// DO D", whose lone "D" is no balance word, so the row stays a transaction.
test.each(['SALDO DE', 'PIX DE'])('de uma descrição "%s…" sem fim, ficam as primeiras mil letras', comeco => {
  const memo = `${comeco}${' DO DIA'.repeat(600_000)} LTDA`
  const [linha] = lerOfx(bloco(`${DIA}<TRNAMT>1<FITID>1<MEMO>${memo}<NAME>ANA LIMA`)).transacoes
  expect(linha?.memo).toBe(memo.slice(0, 1_000))
})

// A declared period counts only if it contains the rows: 1 June cannot hold 5 March, so the rows'
// own dates win.
test.each([
  ['do dia em que foi baixado', '20260601', '20260601', '2026-03-05', '2026-03-05'],
  ['que contém as linhas', '20260301', '20260331', '2026-03-01', '2026-03-31'],
])('o período %s', (_, inicio, fim, de, ate) =>
  expect(lerOfx(`<DTSTART>${inicio}<DTEND>${fim}${bloco(`${DIA}<TRNAMT>1`)}`)).toMatchObject({ de, ate }),
)

// The suffix belongs only to the key that selects the account; the returned conta is still the
// bare number.
test('a poupança com o número da conta corrente é outra conta', () => {
  const extratoDe = (tipo: string, valor: number) =>
    `<STMTRS><ACCTID>55<ACCTTYPE>${tipo}${bloco(`${DIA}<TRNAMT>${valor}`)}</STMTRS>`
  const texto = `<OFX>${extratoDe('CHECKING', 1)}${extratoDe('SAVINGS', 2)}`
  expect(contasDoOfx(texto)).toEqual(['55', '55 poupança'])
  expect(lerOfx(texto, '55 poupança')).toMatchObject({ conta: '55', transacoes: [{ valorCentavos: 2_00 }] })
})

test('num arquivo de duas contas, cada uma tem as suas linhas, o seu período e o seu saldo', () => {
  const extratoDe = (conta: string, data: string, valorCentavos: number) =>
    ofxDeExemplo({
      conta,
      de: data,
      ate: data,
      saldoCentavos: valorCentavos,
      transacoes: [{ fitid: conta, data, valorCentavos, memo: '' }],
    }).join('\n')
  const texto = extratoDe('11-1', '2026-03-05', 1_00) + extratoDe('22-2', '2026-04-05', 2_00)
  expect(contasDoOfx(texto)).toEqual(['11-1', '22-2'])
  expect(lerOfx(texto, '22-2')).toMatchObject({
    transacoes: [{ fitid: '22-2' }],
    conta: '22-2',
    banco: '001',
    de: '2026-04-05',
    saldoCentavos: 2_00,
  })
})
