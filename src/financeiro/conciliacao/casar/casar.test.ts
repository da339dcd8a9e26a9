/*
 * Checks how bank statement lines are matched to invoices and expenses, settled, and undone. Most
 * cases build a line and one or more titles, ask for a suggestion or a settlement, and compare the
 * returned patch. These functions hand back patches rather than saving anything, so a case that
 * goes on to a second step must first spread the patch over the title; undoing then needs the same
 * line identifier and account that the settlement used. The later cases read whole statements,
 * where banks repeat or restart identifiers, and end with the size limit of a title and the
 * presence list.
 */
import { expect, test } from 'vitest'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estornarRecebimentos } from '@/faturamento/receber/registrarRecebimento'
import { retencoesDosItens } from '@/faturamento/retencoes/contas'
import type { Fatura, ItemDeRetencao, NotaDeCredito } from '@/faturamento/tipos'
import { saldoAPagar } from '../../saldoDaDespesa'
import { baixaDoConjunto } from './baixaDoConjunto'
import { baixaDoPar } from './baixaDoPar'
import { baixasAEspera } from './baixasAEspera'
import { guardarLinhaNoTitulo } from './carimbos'
import { buscarCombinacoes, comoOClienteReteve, titulosParaCombinar } from './combinacoes'
import { confirmarBaixa } from './confirmarBaixa'
import { desfazerNoTitulo } from './desfazerNoTitulo'
import { linhasDoArquivo } from './jaFeitas'
import { jaNosLivros } from './jaNosLivros'
import { lerOfx } from './lerOfx'
import { repartirLancamento } from './repartirLancamento'
import { presentesNaSessao } from './sessao'
import { sugerirConciliacao } from './sugerirConciliacao'
import type { Titulos, TransacaoDoExtrato } from './tipos'
import { umaDespesa, umaFatura } from './titulo'
import { despesaDaLinha, recebimentoDaLinha } from './tituloDaLinha'

/**
 * Default day of both the lines and the due dates, so a date gap exists only where a case
 * overrides one of them.
 */
const DIA = '2026-05-10'
/**
 * Amounts are integer cents, with the underscore before the last two digits: 100_00 is 100.00. The
 * sign gives the direction, negative for money leaving the account. The memo is empty, so bank
 * text plays a part only where a case adds it.
 */
const linha = (fitid: string, valorCentavos: number, data = DIA) => ({ fitid, data, valorCentavos, memo: '', tipo: '' })
/**
 * The overrides are spread last and win over the defaults. The description repeats the id, and the
 * shared supplier makes these expenses combinable with each other unless a case changes it.
 */
const conta = (id: string, valorCentavos: number, mais: Partial<Despesa> = {}): Despesa => ({
  id,
  descricao: id,
  valorCentavos,
  status: 'Pendente',
  dataVencimento: DIA,
  fornecedorId: 'f',
  ...mais,
})
/**
 * Marks an expense as a provision. The cases below expect such a title to be left out of
 * suggestions and combinations, and to be refused when someone tries to settle it directly.
 */
const PROVISAO = { origem: 'folha', categoriaId: 'cus-provisoes' }
/**
 * The amount to be reached is not decided here: each caller passes it afterwards, to
 * buscarCombinacoes or to repartirLancamento.
 */
const abertos = (despesas: Despesa[]) => titulosParaCombinar({ transacao: linha('x', -1), faturas: [], despesas })

test('o exato vem antes do mais perto, e um título só é a sugestão única de uma linha', () => {
  // Each entry sits on one side of a limit. 101.00 is close enough to 100.00 but 102.01 is not; a
  // due date 10 days after the line is still accepted and one 11 days after is not.
  const despesas = [
    conta('parecida', 101_00),
    conta('exata', 100_00, { dataVencimento: '2026-05-20' }),
    conta('longe', 100_00, { dataVencimento: '2026-05-21' }),
    conta('outro-valor', 102_01),
    conta('provisão', 100_00, PROVISAO),
    conta('sem banco', 7_00, { status: 'Pago', dataPagamento: DIA }),
  ]
  // Lines a and b compete for the same title, c has the opposite sign, d is zero, and e is already
  // in fitidsUsados, which makes it the one counted in jaConciliadas.
  const transacoes = [linha('a', -100_00), linha('b', -100_00), linha('c', 100_00), linha('d', 0), linha('e', -100_00)]
  const lidas = sugerirConciliacao({ transacoes, faturas: [], despesas, fitidsUsados: new Set('e'), de: DIA, ate: DIA })
  // Line b still lists both candidates although the exact one was suggested to line a. A title is
  // suggested to one line at a time, but being suggested does not remove it from the other lists.
  expect(lidas.linhas[1]!.candidatos.map(({ id }) => id)).toEqual(['exata', 'parecida'])
  expect(lidas.linhas.map(({ sugestaoUnica }) => sugestaoUnica?.id).join()).toBe('exata,,,,')
  expect(lidas).toMatchObject({ jaConciliadas: 1, semCandidato: 1, pagosSemBanco: [{ id: 'sem banco' }] })
})

