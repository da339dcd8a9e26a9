/*
 * Exercises the life of an invoice's money with plain objects: receipts, late charges,
 * withholdings told by the client, bank statement lines, reversals, and the link to a contract.
 * The functions under test return a patch or a refusal, so the tests chain steps by spreading each
 * patch over the invoice and passing the result on. Most cases start from one invoice of 1000,00
 * and are built so that the sums close exactly, or miss by a known amount. Amounts are in cents,
 * written with the last two digits apart, as in `1000_00`.
 */
import { expect, test } from 'vitest'
import { baixaDoPar } from '@/financeiro/conciliacao/casar/baixaDoPar'
import { desfazerNoTitulo } from '@/financeiro/conciliacao/casar/desfazerNoTitulo'
import { umaFatura } from '@/financeiro/conciliacao/casar/titulo'
import { registrarPagamento } from '@/financeiro/registrarPagamento'
import type { OQueCobra } from '../contratos/mesCobrado'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { retencoesDosItens } from '../retencoes/contas'
import type { Contrato, Fatura, ItemDeRetencao } from '../tipos'
import { conferirLigacaoAoContrato, contratosParaLigar, planoDeLigacaoEmLote } from './ligarAoContrato'
import { type BaixaDaFatura, encargosDoAtraso, receberFatura } from './receberFatura'
import { estornarRecebimentos, registrarRecebimento } from './registrarRecebimento'
import { registrarRetencoesDoCliente } from './retencoesInformadas'

const hoje = '2026-11-20'
/**
 * Has no due date, discount or withholdings, so a case that needs them adds them and the rest can
 * be added up from 1000,00 alone.
 */
const FATURA: Fatura = {
  id: 'f',
  numero: '7',
  status: 'Emitida',
  clienteId: 'c',
  empresaId: 'e',
  competencia: '2026-10',
  valorCentavos: 1000_00,
}
/**
 * A report of nothing withheld, which is not the same as `null`, the withdrawal of the report. It
 * carries an INSS base because an INSS amount above zero is refused without one.
 */
const NADA = { iss: 0, inss: 0, irrf: 0, pcc: 0, baseInss: 1000_00 }
const ATO = { em: hoje, por: 'Ana', motivo: 'Engano' }
/**
 * The discount limit of 50,00 is what the 50_01 case below passes by one cent.
 */
const CONTEXTO = {
  hoje,
  alcada: { desconto: 50_00 },
  conta: null,
  confirmou: false,
  nomeDaEmpresa: String,
  por: 'Ana',
  agoraIso: hoje,
}

/**
 * Receives 100,00 today unless told otherwise and returns the invoice with the patch applied. A
 * refusal is thrown, so a setup step that fails stops the test, and refusal cases can match the
 * message with `toThrow`.
 */
function recebida(fatura: Fatura, baixa: Partial<BaixaDaFatura>): Fatura {
  const feito = receberFatura(
    fatura,
    { em: hoje, valorCentavos: 100_00, jurosCentavos: 0, multaCentavos: 0, ...baixa },
    CONTEXTO,
  )
  if (feito.recusa !== null) throw new Error(feito.recusa)
  return { ...fatura, ...feito.patch }
}

test('o desconto aprovado atravessa dois recebimentos, e as multas se somam', () => {
  // Out of 303,00, 3,00 is the fine and 300,00 pays the invoice. With the discount of 200,00 that
  // leaves 500,00, which the second receipt covers with 505,00 less its fine of 5,00. The discount
  // is above the limit but was already on the invoice, so it is not refused.
  const parcial = recebida(
    { ...FATURA, descontoCentavos: 200_00 },
    { valorCentavos: 303_00, multaCentavos: 3_00, descontoCentavos: 200_00 },
  )
  expect(recebida(parcial, { valorCentavos: 505_00, multaCentavos: 5_00 })).toMatchObject({
    status: 'Paga',
    dataPagamento: hoje,
    descontoCentavos: 200_00,
    multaCentavos: 8_00,
    valorPagoCentavos: 808_00,
  })
})

