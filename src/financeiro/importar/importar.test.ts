/*
 * Checks the reading of the spreadsheet and the choice of destination with small sheets written
 * inline, with no server involved. The first tables test single cells; the later cases run whole
 * sheets, because headings, column-wide habits and repeated rows change how one cell is
 * understood. Where payment dates matter, the current day is passed in, so results do not depend
 * on when the tests run.
 */
import { expect, test } from 'vitest'
import { apontarDestino, notasDoNaoApontado } from './importacaoDestino'
import { lerDataDaPlanilha, lerPlanilhaDeAgendamentos, lerValorDaPlanilha } from './planilhaDeAgendamentos'

const CABECALHO = ['Data de Vencimento', 'Valor (R$)', 'Fornecedor', 'Situação', 'Competência']

// The awkward ones are "1.234", where the dot marks thousands, against "1234.567", rounded to
// 1234.57. The number -1.005 must give 101 cents: in floating point 1.005 × 100 falls just below
// 100.5, and plain rounding would give 100.
test.each([
  ['R$ 1.234,56', 123456, false],
  ['(1.234,56)', 123456, true],
  ['1234.5', 123450, false],
  ['1234.567', 123457, false],
  ['1.234', 123400, false],
  ['12,500.00', 1_250_000, false],
  ['-1,234,567.8', 123_456_780, true],
  ['-R$ 1.234', 123400, true],
  [-1.005, 101, true],
])('%s vale %i centavos', (celula, centavos, negativo) =>
  expect(lerValorDaPlanilha(celula)).toEqual({ centavos, negativo }),
)

// The serial 45356.9 loses its time of day: 45356 − 25569 is 19787 days after 1970-01-01. 150 is
// outside the accepted range, so it is not taken for a date.
test.each([
  ['5/3/24', '2024-03-05'],
  ['2024-03-05 10:00', '2024-03-05'],
  [45356.9, '2024-03-05'],
  ['31/02/2024', null],
  [150, null],
])('%s é o dia %s', (celula, dia) => expect(lerDataDaPlanilha(celula)).toBe(dia))

// "A pagar" must not count through the "paga" inside it, and "não" or "parcialmente" overrules a
// paid word beside it.
test.each([
  ['Quitado em atraso', true],
  ['PAGAS', true],
  ['A pagar', false],
  ['Não pago', false],
  ['Pago parcialmente', false],
])('"%s" entra como paga: %s', (status, pago) =>
  expect(lerPlanilhaDeAgendamentos([CABECALHO, ['5/3/24', 10, 'Luz', status]]).linhas[0]!.pago).toBe(pago),
)

test('cada linha pulada ou incompleta tem o seu aviso, e as iguais ganham chaves diferentes', () => {
  const boa = ['5/3/24', '10,00', 'Luz', '', '']
  const corpo = [CABECALHO, boa, [' '], ['31/02/2024', 5], ['5/3/24', 'abc'], boa.with(4, 'março')]
  const { linhas, avisos } = lerPlanilhaDeAgendamentos([['Agendamentos'], ...corpo])
  expect(avisos).toEqual([
    'Linha 5: o vencimento "31/02/2024" não é uma data que existe — pulada.',
    'Linha 6: valor vazio ou ilegível — pulada.',
    'Linha 7: a competência "março" não é uma data que existe — o campo entrou vazio.',
  ])
  // The two rows differ only in `competência`, which is not part of the key, so the second
  // receives the suffix.
  expect(linhas[1]!.chave).toBe(`${linhas[0]!.chave}-2`)
  // Twelve blank rows push the heading to the thirteenth, one beyond the search limit.
  expect(lerPlanilhaDeAgendamentos([...Array(12).fill([]), ...corpo]).avisos[0]).toContain('Não achei o cabeçalho')
})