test('de dezenas de diárias do mesmo valor, a linha acha a de quem recebeu', () => {
  const nomes = ['Ana Lima', 'Rui Paz', 'Bia Reis', 'Ivo Sá', 'Eva Luz', 'Davi Melo', 'Caio Braga', 'Lia Costa']
  const pix = { origem: 'eventos', fornecedorId: undefined }
  const despesas = nomes.map(nome => conta(nome, 150_00, { ...pix, fornecedorNome: nome }))
  // The same expenses, now paid, serve the question asked of jaNosLivros below: the bank text must
  // narrow eight equal payments to one there too.
  const pagas = despesas.map(
    um => ({ ...um, status: 'Pago', dataPagamento: DIA, valorPagoCentavos: 150_00 }) as Despesa,
  )
  // The first line names a payee, which cuts eight equal candidates down to one. The second has no
  // text to choose by, so it gets no suggestion and its list stops at six.
  const transacoes = [{ ...linha('a', -150_00), memo: 'PIX ENVIADO LIA COSTA' }, linha('b', -150_00)]
  const pedido = { transacoes, faturas: [], fitidsUsados: new Set<string>() }
  const { linhas } = sugerirConciliacao({ ...pedido, despesas })
  expect(linhas.map(um => [um.sugestaoUnica?.id, um.candidatos.length])).toEqual([
    ['Lia Costa', 1],
    [undefined, 6],
  ])
  const { aConfirmar } = jaNosLivros({ faturas: [], despesas: pagas, contaId: 'b' })(transacoes[0]!)
  expect(aConfirmar.map(({ id }) => id)).toEqual(['Lia Costa'])
})

test.each<[number, Partial<Despesa>, object | string]>([
  [98_00, {}, { descontoCentavos: 2_00, status: 'Pago', conciliacao: { rateio: { ajusteCentavos: 2_00 } } }],
  [102_00, {}, { pagamentos: [{ encargosCentavos: 2_00 }], conciliacao: { rateio: { ajusteCentavos: -2_00 } } }],
  [97_99, {}, 'agora tem R$'],
  [105_00, {}, 'agora tem R$'],
  [105_00, { dataVencimento: '2026-05-04' }, { status: 'Pago', pagamentos: [{ encargosCentavos: 5_00 }] }],
  [106_00, { dataVencimento: '2026-05-04' }, 'agora tem R$'],
  [100_00, { status: 'Pago' }, 'O título Conta de luz já foi baixado —'],
  [100_00, PROVISAO, 'provisão'],
  [100_00, { recusaDoPagamento: { porNome: '', porUid: '', em: '', motivo: '' } }, 'recusado'],
  [100_00, { conciliacao: { fitid: 'a', em: DIA, memo: '' } }, 'já está casado'],
])('o banco pagou %i de uma conta de 100,00 com %j', (valor, mais, esperado) => {
  const titulo = umaDespesa(conta('c', 100_00, mais))
  const { patch, recusa } = baixaDoPar({
    titulo,
    transacao: linha('a', -valor),
    contaId: 'b',
    descricao: 'Conta de luz',
  })
  // A refusal must come with a null patch, so that a caller merging the patch changes nothing.
  if (typeof esperado === 'string') expect([patch, recusa]).toEqual([null, expect.stringContaining(esperado)])
  else expect(patch).toMatchObject(esperado)
})

/**
 * 4.65% of 10,000.00 is 465.00, which leaves 9,535.00 to receive under the withholding written on
 * the invoice.
 */
const PCC = { id: 'pcc', pct: 4.65, baseCentavos: 10_000_00, valorCentavos: 465_00 } as ItemDeRetencao
const deDezembro = (id: string): Fatura => ({
  id,
  numero: id,
  clienteId: 'c',
  status: 'Emitida',
  valorCentavos: 10_000_00,
  dataVencimento: '2026-12-30',
  retencoes: retencoesDosItens(10_000_00, [PCC]),
})