// On 2000,00 the note foresaw 93,00, leaving 1907,00; by the rule of the payment day it is 20,00,
// leaving 1980,00. Either amount closes the invoice, and the withholding saved is the one that
// matches the money.
test.each([
  ['a da nota', 1907_00, 93_00],
  ['a da lei do dia', 1980_00, 20_00],
])('a nota de 2026 paga em 2027 fecha também com a retenção que o cliente fez: %s', (_, valorCentavos, retido) => {
  const pcc = { id: 'pcc', pct: 4.65, baseCentavos: 2000_00, valorCentavos: 93_00 } as ItemDeRetencao
  const nota = { ...FATURA, valorCentavos: 2000_00, retencoes: retencoesDosItens(2000_00, [pcc]) }
  const em = '2027-01-04'
  const feito = receberFatura(
    nota,
    { em, valorCentavos, jurosCentavos: 0, multaCentavos: 0 },
    { ...CONTEXTO, hoje: em },
  )
  const patch = { status: 'Paga', retencoesNoPagamento: { totalRetidoCentavos: retido } }
  expect(feito).toMatchObject({ recusa: null, patch })
})

// Fields not given come from `recebida`, hence the 100,00 in the last case: with 950,00 withheld,
// just 50,00 was still due. The limits are tried one step beyond: one cent over the discount
// limit, one day after today, one cent more than the note.
test.each<[Partial<BaixaDaFatura>, string]>([
  [{ valorCentavos: 0 }, 'Informe o valor recebido.'],
  [{ descontoCentavos: 50_01 }, 'passa da alçada'],
  [{ em: '2026-11-21' }, 'do recebimento não pode estar no futuro'],
  [{ retido: { ...NADA, iss: 1000_01 } }, 'mais que o valor da nota'],
  [{ retido: { ...NADA, inss: 10_00, baseInss: 0 } }, 'sem a base de cálculo'],
  [{ retido: { ...NADA, iss: 950_00 } }, 'deveria R$ 50,00, mas pagou R$ 100,00'],
])('a baixa %j é recusada', (baixa, frase) => expect(() => recebida(FATURA, baixa)).toThrow(frase))

// The later part is recorded first. When the October part completes the 1000,00, the payment date
// must still be 3 November, for invoices and for expenses alike.
test('lançadas fora de ordem, as partes quitam no dia da última, e é nesse mês que os juros contam', () => {
  const ultima = { em: '2026-11-03', valorCentavos: 600_00 }
  const primeira = { em: '2026-10-20', valorCentavos: 400_00 }
  const { patch } = registrarRecebimento(FATURA, ultima)
  expect(registrarRecebimento({ ...FATURA, ...patch }, primeira).patch.dataPagamento).toBe(ultima.em)
  const conta = { id: 'd', status: 'Pendente', valorCentavos: 1000_00 } as const
  const emParte = { ...conta, ...registrarPagamento(conta, ultima).patch }
  expect(registrarPagamento(emParte, primeira).patch.dataPagamento).toBe(ultima.em)
  // Here 600,00 and 350,00 leave 50,00 open, and it is the ISS report that closes the invoice. The
  // date is again that of the latest receipt and not the day of the report.
  const semOIss = { ...FATURA, recebimentos: [ultima, { ...primeira, valorCentavos: 350_00 }] }
  expect(registrarRetencoesDoCliente({ ...ATO, fatura: semOIss, valores: { ...NADA, iss: 50_00 } })).toMatchObject({
    patch: { status: 'Paga', dataPagamento: ultima.em },
  })
})

