/*
 * Runs the reconciliation operations from the client service down to the stored documents, and
 * checks both what each one writes and what undoing it gives back. A typical test stores titles,
 * imports a sample extract with importar, resolves its lines through servico and reads the titles,
 * the queue and the account again. A line is addressed either by its queue (sessaoId, loteId and
 * fitid) or by account and transaction, and several tests check that both reach the same movement.
 * The database is shared by the tests: beforeEach opens a new account and empties config/dp, and
 * resets nothing else.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { beforeEach, expect, test, vi } from 'vitest'
import { enviarExtrato } from '@/data/arquivos/envios'
import type { MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import { preverRecibo } from '@/eventos/pagar/chamadas'
import { CONFIG_DO_RECIBO } from '@/eventos/recibo/chaveDoRecibo'
import type { FaturaDeEvento, PresencaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { linhasAReceber, totalDoModo } from '@/paineis/resultado/receber'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { ContaFinanceira, Transferencia } from '../../../contas/tipos'
import { montarDre } from '../../../demonstrativos/resumos/montarDre'
import { despesaAcao } from '../../../pagar/chamadas'
import { saldoAPagar } from '../../../saldoDaDespesa'
import { quemSeConhece } from '../../linhas/donoDoDocumento'
import { ofxDeExemplo } from '../demonstracao/ofx'
import { jaNosLivros } from '../jaNosLivros'
import { RecusaDoJaLancado, RecusaEntreEmpresas } from '../recusa'
import { servicoDeConciliacao as servico } from '../servicoDeConciliacao'
import type { AlvoDaLinha, LoteDaConciliacao, SessaoDeConciliacao } from '../tipos'
import { lerPix } from './mesa'

/**
 * Opened once for all the tests, with Financeiro signed in. A test that changes this user's
 * permissions or signs in as someone else changes the ground for the calls that follow it.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const DIA = '2026-05-10'

const ler = async <T>(caminho: string) => (await banco.ler<T>(`${RAIZ}/${caminho}`))!
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * Writing the same id again replaces the expense by a pending one with no payment and no
 * reconciliation stamp. Some tests use that to start over, or to imitate a payment reversed
 * elsewhere. The description equals the id, which is why the expected messages quote ids.
 */
const despesa = (id: string, valorCentavos: number, mais = {}) =>
  gravar(`despesas/${id}`, { valorCentavos, descricao: id, status: 'Pendente', dataVencimento: DIA, ...mais })
/**
 * The memo repeats the fitid, so lines with different numbers also differ in text. Tests about
 * banks that renumber their lines must override memo, or the two lines would look like different
 * movements.
 */
const transacao = (fitid: string, valorCentavos: number, data = DIA) => ({
  fitid,
  valorCentavos,
  data,
  memo: fitid,
  tipo: '',
})
const escolher = (lado: 'fatura' | 'despesa', ...ids: string[]) => ids.map(id => ({ lado, id, descricao: id }))

/**
 * vez only grows, and accounts and extracts draw their ids from the same counter. That keeps the
 * queue and the imported lines of one test apart from those of the next, even though many tests
 * reuse fitid '1'.
 */
let [contaId, vez] = ['', 0]
beforeEach(async () => {
  contaId = `conta-${++vez}`
  await gravar(`contas_financeiras/${contaId}`, { apelido: contaId, empresaId: 'e1' })
  // Removes the closed month, the approval limits and the rule between companies that an earlier
  // test may have left. Other settings, such as config/faturamento, have to be put back by the
  // test that changes them.
  await gravar('config/dp', {})
})

/**
 * Stores the file, registers the extract and imports it, as three steps in that order, because
 * importar receives only the extract id. With deOutraConta the file holds two accounts, the other
 * one first, and contaNoArquivo says which of them belongs to contaId.
 */
async function importar(transacoes: ReturnType<typeof transacao>[], ate = DIA, deOutraConta?: typeof transacoes) {
  const extratoId = `extrato-${++vez}`
  const outra = deOutraConta ? ofxDeExemplo({ transacoes: deOutraConta, de: DIA, ate, conta: '2' }) : []
  const arquivo = new Blob([[...outra, ...ofxDeExemplo({ transacoes, de: DIA, ate })].join('\n')])
  const { path } = await enviarExtrato(contaId, arquivo, `${extratoId}.ofx`, 'application/x-ofx')
  await gravar(`extratos_importados/${extratoId}`, {
    contaId,
    hash: extratoId,
    nomeArquivo: 'a',
    arquivoPath: path,
    ate,
    ...(deOutraConta && { contaNoArquivo: '1' }),
  })
  const feito = await servico.importar({ extratoId })
  // Only the batch with suffix _0 is addressed, so linha and estados see nothing of a queue beyond
  // its first batch. When the import has nothing to do, a test should look only at tipo and leave
  // these helpers alone.
  const lote = { sessaoId: feito.sessaoId!, loteId: `${feito.sessaoId}_0` }
  return {
    ...feito,
    extratoId,
    lote,
    linha: (fitid: string) => ({ ...lote, fitid }),
    sessao: () => ler<SessaoDeConciliacao>(`conciliacoes/${lote.sessaoId}`),
    // Reads the batch again on each call and joins the states in line order, so
    // 'conciliada,pendente' means that the first line is settled and the second still waits. Lines
    // that a later import adds to the same queue come after the earlier ones.
    estados: async () =>
      (await ler<LoteDaConciliacao>(`conciliacoes_lotes/${lote.loteId}`)).linhas.map(l => l.estado).join(),
  }
}

const daConta = () => ler<ContaFinanceira>(`contas_financeiras/${contaId}`)

// The 99.00 line settles the 100.00 expense with a discount of 1.00. Both calls start together and
// allSettled keeps the refusal, so the list of fulfilled results must hold exactly one item: a
// second success would mean that the same bank line had paid twice.
test('dois ao mesmo tempo baixam uma vez só; desfazer tira a baixa e o desconto, e reabre a sessão', async () => {
  await Promise.all([despesa('luz', 100_00), despesa('água', 99_00)])
  const { linha, sessao } = await importar([transacao('1', -99_00)])
  const casar = (tituloId: string) => servico.conciliarPar({ linha: linha('1'), colecao: 'despesas', tituloId })
  const feitas = await Promise.allSettled([casar('luz'), casar('luz')])
  expect(feitas.filter(({ status }) => status === 'fulfilled')).toMatchObject([{ value: { concluiu: true } }])
  expect(await ler('despesas/luz')).toMatchObject({ status: 'Pago', descontoCentavos: 1_00, pagamentos: [{ em: DIA }] })
  expect((await daConta()).conciliacaoAbertaId).toBeNull()
  expect((await importar([transacao('1', -99_00)])).tipo).toBe('nada-a-fazer')
  // The same movement addressed by account and transaction, without the queue. It must be refused
  // for another expense too, even though 99.00 is exactly what that one costs, because the line
  // was already used.
  const solta = { contaId, transacao: transacao('1', -99_00) }
  await expect(servico.conciliarPar({ linha: solta, colecao: 'despesas', tituloId: 'água' })).rejects.toThrow(
    'já foi resolvida',
  )

  // The payment falls in May, so closing that month blocks the undo. The month is reopened before
  // the second attempt, which must then find everything still in place to be undone.
  await gravar('config/dp', { fechadoAte: '2026-05' })
  await expect(servico.desfazer({ linha: linha('1') })).rejects.toThrow('FECHADA')
  await gravar('config/dp', {})
  await servico.desfazer({ linha: linha('1') })
  const { status, descontoCentavos, pagamentos, dataPagamento, conciliacao } = await ler<Despesa>('despesas/luz')
  // The ?? chain yields the first of the four fields that has a value, so undefined here proves
  // that the discount, the payments, the payment date and the stamp are all gone, and not just the
  // first of them.
  expect([status, descontoCentavos ?? pagamentos ?? dataPagamento ?? conciliacao]).toEqual(['Pendente', undefined])
  // The queue had been concluded and the account pointed at none. Undoing its only line must open
  // the same queue again, count one pending line and restore the pointer in the account.
  expect(await sessao()).toMatchObject({ estado: 'aberta', pendentes: 1, id: (await daConta()).conciliacaoAbertaId })
})

// The two rows stand on either side of the size at which reading the file becomes a separate job:
// one line is read on the spot, and 4,000 lines go to the job once.
test.each([
  [1, 0],
  [4_000, 1],
])('um extrato de %i linhas lê-se %i vez fora da linha que atende a todos', async (quantas, vezes) => {
  const fazer = vi.spyOn(servidor.trabalhos, 'fazer')
  // The amounts run from 1.00 to 40.99, one cent apart, so no two lines can be taken for the same
  // movement and novas has to equal quantas. The line of the other account in the file must not be
  // counted.
  const linhas = Array.from({ length: quantas }, (_, i) => transacao(`${i}`, -1_00 - i))
  expect(await importar(linhas, DIA, [transacao('da outra conta', 7_00)])).toMatchObject({ novas: quantas })
  // With vezes 0 the expected list is empty, so the small file must start no job at all. With 1
  // there must be a single call, named lerExtrato, carrying the current organisation as its
  // ambiente.
  expect(fazer.mock.calls.map(([nome, , opcoes]) => [nome, opcoes?.ambiente])).toEqual(
    Array(vezes).fill(['lerExtrato', lerOrgIdAtual()]),
  )
  // The spy sits on an object that the whole run shares, so it is removed before the next row,
  // which would otherwise inherit the calls recorded here.
  fazer.mockRestore()
})

test('as partes de uma folha se desfazem em qualquer ordem, e a confirmação nunca leva o pagamento', async () => {
  await despesa('folha', 600_00, { pagamentos: [{ em: '2026-05-08', valorCentavos: 100_00 }] })
  const { linha } = await importar([transacao('1', -200_00), transacao('2', -300_00), transacao('3', -100_00)])
  const naFolha = { colecao: 'despesas', tituloId: 'folha' } as const
  await servico.conciliarConjunto({ linha: linha('1'), escolhidos: escolher('despesa', 'folha') })
  await servico.conciliarPar({ linha: linha('2'), ...naFolha })
  await servico.confirmarBaixas({ linha: linha('3'), baixas: [naFolha] })
  expect(await ler('despesas/folha')).toMatchObject({ status: 'Pago', valorPagoCentavos: 600_00 })
  for (const [fitid, valorPagoCentavos] of [
    ['1', 400_00],
    ['3', 400_00],
    ['2', 100_00],
  ] as const) {
    await servico.desfazer({ linha: linha(fitid) })
    expect(await ler('despesas/folha')).toMatchObject({ status: 'Pendente', valorPagoCentavos })
  }
})

// Each row gives the order of the undos and the discount that must remain at the end. The step 'à
// mão' is not a line: it overwrites the discount with 5.00, as a person could, and that figure
// must survive the undoing of both lines.
test.each([
  ['1,A,2', undefined],
  ['1,2,A', undefined],
  ['1,à mão,A,2', 5_00],
])('cada linha leva só o desconto que deu, desfeitas por %s', async (ordem, fica) => {
  await despesa('seguro', 150_00)
  const { linha } = await importar([transacao('1', -40_00), transacao('A', -109_00), transacao('2', -39_00)])
  await servico.conciliarConjunto({ linha: linha('1'), escolhidos: escolher('despesa', 'seguro') })
  const quitar = (fitid: string) =>
    servico.conciliarPar({ linha: linha(fitid), colecao: 'despesas', tituloId: 'seguro' })
  await quitar('A')
  for (const [i, fitid] of ordem.split(',').entries()) {
    if (fitid === 'à mão') await banco.atualizar(`${RAIZ}/despesas/seguro`, { descontoCentavos: 5_00 })
    else await servico.desfazer({ linha: linha(fitid) })
    if (!i) await quitar('2')
  }
  const { status, pagamentos, descontoCentavos } = await ler<Despesa>('despesas/seguro')
  // When both lines are undone the field must be absent, not zero. With the 5.00 written by hand
  // it must stay at 5.00, because neither line gave that figure.
  expect([status, pagamentos, descontoCentavos]).toEqual(['Pendente', undefined, fica])
})

