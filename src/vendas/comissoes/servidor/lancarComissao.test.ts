/*
 * Exercises the launching and reading of commissions against a test server, from the sale to the
 * expense and its later changes. One database serves the whole run and nothing resets it, so
 * rules, contracts and the lead's owner pass from one test to the next. The tests therefore depend
 * on their order, and most keep to months of their own to stay apart. Amounts are in centavos, and
 * Ana earns 5 percent of what is invoiced.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Banco } from '@nuvem/servidor/banco'
import { expect, test, vi } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { despesaAcao } from '@/financeiro/pagar/chamadas'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { idDaDespesaDaComissao } from '../despesaDaComissao'
import { REGRA_PADRAO } from '../regraEfetiva'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const MES = '2026-11'
const CONTA = idDaDespesaDaComissao('ana', MES)

const lancarComissao = noServidor<typeof import('./lancarComissao.funcao')>('lancarComissao')
const comissoesDoMes = noServidor<typeof import('./comissoesDoMes.funcao')>('comissoesDoMes')
/**
 * Launches run inside umaVez under their chave, so every call in these tests brings a different
 * one; a repeated key would not stand for a new request.
 */
const lancar = (chave: string, mes = MES) => lancarComissao({ chave, vendedorId: 'ana', mes })
const ler = () => banco.ler<Despesa>(`${RAIZ}/despesas/${CONTA}`)

/**
 * Every invoice is issued on the 20th of its month. The test about leaving the company relies on
 * that day.
 */
const faturar = (id: string, valorCentavos: number, mes = MES, contratoId = 'c1') =>
  banco.gravar(`${RAIZ}/faturas/${id}`, {
    numero: id,
    contratoId,
    clienteId: 'cli',
    status: 'Emitida',
    competencia: mes,
    dataEmissao: `${mes}-20`,
    valorCentavos,
  })

// The contract c1 names no seller. Ana is reached through its proposal p1 and the lead's
// responsavelUid, which is why changing the lead later moves the contract to someone else.
await banco.gravar(`${RAIZ}/oportunidades/lead`, { nome: 'Clube', etapa: 'Ganhou', responsavelUid: 'ana' })
await banco.gravar(`${RAIZ}/propostas/p1`, { status: 'Aceita', oportunidadeId: 'lead', itens: [] })
await banco.gravar(`${RAIZ}/contratos/c1`, {
  numero: 'C-1',
  clienteId: 'cli',
  empresaId: 'e1',
  propostaOrigemId: 'p1',
  vigenciaInicio: `${MES}-01`,
})
// Day 7 differs from the default 10, so the due date of 2026-12-07 shows that the seller's own
// rule was used.
await banco.gravar(`${RAIZ}/comissoes_regras/r`, {
  ...REGRA_PADRAO,
  vendedorId: 'ana',
  vendedorNome: 'Ana',
  percentualPct: 5,
  diaDePagamento: 7,
})
await faturar('f1', 1_000_000)

test('lançada duas vezes, a comissão é uma conta só; paga, o que veio depois entra no mês seguinte', async () => {
  expect((await comissoesDoMes({ mes: MES })).comissoes).toMatchObject([{ vendedorNome: 'Ana', totalCentavos: 50_000 }])
  expect(await lancar('a')).toEqual({ totalCentavos: 50_000, atualizada: false })
  expect(await ler()).toMatchObject({
    descricao: 'Comissão comercial — Ana — 11/2026',
    status: 'Pendente',
    categoriaId: 'des-comissoes',
    dataVencimento: '2026-12-07',
    previstoPara: '2026-12-07',
    valorCentavos: 50_000,
    empresaId: 'e1',
    comissao: { vendedorId: 'ana', competencia: MES, itens: [{ faturaId: 'f1', valorCentavos: 50_000 }] },
  })

  // Stands for a date put off by hand. Launching again must raise the amount and leave this date
  // as it is.
  await banco.mesclar(`${RAIZ}/despesas/${CONTA}`, { previstoPara: '2026-12-20' })
  await faturar('f2', 200_000)
  // The second invoice adds 5 percent of 200,000, that is 10,000, to the 50,000 already there.
  expect(await lancar('b')).toEqual({ totalCentavos: 60_000, atualizada: true })
  expect(await ler()).toMatchObject({ valorCentavos: 60_000, previstoPara: '2026-12-20', status: 'Pendente' })

  await banco.mesclar(`${RAIZ}/despesas/${CONTA}`, { status: 'Pago', valorPagoCentavos: 60_000 })
  await faturar('f3', 100_000)
  await expect(lancar('c')).rejects.toThrow('já foi paga')
  expect((await ler())?.valorCentavos).toBe(60_000)
  // The paid account stays at 60,000, and the 5,000 from f3 shows up in December, still marked
  // with November as its month of origin.
  expect((await comissoesDoMes({ mes: '2026-12' })).comissoes).toMatchObject([
    { totalCentavos: 5_000, itens: [{ faturaId: 'f3', competenciaOrigem: MES }] },
  ])
})

