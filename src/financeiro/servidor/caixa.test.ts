/*
 * Runs the money movements against a test server and checks the balance each leaves: transfers
 * between accounts, cash tills, and bills or invoices settled through them. Most tests open a till
 * of their own, but all share one organization. Bank accounts b1 and b2, till c0 from the first
 * test, and the signed-in person carry over, so the last tests depend on the earlier ones and on
 * their order.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { MovimentoDeCaixa } from '../caixa/tipos'
import type { ContaFinanceira, Transferencia } from '../contas/tipos'
import { pontosDeSaldo, saldosDasContas } from '../demonstrativos/saldos/saldosDasContas'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const dia = hoje()
// Closes the books up to March 2020, which is what refuses the transfer dated 2020-03-31 below.
await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2020-03' })
// The two accounts belong to different companies, so a transfer between them needs the extra
// confirmation.
for (const [id, empresaId] of Object.entries({ b1: 'e1', b2: 'e2' }))
  await banco.gravar(`${RAIZ}/contas_financeiras/${id}`, {
    apelido: id,
    empresaId,
    saldo: { valorCentavos: 1000_00, em: dia, origem: 'ofx' },
  })

const gravar = noServidor<typeof import('./gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')
const transferir = noServidor<typeof import('./transferirEntreContas.funcao')>('transferirEntreContas')
const acaoDaFatura = noServidor<typeof import('@/faturamento/servidor/acaoDaFatura.funcao')>('acaoDaFatura')
const saldoDe = async (id: string) =>
  (await banco.ler<ContaFinanceira>(`${RAIZ}/contas_financeiras/${id}`))?.saldo?.valorCentavos
const ASSINADO = { dia, responsavel: 'Zé da portaria', motivo: 'Café' }

/**
 * Creates a till of company e1, opens it with 100_00 and returns a function that posts further
 * movements to it. Later balances in the tests start from that amount. An earlier opening day can
 * be given for tests that need movements before today.
 */
async function abrirCaixa(contaId: string, abertoEm = dia) {
  await banco.gravar(`${RAIZ}/contas_financeiras/${contaId}`, { apelido: contaId, tipo: 'caixinha', empresaId: 'e1' })
  const lancar = (movimento: Parameters<typeof gravar>[0]['movimento']) => gravar({ contaId, movimento })
  await lancar({ ...ASSINADO, dia: abertoEm, tipo: 'abertura', valorCentavos: 100_00 })
  return lancar
}

test('a transferência move os dois saldos uma vez só, e não passa por caixa nem por cima da política', async () => {
  await abrirCaixa('c0')
  const pedido = { deContaId: 'b1', paraContaId: 'b2', valorCentavos: 300_00, em: dia, confirmouEntreEmpresas: true }
  await expect(transferir({ ...pedido, confirmouEntreEmpresas: false })).rejects.toThrow('Entendi')
  await expect(transferir({ ...pedido, paraContaId: 'c0' })).rejects.toThrow('sangria')
  await expect(transferir({ ...pedido, valorCentavos: -1 })).rejects.toThrow('maior que zero')
  await expect(transferir({ ...pedido, em: '2020-03-31' })).rejects.toThrow('FECHADA')
  // Sent twice with the same key, as a retry would be. The balances below show 300_00 moved once,
  // and the list of transfers has one entry.
  for (const _ of [1, 2]) await transferir({ ...pedido, chave: 'uma' })
  expect([await saldoDe('b1'), await saldoDe('b2')]).toEqual([700_00, 1300_00])
  expect(await banco.buscar(`${RAIZ}/transferencias`)).toMatchObject([{ empresaId: 'e1', empresaParaId: 'e2' }])
})