// Three invoices of 100.00 in different states meet a line of 250.00. Two of them take 200.00, and
// the remaining 50.00 becomes a new invoice because destinoDaSobra is 'credito'.
test('um conjunto vale inteiro ou não vale; a sobra vira um recebimento, que desfazer cancela', async () => {
  for (const [id, status] of Object.entries({ a: 'Emitida', b: 'Prevista', c: 'Paga' }))
    await gravar(`faturas/${id}`, { status, clienteId: 'cliente', valorCentavos: 100_00, dataVencimento: DIA })
  const linha = { contaId, transacao: transacao('1', 250_00) }
  const receber = (...ids: string[]) =>
    servico.conciliarConjunto({ linha, escolhidos: escolher('fatura', ...ids), destinoDaSobra: 'credito' })
  // Reads the whole collection, so an invoice left there by another test would change the list.
  // The sort is by text, which is why 10000 comes before 5000.
  const faturas = async () =>
    (await banco.buscar<Fatura>(`${RAIZ}/faturas`))
      .map(uma => `${uma.valorCentavos} ${uma.status}`)
      .sort()
      .join()
  // Invoice c is already paid, so the whole set is refused. The next call settles a and must
  // succeed, which it could not do if this attempt had paid it before failing on c.
  await expect(receber('a', 'c')).rejects.toThrow('já foi baixado — desmarque')
  await receber('a', 'b')
  expect(await faturas()).toBe('10000 Paga,10000 Paga,10000 Paga,5000 Paga')
  // The surplus invoice is found by criadoPelaLinha, which holds the fitid of the bank line that
  // created it.
  const [sobra] = await banco.buscar(`${RAIZ}/faturas`, { filtros: [['criadoPelaLinha', '==', '1']] })
  const nota = { faturaId: sobra!.id, ambiente: 'producao' }
  await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/n`, { ...nota, situacao: 'autorizada' })
  // Undoing would cancel the surplus invoice, and that is refused while an authorised fiscal note
  // hangs on it. Once the note is cancelled the same call goes through and counts three titles:
  // the two chosen and the surplus.
  await expect(servico.desfazer({ linha })).rejects.toThrow('cancele a nota antes')
  await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/n`, { ...nota, situacao: 'cancelada' })
  expect((await servico.desfazer({ linha })).desfeito).toEqual({ titulos: 3, reverteu: true })
  // Each invoice returns to the state it had before, a to Emitida and b to Prevista, rather than
  // both to one common state. The surplus invoice stays in the collection as Cancelada, and c was
  // never touched.
  expect(await faturas()).toBe('10000 Emitida,10000 Paga,10000 Prevista,5000 Cancelada')
})

// The old expense has only a payment date and a paid amount, with no list of payments. Confirming
// it must write a payment into the list and give it the account of the extract, both there and on
// the expense itself.
test('a baixa lançada sem conta passa a ser da conta do extrato que a confirma, até se desfazer', async () => {
  await despesa('antiga', 70_00, { status: 'Pago', dataPagamento: DIA, valorPagoCentavos: 70_00 })
  const baixa = { em: '2026-05-08', valorCentavos: 140_44 }
  const paga = { status: 'Paga', clienteId: 'cliente', valorCentavos: 140_44, empresaId: 'e2', recebimentos: [baixa] }
  await gravar('faturas/sem-conta', paga)
  const { linha } = await importar([transacao('1', 140_44), transacao('2', -70_00)])
  await servico.confirmarBaixas({ linha: linha('2'), baixas: [{ colecao: 'despesas', tituloId: 'antiga' }] })
  expect(await ler('despesas/antiga')).toMatchObject({
    contaBancariaId: contaId,
    pagamentos: [{ contaBancariaId: contaId }],
  })
  const pedido = { linha: linha('1'), baixas: [{ colecao: 'faturas' as const, tituloId: 'sem-conta' }] }
  // The invoice belongs to e2 and the account to e1, so even confirming money already recorded
  // asks for consent first. With entreEmpresas the receipt stores which company owns the account.
  await expect(servico.confirmarBaixas(pedido)).rejects.toBeInstanceOf(RecusaEntreEmpresas)
  await servico.confirmarBaixas({ ...pedido, entreEmpresas: true })
  expect(await ler('faturas/sem-conta')).toMatchObject({
    contaBancariaId: contaId,
    recebimentos: [{ ...baixa, contaBancariaId: contaId, entreEmpresas: { empresaDaContaId: 'e1' } }],
  })
  await servico.desfazer({ linha: linha('1') })
  const { recebimentos, contaBancariaId } = await ler<Fatura>('faturas/sem-conta')
  // The receipt must equal the one stored at the start, with neither the account nor the mark
  // between companies, since both came from the confirmation.
  expect([recebimentos, contaBancariaId]).toEqual([[baixa], undefined])
})

// The first payment names no account and the second names this one. Line 'a' must take the second,
// although the first has the same amount and date and comes earlier in the list.
test('de dois pagamentos iguais, a linha explica o da conta dela, e o outro fica para a conta que o pagou', async () => {
  const iguais = [{}, { contaBancariaId: contaId }].map(conta => ({ em: DIA, valorCentavos: 100_00, ...conta }))
  await despesa('salários', 200_00, { status: 'Pago', valorPagoCentavos: 200_00, pagamentos: iguais })
  const confirmar = (conta: string, fitid: string) =>
    servico.confirmarBaixas({
      linha: { contaId: conta, transacao: transacao(fitid, -100_00) },
      baixas: [{ colecao: 'despesas', tituloId: 'salários' }],
    })
  await gravar('contas_financeiras/do-outro-banco', { apelido: 'Outro', empresaId: 'e1' })
  await confirmar(contaId, 'a')
  await confirmar('do-outro-banco', 'b')
  const { pagamentos = [] } = await ler<Despesa>('despesas/salários')
  // The order of the list is kept, so each position shows who confirmed it. Had line 'a' taken the
  // first payment, only the one already tied to contaId would have been left for the other bank.
  expect(pagamentos.map(um => um.contaBancariaId)).toEqual(['do-outro-banco', contaId])
})

