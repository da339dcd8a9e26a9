/*
 * Follows one underpaid bank transfer through billing, statement matching, commissions and the
 * accountant's lines. The two cases share the house opened at module level and differ in the
 * functions that enter the money: matching a statement line, or receiving invoice by invoice.
 * Between the two payments the test checks that the open balance is treated as a debt, being
 * charged, suggested for the incoming line and refused as a new invoice. oMes gathers a month's
 * figures from all those modules, so November can be compared before and after January's money
 * arrives.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { somaDe } from '@/data/empresa/somaDe'
import { planoDaRegua } from '@/faturamento/cobrar/planoDaRegua'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { comSaldoParaCliente, linhasDaFatura } from '@/faturamento/papeis/faturaParaCliente'
import type { Fatura } from '@/faturamento/tipos'
import { novaLinhaDoExtrato } from '@/financeiro/conciliacao/casar/linha'
import { RecusaDoJaLancado } from '@/financeiro/conciliacao/casar/recusa'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { porDocumento } from '@/financeiro/conciliacao/linhas/donoDoDocumento'
import { montarLinhasNaTela } from '@/financeiro/conciliacao/linhas/montarLinhasNaTela'
import { linhasDasBaixas } from '@/financeiro/fechamento/pacote/linhasDosTitulos'
import { historicoDoRecebido, linhasAReceber, recebidoEmParte, totalDoModo } from '@/paineis/resultado/receber'
import { REGRA_PADRAO } from '@/vendas/comissoes/regraEfetiva'
import { abrirCasa } from './paraTestes'

/*
 * Em novembro, uma transferência paga três faturas menos R$ 300,00 que ninguém avisou; em janeiro vem o resto, com R$ 3,00 de juros.
 * Pela linha do banco ou à mão, cada mês fica com o que nele entrou, e o resto não é uma venda nova.
 */

const { banco, raiz, gravar, ler, em } = await abrirCasa('2026-11-12', 'Financeiro')
const comissoesDoMes = noServidor<typeof import('@/vendas/comissoes/servidor/comissoesDoMes.funcao')>('comissoesDoMes')

const CNPJ = '11444777000161'
const cliente = { nome: 'Condomínio Sol', cnpj: CNPJ, email: 'sindico@sol.test' }
await gravar('clientes/sol', cliente)
await gravar('contas_financeiras/conta', { apelido: 'Movimento', empresaId: 'e1' })
const vendido = { propostaOrigemId: 'p', vendedorId: 'ana', vendedorNome: 'Ana' }
await gravar('contratos/c1', { clienteId: 'sol', empresaId: 'e1', vigenciaInicio: '2026-08-01', ...vendido })
/**
 * With base 'recebido' and 10 percent, the commission follows the money that came in and not the
 * invoices issued: 2,700.00 received gives 270.00.
 */
const regra = { ...REGRA_PADRAO, vendedorId: 'ana', vendedorNome: 'Ana', percentualPct: 10, base: 'recebido' }
await gravar('comissoes_regras/ana', regra)

/**
 * Keys are the invoice ids and months of competence, values the due dates. '10' is an integer-like
 * key, so JavaScript lists it before '08' and '09'. TODAS is therefore 10, 08, 09, and the bank
 * case still expects invoice 10, the last to fall due, to be the one left short. The split must
 * not depend on the order of this list.
 */
const MESES = { '08': '2026-09-10', '09': '2026-10-10', '10': '2026-11-10' }
const TODAS = Object.keys(MESES)
/**
 * Amounts are in centavos, so 2_700_00 is R$ 2.700,00. The memo carries the same CNPJ as the
 * client's record, which lets the line be tied to its payer, and using the date as fitid keeps the
 * two transfers distinct.
 */
const pix = (data: string, valorCentavos: number) => ({
  ...{ fitid: data, data, valorCentavos, tipo: 'CREDIT' },
  memo: `PIX RECEBIDO ${CNPJ} CONDOMINIO SOL`,
})
const [TRANSFERENCIA, RESTO] = [pix('2026-11-12', 2_700_00), pix('2027-01-12', 303_00)]
const naConta = (transacao: typeof RESTO) => ({ contaId: 'conta', transacao })
const faturas = () => ler<Fatura>('faturas')

/**
 * Sends any surplus to charges. January's 303.00 against an open balance of 300.00 leaves 3.00
 * there, while November's transfer falls short of the three invoices and leaves no surplus.
 */
const conciliar = (transacao: typeof RESTO, ids: string[]) =>
  servico.conciliarConjunto({
    linha: naConta(transacao),
    escolhidos: ids.map(id => ({ lado: 'fatura', id, descricao: id })),
    destinoDaSobra: 'encargos',
  })
/**
 * The interest is part of valorCentavos, not added to it: 303.00 with 3.00 of interest settles
 * 300.00 of balance. The balance passed in is the one the caller saw before paying, and the key
 * joins invoice and date, so the two receipts of invoice 10 get different keys.
 */
const receber = (faturaId: string, { data, valorCentavos }: typeof RESTO, saldo: number, jurosCentavos = 0) => {
  const dinheiro = { em: data, valorCentavos, jurosCentavos, saldoVistoCentavos: saldo, contaBancariaId: 'conta' }
  return acaoDaFatura({ acao: 'receber', faturaId, chave: `${faturaId}-${data}`, ...dinheiro })
}