test.each([
  ['a outra metade só deve os juros desde que se pagaram os encargos', {}, '2027-01-15', 51_67],
  ['no mesmo dia, nada', {}, '2026-12-15', 0],
  ['combinado outro vencimento depois disso, o atraso é novo', { dataVencimento: '2027-01-11' }, '2027-01-21', 116_67],
])('pago em parte, com multa e juros: %s', (_, acordo, em, esperado) => {
  const fatura = { ...FATURA, valorCentavos: 10_000_00, dataVencimento: '2026-09-10' }
  const soma = (uma: Fatura, devido: number, dia: string) => {
    const { multaCentavos, jurosCentavos } = encargosDoAtraso(uma, devido, dia)
    return multaCentavos + jurosCentavos
  }
  // 96 days late on 10.000,00: the total equals 2% (200,00) plus 1% per 30 days (320,00).
  expect(soma(fatura, 10_000_00, '2026-12-15')).toBe(520_00)
  // Of the 5.520,00, 520,00 went to the charges, so 5.000,00 remains. To 15 January that is 31
  // days of interest, 51,67, with no second fine. With the due date moved to 11 January, ten days
  // late gives a fine of 100,00 plus 16,67.
  const metade = { em: '2026-12-15', valorCentavos: 5_520_00, encargosCentavos: 520_00 }
  expect(soma({ ...fatura, recebimentos: [metade], ...acordo }, 5_000_00, em)).toBe(esperado)
})

test('só o primeiro recebimento congela a retenção do dia, e o estorno a solta', () => {
  const pcc = { id: 'pcc', rotulo: 'PCC', pct: 4.65, baseCentavos: 10_000_00, valorCentavos: 465_00 } as const
  const fatura = { ...FATURA, valorCentavos: 10_000_00, retencoes: retencoesDosItens(10_000_00, [pcc]) }
  // Paid first in 2027, the withholding becomes 100,00 instead of the 465,00 of the note, so
  // 9.535,00 leaves 365,00 open.
  const em2027 = registrarRecebimento(fatura, { em: '2027-01-05', valorCentavos: 9_535_00 })
  expect(em2027).toMatchObject({
    saldoDepois: 365_00,
    patch: { retencoesNoPagamento: { diaDoPagamento: '2027-01-05' } },
  })
  // The first 100,00 came in 2026 and fixed the withholding at 465,00. The 2027 receipt then
  // completes 9.535,00, and the invoice is settled.
  expect(registrarRecebimento(recebida(fatura, {}), { em: '2027-01-05', valorCentavos: 9_435_00 }).quitou).toBe(true)
  expect(estornarRecebimentos({ ...fatura, ...em2027.patch }, ATO)).toHaveProperty('retencoesNoPagamento', undefined)
})

test('o estorno devolve a prevista e tira o desconto que o extrato deu', () => {
  const prevista: Fatura = { ...FATURA, numero: undefined, status: 'Prevista', descontoCentavos: 15_00 }
  const paga = { ...prevista, ...registrarRecebimento(prevista, { em: hoje, valorCentavos: 985_00 }).patch }
  // Without a `rateio`, `descontoDaLinha` knows where the discount started but not where it ended,
  // so the line counts as having led to whatever the discount is now: 15,00 goes back to 10,00.
  const conciliacao = { fitid: 'a', em: hoje, memo: '', antes: { descontoCentavos: 10_00 } }
  expect(estornarRecebimentos({ ...paga, conciliacao }, ATO)).toMatchObject({
    status: 'Prevista',
    descontoCentavos: 10_00,
    estornos: [{ valorPagoCentavos: 985_00, dataPagamento: hoje }],
  })
})

test('o desconto dado na baixa sai com ela; o aprovado à parte fica', () => {
  const estornada = (fatura: Fatura) => estornarRecebimentos(fatura, ATO)
  // The receipts took the discount from 0 to 20,00 and then from 20,00 to 50,00. Going back from
  // the last to the first, 50,00 becomes 20,00 and then nothing.
  const duas = recebida(recebida(FATURA, { descontoCentavos: 20_00 }), { descontoCentavos: 50_00 })
  expect(estornada(duas)).toMatchObject({ status: 'Emitida', descontoCentavos: undefined })
  // No receipt ended at 300,00, so that discount was approved apart and stays whole.
  expect(estornada({ ...duas, descontoCentavos: 300_00 })).toMatchObject({ descontoCentavos: 300_00 })
  expect(estornada(recebida({ ...FATURA, descontoCentavos: 40_00 }, {}))).toMatchObject({ descontoCentavos: 40_00 })
  const rateio = { titulos: 1, totalCentavos: 98_00, parteCentavos: 98_00, ajusteCentavos: 2_00 }
  // The bank line starts at 20,00 and its adjustment of 2,00 takes it to 22,00. From 22,00 the
  // chain unwinds through the line and the receipt down to nothing; from 70,00 no link matches and
  // the discount stays.
  const conciliacao = { fitid: 'a', em: hoje, memo: '', rateio, antes: { descontoCentavos: 20_00 } }
  const doExtrato = { ...recebida(FATURA, { descontoCentavos: 20_00 }), conciliacao }
  expect(estornada({ ...doExtrato, descontoCentavos: 22_00 })).toMatchObject({ descontoCentavos: undefined })
  expect(estornada({ ...doExtrato, descontoCentavos: 70_00 })).toMatchObject({ descontoCentavos: 70_00 })
})