test.each(['Nome do contato', 'Contato'])(
  '%s: a coluna que já é de um campo não serve a outro por se parecer',
  contato => {
    // Three of these headings contain a name that another field looks for: "conta" is inside the
    // contact and "Plano de contas", and "referencia" inside "Mês de referência". The exact
    // matches claim them first.
    const titulos = ['Vencimento', 'Valor', contato, 'Plano de contas', 'Mês de referência', 'Previsto para pagar']
    const celulas = ['5/3/24', 10, 'Banco do Sol', 'Seguros', '1/3/24', '4/3/24']
    expect(lerPlanilhaDeAgendamentos([titulos, celulas]).linhas[0]).toMatchObject({
      contraparte: 'Banco do Sol',
      competenciaISO: '2024-03-01',
      previstoISO: '2024-03-04',
      contaTexto: null,
      referencia: null,
      pago: false,
    })
  },
)

// With today fixed at 10/05, a payment dated tomorrow leaves the row open unless the status says
// paid; then the date is brought back to today, as is the due date of 20/05 when no payment date
// exists.
test.each([
  ['10/05/2026', '', true, '2026-05-10'],
  ['11/05/2026', '', false, null],
  ['11/05/2026', 'Pago', true, '2026-05-10'],
  ['', 'Pago', true, '2026-05-10'],
])('em 10/05/2026, com o pagamento em "%s" e o status "%s", entra como paga: %s', (dia, status, pago, pagamentoISO) => {
  const titulos = ['Vencimento', 'Valor', 'Data de pagamento', 'Status']
  const { linhas } = lerPlanilhaDeAgendamentos([titulos, ['20/05/2026', 10, dia, status]], '2026-05-10')
  expect(linhas[0]).toMatchObject({ pago, pagamentoISO })
})

test('uma data com o mês antes do dia avisa que as outras da coluna podem estar trocadas', () => {
  const lida = (vencimento: string) => lerPlanilhaDeAgendamentos([CABECALHO, ['03/05/2024', 5], [vencimento, 5]]).avisos
  // Month 15 cannot exist, which gives the order away. The column warning comes ahead of the row
  // ones; 31/02 shows no swap, so only its row is reported.
  expect(lida('03/15/2024')[0]).toMatch(/^Coluna Data de Vencimento: “03\/15\/2024” tem o mês antes do dia/)
  expect(lida('31/02/2024')[0]).toMatch(/^Linha 3/)
})

test('onde a coluna escreve 1,250.00, "12,500" são doze mil', () => {
  const valores = (...colunas: string[]) =>
    lerPlanilhaDeAgendamentos([CABECALHO, ...colunas.map(valor => ['03/05/2024', valor])]).linhas.map(
      linha => linha.valorCentavos,
    )
  // The doubtful cell comes first on purpose: the column has to be examined before any row is
  // read.
  expect(valores('12,500', '1,250.00')).toEqual([1_250_000, 125_000])
  expect(valores('12,5', '1.250,00')).toEqual([1250, 125_000])
})

test('o destino só se aponta sem dúvida; o resto fica na observação', () => {
  const cadastros = {
    empresas: [{ id: 'e', nome: 'Atalaia' }],
    postos: [{ id: 'p', nome: 'Sede', status: 'Ativo' }],
    centrosCusto: [{ id: 'c', nome: 'Sede' }],
    contas: [
      { id: 'velha', conta: '12345-6', ativo: false },
      { id: 'b', apelido: 'Movimento', conta: '12345-6' },
    ],
  }
  const linha = { empresaTexto: 'ATALAIA Ltda.', centroCustoTexto: 'sede', contaTexto: 'Banco 12345-6' }
  // The inactive account has the same number as the active one and must not make it ambiguous.
  const destino = apontarDestino(linha, cadastros)
  expect(destino).toEqual({ empresaId: 'e', contaBancariaId: 'b', naoApontados: ['centro de custo'] })
  expect(notasDoNaoApontado(linha, destino)).toEqual(['centro de custo: sede'])
})