// The till holds 100_00 and each payment asks for 60_00, so both cannot fit. Whichever comes
// second must see the 40_00 left and fail, even when they are sent together.
test('dois pagamentos do mesmo dinheiro: só um sai, e vira conta paga', async () => {
  const lancar = await abrirCaixa('c1')
  const pagar = () => lancar({ ...ASSINADO, tipo: 'pagamento', valorCentavos: 60_00, categoriaId: 'copa' })
  const feitos = await Promise.allSettled([pagar(), pagar()])
  expect(feitos.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(await saldoDe('c1')).toBe(40_00)
  // The list matches only if it has exactly one bill, so the failed payment must not have left one
  // behind.
  expect(await banco.buscar(`${RAIZ}/despesas`)).toMatchObject([
    { status: 'Pago', valorPagoCentavos: 60_00, ultimoPagamentoEm: dia, contaBancariaId: 'c1', empresaId: 'e1' },
  ])
  await expect(lancar({ ...ASSINADO, tipo: 'abertura', valorCentavos: 0, dia: somarDias(dia, -1) })).rejects.toThrow(
    'não se reabre',
  )
  // Money taken from a till may not go into another till, and c0 is one.
  await expect(lancar({ ...ASSINADO, tipo: 'sangria', valorCentavos: 1, contraContaId: 'c0' })).rejects.toThrow(
    'outro caixa',
  )
})

// The opening amount was counted today, so a payment dated yesterday had already left the drawer.
// It must not be subtracted from the 100_00, nor added back when undone.
test('o pagamento de antes da abertura não saiu da gaveta contada, e o estorno não o põe nela', async () => {
  const lancar = await abrirCaixa('c5')
  const ontem = somarDias(dia, -1)
  await lancar({ ...ASSINADO, dia: ontem, tipo: 'pagamento', valorCentavos: 60_00, categoriaId: 'copa' })
  expect(await saldoDe('c5')).toBe(100_00)
  // The bill was created by the payment itself, so it is found by its payment day; the earlier
  // test paid its own today.
  const [paga] = await banco.buscar<Despesa>(`${RAIZ}/despesas`, { filtros: [['ultimoPagamentoEm', '==', ontem]] })
  const despesaAcao = noServidor<typeof import('./despesaAcao.funcao')>('despesaAcao')
  await despesaAcao({ acao: 'estornar', despesaId: paga!.id, motivo: 'Dia errado' })
  expect(await saldoDe('c5')).toBe(100_00)
  expect((await banco.ler<Despesa>(`${RAIZ}/despesas/${paga!.id}`))?.status).toBe('Pendente')
})

// The till opens yesterday with 100_00 and is counted today at 98_00. A payment dated today brings
// no warning, but one dated yesterday may be the very 2_00 that was missing, so the person is told
// to count again.
test('o que se lança, ou se paga, num dia anterior à contagem pode já faltar nela: diz-se', async () => {
  const ontem = somarDias(dia, -1)
  const lancar = await abrirCaixa('c6', ontem)
  await lancar({ tipo: 'contagem', contadoCentavos: 98_00, responsavel: 'Zé', motivo: 'Faltam' })
  const vale = { ...ASSINADO, tipo: 'pagamento', valorCentavos: 2_00, categoriaId: 'copa', centroCustoId: 's' } as const
  expect((await lancar(vale)).avisos).toEqual([])
  const avisa = [expect.stringContaining('Conte-o de novo')]
  expect((await lancar({ ...vale, dia: ontem })).avisos).toEqual(avisa)
  await banco.gravar(`${RAIZ}/despesas/gas`, { status: 'Pendente', valorCentavos: 2_00, dataVencimento: dia })
  const despesaAcao = noServidor<typeof import('./despesaAcao.funcao')>('despesaAcao')
  // The same warning must come when an existing bill is paid from the till, which goes through
  // another function.
  const paga = { despesaId: 'gas', em: ontem, valorCentavos: 2_00, saldoVistoCentavos: 2_00, contaBancariaId: 'c6' }
  expect((await despesaAcao({ acao: 'pagar', ...paga })).avisos).toEqual(avisa)
})

test('a fatura recebida pelo caixa entra na gaveta, e sai com o estorno', async () => {
  await abrirCaixa('c2')
  await banco.gravar(`${RAIZ}/faturas/f`, {
    status: 'Emitida',
    numero: '1',
    valorCentavos: 50_00,
    empresaId: 'e1',
    dataVencimento: dia,
  })
  // Receives and undoes twice, each time with a new key, so the second receipt counts as a new one
  // and not as a retry of the first. The till must go from 100_00 to 150_00 and back both times.
  for (const chave of ['a', 'b']) {
    await acaoDaFatura({
      acao: 'receber',
      faturaId: 'f',
      chave,
      em: dia,
      valorCentavos: 50_00,
      saldoVistoCentavos: 50_00,
      contaBancariaId: 'c2',
    })
    expect(await saldoDe('c2')).toBe(150_00)
    await acaoDaFatura({ acao: 'desfazer-baixa', faturaId: 'f', motivo: 'Fatura errada' })
    expect(await saldoDe('c2')).toBe(100_00)
  }
})

// Two invoices of 50_00 are settled with 82_00, of which 2_00 are charges, and the till goes to
// 182_00. Undoing g2 takes out 30_00, its own share. The 52_00 that stay are g1's 50_00 and the
// charges.
test('a cobrança agrupada põe na gaveta a parte de cada fatura, com os juros', async () => {
  await abrirCaixa('c4')
  const faturaIds = ['g1', 'g2']
  const emitida = { status: 'Emitida', valorCentavos: 50_00, empresaId: 'e1', dataVencimento: dia }
  for (const id of faturaIds) await banco.gravar(`${RAIZ}/faturas/${id}`, { ...emitida, numero: id })
  const faturas = faturaIds.map(faturaId => ({
    faturaId,
    numero: faturaId,
    vencimentoOriginal: dia,
    pagoAntesCentavos: 0,
  }))
  await banco.gravar(`${RAIZ}/cobrancas_agrupadas/g`, {
    status: 'ativa',
    empresaId: 'e1',
    vencimento: dia,
    faturaIds,
    faturas,
  })
  await acaoDaFatura({
    acao: 'receber-cobranca',
    cobrancaId: 'g',
    chave: 'g',
    em: dia,
    contaBancariaId: 'c4',
    valorCentavos: 82_00,
    encargosCentavos: 2_00,
    saldoVistoCentavos: 100_00,
  })
  expect(await saldoDe('c4')).toBe(182_00)
  await acaoDaFatura({ acao: 'desfazer-baixa', faturaId: 'g2', motivo: 'Fatura errada' })
  expect(await saldoDe('c4')).toBe(152_00)
})

// Uses till c0 from the first test. An imported row marked as already paid would otherwise take
// money from the drawer without a till movement.
test('a linha importada como paga não passa por um caixa', async () => {
  const despesaGravar = noServidor<typeof import('./despesaGravar.funcao')>('despesaGravar')
  const campos = { descricao: 'Café', valorCentavos: 1_00, dataVencimento: dia }
  await expect(
    despesaGravar({ operacoes: [{ op: 'criar', id: 'i', campos, jaPaga: { em: dia, contaBancariaId: 'c0' } }] }),
  ).rejects.toThrow('não passa por um caixa')
})

// The balance of 1000_00 is five days old. The payment made on that same day is already in it;
// yesterday's is not. So the transfer of 100_00 must leave 1000_00 - 300_00 - 100_00 = 600_00.
test('a transferência não esquece o que a conta pagou depois do último saldo', async () => {
  const antes = somarDias(dia, -5)
  const ontem = somarDias(dia, -1)
  await banco.gravar(`${RAIZ}/contas_financeiras/b3`, {
    apelido: 'b3',
    empresaId: 'e1',
    saldo: { valorCentavos: 1000_00, em: antes, origem: 'ofx' },
  })
  await banco.gravar(`${RAIZ}/despesas/aluguel`, {
    status: 'Pendente',
    valorCentavos: 900_00,
    ultimoPagamentoEm: ontem,
    pagamentos: [antes, ontem].map(em => ({ em, valorCentavos: 300_00, contaBancariaId: 'b3' })),
  })
  await transferir({ deContaId: 'b3', paraContaId: 'b1', valorCentavos: 100_00, em: dia })
  expect(await saldoDe('b3')).toBe(600_00)

  // Nem o que só se lança depois dela, com a data de hoje ou de antes.
  await banco.mesclar(`${RAIZ}/despesas/aluguel`, {
    pagamentos: [antes, ontem, ontem, dia].map(em => ({ em, valorCentavos: 300_00, contaBancariaId: 'b3' })),
    ultimoPagamentoEm: dia,
  })
  // Two more payments of 300_00 were recorded after the first transfer, one of them dated before
  // it. From 600_00, they and this transfer of 50_00 give -50_00, so the balance may go below
  // zero.
  await transferir({ deContaId: 'b3', paraContaId: 'b1', valorCentavos: 50_00, em: ontem })
  expect(await saldoDe('b3')).toBe(-50_00)
  const registros = { contas: await banco.buscar<ContaFinanceira>(`${RAIZ}/contas_financeiras`), faturas: [] }
  const saldoEm = saldosDasContas({
    ...registros,
    pontos: pontosDeSaldo(registros.contas, []),
    despesas: await banco.buscar<Despesa>(`${RAIZ}/despesas`),
    transferencias: await banco.buscar<Transferencia>(`${RAIZ}/transferencias`),
  })
  // The balance worked out for the statements from the records must agree with the one stored in
  // the account.
  expect(saldoEm('b3', dia)).toBe(-50_00)
})

test('só a última contagem se aprova, e não por quem a lançou', async () => {
  const lancar = await abrirCaixa('c3')
  for (const _ of [1, 2]) await lancar({ ...ASSINADO, tipo: 'contagem', contadoCentavos: 90_00 })
  const contagens = await banco.buscar<MovimentoDeCaixa>(`${RAIZ}/caixa_movimentos`, {
    filtros: [
      ['contaId', '==', 'c3'],
      ['tipo', '==', 'contagem'],
    ],
  })
  // Puts the older count at index 0 and the newer at 1; the steps below rely on that order.
  contagens.sort((a, b) => a.em.localeCompare(b.em))
  const aprovar = (qual: number) => lancar({ tipo: 'aprovacao', refId: contagens[qual]!.id })
  // The person signed in made both counts, so even the latest is refused until someone else
  // approves it.
  await expect(aprovar(1)).rejects.toThrow('Quem lançou não aprova')
  await entrarNoTeste(servidor, 'Admin')
  // The second count replaced this one, so it can no longer be approved, not even by another
  // person.
  await expect(aprovar(0)).rejects.toThrow('Substituída')
  await aprovar(1)
  expect(await saldoDe('c3')).toBe(90_00)
})

test('quem cuida de uma empresa não mexe no dinheiro de outra', async () => {
  // The limit is stored first and the person signs in again after it, since the previous test left
  // Admin signed in. Till c0 still belongs to e1 at this point, outside the limit.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e2'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(
    gravar({ contaId: 'c0', movimento: { ...ASSINADO, tipo: 'recebimento', valorCentavos: 1 } }),
  ).rejects.toThrow('não alcança')
  // Reaching the receiving account is not enough: b1 belongs to e1.
  await expect(transferir({ deContaId: 'b1', paraContaId: 'b2', valorCentavos: 1, em: dia })).rejects.toThrow(
    'não alcança',
  )
})