test('a fatura paga sob outra lei de retenção é oferecida, e quitada, pelo saldo daquele dia', () => {
  const titulo = deDezembro('7')
  // The same 9,900.00 arrives on two dates. In January it fits the invoice with 100.00 withheld;
  // on 30 December the balance is still 9,535.00, so the second line finds no candidate.
  const transacoes = [linha('a', 9_900_00, '2027-01-04'), linha('b', 9_900_00, '2026-12-30')]
  const sugerir = (transacoes: TransacaoDoExtrato[], fatura = titulo) =>
    sugerirConciliacao({ transacoes, faturas: [fatura], despesas: [], fitidsUsados: new Set() }).linhas
  expect(sugerir(transacoes)).toMatchObject([
    { sugestaoUnica: { descricao: 'Fatura 7 — retenção pela lei do pagamento' } },
    { candidatos: [] },
  ])
  // The credit note takes the gross from 10,000.00 to 465.00, while the January withholding stays
  // at 100.00: 465.00 - 100.00 gives the 365.00 looked for here.
  const perdoada = { ...titulo, notasCredito: [{ valorCentavos: 9_535_00 } as NotaDeCredito] }
  expect(sugerir([linha('r', 365_00, '2027-01-04')], perdoada)).toMatchObject([{ sugestaoUnica: { id: '7' } }])

  const baixar = (transacao: TransacaoDoExtrato) =>
    baixaDoPar({ titulo: umaFatura(titulo), transacao, contaId: null, descricao: '' })
  expect(baixar(transacoes[0]!)).toMatchObject({ diferencaCentavos: 0, patch: { status: 'Paga' } })

  // O Pix de 31 de dezembro que o banco só mostra em janeiro: o cliente reteve como na nota.
  const comoNaNota = linha('c', 9_535_00, '2027-01-04')
  // In January both balances are accepted, 9,900.00 and 9,535.00. Only the first is labelled as
  // following the law of the payment day.
  expect(sugerir([comoNaNota])).toMatchObject([{ sugestaoUnica: { descricao: 'Fatura 7' } }])
  const { patch } = baixar(comoNaNota)
  // The withholding the client really applied has to be stored with the payment, because the
  // payment date alone would lead to 100.00 instead of 465.00.
  expect(patch).toMatchObject({ status: 'Paga', retencoesNoPagamento: { totalRetidoCentavos: 465_00 } })
  const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
  // The patch is merged before undoing, since the undo reads the stamp and the stored withholding
  // from the title. Both must be gone afterwards, or the reopened invoice would keep a balance
  // that belonged to the undone payment.
  const desfeita = desfazerNoTitulo(umaFatura({ ...titulo, ...patch } as Fatura), { fitid: 'c', contaId: null }, ato)
  expect(desfeita.patch).toMatchObject({ status: 'Emitida', retencoesNoPagamento: undefined })
})

test.each([
  [19_070_00, 465_00],
  [19_800_00, 100_00],
])('duas faturas de dezembro pagas em janeiro num Pix de %i fecham com o que o cliente reteve', (valor, retido) => {
  const transacao = linha('x', valor, '2027-01-05')
  const faturas = [deDezembro('1'), deDezembro('2')]
  const titulos = titulosParaCombinar({ transacao, faturas, despesas: [] })
  expect(buscarCombinacoes({ ...transacao, titulos }).combinacoes.map(um => um.titulos.length)).toEqual([2])
  // Fixes, for the chosen titles, the balance that adds up to the amount received. The settlement
  // takes this result and not the raw list, so that both invoices close with nothing left over.
  const escolhidos = comoOClienteReteve(titulos, valor)
  const { escritas } = baixaDoConjunto({ transacao, titulos: faturas.map(umaFatura), escolhidos })
  const quitada = { status: 'Paga', retencoesNoPagamento: { totalRetidoCentavos: retido } }
  expect(escritas).toMatchObject([{ patch: quitada }, { patch: quitada }])
})

test('desfeita a linha, o título que outra baixa já cobria continua pago', () => {
  const carimbo = { fitid: 'a', em: DIA, memo: '', contaId: 'b' }
  const conciliacao = { ...carimbo, rateio: { titulos: 1, totalCentavos: 60_00, parteCentavos: 60_00 } }
  // Payments carry no line identifier. What ties the first one to the line is its day, account and
  // amount, which equals the share of 60.00 kept in the stamp.
  const [daLinha, aMao] = [60_00, 100_00].map(valorCentavos => ({ em: DIA, valorCentavos, contaBancariaId: 'b' }))
  const desfazer = (pagamentos: (typeof daLinha)[]) =>
    desfazerNoTitulo(
      umaDespesa(conta('c', 100_00, { status: 'Pago', conciliacao, pagamentos: pagamentos.map(um => um!) })),
      { fitid: 'a', contaId: 'b' },
      { porNome: 'Ana', porUid: 'ana', em: DIA },
    ).patch
  // Without the line's 60.00, the manual 100.00 still covers the expense, so it stays paid. In the
  // next check nothing is left and it must go back to pending.
  expect(desfazer([daLinha, aMao])).toMatchObject({ status: 'Pago', dataPagamento: DIA, pagamentos: [aMao] })
  expect(desfazer([daLinha])).toMatchObject({ status: 'Pendente', dataPagamento: undefined })
})