/** O que cada sala diz de um mês, em reais: o BI, a comissão de 10% e o pacote do contador. */
async function oMes(mes: string) {
  const todas = await faturas()
  // The reference day is fixed after both payments, so November is read from the same standpoint
  // each time and a changed figure can come only from the data.
  const linhas = linhasAReceber(todas, [], '2027-01-20')
  // November has no day 31, but as ISO text the bound sorts after 2026-11-30 and so takes in the
  // whole month.
  const periodo = { de: `${mes}-01`, ate: `${mes}-31` }
  const baixas = linhasDasBaixas(todas, [], mes, String, String)
  return {
    quitadas: totalDoModo(linhas, 'recebido', periodo) / 100,
    emParte: recebidoEmParte(linhas, periodo) / 100,
    historico: historicoDoRecebido(linhas, '2027-01-20').find(um => um.mes === mes)!.centavos / 100,
    comissao: somaDe((await comissoesDoMes({ mes })).comissoes, um => um.totalCentavos) / 100,
    contador: baixas.map(um => um.Valor_Total).join(' + '),
  }
}

test.each<[string, pagar: () => Promise<unknown>, oResto: () => Promise<unknown>]>([
  ['pela linha do banco', () => conciliar(TRANSFERENCIA, TODAS), () => conciliar(RESTO, ['10'])],
  [
    'à mão',
    async () => {
      // Splits the transfer by hand as 1,000.00 + 1,000.00 + 700.00 = 2,700.00, the shares that
      // the bank case has to reach by itself.
      for (const id of TODAS)
        await receber(id, { ...TRANSFERENCIA, valorCentavos: id === '10' ? 700_00 : 1_000_00 }, 1_000_00)
    },
    () => receber('10', RESTO, 300_00, 3_00),
  ],
])('%s, cada mês fica com o que nele entrou', async (_, pagar, oResto) => {
  em('2026-11-12')
  // The second case reuses the ids 08, 09 and 10 in the same house, so the invoices of the first,
  // with their receipts, have to go before new ones are written.
  for (const { id } of await faturas()) await banco.apagar(`${raiz}/faturas/${id}`)
  for (const [mes, dataVencimento] of Object.entries(MESES)) {
    const daEmissao = { competencia: `2026-${mes}`, dataEmissao: `2026-${mes}-28`, dataVencimento, status: 'Emitida' }
    await gravar(`faturas/${mes}`, {
      ...daEmissao,
      numero: mes,
      clienteId: 'sol',
      empresaId: 'e1',
      contratoId: 'c1',
      valorCentavos: 1_000_00,
    })
  }
  await pagar()
  const emNovembro = {
    quitadas: 2_000,
    emParte: 700,
    historico: 2_700,
    comissao: 270,
    contador: '1000,00 + 1000,00 + 700,00',
  }
  expect(await oMes('2026-11')).toEqual(emNovembro)

  em('2027-01-12')
  const aberta = (await faturas()).find(({ id }) => id === '10')!
  // Two invoices are settled and one is part paid, so the reminder plan must name invoice 10
  // alone, and the client's copy must ask for 300.00 instead of the face value of 1,000.00.
  const cobradas = planoDaRegua({ clientes: [{ id: 'sol', ...cliente }], faturas: await faturas(), hoje: '2027-01-12' })
  expect(cobradas.enviar.map(um => um.faturaId)).toEqual(['10'])
  expect(linhasDaFatura(comSaldoParaCliente(aberta)).at(-1)).toMatchObject({
    rotulo: 'Total a pagar',
    valorCentavos: 300_00,
  })

  // The cast to never switches off type checking for this argument: a field added to the
  // function's input will not be reported here by the compiler.
  const [naTela] = montarLinhasNaTela({
    linhas: [novaLinhaDoExtrato(RESTO)],
    ...{ faturas: await faturas(), despesas: [], contaId: 'conta', de: RESTO.data, ate: RESTO.data },
    ...{ resolvidas: new Map(), funcionarios: new Map(), categorias: new Map(), regras: [], aprendizado: new Map() },
    cadastrados: porDocumento([{ nome: cliente.nome, documento: CNPJ, clienteId: 'sol' }]),
  } as never).linhas
  expect(naTela).toMatchObject({ situacao: 'sugestoes', sugestaoTexto: '1 lançamento parecido: Fatura 10' })
  // The promise is kept without awaiting it so that two assertions can examine the same refusal,
  // its text and its class. In the pattern, \s also accepts the non-breaking space that currency
  // formatting puts after R$.
  const venda = servico.criarTitulo({ linha: naConta(RESTO), dados: { colecao: 'faturas', clienteId: 'sol' } })
  await expect(venda).rejects.toThrow(/Fatura 10, R\$\s300,00, vence em 10\/11\/2026/)
  await expect(venda).rejects.toBeInstanceOf(RecusaDoJaLancado)

  await oResto()
  // Settling invoice 10 must not move its first 700.00: November still shows it as received in
  // part, although the invoice is now fully paid.
  expect(await oMes('2026-11')).toEqual(emNovembro)
  // The month takes in the full 303.00, but the commission is 10 percent of the 300.00 of
  // principal. Counting the interest would give 30.30.
  expect(await oMes('2027-01')).toEqual({ quitadas: 303, emParte: 0, historico: 303, comissao: 30, contador: '303,00' })
})