test('a conta excluída não volta sozinha, e um mês sem saldo não se lança', async () => {
  // Goes on from the account that the test before left as paid.
  await banco.mesclar(`${RAIZ}/despesas/${CONTA}`, { status: 'Cancelada', valorPagoCentavos: 0 })
  await expect(lancar('d')).rejects.toThrow('Lançamentos excluídos')
  // September has no invoices and comes before the contract starts, so there is no commission to
  // find.
  await expect(lancar('e', '2026-09')).rejects.toThrow('fechou em zero ou negativa')
})

test('com vendas de duas empresas, a conta deixa de ser de uma só', async () => {
  const mes = '2027-02'
  const conta = () => banco.ler<Despesa>(`${RAIZ}/despesas/${idDaDespesaDaComissao('ana', mes)}`)
  // Shares proposal p1 with c1, so Ana sold both; only the company differs.
  const daOutra = {
    numero: 'C-2',
    clienteId: 'cli',
    empresaId: 'e2',
    propostaOrigemId: 'p1',
    vigenciaInicio: `${MES}-01`,
  }
  await banco.gravar(`${RAIZ}/contratos/c2`, daOutra)
  await faturar('f10', 100_000, mes)
  await lancar('i', mes)
  expect((await conta())?.empresaId).toBe('e1')
  await faturar('f11', 100_000, mes, 'c2')
  await lancar('j', mes)
  expect(await conta()).toMatchObject({ valorCentavos: 10_000 })
  // Both invoices give 5,000 each. The first launch had filled in 'e1', so this checks that the
  // old company is cleared and not merely left out of the update.
  expect((await conta())?.empresaId || '').toBe('')

  // Quem só vê uma delas não lê um total pela metade, nem que não houve comissão.
  const financeiro = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  await banco.mesclar(financeiro, { permissoes: { empresasPermitidas: ['e1'] } })
  // Ana's commission includes a sale of 'e2', so it is withheld whole and counted in foraDoAcesso.
  expect(await comissoesDoMes({ mes })).toMatchObject({ comissoes: [], foraDoAcesso: 1 })
  // Lifts the restriction again, since the later tests use the same user.
  await banco.mesclar(financeiro, { permissoes: { empresasPermitidas: [] } })
})

test('quem saiu da empresa não ganha pelo que se faturou depois, ainda que ninguém o tenha escrito na regra', async () => {
  const totalDe = async (mes: string) => (await comissoesDoMes({ mes })).comissoes[0]?.totalCentavos
  await faturar('f20', 100_000, '2027-05')
  expect(await totalDe('2027-05')).toBe(5_000)
  await banco.gravar(`${RAIZ}/usuarios/ana`, { nome: 'Ana', funcionarioId: 'ficha-da-ana' })
  const ficha = (desligamentoEm: string) =>
    banco.gravar(`${RAIZ}/funcionarios/ficha-da-ana`, { nome: 'Ana', status: 'Desligado', desligamentoEm })
  // The rule holds no leaving date; it comes from the employee record that the user points to.
  // Leaving on the 19th is one day before the invoice, so nothing is due.
  await ficha('2027-05-19')
  expect(await totalDe('2027-05')).toBeUndefined()
  // The day of leaving still counts: an invoice issued on that same day pays its 5,000.
  await ficha('2027-05-20')
  expect(await totalDe('2027-05')).toBe(5_000)
  // Only the invoice is removed. Ana's record keeps 2027-05-20 as her last day, so the tests below
  // use earlier months for her.
  await banco.apagar(`${RAIZ}/faturas/f20`)
})