// In the first case the line brought a receipt, and undoing it removes one. In the second the
// stamp has baixaEm and antes, which say that the line only confirmed a receipt already there, so
// both must remain.
test.each([
  ['a linha que recebeu uma delas', {}, [53_00]],
  [
    'a linha que confirmou a outra',
    { baixaEm: DIA, antes: { contaBancariaId: null, baixa: { valorCentavos: 53_00 } } },
    [53_00, 53_00],
  ],
])('de dois recebimentos iguais, um deles com juros: desfeita %s, os juros ficam', (_, daLinha, valores) => {
  const recebido = { em: DIA, valorCentavos: 53_00, contaBancariaId: 'b' }
  const comJuros = { ...recebido, encargosCentavos: 3_00 }
  const rateio = { titulos: 1, totalCentavos: 53_00, parteCentavos: 53_00 }
  const conciliacao = { fitid: 'a', em: DIA, memo: '', contaId: 'b', rateio, ...daLinha }
  const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
  // Both orders are tried because the two receipts differ only in the charges: the choice of which
  // one to remove must not depend on its position in the list.
  for (const recebimentos of [
    [recebido, comJuros],
    [comJuros, recebido],
  ]) {
    const fatura: Fatura = {
      id: 'f',
      status: 'Emitida',
      clienteId: 'c',
      valorCentavos: 300_00,
      recebimentos,
      conciliacao,
    }
    const depois = {
      ...fatura,
      ...desfazerNoTitulo(umaFatura(fatura), { fitid: 'a', contaId: 'b' }, ato).patch,
    } as Fatura
    expect(depois.recebimentos!.map(um => um.valorCentavos)).toEqual(valores)
    expect(somaDe(depois.recebimentos!, um => um.encargosCentavos ?? 0)).toBe(3_00)
  }
})

test('a baixa que uma linha deu, com juros, não passa por uma igual feita à mão quando outra linha confirma esta', () => {
  const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
  const aMao = { em: DIA, valorCentavos: 51_00, contaBancariaId: 'b' }
  let despesa = conta('c', 100_00, { pagamentos: [aMao], valorPagoCentavos: 51_00 })
  // Spreading a null patch adds nothing, so a refused step would leave the expense as it was and
  // show up in the final comparison.
  const mudar = (patch: object | null) => {
    despesa = { ...despesa, ...patch }
  }
  // 49.00 is still open when this line pays 51.00, so its payment carries 2.00 of charges while
  // having the same day, account and amount as the manual one.
  const doBanco = { transacao: linha('1', -51_00), contaId: 'b', descricao: '' }
  mudar(baixaDoPar({ ...doBanco, titulo: umaDespesa(despesa) }).patch)
  const contas = ['a', 'b'].map(id => ({ id, apelido: id }))
  // The second line comes from another account and is 1.00 below the 51.00 it confirms;
  // baixaCentavos says which amount is meant.
  const confirmada = { contas, transacao: linha('2', -50_00), contaId: 'a', baixaCentavos: 51_00 }
  mudar(confirmarBaixa({ ...confirmada, titulo: umaDespesa(despesa) }).patch)
  mudar(desfazerNoTitulo(umaDespesa(despesa), { fitid: '1', contaId: 'b' }, ato).patch)
  mudar(desfazerNoTitulo(umaDespesa(despesa), { fitid: '2', contaId: 'a' }, ato).patch)
  // Only the manual payment is left: 100.00 - 51.00 is 49.00. If the undo had removed that one and
  // kept its twin, the 2.00 of charges would have changed this balance.
  expect([despesa.pagamentos, saldoAPagar(despesa)]).toEqual([[aMao], 49_00])
})

test('os juros que a linha de vários títulos trouxe saem com ela, e não com um pagamento igual feito à mão', () => {
  const aMao = { em: DIA, valorCentavos: 50_00, contaBancariaId: 'b' }
  const despesa = conta('c', 95_00, { pagamentos: [aMao], valorPagoCentavos: 50_00 })
  const transacao = linha('a', -50_00)
  const escolhidos = titulosParaCombinar({ transacao, faturas: [], despesas: [despesa] })
  const pedido = { transacao, titulos: [umaDespesa(despesa)], escolhidos, contaBancariaId: 'b' }
  // 45.00 was open, so 5.00 of the 50.00 becomes charges. The line's payment then equals the
  // manual one in everything but those charges, and the undo has to tell them apart by them.
  const [escrita] = baixaDoConjunto({ ...pedido, destinoDaSobra: 'encargos' }).escritas
  const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
  const paga = { ...despesa, ...escrita!.patch } as Despesa
  const { patch } = desfazerNoTitulo(umaDespesa(paga), { fitid: 'a', contaId: 'b' }, ato)
  expect(patch).toMatchObject({ status: 'Pendente', pagamentos: [aMao] })
  expect(saldoAPagar({ ...paga, ...patch } as Despesa)).toBe(45_00)
})