test('a prevista que o banco pagou em parte continua prevista depois do estorno', () => {
  const prevista: Fatura = { ...FATURA, numero: undefined, status: 'Prevista' }
  // A part payment of 400,00 followed by its reversal must not turn a forecast into an issued
  // invoice.
  const parcial = { ...prevista, ...registrarRecebimento(prevista, { em: hoje, valorCentavos: 400_00 }).patch }
  expect(estornarRecebimentos(parcial, ATO)).toMatchObject({ status: 'Prevista' })
})

test('o que o cliente reteve fecha a fatura; retirado, ela reabre', () => {
  // The 950,00 received and the 50,00 of ISS add up to 1000,00. Taking the report back reopens the
  // 50,00, so the status and the payment date must both be undone.
  const parcial = recebida(FATURA, { valorCentavos: 950_00 })
  const fechou = registrarRetencoesDoCliente({ ...ATO, fatura: parcial, valores: { ...NADA, iss: 50_00 } })
  expect(fechou).toMatchObject({
    patch: { status: 'Paga', dataPagamento: hoje },
    texto: expect.stringContaining('a nota não previa'),
  })
  // Spreading `false` adds nothing, so the condition just narrows the type to the result that has
  // a patch.
  const fatura = { ...parcial, ...(fechou.recusa === null && fechou.patch) }
  expect(registrarRetencoesDoCliente({ ...ATO, fatura, valores: null })).toMatchObject({
    patch: { status: 'Emitida', dataPagamento: undefined, retencoesInformadas: undefined },
  })
})

test('retirado o relato de quem reteve menos do que a nota previa, diz-se que o dinheiro não confere', () => {
  const irrf = { id: 'irrf', rotulo: 'IRRF', pct: 5, baseCentavos: 1000_00, valorCentavos: 50_00 } as ItemDeRetencao
  const nota = { ...FATURA, retencoes: retencoesDosItens(1000_00, [irrf]) }
  // The note foresaw 50,00 of IRRF and the client kept 10,00, so 990,00 pays it in full. Without
  // the report the 50,00 counts again: 950,00 was due, and the text must name both figures.
  const paga = recebida(nota, { valorCentavos: 990_00, retido: { ...NADA, irrf: 10_00 } })
  expect(paga.status).toBe('Paga')
  const semRelato = registrarRetencoesDoCliente({ ...ATO, fatura: paga, valores: null })
  expect(semRelato).toMatchObject({ texto: expect.stringMatching(/deveria R\$\s950,00, mas pagou R\$\s990,00/) })
})