// The same request is tried under three conditions: without consent it is refused with a typed
// error, with consent it is still refused while the setting says 'bloquear', and with consent and
// no such setting it creates the expense.
test('a despesa criada para outra empresa pede confirmação', async () => {
  const { linha, estados } = await importar([transacao('tarifa', -9_90)])
  const pedido = { linha: linha('tarifa'), dados: { colecao: 'despesas', empresaId: 'e2' } } as const
  await expect(servico.criarTitulo(pedido)).rejects.toBeInstanceOf(RecusaEntreEmpresas)
  await gravar('config/dp', { transferenciaEntreEmpresas: 'bloquear' })
  await expect(servico.criarTitulo({ ...pedido, entreEmpresas: true })).rejects.toThrow('bloqueia')
  await gravar('config/dp', {})
  await servico.criarTitulo({ ...pedido, entreEmpresas: true })
  expect(await estados()).toBe('criada')
  // The request gives no category and no description. The description comes from the memo, and
  // this line of 'tarifa' is filed under bank expenses. The payment records e1, the company that
  // owns the account, because the expense was created for e2.
  expect((await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(uma => uma.descricao === 'tarifa')).toMatchObject([
    { status: 'Pago', categoriaId: 'des-bancarias', pagamentos: [{ entreEmpresas: { empresaDaContaId: 'e1' } }] },
  ])
})

// Expenses and invoices close separately. With expenses closed up to May, the fee counts in June,
// and with billing closed up to June, the receipt counts in July. Both keep the May payment date,
// since that is when the bank moved the money.
test('o que se cria por uma linha de um mês fechado conta no primeiro aberto, e desfaz-se enquanto esse o estiver', async () => {
  await gravar('config/dp', { fechadoAte: '2026-05' })
  await gravar('config/faturamento', { fechamento: { fechadoAte: '2026-06' } })
  await gravar('clientes/nada-deve', { nome: 'Cliente' })
  const { linha } = await importar([transacao('tarifa do mês fechado', -45_17), transacao('avulso', 45_18)])
  const tarifa = linha('tarifa do mês fechado')
  await servico.criarTitulo({ linha: tarifa, dados: { colecao: 'despesas' } })
  await servico.criarTitulo({ linha: linha('avulso'), dados: { colecao: 'faturas', clienteId: 'nada-deve' } })
  // The two amounts differ by one cent and are used by no other test here, so the amount alone
  // finds the right document in a shared collection.
  const criada = async (colecao: string, valorCentavos: number) =>
    (await banco.buscar<Despesa & Fatura>(`${RAIZ}/${colecao}`)).find(um => um.valorCentavos === valorCentavos)
  expect(await criada('despesas', 45_17)).toMatchObject({ dataCompetencia: '2026-06-01', dataPagamento: DIA })
  expect(await criada('faturas', 45_18)).toMatchObject({ competencia: '2026-07', dataPagamento: DIA })
  await servico.desfazer({ linha: linha('avulso') })
  // Now June is closed, the month in which the fee was counted. Undoing is refused for that month
  // and not for May, which was closed from the start and did not prevent the creation.
  await gravar('config/dp', { fechadoAte: '2026-06' })
  await expect(servico.desfazer({ linha: tarifa })).rejects.toThrow('06/2026 está FECHADA')
  await gravar('config/dp', { fechadoAte: '2026-05' })
  await servico.desfazer({ linha: tarifa })
  expect(await criada('despesas', 45_17)).toMatchObject({ status: 'Cancelada' })
  // beforeEach restores only config/dp, so the billing month closed here has to be reopened by
  // hand. Otherwise the invoices of later tests would meet a closed June.
  await gravar('config/faturamento', {})
})

test('a fatura prevista de um mês que já fechou muda a receita dele quando o banco a paga, ou deixa de pagar, e isso diz-se', async () => {
  await gravar('config/dp', { fechadoAte: '2026-03' })
  const daquele = { competencia: '2026-03', clienteId: 'cliente', valorCentavos: 77_00, dataVencimento: DIA }
  for (const status of ['Prevista', 'Emitida']) await gravar(`faturas/marco-${status}`, { ...daquele, status })
  const avisos = async (status: string) => {
    // The state serves as the fitid too, so the two rounds use different bank lines. Each round
    // settles and then undoes, in that order, and an empty string means that the step gave no
    // warning.
    const linha = { contaId, transacao: transacao(status, 77_00) }
    const feitos = [await servico.conciliarPar({ linha, colecao: 'faturas', tituloId: `marco-${status}` })]
    return [...feitos, await servico.desfazer({ linha })].map(feito => feito.avisos.join())
  }
  // In the pattern, \s also accepts a no-break space between the currency sign and the figure,
  // which a plain space would not match.
  expect(await avisos('Prevista')).toEqual([
    expect.stringMatching(/03\/2026 já fechou: a receita dele aumenta R\$\s77,00/),
    expect.stringMatching(/03\/2026 já fechou: a receita dele diminui R\$\s77,00/),
  ])
  expect(await avisos('Emitida')).toEqual(['', ''])
  await gravar('config/dp', {})
})

// One transfer is seen from both sides: the line that leaves this account creates it, and the line
// that reaches the other account links itself to it through ligarEm, as the 'para' end.
test('a transferência ligada pelas duas contas se desfaz de trás para a frente', async () => {
  await gravar('contas_financeiras/outra', { apelido: 'Reserva', empresaId: 'e1' })
  const { linha } = await importar([transacao('1', -500_00)])
  await servico.transferir({ linha: linha('1'), outraContaId: 'outra' })
  const [{ id }] = (await banco.buscar<Transferencia>(`${RAIZ}/transferencias`)) as [Transferencia]
  const chegada = { contaId: 'outra', transacao: transacao('1', 500_00) }
  await servico.transferir({ linha: chegada, outraContaId: contaId, ligarEm: { id, ponta: 'para' } })
  // The origin can't be undone while the arrival is still linked, and the refusal names the
  // extract where to begin. Undoing the arrival only unlinks it, and undoing the origin then
  // cancels the transfer. In the opposite order the arrival would be left pointing at a cancelled
  // transfer.
  await expect(servico.desfazer({ linha: linha('1') })).rejects.toThrow('extrato de Reserva')
  expect((await servico.desfazer({ linha: chegada })).desfeito?.transferencia).toBe('desligada')
  expect((await servico.desfazer({ linha: linha('1') })).desfeito?.transferencia).toBe('cancelada')
  // Both lists must be empty in both accounts. A fitid left behind would keep its line looking
  // resolved in that account although nothing explains it any more.
  for (const conta of [contaId, 'outra'])
    expect(await ler(`contas_financeiras/${conta}`)).toMatchObject({ fitidsIgnorados: [], ignoradosComProva: [] })
})

test('excluir um extrato deixa as linhas que outro também trouxe, e recua o dia conferido', async () => {
  const um = transacao('1', -1_00)
  const dois = transacao('2', -2_00)
  const tres = transacao('3', -3_00, '2026-05-12')
  const primeiro = await importar([um, dois])
  const segundo = await importar([dois, tres], '2026-05-12')
  expect(segundo).toMatchObject({ tipo: 'continua', novas: 1, repetidas: 1, sessaoId: primeiro.sessaoId })
  await banco.atualizar(`${RAIZ}/contas_financeiras/${contaId}`, { conciliadoAte: '2026-05-12' })
  const excluir = ({ extratoId }: typeof primeiro) => servico.excluirExtrato({ extratoId, motivo: 'Conta errada' })
  await servico.ignorar({ linha: segundo.linha('3'), motivo: 'Estorno do banco' })
  // An extract can't be deleted while one of its own lines is resolved. The refusal identifies the
  // line by date and memo, and after it is undone the same deletion goes through.
  await expect(excluir(segundo)).rejects.toThrow('(12/05/2026 3)')
  await servico.desfazer({ linha: segundo.linha('3') })
  await banco.atualizar(`${RAIZ}/conciliacoes/${primeiro.sessaoId}`, { saldoCentavos: 9_00, saldoEm: '2026-05-12' })
  expect(await excluir(segundo)).toEqual({ retiradas: 1, encerrouAFila: false })
  // The balance and the checked date had been moved to 12 May. With the second extract gone, both
  // return to the last day of the first one, since no remaining extract covers the later days.
  expect(await primeiro.sessao()).toMatchObject({ saldoCentavos: 0, saldoEm: DIA })
  // The withdrawn line keeps its place in the batch as 'ignorada' instead of disappearing, and
  // importing it again turns that same place back to 'pendente', with no fourth line.
  expect([await primeiro.estados(), (await daConta()).conciliadoAte]).toEqual(['pendente,pendente,ignorada', DIA])

  const deNovo = await importar([tres], '2026-05-12')
  expect(await primeiro.estados()).toBe('pendente,pendente,pendente')
  await excluir(deNovo)
  // With its last two lines withdrawn the queue closes itself. No extract is left to support the
  // checked date, so the field disappears from the account, and the closed queue accepts no more
  // changes.
  expect(await excluir(primeiro)).toEqual({ retiradas: 2, encerrouAFila: true })
  expect([(await primeiro.sessao()).estado, (await daConta()).conciliadoAte]).toEqual(['encerrada', undefined])
  await expect(servico.desfazer({ linha: primeiro.linha('1') })).rejects.toThrow('encerrada')
})

// The rent and two identical fees all carry the number '0'. The number therefore identifies
// nothing by itself, and the two equal fees must still count as two lines.
test('o banco que repete o identificador não põe a mesma linha duas vezes, nem reabre a já paga', async () => {
  await despesa('aluguel', 70_00)
  const aluguel = { ...transacao('0', -70_00, '2026-05-12'), memo: 'aluguel' }
  const iguais = [1, 2].map(() => transacao('0', -5_00, '2026-05-12'))
  const { linha, sessao, extratoId } = await importar([aluguel, ...iguais], '2026-05-12')
  await servico.conciliarPar({ linha: linha('0'), colecao: 'despesas', tituloId: 'aluguel' })
  const comODeAntes = [transacao('0', -9_00), ...iguais, aluguel]
  // Of the four lines only the 9.00 one is new. The two fees match the two already in the queue,
  // one for one, and the paid rent is recognised although it now comes last in the file.
  expect(await importar(comODeAntes, '2026-05-12')).toMatchObject({ novas: 1, repetidas: 3 })
  // Each line of the first extract was also brought by the second, so deleting the first withdraws
  // none.
  expect(await servico.excluirExtrato({ extratoId, motivo: 'Período errado' })).toMatchObject({ retiradas: 0 })
  await servico.encerrar({ sessaoId: (await sessao()).id, motivo: 'Começar de novo' })
  // A new queue receives all four lines, and the rent already paid is counted in jaResolvidas as
  // well as in novas. The two figures overlap and must not be added together.
  expect(await importar(comODeAntes, '2026-05-12')).toMatchObject({ tipo: 'nova', novas: 4, jaResolvidas: 1 })
})

// The second file starts a day earlier, so each old line moves up one number: what was 1 is now 2.
// Matching by number alone would give the payment of the first line to the fee of the day before.
test('o banco que recomeça os números em cada arquivo não traz outra vez o que já trouxe', async () => {
  await Promise.all([despesa('faxina', 61_00), despesa('limpeza', 61_00)])
  const linhaDe = (fitid: string, valorCentavos: number, memo: string) => ({ ...transacao(fitid, valorCentavos), memo })
  const { linha, estados } = await importar([
    linhaDe('1', -61_00, 'PIX ANA'),
    linhaDe('2', -61_00, 'PIX RUI'),
    linhaDe('3', -63_00, 'PIX ZECA'),
  ])
  await servico.conciliarPar({ linha: linha('1'), colecao: 'despesas', tituloId: 'faxina' })
  await servico.ignorar({ linha: linha('3'), motivo: 'Estornado pelo banco' })
  const comAVespera = [
    transacao('1', -7_00, '2026-05-09'),
    linhaDe('2', -61_00, 'PIX ANA'),
    linhaDe('3', -61_00, 'PIX RUI'),
    linhaDe('4', -63_00, 'PIX ZECA'),
    linhaDe('5', -61_00, 'PIX LIA'),
  ]
  // Three lines are recognised by their text, date and amount in spite of their new numbers. The
  // new ones are the fee of the day before and the last Pix, and both go to the end of the queue.
  expect(await importar(comAVespera)).toMatchObject({ tipo: 'continua', novas: 2, repetidas: 3 })
  expect(await estados()).toBe('conciliada,pendente,ignorada,pendente,pendente')

  // Resolvida no arquivo, é a linha da fila que fica feita.
  const rui = { contaId, transacao: comAVespera[2]! }
  // In this file the line has number 3, which in the queue belongs to the ignored one. The line to
  // be marked is the one with the same memo, in second place, and the ignored line must stay as it
  // was.
  await servico.conciliarPar({ linha: rui, colecao: 'despesas', tituloId: 'limpeza' })
  expect(await estados()).toBe('conciliada,conciliada,ignorada,pendente,pendente')
  await servico.encerrar({ sessaoId: linha('1').sessaoId, motivo: 'Começar de novo' })
  expect(await importar(comAVespera)).toMatchObject({ tipo: 'nova', novas: 5, jaResolvidas: 3 })
})

// Here no number is ever repeated between files, so only the content can tell that a line is
// known. The file has two identical purchases at the same shop to show that equal lines are
// counted and not merged.
test('o banco que inventa os números em cada arquivo também não traz outra vez o que já trouxe; a parcela do cartão é outra', async () => {
  const arquivo = (vez: string) => [
    { ...transacao(`${vez}1`, -45_00), memo: 'TARIFA PACOTE' },
    { ...transacao(`${vez}2`, -70_00), memo: 'POSTO CENTRAL' },
    { ...transacao(`${vez}3`, -70_00), memo: 'POSTO CENTRAL' },
    { ...transacao(`${vez}4`, -9_00), memo: 'TED DEVOLVIDA' },
  ]
  const { linha, estados, sessao } = await importar(arquivo('A'))
  const criar = (fitid: string) =>
    servico.criarTitulo({ linha: linha(fitid), dados: { colecao: 'despesas', categoriaId: 'des-outras' } })
  await criar('A1')
  await criar('A2')
  await servico.ignorar({ linha: linha('A4'), motivo: 'Voltou no mesmo dia' })
  const seguinte = [...arquivo('B'), { ...transacao('B5', -70_00), memo: 'POSTO CENTRAL' }]
  // The second file has three of those purchases and the queue has two, so two are repeated and
  // just the third is new. With the fee and the returned transfer that makes four repeated lines.
  expect(await importar(seguinte)).toMatchObject({ tipo: 'continua', novas: 1, repetidas: 4 })
  expect(await estados()).toBe('criada,criada,pendente,ignorada,pendente')
  await servico.encerrar({ sessaoId: (await sessao()).id, motivo: 'Começar de novo' })
  // In the new queue the fee, one of the two purchases and the ignored transfer are already
  // resolved. The second purchase was still pending when the queue was closed, so it is asked for
  // again.
  expect(await importar(arquivo('C'))).toMatchObject({ tipo: 'nova', novas: 4, jaResolvidas: 3 })

  // The same account becomes a card. There, equal date, amount and text are not enough to call a
  // line known, because instalments look exactly alike, so all four lines come in as unresolved.
  await gravar(`contas_financeiras/${contaId}`, { apelido: 'Cartão', tipo: 'cartao' })
  expect(await importar(arquivo('D'))).toMatchObject({ novas: 4, jaResolvidas: 0 })
})

// The second file brings one Pix equal to another already in the queue. It may be the same
// movement under a new number or a second one, so it enters as a new line with a warning instead
// of being dropped.
test('de dois Pix iguais do mesmo dia, o arquivo que só traz o segundo não o perde, e a linha diz que pode ser o primeiro', async () => {
  const pix = (fitid: string) => ({ ...transacao(fitid, -50_00), memo: 'PIX ENVIADO' })
  const { linha, lote, estados, extratoId } = await importar([pix('A1'), transacao('luz', -3_00)])
  // undefined means that the line has no warning, while 0 means a warning that points to no title,
  // so the two must not be confused in the assertion.
  const alertas = async () =>
    (await ler<LoteDaConciliacao>(`conciliacoes_lotes/${lote.loteId}`)).linhas.map(um => um.alerta?.titulos.length)
  expect(await importar([pix('A2')])).toMatchObject({ tipo: 'continua', novas: 1, repetidas: 0 })
  await servico.criarTitulo({ linha: linha('A1'), dados: { colecao: 'despesas', categoriaId: 'des-outras' } })
  expect(await importar([pix('A3'), transacao('água', -7_00)])).toMatchObject({ novas: 2, repetidas: 0 })
  // A2 entered while its twin was still pending, so its warning has no title to show. A3 entered
  // after A1 had created an expense, and its warning shows that one. The two lines with other
  // memos have none.
  expect(await alertas()).toEqual([undefined, undefined, 0, 1, undefined])
  expect(await importar([pix('A1'), pix('A2'), pix('A3')])).toMatchObject({ novas: 0, repetidas: 3 })
  await servico.desfazer({ linha: linha('A1') })
  await servico.excluirExtrato({ extratoId, motivo: 'Período errado' })
  // The first extract brought A1 and 'luz'. A1 stays because the last file brought it too, and
  // 'luz' is withdrawn because no other extract has it.
  expect(await estados()).toBe('pendente,ignorada,pendente,pendente,pendente')
})

// Number 2 belongs to one Pix in the first file and to another in the second. The line is resolved
// with the data of the second file, so the third place of the queue must change and not the
// second, which has the same number and amount.
test('do banco que recomeça os números, a linha resolvida no arquivo é na fila a do mesmo texto, e uma vez só', async () => {
  await Promise.all([despesa('faxina', 61_00), despesa('limpeza', 61_00)])
  const pix = (fitid: string, memo: string) => ({ ...transacao(fitid, -61_00), memo })
  const { estados } = await importar([transacao('1', -7_00, '2026-05-09'), pix('2', 'PIX ANA'), pix('3', 'PIX RUI')])
  await importar([pix('1', 'PIX ANA'), pix('2', 'PIX RUI')])
  const pagar = (tituloId: string) =>
    servico.conciliarPar({ linha: { contaId, transacao: pix('2', 'PIX RUI') }, colecao: 'despesas', tituloId })
  await pagar('faxina')
  expect(await estados()).toBe('pendente,pendente,conciliada')
  // The second attempt must not fall back on the other Pix of 61.00 that still waits, although its
  // number in the queue is the one being asked for.
  await expect(pagar('limpeza')).rejects.toThrow('já foi resolvida')
  expect(await estados()).toBe('pendente,pendente,conciliada')
})

// Two receipts of 50.00 come four months apart with the same fitid '0', so the date has to take
// part in telling them apart, both when settling and when undoing.
test('a fatura paga em duas vezes casa com as duas linhas, ainda que o banco lhes dê o mesmo identificador', async () => {
  const fatura = { clienteId: 'c1', valorCentavos: 100_00, status: 'Emitida', competencia: '2026-01' }
  await gravar('faturas/parcelada', { ...fatura, dataVencimento: '2026-02-10' })
  const dias = ['2026-02-10', '2026-06-10']
  const filas = []
  for (const dia of dias) {
    const fila = await importar([transacao('0', 50_00, dia)], dia)
    await servico.conciliarConjunto({ linha: fila.linha('0'), escolhidos: escolher('fatura', 'parcelada') })
    filas.push(fila)
  }
  expect((await ler<Fatura>('faturas/parcelada')).status).toBe('Paga')
  // Undoing the February line must leave only the June receipt, and undoing the June line must
  // leave none. After each step the invoice is back at Emitida, since 100.00 is no longer covered.
  for (const [i, fila] of filas.entries()) {
    await servico.desfazer({ linha: fila.linha('0') })
    const { recebimentos = [], status } = await ler<Fatura>('faturas/parcelada')
    expect([status, recebimentos.map(({ em }) => em)]).toEqual(['Emitida', dias.slice(i + 1)])
  }
})

// Three different movements share the number '0' across two queues of the same account. Undoing
// the fee makes the first queue pending again after the second one has been opened, so both have
// work waiting at the same time.
test('o que está pendente noutra fila da conta não entra de novo, nem se resolve fora dela', async () => {
  const [tarifa, juros, nova] = [transacao('0', -5_00), transacao('0', -9_00), transacao('0', -7_00)]
  const criar = (linha: AlvoDaLinha) => servico.criarTitulo({ linha, dados: { colecao: 'despesas' } })
  const primeira = await importar([tarifa])
  await criar(primeira.linha('0'))
  const segunda = await importar([juros])
  await servico.desfazer({ linha: primeira.linha('0') })
  // The new line joins the second queue, and the fee counts as repeated because it already waits
  // in the first. Importing a file with the fee alone leads to the first queue, where that line
  // can be resolved.
  expect(await importar([nova, tarifa])).toMatchObject({ sessaoId: segunda.sessaoId, novas: 1, repetidas: 1 })
  expect(await importar([tarifa])).toMatchObject({ tipo: 'continua', sessaoId: primeira.sessaoId, novas: 0 })

  // Noutro arquivo, a mesma linha vem com outro número.
  const solta = { contaId, transacao: { ...tarifa, fitid: '0#2' } }
  // Resolved from the file under number '0#2', the fee must be marked in the first queue, which is
  // where it waits. Afterwards it is refused under either number, so the same money can't create a
  // second expense.
  await criar(solta)
  expect([await primeira.estados(), await segunda.estados()]).toEqual(['criada', 'pendente,pendente'])
  for (const transacao of [tarifa, solta.transacao])
    await expect(criar({ contaId, transacao })).rejects.toThrow('já foi resolvida')
  // The undo uses the number '0', although the expense was created under '0#2'. The movement is
  // found all the same, and its line waits again in the first queue.
  await servico.desfazer({ linha: { contaId, transacao: tarifa } })
  expect(await primeira.estados()).toBe('pendente')
})

// The line is reached by three calls at once, two through the queue and one through the file.
// Exactly one may create the expense and exactly one may undo it, whichever door arrives first.
test('dois criam ao mesmo tempo a despesa da mesma linha, pela fila e pelo arquivo: nasce uma, e desfaz-se uma vez', async () => {
  const tarifa = transacao('tarifa', -17_35)
  const { linha } = await importar([tarifa])
  const portas: AlvoDaLinha[] = [linha('tarifa'), { contaId, transacao: tarifa }, linha('tarifa')]
  // The amount of 17.35 singles out the expense of this test in the shared collection, and the
  // status filter leaves out the one that the undo cancels.
  const vivas = async () =>
    (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(um => um.valorCentavos === 17_35 && um.status === 'Pago')
  const fizeram = async (acao: (porta: AlvoDaLinha) => Promise<unknown>) =>
    (await Promise.allSettled(portas.map(acao))).filter(({ status }) => status === 'fulfilled').length
  expect(await fizeram(porta => servico.criarTitulo({ linha: porta, dados: { colecao: 'despesas' } }))).toBe(1)
  expect((await vivas()).length).toBe(1)
  expect(await fizeram(porta => servico.desfazer({ linha: porta }))).toBe(1)
  expect(await vivas()).toEqual([])
})

test('de um arquivo de duas contas entram só as linhas da escolhida', async () => {
  const { sessao } = await importar([transacao('1', -1_00)], DIA, [transacao('2', -2_00), transacao('3', -3_00)])
  expect(await sessao()).toMatchObject({ total: 1, valorPendenteCentavos: 1_00 })
})

// The amounts start at one cent and not at zero, and the prefix gives the later lines other
// numbers and memos, so they can't pass for lines already in the queue.
test('um extrato de linhas sem fim recusa-se, e à fila aberta também não se juntam mais do que ela leva', async () => {
  const linhas = (quantas: number, de = '') => Array.from({ length: quantas }, (_, i) => transacao(`${de}${i}`, -i - 1))
  await expect(importar(linhas(20_001))).rejects.toThrow('São linhas demais para uma conciliação só')
  // The refusal comes before anything is written to the account: the pointer was never created,
  // which is different from the null left by a concluded queue.
  expect((await daConta()).conciliacaoAbertaId).toBeUndefined()
  const { sessao } = await importar(linhas(19_999))
  // With 19,999 lines waiting, two more would make 20,001 and are refused together, leaving the
  // total as it was. One more makes 20,000, which is still accepted.
  await expect(importar(linhas(2, 'outra-'))).rejects.toThrow('acabe a que está aberta')
  expect((await sessao()).total).toBe(19_999)
  expect(await importar(linhas(1, 'outra-'))).toMatchObject({ tipo: 'continua', novas: 1 })
})

// Expenses above 1.00 need approval here, and this one costs 18,700.00 with nobody's approval. A
// line sent by the browser proves nothing, so the server has to find the movement among what it
// stores.
test('a conta que espera aprovação só se baixa por uma linha que o servidor acha no banco', async () => {
  await gravar('config/dp', { compras: { alcadas: [{ ateCentavos: 1_00, papel: 'Admin' }] } })
  const linha = transacao('1', -18_700_00)
  // Each attempt writes the expense afresh and tries it as a pair and then, if that fails, as a
  // set. A refusal seen by the test therefore means that both ways refused, and its text is the
  // one given by the set.
  const baixar = async () => {
    await despesa('cara', 18_700_00)
    const alvo = { contaId, transacao: linha }
    const doPar = servico.conciliarPar({ linha: alvo, colecao: 'despesas', tituloId: 'cara' })
    await doPar.catch(() => servico.conciliarConjunto({ linha: alvo, escolhidos: escolher('despesa', 'cara') }))
    return (await ler<Despesa>('despesas/cara')).status
  }
  await expect(baixar()).rejects.toThrow('Aguardando aprovação')
  // A stored movement one cent larger is not accepted as proof. The second refusal also asks for
  // the extract to be imported, since that would supply the proof.
  await gravar('bancos_transacoes/outra', { ...linha, contaId, valorCentavos: -18_700_01 })
  await expect(baixar()).rejects.toThrow('importe o extrato')
  await gravar('bancos_transacoes/uma', { ...linha, contaId })
  expect(await baixar()).toBe('Pago')

  // With the bank movement removed, an imported extract that contains the line serves as proof
  // just as well.
  await banco.apagar(`${RAIZ}/bancos_transacoes/uma`)
  await importar([linha])
  expect(await baixar()).toBe('Pago')
})

// The expense of 100.00 was approved within the limit of 1,000.00. A line of 50,000.00 would add
// 49,900.00 in charges and take it to the next limit, so the old approval isn't enough without a
// movement that the server can find.
test('os juros que levam a conta aprovada a outra alçada só se baixam por uma linha que o servidor acha no banco', async () => {
  const alcadas = [1_000_00, 100_000_00].map(ateCentavos => ({ ateCentavos, papel: 'Admin' }))
  await gravar('config/dp', { compras: { alcadas } })
  await despesa('multada', 100_00, { aprovadoPor: 'Ana' })
  const linha = transacao('1', -50_000_00)
  const baixar = (transacao: typeof linha, ...ids: string[]) =>
    servico.conciliarConjunto({
      linha: { contaId, transacao },
      escolhidos: escolher('despesa', ...ids),
      destinoDaSobra: 'encargos',
    })
  await expect(baixar(linha, 'multada')).rejects.toThrow(/50\.000,00, de outra alçada: .* importe o extrato/)
  await gravar('bancos_transacoes/dos-juros', { ...linha, contaId })
  await baixar(linha, 'multada')
  expect(await ler('despesas/multada')).toMatchObject({ status: 'Pago', valorPagoCentavos: 50_000_00 })

  // Os de um atraso escrevem-se todos na primeira, por pequena que seja.
  await despesa('a-menor', 100_00, { aprovadoPor: 'Ana' })
  await despesa('atrasada', 40_000_00, { aprovadoPor: 'Ana' })
  // The two expenses add up to 40,100.00, so 1,200.00 is left over as charges. All of it goes to
  // the first, which ends at 100.00 + 1,200.00 = 1,300.00. That passes its own limit of 1,000.00,
  // yet no stored movement is needed for this line.
  await baixar(transacao('2', -41_300_00), 'a-menor', 'atrasada')
  expect(await ler('despesas/a-menor')).toMatchObject({ status: 'Pago', valorPagoCentavos: 1_300_00 })
})

// Paying by hand can still be prevented, but the bank line tells of money that has already left.
// So the first is refused, and the second is recorded with a warning to ask for the money back.
test('a rescisão que deixou de valer não se paga à mão; se o banco já a pagou, diz-se que o dinheiro tem de voltar', async () => {
  await despesa('rescisão', 16_000_00, { termoSemEfeito: '2026-04-28' })
  const aMao = { valorCentavos: 16_000_00, saldoVistoCentavos: 16_000_00, em: DIA }
  await expect(despesaAcao({ acao: 'pagar', despesaId: 'rescisão', ...aMao })).rejects.toThrow('deixou de valer')
  const { linha } = await importar([transacao('1', -16_000_00)])
  const par = { linha: linha('1'), colecao: 'despesas', tituloId: 'rescisão' } as const
  expect((await servico.conciliarPar(par)).avisos).toEqual([
    'rescisão: o termo de 28/04/2026 deixou de valer, e isto já não se devia. Peça o dinheiro de volta a quem o recebeu.',
  ])
})

// With the limit at one cent, all four expenses depend on a movement stored by the server. The
// bank has two under the number T, of 2.00 and 3.00, on consecutive days.
test('a linha renumerada só prova o movimento que o banco mostra, e uma vez só', async () => {
  await gravar('config/dp', { compras: { alcadas: [{ ateCentavos: 1, papel: 'Admin' }] } })
  await Promise.all([despesa('taxa', 210_50), despesa('tarifa', 2_00), despesa('outra', 2_00), despesa('gás', 3_00)])
  const doBanco = [transacao('T', -2_00), transacao('T', -3_00, '2026-05-11')]
  for (const [i, uma] of doBanco.entries()) await gravar(`bancos_transacoes/${contaId}-${i}`, { ...uma, contaId })
  const baixar = (tituloId: string, linha: ReturnType<typeof transacao>) =>
    servico.conciliarPar({ linha: { contaId, transacao: linha }, colecao: 'despesas', tituloId })
  // A renumbered line carries the bank's number, the day and the amount in cents inside its fitid,
  // so this one stands for the 2.00 that left on 10 May.
  const renumerada = `T~${DIA}~-200`
  // The number points to a real movement but the line claims 210.50, so it proves nothing. The
  // next attempt has the right amount on the wrong day and fails in the same way.
  await expect(baixar('taxa', transacao(renumerada, -210_50))).rejects.toThrow('importe o extrato')
  await expect(baixar('tarifa', transacao(renumerada, -2_00, '2026-05-11'))).rejects.toThrow('importe o extrato')
  await baixar('tarifa', doBanco[0]!)
  // The movement has already paid for one expense under its plain number T. Coming back under the
  // renumbered form, it is recognised as the same 2.00 and can't pay for another.
  await expect(baixar('outra', transacao(renumerada, -2_00))).rejects.toThrow('já foi resolvida')

  // Here number, day and amount all agree with the second movement. The expense keeps the
  // renumbered fitid in its stamp, and the undo finds it by that same number.
  const honesta = transacao('T~2026-05-11~-300', -3_00, '2026-05-11')
  await baixar('gás', honesta)
  expect(await ler('despesas/gás')).toMatchObject({ status: 'Pago', conciliacao: { fitid: honesta.fitid } })
  await servico.desfazer({ linha: { contaId, transacao: honesta } })
  const status = ['taxa', 'tarifa', 'outra', 'gás'].map(async id => (await ler<Despesa>(`despesas/${id}`)).status)
  expect(await Promise.all(status)).toEqual(['Pendente', 'Pago', 'Pendente', 'Pendente'])
})

// The line is settled through account and transaction and not through the queue, yet the queue
// shows it as settled and curar has nothing to correct.
test('a conferência reabre a linha cuja baixa foi estornada em outra tela', async () => {
  await despesa('gás', 40_00)
  const { linha, lote, estados } = await importar([transacao('1', -40_00)])
  await servico.conciliarPar({
    linha: { contaId, transacao: transacao('1', -40_00) },
    colecao: 'despesas',
    tituloId: 'gás',
  })
  expect([await servico.curar(lote), await estados()]).toEqual([0, 'conciliada'])
  // Writing the expense again drops its payment and its stamp, as a reversal done elsewhere would.
  // Nothing has told the queue, so curar must notice that the line has lost its title, reopen it
  // and count 1.
  await despesa('gás', 40_00)
  expect([await servico.curar(lote), await estados()]).toEqual([1, 'pendente'])
  await expect(servico.ignorar({ linha: linha('1'), motivo: ' a  b ' })).rejects.toThrow('Diga o motivo')
})

// Both lines are settled in the first queue and come again in the second, already marked as
// settled there. Reversing the payment must therefore reopen one of two copies.
test('desfeito o pagamento em Contas a Pagar, a linha do banco volta à fila, e só numa', async () => {
  await Promise.all([despesa('gás', 40_00), despesa('luz', 30_00)])
  const [doGas, daLuz] = [transacao('1', -40_00), transacao('2', -30_00)]
  const primeira = await importar([doGas, daLuz])
  for (const [fitid, tituloId] of [
    ['1', 'gás'],
    ['2', 'luz'],
  ] as const)
    await servico.conciliarPar({ linha: primeira.linha(fitid), colecao: 'despesas', tituloId })
  const segunda = await importar([doGas, daLuz, transacao('3', -7_00)])
  await despesaAcao({ acao: 'estornar', despesaId: 'gás', motivo: 'Era de outro fornecedor' })
  // The copy in the second queue, the open one, becomes pending, and the copy in the concluded
  // queue stays as it was. With both reopened, the same movement would be asked for twice.
  expect([await primeira.estados(), await segunda.estados()]).toEqual([
    'conciliada,conciliada',
    'pendente,conciliada,pendente',
  ])
  await servico.encerrar({ sessaoId: segunda.sessaoId!, motivo: 'Começar de novo' })
  await despesaAcao({ acao: 'estornar', despesaId: 'luz', motivo: 'Era de outro fornecedor' })
  // With the second queue closed, the line has to return to the first, which reopens. It counts
  // one pending line and not two, since the copy of the earlier reversal is still marked as
  // settled there.
  expect(await primeira.sessao()).toMatchObject({
    estado: 'aberta',
    pendentes: 1,
    id: (await daConta()).conciliacaoAbertaId,
  })
})

// The queue had a single line and was concluded by the settlement. Both actions take the receipt
// away from the invoice, so both must reopen the line and the queue with it.
test.each(['desfazer-baixa', 'cancelar'] as const)('%s na fatura: a linha que a recebeu volta à fila', async acao => {
  const fatura = {
    clienteId: 'c1',
    valorCentavos: 80_00,
    status: 'Emitida',
    competencia: '2026-05',
    dataVencimento: DIA,
  }
  await gravar('faturas/recebida', fatura)
  const { linha, sessao, estados } = await importar([transacao('1', 80_00)])
  await servico.conciliarPar({ linha: linha('1'), colecao: 'faturas', tituloId: 'recebida' })
  await acaoDaFatura({ acao, faturaId: 'recebida', motivo: 'O Pix era de outro cliente' })
  expect([await estados(), (await sessao()).estado]).toEqual(['pendente', 'aberta'])
})

// The line of 70.00 paid 40.00 and 30.00. After the first reversal it still explains the other
// expense, so it stays settled, and only when the last payment is gone does it return to the
// queue. May is closed only after the settlement, and that does not hold the line back.
test('num mês fechado, a linha de vários títulos volta à fila quando se desfaz o pagamento do último', async () => {
  await Promise.all([despesa('aluguel', 40_00), despesa('condomínio', 30_00)])
  const { linha, estados } = await importar([transacao('1', -70_00)])
  await servico.conciliarConjunto({
    linha: linha('1'),
    escolhidos: escolher('despesa', 'aluguel', 'condomínio'),
  })
  await gravar('config/dp', { fechadoAte: '2026-05' })
  const estornar = (despesaId: string) =>
    despesaAcao({ acao: 'estornar', despesaId, motivo: 'Era de outro fornecedor' })
  await estornar('aluguel')
  expect(await estados()).toBe('conciliada')
  await estornar('condomínio')
  expect(await estados()).toBe('pendente')
})

// The undos leave the line pending in both queues, and it is then settled through the second. The
// first still shows it as pending, so it already has a place where it is asked for.
test('a linha que já se pede numa fila não volta também noutra', async () => {
  await despesa('frete', 40_00)
  const repetida = transacao('1', -40_00)
  const casar = (linha: AlvoDaLinha) => servico.conciliarPar({ linha, colecao: 'despesas', tituloId: 'frete' })
  const primeira = await importar([repetida])
  await casar(primeira.linha('1'))
  const segunda = await importar([repetida, transacao('2', -7_00)])
  await servico.desfazer({ linha: primeira.linha('1') })
  await servico.desfazer({ linha: segunda.linha('1') })
  await casar(segunda.linha('1'))
  await despesaAcao({ acao: 'estornar', despesaId: 'frete', motivo: 'Era de outro fornecedor' })
  // The reversal therefore leaves the second queue alone. The expected state 'conciliada' there is
  // deliberate: reopening it would ask twice for one movement of 40.00.
  expect([await primeira.estados(), await segunda.estados()]).toEqual(['pendente', 'conciliada,pendente'])
})

// After the reversal the first queue still says 'criada', while the same line waits in the second.
// That leftover state is what could mislead an undo into cancelling the expense.
test('a despesa que a linha criou, estornada e paga de novo à mão, não se cancela pela fila que ficou para trás', async () => {
  const repetida = transacao('1', -43_21)
  const primeira = await importar([repetida])
  await servico.criarTitulo({ linha: primeira.linha('1'), dados: { colecao: 'despesas' } })
  const [criada] = await banco.buscar(`${RAIZ}/despesas`, { filtros: [['contaBancariaId', '==', contaId]] })
  const despesaId = criada!.id
  const segunda = await importar([repetida, transacao('2', -7_00)])
  await despesaAcao({ acao: 'estornar', despesaId, motivo: 'Saiu por outro banco' })
  expect([await primeira.estados(), await segunda.estados()]).toEqual(['criada', 'pendente,pendente'])
  // The expense now has a payment that has nothing to do with this bank line. The undo through the
  // first queue must see that the link is gone and leave the expense paid with its 43.21.
  await despesaAcao({ acao: 'pagar', despesaId, em: DIA, valorCentavos: 43_21, saldoVistoCentavos: 43_21 })
  await servico.desfazer({ linha: primeira.linha('1') })
  expect(await ler<Despesa>(`despesas/${despesaId}`)).toMatchObject({ status: 'Pago', valorPagoCentavos: 43_21 })
})

// In each row one bank line covers more than one invoice: 80.00 + 80.00 = 160.00, or 80.00 plus a
// surplus of 20.00. An empty last value means that the action is tried on the surplus invoice
// itself.
test.each([
  ['com outra', ['uma', 'outra'], 160_00, 'uma'],
  ['com uma sobra', ['uma'], 100_00, 'uma'],
  ['como a sobra de outra', ['uma'], 100_00, ''],
])(
  'a fatura que uma linha recebeu %s não se desfaz sozinha: parte do dinheiro ficaria sem título',
  async (_, ids, valorCentavos, qual) => {
    const fatura = {
      clienteId: 'c1',
      valorCentavos: 80_00,
      status: 'Emitida',
      competencia: '2026-05',
      dataVencimento: DIA,
    }
    await Promise.all(ids.map(id => gravar(`faturas/${id}`, fatura)))
    // The surplus is searched for in the whole collection by the fitid that created it, so each
    // row needs a number of its own or it would find the invoice of the row before.
    const fitid = `conjunto-${++vez}`
    const { linha } = await importar([transacao(fitid, valorCentavos)])
    await servico.conciliarConjunto({
      linha: linha(fitid),
      escolhidos: escolher('fatura', ...ids),
      destinoDaSobra: 'credito',
    })
    const [sobra] = await banco.buscar(`${RAIZ}/faturas`, { filtros: [['criadoPelaLinha', '==', fitid]] })
    const desfazer = (acao: 'cancelar' | 'desfazer-baixa') =>
      acaoDaFatura({ acao, faturaId: qual || sobra!.id, motivo: 'O serviço não foi prestado' })
    // Acting on one of the invoices alone would leave its part of the line without a title. Both
    // actions are refused with the date of the extract, so the user knows which reconciliation to
    // undo first.
    for (const acao of ['cancelar', 'desfazer-baixa'] as const)
      await expect(desfazer(acao)).rejects.toThrow('Desfaça antes a conciliação com o extrato de 10/05/2026')
    await servico.desfazer({ linha: linha(fitid) })
    // Once the line is undone, an invoice chosen by the user can be cancelled. The surplus invoice
    // is skipped, because undoing the line has already cancelled it.
    if (qual) await desfazer('cancelar')
  },
)

// The second queue took the line as settled when it came in. After the undo, the first queue asks
// for it again, and checking the second must not turn its copy to pending as well.
test('desfeita numa fila, a linha que o extrato seguinte também trouxe não se pede duas vezes', async () => {
  await Promise.all([despesa('luz', 40_00), despesa('água', 40_00)])
  const [repetida, nova] = [transacao('1', -40_00), transacao('2', -7_00)]
  const primeira = await importar([repetida])
  const casar = (tituloId: string) =>
    servico.conciliarPar({ linha: primeira.linha('1'), colecao: 'despesas', tituloId })
  await casar('luz')
  const segunda = await importar([repetida, nova])
  await servico.desfazer({ linha: primeira.linha('1') })
  await servico.curar(segunda.lote)
  expect([await primeira.estados(), await segunda.estados()]).toEqual(['pendente', 'conciliada,pendente'])

  await casar('água')
  // The line now pays for a different expense. The check keeps it settled in the second queue and
  // replaces the recorded title, so that an undo from there would reach the right one.
  await servico.curar(segunda.lote)
  const { linhas } = await ler<LoteDaConciliacao>(`conciliacoes_lotes/${segunda.lote.loteId}`)
  expect(linhas[0]).toMatchObject({ estado: 'conciliada', feito: { titulos: [{ id: 'água' }] } })
})

// The invoice of 1,336.30 is received in two lines, 500.00 and 836.00. The last 0.30 is accepted
// as a difference, so the invoice counts as paid although 1,336.00 came in.
test('a linha da casa quita a fatura do evento, inteira ou em parte, e desfazer devolve só o que era dela', async () => {
  const emitida = { numero: 'EV-2026/0001', status: 'emitida', totalCentavos: 1336_30, dataVencimento: DIA }
  const fatura = { ...emitida, clienteId: 'casa', locaisIds: ['casa'], emissor: { id: 'e1' }, competencia: '2026-05' }
  await gravar('eventos_faturas/ev', fatura)
  const { linha, estados } = await importar([transacao('1', 500_00), transacao('2', 836_00), transacao('3', 1336_30)])
  const naFatura = { colecao: 'eventos_faturas', tituloId: 'ev' } as const
  const casar = (fitid: string) => servico.conciliarPar({ linha: linha(fitid), ...naFatura })
  await gravar('clientes/cliente', { nome: 'Cliente' })
  const avulso = { linha: linha('3'), dados: { colecao: 'faturas', clienteId: 'cliente' } } as const
  const aviso = 'Este valor é o da fatura EV-2026/0001. Criar um recebimento contaria o dinheiro duas vezes.'
  await expect(servico.criarTitulo(avulso)).rejects.toThrow(aviso)
  const deOutraCasa = { permissoes: { casasPermitidas: ['outra'] } }
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, deOutraCasa)
  // This user can't see the venue of the invoice. The creation must still be refused, since the
  // money would count twice, but the message may not give the number of the invoice. With
  // mesmoAssim the user takes the decision and the receipt is created.
  const recusa = await servico.criarTitulo(avulso).catch(erro => erro)
  expect(recusa).toBeInstanceOf(RecusaDoJaLancado)
  expect(recusa.message).toMatch(/^Este valor é o de um lançamento dos eventos que o seu acesso não mostra/)
  await servico.criarTitulo({ ...avulso, mesmoAssim: true })
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: {} })
  await servico.desfazer({ linha: linha('3') })
  // As a pair, 500.00 is refused because it doesn't cover the 1,336.30. A partial receipt has to
  // be sent as a set, even with a single title in it.
  await expect(casar('1')).rejects.toThrow('não fecha com ele')
  const escolhidos = [{ lado: 'fatura', colecao: 'eventos_faturas', id: 'ev', descricao: 'ev' }] as const
  await servico.conciliarConjunto({ linha: linha('1'), escolhidos: [...escolhidos] })
  expect(await ler('eventos_faturas/ev')).toMatchObject({ status: 'emitida', valorPagoCentavos: 500_00 })
  await casar('2')
  const recebimentos = [500_00, 836_00].map(valorCentavos => ({ em: DIA, valorCentavos, contaBancariaId: contaId }))
  expect(await ler('eventos_faturas/ev')).toMatchObject({ status: 'paga', pagoEm: DIA, recebimentos })
  const daConta = await banco.buscar<Fatura>(`${RAIZ}/faturas`, { filtros: [['contaBancariaId', '==', contaId]] })
  const noBi = linhasAReceber(daConta, [await ler<FaturaDeEvento>('eventos_faturas/ev')], DIA)
  expect(totalDoModo(noBi, 'recebido', { de: DIA, ate: DIA })).toBe(1336_00)
  expect((await servico.desfazer({ linha: linha('1') })).desfeito).toEqual({ titulos: 1, reverteu: true })
  expect(await ler('eventos_faturas/ev')).toMatchObject({ status: 'emitida', recebimentos: [recebimentos[1]] })
  await servico.desfazer({ linha: linha('2') })
  const { mesesConciliados: _, ...comoAntes } = await ler<MarcasDaConciliacao>('eventos_faturas/ev')
  // Apart from mesesConciliados, which is set aside before comparing, the invoice must equal what
  // was stored at the start, without empty lists or zero amounts left by the undos.
  expect(comoAntes).toEqual({ id: 'ev', ...fatura })

  // Now the invoice was already paid by hand on 8 May. The line only confirms it, so curar finds
  // nothing to reopen and the undo leaves both the payment and its date in place.
  await gravar('eventos_faturas/ev', { ...fatura, status: 'paga', valorPagoCentavos: 1336_30, pagoEm: '2026-05-08' })
  await servico.confirmarBaixas({ linha: linha('3'), baixas: [naFatura] })
  expect([await servico.curar(linha('3')), await estados()]).toEqual([0, 'pendente,pendente,conciliada'])
  await servico.desfazer({ linha: linha('3') })
  expect(await ler('eventos_faturas/ev')).toMatchObject({ status: 'paga', pagoEm: '2026-05-08' })
  // O que entrou por uma fatura que depois se cancelou ainda é o dinheiro da linha.
  const cancelada = { ...fatura, status: 'cancelada', valorPagoCentavos: 500_00, pagoEm: '2026-05-08' }
  await gravar('eventos_faturas/ev', cancelada)
  await servico.confirmarBaixas({ linha: linha('1'), baixas: [naFatura] })
  await servico.desfazer({ linha: linha('1') })
  expect(await ler('eventos_faturas/ev')).toMatchObject(cancelada)
  await gravar('eventos_faturas/ev', { ...fatura, emissor: { id: 'e2' } })
  await expect(casar('3')).rejects.toThrow('é de outra empresa')
})