test.each<[string, number, string | null, number[], string]>([
  ['quatro salários iguais', 6_000_00, 'b', [1_500_00, 1_500_00, 1_500_00, 1_500_00], '0123'],
  ['salários, o último com uns reais a mais', 6_000_00, 'b', [1_500_00, 3_000_00, 1_505_00], '021'],
  ['a conta, num extrato que não diz de que banco é', 500_00, null, [495_00], '0'],
])('o que se deu por pago à mão volta a ser como era, desfeitas as linhas: %s', (_, total, contaId, valores, ordem) => {
  const pagamentos = [{ em: DIA, valorCentavos: total, contaBancariaId: 'b' }]
  const categoriaId = valores.length > 1 ? 'cus-salario' : 'luz'
  let titulo = conta('c', total, { status: 'Pago', categoriaId, pagamentos, valorPagoCentavos: total })
  const aEspera = () => somaDe(baixasAEspera(umaDespesa(titulo)), um => um.valorCentavos)
  const mudar = (patch: object | null) => {
    // The JSON round trip drops keys set to undefined and breaks shared references, so each step
    // works on plain data and cannot lean on objects from the step before.
    titulo = JSON.parse(JSON.stringify({ ...titulo, ...patch }))
  }
  for (const [i, valor] of valores.entries()) {
    // Read again on each turn, because the previous confirmation has replaced the title and what
    // is still waiting has changed.
    const baixaCentavos = baixasAEspera(umaDespesa(titulo))[0]!.valorCentavos
    const doBanco = { transacao: linha(`${i}`, -valor), contaId, baixaCentavos }
    mudar(confirmarBaixa({ ...doBanco, titulo: umaDespesa(titulo) }).patch)
  }
  expect(aEspera()).toBe(0)
  let desfeito = 0
  for (const fitid of ordem) {
    mudar(desfazerNoTitulo(umaDespesa(titulo), { fitid, contaId }, { em: DIA, porNome: 'Ana', porUid: 'u' }).patch)
    // The cap keeps the running total within what was paid. In the second row, undone as 0, 2, 1,
    // it goes 1,500.00, then 3,005.00, then takes only 2,995.00 of the 3,000.00 to stop at
    // 6,000.00. The tolerance below absorbs the 5.00 of excess.
    desfeito += Math.min(valores[+fitid]!, total - desfeito)
    if (contaId) expect(Math.abs(aEspera() - desfeito)).toBeLessThanOrEqual(5_00)
  }
  expect(titulo).toMatchObject({ status: 'Pago', pagamentos, valorPagoCentavos: total })
  // The pieces must merge back into one payment, whatever the order of the undoing.
  expect(titulo.pagamentos).toHaveLength(1)
})

test.each([[undefined], ['a'], ['b']])(
  'desfeita a linha, a baixa que não diz a conta volta a ser da do título: %s',
  contaId => {
    // This payment names no account. Confirming it from account b may not leave b behind on the
    // title, whose own account was empty, a or b before.
    const pagamentos = [{ em: DIA, valorCentavos: 100_00 }]
    const paga = conta('c', 100_00, { status: 'Pago', pagamentos, valorPagoCentavos: 100_00, contaBancariaId: contaId })
    const pedido = { titulo: umaDespesa(paga), transacao: linha('1', -100_00), contaId: 'b' }
    const casada = { ...paga, ...confirmarBaixa(pedido).patch } as Despesa
    const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
    const { patch } = desfazerNoTitulo(umaDespesa(casada), { fitid: '1', contaId: 'b' }, ato)
    expect({ ...casada, ...patch }).toMatchObject({ pagamentos, contaBancariaId: contaId })
  },
)

test('desfeita a linha e a baixa que veio depois dela, não fica desconto de nenhuma', () => {
  const fatura: Fatura = { id: 'f', status: 'Emitida', clienteId: 'c', valorCentavos: 100_00 }
  const par = { titulo: umaFatura(fatura), transacao: linha('a', 99_00), contaId: null, descricao: 'f' }
  // A later receipt that raised the title's discount from 1.00 to 6.00. The first 1.00 came from
  // the line, which paid 99.00 of 100.00.
  const aMao = { em: DIA, valorCentavos: 10_00, desconto: { deCentavos: 1_00, paraCentavos: 6_00 } }
  const daLinha = { ...fatura, ...baixaDoPar(par).patch } as Fatura
  const titulo: Fatura = { ...daLinha, descontoCentavos: 6_00, recebimentos: [...daLinha.recebimentos!, aMao] }
  const ato = { em: DIA, porNome: 'Ana', porUid: 'u' }
  const { patch } = desfazerNoTitulo(umaFatura(titulo), { fitid: 'a', contaId: null }, ato)
  const semALinha = { ...titulo, ...patch } as Fatura
  // Undoing the line leaves the later receipt's discount in place. Reversing that receipt must
  // then clear it altogether: going back to its deCentavos would revive the 1.00 of a line that no
  // longer counts.
  expect(semALinha.descontoCentavos).toBe(6_00)
  expect(estornarRecebimentos(semALinha, { em: DIA, por: 'Ana', motivo: 'Engano' }).descontoCentavos).toBeUndefined()
})