test.each([
  ['toda', 100_00, undefined],
  ['em parte', 60_00, 40_00],
])(
  'a retenção que a linha do banco levou %s a desconto toma o lugar dele; retirada, volta a ser devida',
  (_, irrf, resta) => {
    const nota: Fatura = { ...FATURA, valorCentavos: 10_000_00 }
    const transacao = { fitid: '1', data: hoje, valorCentavos: 9_900_00, tipo: 'CREDIT', memo: '' }
    // The line brings 9.900,00 for an invoice of 10.000,00, and the missing 100,00 is taken as a
    // discount.
    const { patch: daLinha } = baixaDoPar({ titulo: umaFatura(nota), transacao, contaId: 'b', descricao: '' })
    const paga = { ...nota, ...daLinha } as Fatura
    expect(paga).toMatchObject({ status: 'Paga', descontoCentavos: 100_00 })
    const relatar = (fatura: Fatura, valores: typeof NADA | null) => {
      const relato = registrarRetencoesDoCliente({ ...ATO, fatura, valores })
      if (relato.recusa !== null) throw new Error(relato.recusa)
      return { ...fatura, ...relato.patch }
    }
    const retida = relatar(paga, { ...NADA, irrf })
    expect(retida).toMatchObject({ status: 'Paga', retencoesInformadas: { totalRetidoCentavos: irrf } })
    // The withholding replaces the discount instead of adding to it: 100,00 leaves none and 60,00
    // leaves 40,00. The balance stays at zero both ways.
    expect([retida.descontoCentavos, saldoDaFatura(retida)]).toEqual([resta, 0])
    // Withdrawing the report does not bring the discount back, so the amount withheld is owed
    // again.
    expect(saldoDaFatura(relatar(retida, null))).toBe(irrf)
    const semALinha = desfazerNoTitulo(
      umaFatura(retida),
      { fitid: '1', contaId: 'b' },
      { em: hoje, porNome: 'Ana', porUid: 'a' },
    )
    // Undoing the line takes away its money and what was left of its discount. The reported
    // withholding is not the line's and remains, so the balance is the full value less `irrf`.
    expect(saldoDaFatura({ ...retida, ...semALinha.patch } as Fatura)).toBe(10_000_00 - irrf)
    // Without the bank line, the discount has no statement behind it and does not give way to the
    // report. The `$` makes sure the message ends there, without the advice about a line shared by
    // several invoices.
    expect(() => relatar({ ...paga, conciliacao: undefined }, { ...NADA, irrf })).toThrow(/valores retidos\.$/)
  },
)

test('tudo desfeito depois de informar a retenção, não fica desconto de nenhuma baixa', () => {
  // After 100,00 received and 7,00 of discount, 893,00 is open. The line brings 888,00, so 5,00
  // more goes to discount, making 12,00; reporting 5,00 of IRRF brings it back to 7,00.
  const aMao = recebida(FATURA, { descontoCentavos: 7_00 })
  const transacao = { fitid: '1', data: hoje, valorCentavos: 888_00, tipo: 'CREDIT', memo: '' }
  const { patch } = baixaDoPar({ titulo: umaFatura(aMao), transacao, contaId: 'b', descricao: '' })
  const paga = { ...aMao, ...patch } as Fatura
  const relato = registrarRetencoesDoCliente({ ...ATO, fatura: paga, valores: { ...NADA, irrf: 5_00 } })
  const retida = { ...paga, ...(relato.recusa === null && relato.patch) }
  expect([paga.descontoCentavos, retida.descontoCentavos]).toEqual([12_00, 7_00])
  const ato = { em: hoje, porNome: 'Ana', porUid: 'a' }
  const semALinha = { ...retida, ...desfazerNoTitulo(umaFatura(retida), { fitid: '1', contaId: 'b' }, ato).patch }
  // With the line and then the manual receipt undone, nothing may remain. It depends on the report
  // having lowered the amounts noted on the line as well as the invoice's total.
  expect(estornarRecebimentos(semALinha as Fatura, ATO).descontoCentavos).toBeUndefined()
})

test('a fatura que uma linha pagou com outras diz como informar o que o cliente reteve', () => {
  // The line paid two titles, 1000,00 of its 1485,00 going to this one. The report is refused, and
  // the message must say to undo the shared line first.
  const rateio = { titulos: 2, totalCentavos: 1485_00, parteCentavos: 1000_00 }
  const fatura = {
    ...recebida(FATURA, { valorCentavos: 1000_00 }),
    conciliacao: { fitid: '1', em: hoje, memo: '', rateio },
  }
  expect(registrarRetencoesDoCliente({ ...ATO, fatura, valores: { ...NADA, irrf: 10_00 } }).recusa).toMatch(
    /confira os valores retidos\. Se uma linha do banco pagou várias faturas, desfaça-a/,
  )
})