// Three day rates go out in one file. The third has a discount of 19.07, so 173.35 becomes 154.28,
// and the total of the file is 210.50 + 173.35 + 154.28 = 538.13.
test('o Pix de uma diária se paga pela linha do banco, e desfeito volta a esperar o banco, nunca à fila', async () => {
  const valores = { ana: 210_50, bia: 173_35, rui: 173_35 }
  for (const [id, diariaCentavos] of Object.entries(valores))
    await gravar(`eventos_presencas/${id}`, {
      prestadorNome: id,
      diariaCentavos,
      data: '2026-05-08',
      pagamento: 'em_remessa',
      remessaId: 'r',
    })
  const recibo = { porPresenca: { rui: { brutoCentavos: 173_35, descontoCentavos: 19_07 } } }
  const vinculos = { A: 'ana', B: 'bia', C: 'rui' }
  const daRemessa = { data: DIA, nsa: 7, status: 'gerada', vinculos, presencaIds: Object.keys(valores), recibo }
  const remessa = { ...daRemessa, qtdPagamentos: 3, totalCentavos: 538_13 }
  await gravar('eventos_remessas/r', remessa)
  const presencas = async () =>
    Promise.all(
      Object.keys(valores).map(async id => (await ler<PresencaDeEvento>(`eventos_presencas/${id}`)).pagamento),
    )
  const linhas = [transacao('1', -210_50), transacao('2', -154_28), transacao('3', -173_35), transacao('4', -538_13)]
  // A title here is a Pix inside a file, written as the file id, a tilde and the label of the Pix.
  // With an empty label it means the whole file.
  const pix = (etiqueta: string) => ({ colecao: 'eventos_remessas', tituloId: `r~${etiqueta}` }) as const
  const solta = { contaId, transacao: linhas[0]! }
  await expect(servico.conciliarPar({ linha: solta, ...pix('A') })).rejects.toThrow('extrato guardado')

  const { linha, estados, lote } = await importar(linhas)
  await expect(servico.conciliarPar({ linha: linha('2'), ...pix('B') })).rejects.toThrow('não fecha com ele')
  await expect(servico.criarTitulo({ linha: linha('4'), dados: { colecao: 'despesas' } })).rejects.toThrow(
    'Este valor é o da remessa NSA 7 inteira — 3 Pix de diárias. Criar uma despesa contaria',
  )
  await servico.conciliarPar({ linha: linha('1'), ...pix('A') })
  expect(await presencas()).toEqual(['pago', 'em_remessa', 'em_remessa'])
  await servico.conciliarPar({ linha: linha('2'), ...pix('C') })
  await servico.conciliarPar({ linha: linha('3'), ...pix('B') })
  expect(await ler('eventos_remessas/r')).toMatchObject({ status: 'paga', noExtrato: { C: { em: DIA, contaId } } })
  expect([await servico.curar(lote), await estados()]).toEqual([0, 'conciliada,conciliada,conciliada,pendente'])
  for (const fitid of ['1', '2', '3']) {
    expect((await servico.desfazer({ linha: linha(fitid) })).desfeito).toEqual({ titulos: 1, reverteu: true })
    // After an undo the payment must go back to waiting for the bank. Returning it to 'pendente'
    // would put it in line for another file and the person could be paid twice.
    expect(await presencas()).not.toContain('pendente')
  }
  const comoAntes = async () => {
    const { mesesConciliados: _, ...guardada } = await ler<RemessaDeEvento>('eventos_remessas/r')
    // The file and the three payments must match what was stored at the start, except for
    // mesesConciliados. The same check is used after the separate lines and after the single
    // debit.
    expect([guardada, await presencas()]).toEqual([{ id: 'r', ...remessa }, Array(3).fill('em_remessa')])
  }
  await comoAntes()

  // O banco que debita o arquivo inteiro.
  await servico.conciliarPar({ linha: linha('4'), ...pix('') })
  expect(await presencas()).toEqual(['pago', 'pago', 'pago'])
  expect([await servico.curar(lote), await estados()]).toEqual([0, 'pendente,pendente,pendente,conciliada'])
  expect((await servico.desfazer({ linha: linha('4') })).desfeito).toEqual({ titulos: 1, reverteu: true })
  await comoAntes()

  // Vários Pix da mesma remessa numa linha só, e o retorno que confirma um deles depois.
  const escolhidos = ['A', 'B', 'C'].map(
    um => ({ lado: 'despesa', colecao: 'eventos_remessas', id: `r~${um}`, descricao: um }) as const,
  )
  await servico.conciliarConjunto({ linha: linha('4'), escolhidos })
  const { conciliacao } = await ler<RemessaDeEvento>('eventos_remessas/r')
  const confirmado = { ...conciliacao, A: { ...conciliacao!.A, situacao: 'pago', dataRealISO: DIA } }
  // While the line is settled, the bank's return confirms label A on its own. That payment no
  // longer depends on the line, so undoing it keeps A paid and sends only the other two back to
  // waiting.
  await banco.atualizar(`${RAIZ}/eventos_remessas/r`, { conciliacao: confirmado })
  await servico.desfazer({ linha: linha('4') })
  expect(await presencas()).toEqual(['pago', 'em_remessa', 'em_remessa'])
  await servico.confirmarBaixas({ linha: linha('1'), baixas: [pix('A')] })
  await servico.desfazer({ linha: linha('1') })
  expect(await presencas()).toEqual(['pago', 'em_remessa', 'em_remessa'])
  expect(await ler('eventos_remessas/r')).toMatchObject({ status: 'gerada', conciliacao: { A: { situacao: 'pago' } } })

  // Dada por paga à mão semanas depois, saiu no dia do arquivo.
  await banco.atualizar(`${RAIZ}/eventos_presencas/bia`, { pagamento: 'pago', pagoEm: '2026-06-20T12:00:00Z' })
  // The payment was marked by hand on 20 June, but the money left on the day of the file. The May
  // line must still be accepted as its confirmation, in spite of the 41 days between the two
  // dates.
  await servico.confirmarBaixas({ linha: linha('3'), baixas: [pix('B')] })
})