test('só se confirma a baixa sem carimbo: desta conta ou de nenhuma e, na falta delas, a de outro banco', () => {
  const paga = (id: string, contaBancariaId: string | null, vezes = 1) =>
    conta(id, 500_00, { pagamentos: Array(vezes).fill({ em: DIA, valorCentavos: 50_00, contaBancariaId }) })
  // A stamp for one payment of 50.00. It accounts for the single payment of one expense, but for
  // only one of the two in the other, which therefore still has one to confirm.
  const conciliacao = {
    fitid: 'z',
    em: DIA,
    memo: '',
    rateio: { titulos: 1, totalCentavos: 50_00, parteCentavos: 50_00 },
  }
  const despesas = [
    paga('desta', 'b'),
    paga('de nenhuma', null),
    paga('de outra', 'c'),
    ...[paga('explicada', 'b'), paga('falta uma', 'b', 2)].map(uma => ({ ...uma, conciliacao })),
  ]
  const transacoes = [linha('a', -50_00), linha('b', -50_01), linha('c', 50_00), linha('d', -50_00, '2026-05-21')]
  const contas = [{ id: 'c', apelido: 'Reserva' }]
  const achar = (despesas: Despesa[]) => {
    const responder = jaNosLivros({ faturas: [], despesas, contaId: 'b', contas })
    return transacoes.map(uma =>
      responder(uma)
        .aConfirmar.map(({ id }) => id)
        .join(),
    )
  }
  expect(achar(despesas)).toEqual(['desta,de nenhuma,falta uma', 'falta uma,de nenhuma,desta', '', ''])
  // With no payment from this account or without an account, the one from another bank is offered,
  // but only for the exact amount: the line of 50.01 gets nothing.
  expect(achar(despesas.slice(2, 4))).toEqual(['de outra', '', '', ''])
})

test('combinam-se só os títulos de um mesmo dono, e a busca tem teto', () => {
  const deOutro = { fornecedorId: 'g' }
  const titulos = abertos([
    conta('a', 100_00),
    conta('b', 200_00),
    conta('c', 50_00, deOutro),
    conta('d', 150_00, deOutro),
    conta('e', 100_00, deOutro),
    conta('f', 300_00),
    conta('g', 300_00, PROVISAO),
  ])
  const { combinacoes } = buscarCombinacoes({ valorCentavos: -300_00, data: DIA, titulos })
  // Each owner's titles add up on their own: 300, 100 + 200, and 50 + 100 + 150. The 200.00 of one
  // supplier and the 100.00 of the other would also make 300.00, but mixing owners is not allowed.
  expect(combinacoes.map(uma => uma.titulos.map(({ id }) => id).join(''))).toEqual(['f', 'ab', 'ced'])
  // Ten owners with 50 one-cent titles each. Choosing 9 out of 50 already gives over two billion
  // combinations per owner, so the search has to stop early and say so in its warnings.
  const muitos = abertos(Array.from({ length: 500 }, (_, i) => conta(`${i}`, 1, { fornecedorId: `${i % 10}` })))
  expect(buscarCombinacoes({ valorCentavos: 9, data: DIA, titulos: muitos }).avisos).toHaveLength(2)
})

// The parts are listed in charging order. With 1,300.00 for two titles of 600.00, the 100.00 left
// over is refused unless it has a destination: as charges it joins the first part, and as credit
// it is not accepted for money going out. The dot after R$ in the patterns accepts whatever space
// the formatter puts there.
test.each([
  [1_000_00, undefined, '60000,40000', /^quita 1 título · deixa R\$.200,00 em aberto em "a"$/],
  [500_00, undefined, '50000', /1 título\(s\) ficam de fora/],
  [1_300_00, 'encargos', '70000,60000', /quita 2 títulos · R\$.100,00 lançados como juros/],
  [1_300_00, undefined, '60000,60000', /^Sobram/],
  [1_300_00, 'credito', '60000,60000', /^Numa saída/],
] as const)(
  '%i por duas contas de 600,00, na ordem da cobrança, com a sobra em %s',
  (valor, destinoDaSobra, partes, frase) => {
    // The negative index reverses the list, so b is filled first. That is why 1,000.00 leaves the
    // 200.00 open in a.
    const escolhidos = abertos([conta('a', 600_00), conta('b', 600_00)]).map((um, i) => ({ ...um, ordem: -i }))
    const feita = repartirLancamento({ lancamentoCentavos: -valor, escolhidos, destinoDaSobra })
    expect(feita.alocacoes.map(({ valorCentavos }) => valorCentavos).join()).toBe(partes)
    expect(feita.recusa ?? feita.frase).toMatch(frase)
  },
)