test('o contrato que diz quem o vendeu continua dessa pessoa quando o lead passa a outra', async () => {
  const mes = '2027-06'
  // Its proposal leads to Ana, but the contract itself names Caio, and that wins. The 1,000 is his
  // 1 percent of 100,000, where Ana would have earned 5,000.
  const c3 = { numero: 'C-3', clienteId: 'cli', propostaOrigemId: 'p1', vendedorId: 'caio', vendedorNome: 'Caio' }
  await banco.gravar(`${RAIZ}/contratos/c3`, { ...c3, vigenciaInicio: `${mes}-01` })
  await banco.gravar(`${RAIZ}/comissoes_regras/caio`, {
    ...REGRA_PADRAO,
    vendedorId: 'caio',
    vendedorNome: 'Caio',
    percentualPct: 1,
  })
  await faturar('f21', 100_000, mes, 'c3')
  expect((await comissoesDoMes({ mes })).comissoes).toMatchObject([{ vendedorNome: 'Caio', totalCentavos: 1_000 }])
})

test('o contrato que se encerrou antes do primeiro dia não paga a primeira mensalidade', async () => {
  const mes = '2027-08'
  const c4 = { numero: 'C-4', clienteId: 'cli', valorMensalCentavos: 1_000_000, vigenciaInicio: `${mes}-01` }
  await banco.gravar(`${RAIZ}/contratos/c4`, c4)
  // With base 'assinatura' no invoice is needed: half of the monthly 1,000,000 is 500,000.
  const regra = { ...REGRA_PADRAO, vendedorId: 'eva', vendedorNome: 'Eva', contratoId: 'c4', base: 'assinatura' }
  await banco.gravar(`${RAIZ}/comissoes_regras/eva`, { ...regra, percentualPct: 50 })
  const daEva = async () =>
    (await comissoesDoMes({ mes })).comissoes.find(({ vendedorId }) => vendedorId === 'eva')?.totalCentavos
  expect(await daEva()).toBe(500_000)
  const fim = { contratoId: 'c4', tipo: 'concluido', quando: '2027-07-02T12:00:00.000Z' }
  // Takes effect on 10 July, before the start on 1 August, so the contract never ran.
  await banco.gravar(`${RAIZ}/contratos_encerramentos/f1`, { ...fim, dataEfeito: '2027-07-10' })
  expect(await daEva()).toBeUndefined()
  // Chegou a começar: a mensalidade é devida.
  await banco.gravar(`${RAIZ}/contratos_encerramentos/f1`, { ...fim, dataEfeito: `${mes}-20` })
  expect(await daEva()).toBe(500_000)
})

test('com o pagamento devolvido pelo banco, o que já passou ao mês seguinte não se paga nos dois', async () => {
  const [marco, abril] = ['2027-03', '2027-04']
  const conta = (mes: string) => `${RAIZ}/despesas/${idDaDespesaDaComissao('ana', mes)}`
  await faturar('f30', 100_000, marco)
  await lancar('k', marco)
  // Once March is paid with its 5,000, a further March sale can only go into April.
  await banco.mesclar(conta(marco), { status: 'Pago', valorPagoCentavos: 5_000 })
  await faturar('f31', 40_000, marco)
  await faturar('f32', 20_000, abril)
  // April gathers 2,000 from f31, which belongs to March, and 1,000 from its own f32.
  expect(await lancar('l', abril)).toMatchObject({ totalCentavos: 3_000 })
  // With the payment undone, March is open again and would take f31 back while April still holds
  // it.
  await banco.mesclar(conta(marco), { status: 'Pendente', valorPagoCentavos: 0 })
  await expect(lancar('m', marco)).rejects.toThrow('ainda está na comissão de Ana de 04/2027')
  // April has to be launched again first. It drops to the 1,000 of f32 and lets go of f31, and
  // only then can March rise to 5,000 plus 2,000.
  expect(await lancar('n', abril)).toEqual({ totalCentavos: 1_000, atualizada: true })
  expect(await lancar('o', marco)).toEqual({ totalCentavos: 7_000, atualizada: true })
})