// The five payments make 1,145.00 and the bank debits 955.00, which is the total without the first
// one, of 190.00. The line has to be recognised both while nobody has said which payment failed
// and after the return says so.
test('o banco debita de uma vez o arquivo, sem o Pix que recusou: a linha é desse arquivo, antes e depois do retorno', async () => {
  const valores = { ana: 190_00, bia: 200_00, rui: 230_00, teo: 250_00, zeca: 275_00 }
  for (const [id, diariaCentavos] of Object.entries(valores)) {
    const diaria = { prestadorNome: id, diariaCentavos, data: '2026-05-08' }
    await gravar(`eventos_presencas/${id}`, { ...diaria, pagamento: 'em_remessa', remessaId: 'lote' })
  }
  const presencaIds = Object.keys(valores)
  const vinculos = Object.fromEntries(presencaIds.map(id => [id.toUpperCase(), id]))
  const remessa = { data: DIA, nsa: 12, status: 'gerada', vinculos, presencaIds, qtdPagamentos: 5 }
  await gravar('eventos_remessas/lote', { ...remessa, totalCentavos: 1_145_00 })
  const pagamentos = async () => {
    const lidas = await Promise.all(presencaIds.map(id => ler<PresencaDeEvento>(`eventos_presencas/${id}`)))
    return lidas.map(({ pagamento }) => pagamento)
  }
  const { linha } = await importar([transacao('1', -955_00)])
  const criar = () => servico.criarTitulo({ linha: linha('1'), dados: { colecao: 'despesas' } })
  const quatro = ['pago', 'pago', 'pago', 'pago']

  // Before the return, the missing payment is deduced from the difference of 190.00. The message
  // names it and asks for the line to be settled with the other four, one by one.
  await expect(criar()).rejects.toThrow(
    'É a remessa NSA 12 inteira — 5 Pix de diárias, menos a de ana: case a linha com elas em',
  )
  const escolhidos = ['BIA', 'RUI', 'TEO', 'ZECA'].map(
    um => ({ lado: 'despesa', colecao: 'eventos_remessas', id: `lote~${um}`, descricao: um }) as const,
  )
  await servico.conciliarConjunto({ linha: linha('1'), escolhidos })
  expect(await pagamentos()).toEqual(['em_remessa', ...quatro])
  await servico.desfazer({ linha: linha('1') })

  const recusado = { situacao: 'rejeitado', motivo: 'Chave inválida', ocorrencias: ['AG'], em: DIA }
  // The return now rejects the first payment, which goes back to the queue. From here on the whole
  // file is worth 955.00, so the empty label is enough to settle the line and there are no longer
  // four titles to choose.
  await banco.atualizar(`${RAIZ}/eventos_remessas/lote`, { conciliacao: { ANA: recusado } })
  await banco.atualizar(`${RAIZ}/eventos_presencas/ana`, { pagamento: 'pendente', remessaId: null })
  await expect(criar()).rejects.toThrow(
    'Este valor é o da remessa NSA 12 — 4 Pix de diárias, sem 1 que não saiu. Criar uma despesa contaria',
  )
  await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'lote~' })
  expect(await pagamentos()).toEqual(['pendente', ...quatro])
  await servico.desfazer({ linha: linha('1') })
  // The undo returns the four to waiting for the bank. The rejected one stays 'pendente', because
  // it was the return and not the line that put it there.
  expect(await pagamentos()).toEqual(['pendente', ...Array(4).fill('em_remessa')])
})