// The expected text joins identifier, state and alert. A line that shares a known number but not
// its day or amount is renamed to number~day~cents, which keeps the two apart. An ignored line is
// recognised by that same proof, so another amount under number 2 stays pending, and the suffix in
// 3#3 is dropped before comparing.
test.each([
  ['a mesma', linha('1', -50_00), '1 conciliada'],
  ['outro valor', linha('1', -60_00), `1~${DIA}~-6000 pendente`],
  ['a mesma, dois dias depois', linha('1', -50_00, '2026-05-12'), '1~2026-05-12~-5000 pendente possivel-mesma'],
  ['a ignorada', linha('2', -9_00), `2~${DIA}~-900 ignorada`],
  ['outra com o número da ignorada', linha('2', -8_00), `2~${DIA}~-800 pendente`],
  ['a ignorada que já vinha renumerada', linha('3#3', -7_00), `3~${DIA}~-700 ignorada`],
])('o banco repete um identificador: %s', (_, transacao, esperado) => {
  const conciliacao = {
    fitid: '1',
    em: DIA,
    memo: '',
    rateio: { titulos: 1, totalCentavos: 50_00, parteCentavos: 50_00 },
  }
  const [lida] = linhasDoArquivo({
    transacoes: [transacao],
    faturas: [],
    despesas: [conta('c', 50_00, { conciliacao })],
    conta: { id: 'b', fitidsIgnorados: ['2', `3~${DIA}~-700`], ignoradosComProva: [`2~${DIA}~-900`] },
  })
  expect(`${lida!.fitid} ${lida!.estado} ${lida!.alerta?.tipo ?? ''}`.trim()).toBe(esperado)
})

test('o que a linha criou a explica no extrato seguinte, com os números do banco recomeçados', () => {
  // Each line gets identifier 1, leaving only day and amount to tell the movements apart.
  const ofx = (...linhas: [dia: string, valor: string][]) =>
    lerOfx(linhas.map(([dia, valor]) => `<STMTTRN><DTPOSTED>${dia}<TRNAMT>${valor}<FITID>1</STMTTRN>`).join(''))
      .transacoes
  const origem = { id: 'tarifa', transacao: ofx(['20260502', '-10.00'])[0]!, conta: { id: 'b' } }
  const { titulo, patch } = despesaDaLinha(origem, {})
  const ler = (transacoes: TransacaoDoExtrato[], titulos: Partial<Titulos>) =>
    linhasDoArquivo({ transacoes, faturas: [], despesas: [], conta: { id: 'b' }, ...titulos })
      .map(um => um.estado)
      .join()
  // Title and patch are merged because the stamp must be on the record for the next reading to
  // find it.
  const despesas = [{ ...titulo, ...patch }]
  expect(ler(ofx(['20260428', '-10.00'], ['20260502', '-10.00']), { despesas })).toBe('pendente,conciliada')
  // Same number, day and absolute amount, opposite sign. carimbosDaConta gives an expense's line a
  // negative amount, so the incoming 10.00 does not match it.
  expect(ler(ofx(['20260502', '10.00'], ['20260502', '-10.00']), { despesas })).toBe('pendente,conciliada')

  // A sobra só guarda uma parte da linha; o total está no outro título dela.
  const [linha] = ofx(['20260502', '250.00'])
  // Of the 250.00 received, 200.00 paid one invoice and 50.00 became this separate receipt, which
  // on its own would suggest a line of 50.00.
  const sobra = recebimentoDaLinha({ ...origem, transacao: linha! }, { clienteId: 'c', valorCentavos: 50_00 })
  const rateio = { titulos: 1, totalCentavos: 250_00, parteCentavos: 200_00 }
  const paga = { ...sobra.titulo, id: 'paga', conciliacao: { fitid: '1', em: '2026-05-02', memo: '', rateio } }
  const avulso = { ...sobra.titulo, ...sobra.patch }
  // carimbosDaConta collects the totals from the rateio first and applies them in a second pass,
  // so the 250.00 reaches the leftover receipt whichever invoice is read first.
  for (const faturas of [
    [avulso, paga],
    [paga, avulso],
  ])
    expect(ler(ofx(['20260502', '9.00'], ['20260502', '250.00']), { faturas })).toBe('pendente,conciliada')
})