test('a fatura antiga, paga sem dizer quanto, continua paga quando se diz o que o cliente reteve, e quando isso se retira', () => {
  // Has neither receipts nor a paid amount, so its balance cannot prove it paid. The status and
  // date it already had must survive both the report and its withdrawal.
  const antiga: Fatura = { ...FATURA, status: 'Paga', dataPagamento: '2026-02-10' }
  const relatar = (fatura: Fatura, valores: typeof NADA | null) => {
    const relato = registrarRetencoesDoCliente({ ...ATO, fatura, valores })
    return { ...fatura, ...(relato.recusa === null && relato.patch) }
  }
  const comRelato = relatar(antiga, { ...NADA, iss: 50_00 })
  expect(comRelato).toMatchObject({ status: 'Paga', retencoesInformadas: { totalRetidoCentavos: 50_00 } })
  expect(relatar(comRelato, null)).toMatchObject({ status: 'Paga', dataPagamento: '2026-02-10' })
})

test('com o INSS já compensado, o cliente não passa a ter retido outro', () => {
  const inss = { id: 'inss', rotulo: 'INSS', pct: 11, baseCentavos: 1000_00, valorCentavos: 110_00 } as const
  const retencoes = { ...retencoesDosItens(1000_00, [inss]), creditoCompensadoEm: hoje }
  const fatura: Fatura = { ...FATURA, retencoes }
  const relatar = (centavos: number | null, dela = fatura) =>
    registrarRetencoesDoCliente({
      ...ATO,
      fatura: dela,
      valores: centavos === null ? null : { ...NADA, inss: centavos },
    })
  expect(relatar(0).recusa).toContain('desfaça a compensação')
  expect(() => recebida(fatura, { retido: NADA })).toThrow('desfaça a compensação')
  expect(relatar(110_00).recusa).toBeNull()
  // With 80,00 on record, withdrawing the report would return the INSS to the 110,00 of the note.
  // That changes a credit already offset, so it is refused just like reporting zero; repeating the
  // same 110,00 is accepted.
  const menor = { ...fatura, retencoesInformadas: retencoesDosItens(1000_00, [{ ...inss, valorCentavos: 80_00 }]) }
  expect(relatar(null, menor).recusa).toContain('desfaça a compensação')
})

test('coberta por notas de crédito, a fatura fecha também sem recebimento', () => {
  // Credit notes of 950,00 plus 50,00 of ISS cover the whole 1000,00, so the invoice closes with
  // no receipt at all.
  const nota = { id: 'n', seq: 1, ...ATO, descricao: 'x', competencia: '2026-11', valorCentavos: 950_00 }
  const fatura = { ...FATURA, notasCredito: [nota] }
  expect(registrarRetencoesDoCliente({ ...ATO, fatura, valores: { ...NADA, iss: 50_00 } })).toMatchObject({
    patch: { status: 'Paga' },
  })
})

/**
 * Matches the client, company and month of `FATURA`, so each case below can break one condition at
 * a time.
 */
const CONTRATO: Contrato = {
  id: 'k',
  numero: 'CT-1',
  clienteId: 'c',
  empresaId: 'e',
  status: 'Ativo',
  vigenciaInicio: '2026-01-01',
}

// The empty change passes all the other checks and stops at the missing reason, which shows that
// the reason is asked for last.
test.each<[Partial<Contrato>, string]>([
  [{ clienteId: 'outro' }, 'outro cliente'],
  [{ empresaId: 'outra' }, 'outra empresa'],
  [{ vigenciaFim: '2026-09-30' }, 'não vale em 10/2026'],
  [{}, 'escreva por que'],
])('a emitida não se liga ao contrato %j', (mudanca, frase) =>
  expect(
    conferirLigacaoAoContrato({ fatura: FATURA, contrato: { ...CONTRATO, ...mudanca }, faturasDoMes: [], hoje }).recusa,
  ).toContain(frase),
)