// This bank debits the full 620.00 and later credits the 190.00 it could not pay. The two lines
// belong to the same file: the debit is not a new expense and the credit is not a sale.
test('o banco debita o arquivo inteiro e devolve à parte o Pix que recusou: nem um é despesa nova, nem o outro uma venda', async () => {
  const valores = { ana: 190_00, bia: 200_00, rui: 230_00 }
  for (const [id, diariaCentavos] of Object.entries(valores)) {
    const diaria = { prestadorNome: id, diariaCentavos, data: '2026-05-08' }
    await gravar(`eventos_presencas/${id}`, { ...diaria, pagamento: 'em_remessa', remessaId: 'tres' })
  }
  const presencaIds = Object.keys(valores)
  const vinculos = Object.fromEntries(presencaIds.map(id => [id.toUpperCase(), id]))
  const remessa = { data: DIA, nsa: 13, status: 'gerada', vinculos, presencaIds, qtdPagamentos: 3 }
  await gravar('eventos_remessas/tres', { ...remessa, totalCentavos: 620_00 })
  const pagamentos = async () => {
    const lidas = await Promise.all(presencaIds.map(id => ler<PresencaDeEvento>(`eventos_presencas/${id}`)))
    return lidas.map(({ pagamento }) => pagamento).join()
  }
  const { linha } = await importar([transacao('1', -620_00)])
  // Asks what the books already say about a credit of 190.00 with the given memo, and returns the
  // text of the first notice. undefined means that the credit is not tied to the file.
  const doQueVoltou = async (memo = 'DEVOLUCAO PIX') => {
    const despesas = await banco.transacao(async t =>
      lerPix(t, RAIZ, [await ler<RemessaDeEvento>('eventos_remessas/tres')]),
    )
    const voltou = { data: DIA, valorCentavos: 190_00, memo }
    const cadastrados = quemSeConhece([], [{ id: 'p', nome: 'Papelaria Central' }])
    return jaNosLivros({ faturas: [], despesas, contaId, cadastrados })(voltou).recados[0]?.texto
  }

  // Casada antes de se ler o retorno, ela dá também por paga a que voltou.
  await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'tres~' })
  expect(await pagamentos()).toBe('pago,pago,pago')
  expect(await doQueVoltou()).toContain('desfaça aquela linha e, depois de ler o retorno do banco, case-a outra vez')
  // The amount is the same, but a refunded fee was never a payment to a person, so no notice is
  // expected. The next memo names someone registered, which also rules out a return of the file.
  expect(await doQueVoltou('ESTORNO TARIFA PIX')).toBeUndefined()
  expect(await doQueVoltou('PIX DEVOLVIDO PAPELARIA CENTRAL')).toBeUndefined()
  await servico.desfazer({ linha: linha('1') })

  const recusado = { situacao: 'rejeitado', motivo: 'Chave inválida', ocorrencias: ['AG'], em: DIA }
  await banco.atualizar(`${RAIZ}/eventos_remessas/tres`, { conciliacao: { ANA: recusado } })
  await banco.atualizar(`${RAIZ}/eventos_presencas/ana`, { pagamento: 'pendente', remessaId: null })
  await expect(servico.criarTitulo({ linha: linha('1'), dados: { colecao: 'despesas' } })).rejects.toThrow(
    'Este valor é o da remessa NSA 13 inteira — 3 Pix de diárias, com 1 que o banco devolve. Criar uma despesa contaria',
  )
  const ignore = 'Pode ser o que o banco devolve da remessa NSA 13, que debitou inteira: ignore esta linha.'
  expect(await doQueVoltou()).toBe(ignore)
  // The label '+' settles the full debit while taking the rejected payment as returned: two are
  // marked as paid and the first stays 'pendente'. The credit of 190.00 still gets the advice to
  // be ignored, before and after this step.
  await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'tres~+' })
  expect([await pagamentos(), await doQueVoltou()]).toEqual(['pendente,pago,pago', ignore])
  const voltou = { contaId, transacao: { ...transacao('2', 190_00), memo: 'DEVOLUCAO PIX' } }
  const vender = servico.criarTitulo({ linha: voltou, dados: { colecao: 'faturas', clienteId: 'c' } })
  await expect(vender).rejects.toThrow(ignore)
  await servico.desfazer({ linha: linha('1') })
  expect(await pagamentos()).toBe('pendente,em_remessa,em_remessa')
})