// Relies on the limit to e2 set by the previous test, and on the transfer and the till opening
// made in the first one.
test('mas vê a transferência que recebeu, e a história do caixa que passou a ser dela', async () => {
  await banco.mesclar(`${RAIZ}/contas_financeiras/c0`, { empresaId: 'e2' })
  await entrarNoTeste(servidor, 'Financeiro')
  const ator = { permissoes: { empresasPermitidas: ['e2'] } } as Ator
  // Reads with the filters that the person's limits call for. Without them the whole read is
  // refused, as the next check shows, instead of returning just the permitted part.
  const ler = (colecao: 'transferencias' | 'caixa_movimentos') =>
    lerUmaVez(colecao, ...limitesDaPessoa(colecao, ator).map(filtro => onde(...filtro)))
  await expect(lerUmaVez('transferencias')).rejects.toThrow()
  // The transfers from b3 to b1 stay within e1 and must not appear; this one is visible through
  // its receiving side.
  expect(await ler('transferencias')).toMatchObject([{ deContaId: 'b1', paraContaId: 'b2' }])
  // The opening was posted while the till belonged to e1, and it must follow the till to its new
  // company.
  expect(await ler('caixa_movimentos')).toMatchObject([{ contaId: 'c0', tipo: 'abertura' }])
})