test('a quem já não tem o contrato só se liga o que se cobra a mais, como na fatura que se digita', () => {
  // Client `c` held the contract until the end of September, while the invoice is for October:
  // late for the charge of the month, but accepted as an additional one.
  const anteriores = [{ campo: 'clienteId', ate: '2026-09-30', valor: 'c' }]
  const contrato = { ...CONTRATO, clienteId: 'novo', anteriores }
  const fatura: Fatura = { ...FATURA, status: 'Prevista' }
  const ligar = (cobra: OQueCobra, dela = fatura) =>
    conferirLigacaoAoContrato({ fatura: dela, contrato, faturasDoMes: [], hoje, cobra })
  expect(ligar('a-mais')).toMatchObject({ recusa: null, patch: { contratoId: 'k', adicional: true } })
  expect(ligar('o-mes').recusa).toContain('a este só se cobra como "Faturamento adicional"')
  expect(ligar('a-mais', { ...fatura, clienteId: 'nunca o teve' }).recusa).toContain('é de outro cliente')
  expect(contratosParaLigar(fatura, [contrato])).toMatchObject({ sugerido: null, opcoes: [], jaNaoTem: [{ id: 'k' }] })
})

test('a que já se disse ser a mais, e ficou sem contrato, liga-se ao lado da do mês; quem a liga ainda pode dizer que é a dele', () => {
  const fatura: Fatura = { ...FATURA, status: 'Prevista', adicional: true }
  const ligar = (faturasDoMes: Fatura[], cobra?: OQueCobra) => {
    const ligacao = conferirLigacaoAoContrato({ fatura, contrato: CONTRATO, faturasDoMes, hoje, cobra })
    // Gives the refusal text or the invoice with the patch applied; a text would not match the
    // objects expected below, so an unexpected refusal fails the test.
    return ligacao.recusa ?? { ...fatura, ...ligacao.patch }
  }
  // No answer is given: the mark already on the invoice counts as `a-mais`, and so the month's own
  // invoice is not taken for a duplicate.
  expect(ligar([{ ...FATURA, id: 'do mês', contratoId: 'k' }])).toMatchObject({ contratoId: 'k', adicional: true })
  expect(ligar([], 'o-mes')).toMatchObject({ contratoId: 'k', adicional: undefined, cobraOMes: true })
})

test('em lote, a segunda prevista do mês é duplicada, e quem tem dois contratos escolhe', () => {
  // `b` comes before `a` on purpose: the plan sorts by id, so `a` gets the contract and `b` is the
  // duplicate.
  const previstas = Object.entries({ b: 'c', a: 'c', d: 'dois', e: 'nenhum', z: 'era' }).map(
    ([id, clienteId]): Fatura => ({ ...FATURA, id, clienteId, status: 'Prevista' }),
  )
  // O contrato passou a outro cliente depois do mês da fatura.
  const anteriores = [{ campo: 'clienteId', ate: '2026-11-30', valor: 'era' }]
  const passou = { ...CONTRATO, id: 'passou', clienteId: 'novo', anteriores }
  const contratos = [CONTRATO, passou, ...['x', 'y'].map(id => ({ ...CONTRATO, id, clienteId: 'dois' }))]
  expect(planoDeLigacaoEmLote(previstas, contratos, hoje)).toMatchObject({
    total: 5,
    escolher: 1,
    semContrato: 1,
    sozinhas: [{ faturaId: 'a' }, { faturaId: 'z', contratoId: 'passou' }],
    recusadas: [{ faturaId: 'b', motivo: expect.stringContaining('duplicaria') }],
  })
})

test('em lote, a que vale menos do que o mês espera que alguém diga o que é', () => {
  // Both are for the same contract and month, worth 1000,00. The one of 899,00 is tried first and
  // refused as doubtful, and a refused invoice does not take the month, so the one of 900,00 is
  // linked and not called a duplicate.
  const previstas = [899_00, 900_00].map(
    (valorCentavos, i): Fatura => ({ ...FATURA, id: `${i}`, clienteId: 'c', status: 'Prevista', valorCentavos }),
  )
  const plano = planoDeLigacaoEmLote(previstas, [CONTRATO], hoje, () => 1000_00)
  expect(plano).toMatchObject({
    sozinhas: [{ faturaId: '1' }],
    recusadas: [{ faturaId: '0', motivo: expect.stringContaining('diga se é a fatura do mês') }],
  })
})