// The file was cancelled in the system but the bank paid it anyway. The day rate is back in the
// queue, with a note of the cancelled file, and would be paid again if the line did not take it
// out.
test('o banco pagou a remessa cancelada: a linha dele tira a diária da fila, e desfeita a devolve a ela', async () => {
  const naFila = { prestadorNome: 'ana', diariaCentavos: 187_31, data: '2026-05-08', pagamento: 'pendente' }
  await gravar('eventos_presencas/leo', { ...naFila, remessaId: null, arquivoCancelado: { remessaId: 'rc', nsa: 8 } })
  const remessa = { data: DIA, nsa: 8, status: 'cancelada', vinculos: { A: 'leo' }, presencaIds: ['leo'] }
  await gravar('eventos_remessas/rc', remessa)
  const { linha } = await importar([transacao('1', -187_31)])
  await expect(servico.criarTitulo({ linha: linha('1'), dados: { colecao: 'despesas' } })).rejects.toThrow(
    'Este valor é o da diária de ana — remessa NSA 8, cancelada. Criar uma despesa contaria o dinheiro duas vezes.',
  )
  const presenca = async () => {
    const { pagamento, remessaId } = await ler<PresencaDeEvento>('eventos_presencas/leo')
    return [pagamento, remessaId]
  }
  await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'rc~A' })
  expect(await presenca()).toEqual(['pago', 'rc'])
  await servico.desfazer({ linha: linha('1') })
  expect(await presenca()).toEqual(['pendente', null])
  expect(await ler('eventos_remessas/rc')).toMatchObject({ status: 'cancelada' })
  // Entretanto, o retorno disse que foi por outra que ela recebeu.
  await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'rc~A' })
  // While the line is settled, the return says that an earlier file had paid this person. Undoing
  // must then leave the payment as made by that file, and not send it back to the queue.
  await banco.atualizar(`${RAIZ}/eventos_presencas/leo`, { remessaQueJaPagou: 'antes' })
  await servico.desfazer({ linha: linha('1') })
  expect(await presenca()).toEqual(['pago', 'antes'])

  // A linha diz o que o retorno diria: corrigida depois, saiu pelo valor de antes; ou já tinha saído por outra.
  await gravar('eventos_remessas/rd', { ...remessa, nsa: 9, status: 'gerada', diariasCentavos: [187_31] })
  // Writes the day rate in a given state, settles the line against the new file, undoes it and
  // returns the notices. The undo lets the same bank line serve for each case.
  const pelaLinha = async (diaria: object) => {
    await gravar('eventos_presencas/leo', { ...naFila, pagamento: 'em_remessa', remessaId: 'rd', ...diaria })
    const { avisos } = await servico.conciliarPar({ linha: linha('1'), colecao: 'eventos_remessas', tituloId: 'rd~A' })
    await servico.desfazer({ linha: linha('1') })
    return avisos
  }
  expect(await pelaLinha({})).toEqual([])
  expect(await pelaLinha({ remessaQueJaPagou: 'rc' })).toEqual([expect.stringMatching(/^ana: recebeu duas vezes/)])
  await banco.atualizar(`${RAIZ}/eventos_remessas/rd`, { status: 'cancelada' })
  const daCancelada = { pagamento: 'pendente', remessaId: null, arquivoCancelado: { remessaId: 'rd', nsa: 9 } }
  // The line paid 187.31 and the day rate was later corrected to 200.00. The notice gives both
  // figures so that the difference of 12.69 can be settled with the person.
  expect(await pelaLinha({ ...daCancelada, diariaCentavos: 200_00 })).toEqual([
    expect.stringMatching(/^ana: .*corrigida para R\$\s200,00.*de R\$\s187,31\. Acerte a diferença com a pessoa/),
  ])
  // Removes the second file, which has the same amount, so that the next refusal can only refer to
  // the cancelled NSA 8.
  await banco.apagar(`${RAIZ}/eventos_remessas/rd`)

  // Quem disse que ele não a pagou mandou-a de novo: a segunda saída diz a quem se pagou a mais.
  await gravar('eventos_presencas/leo', { ...naFila, pagamento: 'pago', remessaId: 'outra' })
  // The person was paid by another file after the cancelled one had already gone out. Creating an
  // expense would hide the double payment, so the refusal asks for the 187.31 to be returned.
  await expect(servico.criarTitulo({ linha: linha('1'), dados: { colecao: 'despesas' } })).rejects.toThrow(
    /^Diária de ana — remessa NSA 8, cancelada: .*recebeu duas vezes.* devolução de R\$\s187,31/,
  )
})