test('o contrato que mudou de mãos não se paga às duas pessoas', async () => {
  const mes = '2027-01'
  await faturar('f9', 300_000, mes)
  await lancar('f', mes)
  const regraDaBia = { ...REGRA_PADRAO, vendedorId: 'bia', vendedorNome: 'Bia', percentualPct: 5 }
  await banco.gravar(`${RAIZ}/comissoes_regras/bia`, regraDaBia)
  // Moves c1 to Bia through the lead, after Ana's commission on f9 was already launched. The lead
  // stays with Bia for the rest of the run.
  await banco.mesclar(`${RAIZ}/oportunidades/lead`, { responsavelUid: 'bia' })
  const daBia = (chave: string) => lancarComissao({ chave, vendedorId: 'bia', mes })
  await expect(daBia('g')).rejects.toThrow('ainda está na comissão de Ana de 01/2027')
  // Cancelling Ana's account frees the sale, and Bia can then launch her 5 percent of 300,000.
  await banco.mesclar(`${RAIZ}/despesas/${idDaDespesaDaComissao('ana', mes)}`, { status: 'Cancelada' })
  expect(await daBia('h')).toEqual({ totalCentavos: 15_000, atualizada: false })
})

test('duas pessoas que lançam ao mesmo tempo não pagam a mesma venda duas vezes', async () => {
  const mes = '2027-09'
  const lancarDe = (vendedorId: string) => lancarComissao({ chave: `juntos-${vendedorId}`, vendedorId, mes })
  await faturar('f40', 100_000, mes, 'c3')
  // Taken before the spy is set, so that the mock can still call the real method.
  const { buscar } = Banco.prototype
  // Forces the overlap at a fixed point instead of relying on timing: the first read of the
  // expenses made by Caio's launch is held while Bia's launch runs to its end. Bia's rule comes
  // from the test before.
  const espiao = vi.spyOn(Banco.prototype, 'buscar').mockImplementation(async function (this: Banco, ...consulta) {
    const lidas = await buscar.apply(this, consulta)
    if (!consulta[0].endsWith('/despesas')) return lidas
    // Já se leu que a venda é do Caio; entretanto, o contrato passa à Bia, e um colega lança-lhe a comissão.
    espiao.mockRestore()
    // The real buscar is back by now, so Bia's own launch does not set off this step again.
    await banco.mesclar(`${RAIZ}/contratos/c3`, { vendedorId: 'bia', vendedorNome: 'Bia' })
    await lancarDe('bia')
    // Caio's launch goes on with the list read before Bia's expense existed. It is refused because
    // the accounts are read once more inside umaVez.
    return lidas
  })
  await expect(lancarDe('caio')).rejects.toThrow('ainda está na comissão de Bia de 09/2027')
})

test('a venda que se lançou ao faturar não se paga também a quem a herdou e ganha ao receber, nem depois de excluída', async () => {
  const [faturada, recebida] = ['2027-10', '2027-11']
  const doCaio = idDaDespesaDaComissao('caio', faturada)
  const aoCaio = { vendedorId: 'caio', vendedorNome: 'Caio' }
  await banco.gravar(`${RAIZ}/contratos/c5`, { numero: 'C-5', clienteId: 'cli', propostaOrigemId: 'p1', ...aoCaio })
  await faturar('f50', 100_000, faturada, 'c5')
  // Caio earns on invoicing, so the sale is in his October account before any money comes in.
  await lancarComissao({ chave: 'p', vendedorId: 'caio', mes: faturada })
  const daDora = { vendedorId: 'dora', vendedorNome: 'Dora' }
  await banco.gravar(`${RAIZ}/comissoes_regras/dora`, {
    ...REGRA_PADRAO,
    ...daDora,
    base: 'recebido',
    percentualPct: 5,
  })
  // Dora takes over the contract and earns on receipt. The same invoice would thus count a second
  // time, in November and under another base.
  await banco.mesclar(`${RAIZ}/contratos/c5`, daDora)
  const recebimentos = [{ em: `${recebida}-10`, valorCentavos: 100_000 }]
  await banco.mesclar(`${RAIZ}/faturas/f50`, { status: 'Paga', recebimentos })
  const aDora = (chave: string) => lancarComissao({ chave, vendedorId: 'dora', mes: recebida })
  await expect(aDora('q')).rejects.toThrow('ainda está na comissão de Caio de 10/2027')
  const naConta = (acao: 'excluir' | 'restaurar') => despesaAcao({ acao, despesaId: doCaio, motivo: 'Passou à Dora' })
  // Excluding Caio's account releases the sale, and Dora gets 5 percent of the 100,000 received.
  await naConta('excluir')
  expect(await aDora('r')).toEqual({ totalCentavos: 5_000, atualizada: false })
  // The rule holds in the other direction too: once the sale is in Dora's account, bringing Caio's
  // back would pay it twice.
  await expect(naConta('restaurar')).rejects.toThrow('já passou à de Dora de 11/2027')
})