test('de dois Pix iguais com o mesmo identificador, diz o texto do banco qual já se pagou, em qualquer ordem', () => {
  const [ana, rui] = ['PIX ANA', 'PIX RUI'].map(memo => ({ ...linha('0', -150_00), memo }))
  const conta = { id: 'b' }
  const { titulo, patch } = despesaDaLinha({ id: 'a', transacao: ana!, conta }, {})
  // The new payment now comes first with the bare number, and the one already paid comes second
  // with a suffix. Number, day and amount would point to the wrong line; only the memo settles it.
  const transacoes = [rui!, { ...ana!, fitid: '0#2' }]
  const lidas = linhasDoArquivo({ transacoes, faturas: [], despesas: [{ ...titulo, ...patch }], conta })
  expect(lidas.map(({ memo, estado }) => `${memo} ${estado}`)).toEqual(['PIX RUI pendente', 'PIX ANA conciliada'])
})

// Each text is a number and a memo; an empty memo means a line that was ignored, not paid. A fee
// at the top of the new file shifts the numbers, so a matching number proves nothing by itself. In
// the last two rows the ignored line has no text: it is recognised when one line has its day and
// amount, and left pending when two do.
test.each([
  [
    'a que se pagou e a nova',
    ['1 ANA', '2 RUI'],
    ['1 TARIFA', '2 ANA', '3 RUI', '4 LIA'],
    'pendente,feita,feita,pendente',
  ],
  ['uma que já não vem', ['3 ANA', '4 RUI', '6 ZECA'], ['6 TARIFA', '4 ANA', '3 LIA'], 'pendente,feita,pendente'],
  ['de um arquivo que só traz as conhecidas', ['1 TARIFA', '1 ANA'], ['1 TARIFA', '2 ANA'], 'feita,feita'],
  ['o número da paga é agora de outra', ['3 RUI'], ['3 ANA', '4 LIA', '5 RUI'], 'pendente,pendente,feita'],
  ['a ignorada de vez', ['2 '], ['1 TARIFA', '2 TAXA', '3 ANA'], 'pendente,pendente,feita'],
  ['uma ignorada, e não se sabe qual', ['2 '], ['2 TARIFA', '3 ANA', '4 LIA'], 'pendente,pendente,pendente'],
])('do banco que recomeça os números em cada arquivo, de valores iguais: %s', (_, havia, veio, esperado) => {
  const daLinha = (texto: string) => {
    const [fitid = '', memo = ''] = texto.split(' ')
    // Fees fall on another day, which keeps them from being taken for the payments of equal
    // amount.
    const data = /TARIFA|TAXA/.test(memo) ? '2026-05-01' : DIA
    return { ...linha(fitid, -150_00), memo, data }
  }
  const conta = {
    id: 'b',
    ignoradosComProva: havia.filter(um => um.endsWith(' ')).map(um => `${um.trim()}~${DIA}~-15000`),
  }
  const despesas = havia
    .filter(um => !um.endsWith(' '))
    .map((um, i) => {
      const { titulo, patch } = despesaDaLinha({ id: `d${i}`, transacao: daLinha(um), conta }, {})
      return { ...titulo, ...patch }
    })
  const lidas = linhasDoArquivo({ transacoes: veio.map(um => daLinha(um)), faturas: [], despesas, conta })
  // Conciliated and ignored count alike here; what matters is whether the line still asks for a
  // decision.
  expect(lidas.map(({ estado }) => (estado === 'pendente' ? estado : 'feita')).join()).toBe(esperado)
})

test('um título não cresce além do que cabe num documento', () => {
  const carimbo = (i: number) => ({ fitid: `${i}`, em: DIA, memo: 'PIX'.padEnd(100, 'X') })
  // The new stamp has an identifier of its own, so it replaces none of the earlier ones, and the
  // limit counts just those earlier ones.
  const com = (length: number) =>
    guardarLinhaNoTitulo({ conciliacoesAnteriores: Array.from({ length }, (_, i) => carimbo(i)) }, carimbo(-1))
  // Each stamp takes about 145 bytes of JSON plus the 150 allowed for its payment, so 1,500 of
  // them come to some 441 KB: above the 400,000 of the warning and below the 900,000 of the
  // refusal. One more is refused by count, not by size.
  expect(com(1_500)).toMatchObject({ recusa: null, aviso: expect.stringContaining('chegando ao limite') })
  expect(com(1_501).recusa).toContain('1501 linhas')
})

test('presente é quem marcou há pouco, e não sou eu', () => {
  const ha = (segundos: number) => ({ nome: '', em: new Date(1e12 - segundos * 1000).toISOString() })
  // Besides the user's own mark, this leaves out one 10 minutes old, one 90 seconds in the future
  // and one with an unreadable date. The current time is passed in, so the result does not depend
  // on the clock.
  const presenca = { eu: ha(1), saiu: ha(600), adiantado: ha(-90), torto: { nome: '', em: '?' }, ana: ha(20) }
  expect(presentesNaSessao(presenca, 'eu', 1e12)).toEqual([{ uid: 'ana', nome: 'Alguém', haSegundos: 20 }])
})