// Three lines have the same amount of 161.00. The first names the person, the second only falls
// near the night, and the third comes 31 days after it instead of 20. The first two are refused
// with different messages, and the third may become an ordinary expense.
test('a diária paga pelo celular: a linha dela tira-a da fila, e desfeita a devolve; outra despesa não se cria', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('eventos/noite', { localNome: 'Arena', data: '2026-04-20', status: 'Encerrado' })
  const naFila = { eventoId: 'noite', localId: 'l', data: '2026-04-20', pagamento: 'pendente', diariaCentavos: 161_00 }
  await gravar('eventos_presencas/zeca', { ...naFila, prestadorId: 'zeca', prestadorNome: 'Zeca Prado' })
  const daLinha = (fitid: string, memo: string, data = DIA) => ({ ...transacao(fitid, -161_00, data), memo })
  const linhas = [daLinha('1', 'PIX ENVIADO ZECA PRADO'), daLinha('2', 'COMPRA'), daLinha('3', 'COMPRA', '2026-05-21')]
  const { linha } = await importar(linhas, '2026-05-21')
  const criar = (fitid: string) => servico.criarTitulo({ linha: linha(fitid), dados: { colecao: 'despesas' } })
  await expect(criar('1')).rejects.toThrow('Este valor é o da diária de Zeca Prado, por pagar.')
  await expect(criar('2')).rejects.toThrow('Há uma conta por pagar de valor parecido: Diária de Zeca Prado, por pagar')
  await criar('3')

  const presenca = async () => {
    const { pagamento, remessaId } = await ler<PresencaDeEvento>('eventos_presencas/zeca')
    return [pagamento, remessaId]
  }
  const remessas = () =>
    banco.buscar<RemessaDeEvento>(`${RAIZ}/eventos_remessas`, { filtros: [['semArquivo', '==', true]] })
  const casar = (fitid: string) =>
    servico.conciliarPar({ linha: linha(fitid), colecao: 'eventos_remessas', tituloId: 'por-pagar~zeca' })
  // Settling creates a paid file without any bank file behind it, and undoing removes it. The
  // second round proves that the first left nothing that would prevent paying the same day rate
  // again.
  for (const _ of ['uma vez', 'e outra']) {
    await casar('1')
    const [paga] = await remessas()
    expect(paga).toMatchObject({ data: DIA, status: 'paga', totalCentavos: 161_00, cnpjPagador: '11222333000181' })
    expect(await presenca()).toEqual(['pago', paga!.id])
    // Once paid, the day rate no longer exists under 'por-pagar', so the other line of 161.00
    // can't pay it a second time.
    await expect(casar('2')).rejects.toThrow('não existe mais')
    expect((await servico.desfazer({ linha: linha('1') })).desfeito).toEqual({ titulos: 1, reverteu: true })
    expect([await presenca(), await remessas()]).toEqual([['pendente', null], []])
  }

  // Duas noites num Pix só.
  await gravar('eventos/outra', { localNome: 'Arena', data: '2026-04-27', status: 'Encerrado' })
  const outraNoite = { ...naFila, eventoId: 'outra', data: '2026-04-27', diariaCentavos: 90_00 }
  await gravar('eventos_presencas/zeca2', { ...outraNoite, prestadorId: 'zeca', prestadorNome: 'Zeca Prado' })
  const asDuas = (await importar([{ ...daLinha('4', 'PIX ENVIADO ZECA PRADO'), valorCentavos: -251_00 }])).linha('4')
  await expect(servico.criarTitulo({ linha: asDuas, dados: { colecao: 'despesas' } })).rejects.toThrow(
    'Somam este valor as diárias de Zeca Prado por pagar, de 20/04 e 27/04',
  )
  const escolhidos = ['zeca', 'zeca2'].map(
    um => ({ lado: 'despesa', colecao: 'eventos_remessas', id: `por-pagar~${um}`, descricao: um }) as const,
  )
  await servico.conciliarConjunto({ linha: asDuas, escolhidos })
  // sort without a comparator orders numbers as text, so 16100 comes before 9000. The expected
  // list follows that order and not the size of the amounts. Each night gets a file of its own,
  // although one Pix of 251.00 paid for both.
  expect((await remessas()).map(um => um.totalCentavos).sort()).toEqual([161_00, 90_00])
  expect((await servico.desfazer({ linha: asDuas })).desfeito).toEqual({ titulos: 2, reverteu: true })
  expect([await presenca(), await remessas()]).toEqual([['pendente', null], []])

  // Dada por paga por fora antes de o extrato chegar, a linha só a confirma, ainda que se tenha dito que foi outra empresa.
  await gravar('empresas/e2', { nome: 'Beta', cnpj: '11444777000161' })
  const porFora = {
    cnpjPagador: '11444777000161',
    semArquivo: true,
    nsa: 0,
    data: '2026-05-08',
    status: 'paga',
    vinculos: { zeca: 'zeca' },
  }
  await gravar('eventos_remessas/fora', { ...porFora, presencaIds: ['zeca'] })
  await banco.atualizar(`${RAIZ}/eventos_presencas/zeca`, { pagamento: 'pago', remessaId: 'fora' })
  await expect(criar('1')).rejects.toThrow('Este valor é o da diária de Zeca Prado, paga por fora.')
  const baixas = [{ colecao: 'eventos_remessas', tituloId: 'fora~zeca' } as const]
  await servico.confirmarBaixas({ linha: linha('1'), baixas })
  // The day rate was already marked as paid outside the system, so the line only confirmed it. The
  // undo reports that nothing was reverted, and the payment keeps its file.
  expect((await servico.desfazer({ linha: linha('1') })).desfeito).toEqual({ titulos: 1, reverteu: false })
  expect(await presenca()).toEqual(['pago', 'fora'])
})

// The nights are paid one at a time, but the INSS ceiling applies to the month. Each forecast has
// to take account of the other nights of the same person, or the last one would lose more than the
// ceiling allows.
test('noites da mesma pessoa pagas à mão pela planilha de cada uma: no mês ela não paga INSS acima do teto, e cada linha acha a diária', async () => {
  await banco.mesclar(RAIZ, { centralContador: { acesso: true } })
  await gravar(`config/${CONFIG_DO_RECIBO}`, { ligada: true })
  const noites = { g1: 210_50, g0: 5_000_00, g2: 210_50, g3: 8_000_00, g4: 300_00 }
  // The night g0 belongs to a cancelled event. Its 5,000.00 is stored like the others, but must
  // not use up any of the ceiling, so it is left out of the payments.
  const ids = Object.keys(noites).filter(id => id !== 'g0')
  for (const [i, [id, diariaCentavos]] of Object.entries(noites).entries()) {
    const data = `2026-04-0${i + 1}`
    await gravar(`eventos/${id}`, { localNome: 'Arena', data, status: id === 'g0' ? 'Cancelado' : 'Encerrado' })
    const naFila = { eventoId: id, localId: 'l', data, pagamento: 'pendente', diariaCentavos }
    await gravar(`eventos_presencas/${id}`, { ...naFila, prestadorId: 'gil', prestadorNome: 'Gil Reis' })
  }
  const liquidos = async (presencaIds: string[]) => {
    const recibo = await preverRecibo(presencaIds)
    return presencaIds.map(id => recibo!.porPresenca[id]!.liquidoCentavos)
  }
  const naPlanilha = (await Promise.all(ids.map(id => liquidos([id])))).flat()
  // O teto de 2026 desconta 932,31 no mês.
  const valores = [187_34, 187_34, 7_120_00, 294_01]
  // The discounts are 23.16, 23.16, 880.00 and 5.99, which add up to 932.31. Without the ceiling
  // the last night would lose 33.00. The figures must be the same whether each night is forecast
  // alone or all four together.
  expect([naPlanilha, await liquidos(ids)]).toEqual([valores, valores])
  // The bank lines carry exactly those net amounts. They are settled from the last night to the
  // first, so a night must not change its amount because another was paid before it.
  const { linha, estados } = await importar(ids.map((id, i) => transacao(id, -valores[i]!, '2026-04-08')))
  for (const id of ids.toReversed())
    await servico.conciliarPar({ linha: linha(id), colecao: 'eventos_remessas', tituloId: `por-pagar~${id}` })
  expect(await estados()).toBe('conciliada,conciliada,conciliada,conciliada')
  // The receipt setting is outside what beforeEach resets, so it is turned off here. Left on, it
  // would discount INSS from the day rate of the next test, which expects the full 150.00.
  await gravar(`config/${CONFIG_DO_RECIBO}`, { ligada: false })
})

// The same payment can appear as an event title and as an expense created from the bank line. The
// creation is refused first, and the report is then built from both sources together to prove that
// it counts once.
test('a diária de 150,00 paga pelo celular conta uma vez em salários, e nada mais se deve a quem a recebeu', async () => {
  await gravar('eventos/junho', { localNome: 'Arena', data: '2026-06-10', status: 'Encerrado' })
  const naFila = { eventoId: 'junho', localId: 'l', data: '2026-06-10', pagamento: 'pendente', diariaCentavos: 150_00 }
  await gravar('eventos_presencas/teo', { ...naFila, prestadorId: 'teo', prestadorNome: 'Teo Prado' })
  const pix = { ...transacao('teo', -150_00, '2026-06-12'), memo: 'PIX ENVIADO TEO PRADO' }
  const linha = (await importar([pix], '2026-06-12')).linha('teo')
  const criar = servico.criarTitulo({ linha, dados: { colecao: 'despesas', categoriaId: 'cus-salario' } })
  await expect(criar).rejects.toThrow('Este valor é o da diária de Teo Prado, por pagar.')
  await servico.conciliarPar({ linha, colecao: 'eventos_remessas', tituloId: 'por-pagar~teo' })
  const mes = '2026-06'
  const dosEventos = await lerTitulosDosEventos(banco, lerOrgIdAtual(), { de: mes, ate: mes }, '2026-06-12')
  const lancadas = await banco.buscar<Despesa>(`${RAIZ}/despesas`)
  const despesas = [...lancadas.filter(um => um.dataCompetencia?.startsWith(mes)), ...dosEventos.despesas]
  const { custosPorCategoria } = montarDre({ faturas: [], despesas, de: mes, ate: mes })
  // One entry of 150.00 in a single category. A second entry would mean that the payment came in
  // both through the events and through the ordinary expenses.
  expect(custosPorCategoria).toMatchObject([{ nome: 'Salários e adicionais', valorCentavos: 150_00, lancamentos: 1 }])
  expect(dosEventos.despesas.map(saldoAPagar)).toEqual([0])
})

// The account belongs to e1 and the expense to e2. A user limited to e1 fails on the expense, one
// limited to e2 fails on the account, and the third sees both but can't edit.
test('só concilia o financeiro que edita, nas contas e nos títulos das empresas dele', async () => {
  await Promise.all([
    gravar('empresas/e1', {}),
    gravar('empresas/e2', {}),
    despesa('alheia', 1_00, { empresaId: 'e2' }),
  ])
  const { linha } = await importar([transacao('1', -1_00)])
  // Consent between companies is given from the start, so the refusals below come from the user's
  // access and not from the missing confirmation.
  const pedido = { linha: linha('1'), colecao: 'despesas', tituloId: 'alheia', entreEmpresas: true } as const
  for (const permissoes of [
    { empresasPermitidas: ['e1'] },
    { empresasPermitidas: ['e2'] },
    { acoes: { editar: false } },
  ]) {
    await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes })
    await entrarNoTeste(servidor, 'Financeiro')
    await expect(servico.conciliarPar(pedido)).rejects.toThrow('Seu acesso não')
  }
  const deOutra = { status: 'emitida', totalCentavos: 1_00, dataVencimento: DIA, emissor: { id: 'e2' } }
  await gravar('eventos_faturas/alheia', deOutra)
  // The line has no account, so there is no account whose company could stop the user. The company
  // that issued the event invoice must be enough to refuse.
  const semConta = { linha: { contaId: null, transacao: transacao('1', 1_00) }, tituloId: 'alheia' } as const
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(servico.conciliarPar({ ...semConta, colecao: 'eventos_faturas' })).rejects.toThrow('Seu acesso não')
  await gravar('contratos/de-e2', { empresaId: 'e2' })
  await gravar('postos/de-e2', { contratoId: 'de-e2' })
  await gravar('contas_financeiras/do-grupo', { apelido: 'Do grupo' })
  const criar = (empresaId?: string) =>
    servico.criarTitulo({
      linha: { contaId: 'do-grupo', transacao: transacao('1', -1_00) },
      dados: { colecao: 'despesas', postoId: 'de-e2', empresaId },
      mesmoAssim: true,
    })
  // The account has no company and the request names none, so the company comes from the post,
  // through its contract, and it is e2. When the request names e1, which the user can reach, the
  // expense is created.
  await expect(criar()).rejects.toThrow('O posto é de uma empresa que o seu acesso não alcança.')
  await criar('e1')
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { modulos: ['faturas'] } })
  // Financeiro now has only the invoices module, and RH is tried with its own access. Neither may
  // reconcile, even with a request that is otherwise complete.
  for (const semATela of ['Financeiro', 'RH'] as const) {
    await entrarNoTeste(servidor, semATela)
    await expect(servico.conciliarPar(pedido)).rejects.toThrow('Seu acesso não permite')
  }
  // After all the refused attempts the expense must still be pending, which shows that none of
  // them wrote anything before failing.
  expect((await ler<Despesa>('despesas/alheia')).status).toBe('Pendente')
})
