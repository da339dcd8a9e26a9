/*
 * Runs an ordinary month of bank lines through reconciliation and checks that each credit or debit
 * lands on the right title without anyone being asked. Invoices and expenses go into the test
 * database, while the bank lines stay in the module-level extrato array; naTela reads both and
 * builds the lines a user would see. The first test then takes the two batches derived from those
 * lines, accepts the suggestions and creates expenses for the rest. Both tests share the house and
 * the array, so the second runs on top of what the first left behind.
 */
import { expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { novaLinhaDoExtrato } from '@/financeiro/conciliacao/casar/linha'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { porDocumento } from '@/financeiro/conciliacao/linhas/donoDoDocumento'
import { loteDeAceite, loteDeDespesas } from '@/financeiro/conciliacao/linhas/lote'
import { montarLinhasNaTela } from '@/financeiro/conciliacao/linhas/montarLinhasNaTela'
import { gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { abrirCasa } from './paraTestes'

/*
 * Um mês comum, em que nada correu mal: clientes que pagam todos o mesmo no mesmo dia, o aluguel, parcelas iguais que ainda vêm, e o
 * que se compra com o cartão. Quem o concilia aceita e cria em lote, e nada lhe pergunta o que o banco já diz.
 */
const { em, gravar, ler } = await abrirCasa('2026-11-01', 'Financeiro')
await gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e1' })

const CNPJS =
  '12345678000195 23456789000195 34567890000130 45678901000175 56789012000100 67890123000116 78901234000105 89012345000179'
/**
 * Position gives the id, so c0 goes with the first CNPJ and letter A. The names differ only in
 * that last letter, which leaves the CNPJ as the clear way to tell one payer from another.
 */
const CLIENTES = CNPJS.split(' ').map((cnpj, i) => ({
  id: `c${i}`,
  cnpj,
  nome: `Condomínio Edifício ${'ABCDEFGH'[i]}`,
}))

const extrato: ReturnType<typeof novaLinhaDoExtrato>[] = []
/**
 * The fitid is the array length before the push: the first line gets 0, the next 1. That keeps it
 * unique across both tests, and daLinha depends on this to find a line again.
 */
const noBanco = (data: Dia, valorCentavos: number, memo: string) =>
  extrato.push(novaLinhaDoExtrato({ fitid: `${extrato.length}`, data, valorCentavos, memo, tipo: '' }))
const lancar = (id: string, fornecedorNome: string, valorCentavos: number, dia: Dia) => {
  const datas = { dataCompetencia: dia, dataVencimento: dia }
  const campos = { descricao: id, fornecedorNome, empresaId: 'e1', categoriaId: 'des-outras', valorCentavos, ...datas }
  return gravarOuFalhar([{ op: 'criar', id, campos }])
}

/**
 * Reads invoices and expenses afresh on each call, so the lines reflect what is stored at that
 * moment. The bank lines themselves are the whole array, including those of an earlier test.
 */
async function naTela() {
  const [faturas, despesas] = [await ler<Fatura>('faturas'), await ler<Despesa>('despesas')]
  const [faturaDe, despesaDe, clienteDe] = [mapaPorId(faturas), mapaPorId(despesas), mapaPorId(CLIENTES)]
  return montarLinhasNaTela({
    ...{ linhas: extrato, faturas, despesas, contaId: 'banco', contas: [], de: '2026-11-01', ate: '2026-11-30' },
    ...{ resolvidas: new Map(), funcionarios: new Map(), categorias: new Map() },
    cadastrados: porDocumento(CLIENTES.map(({ id, nome, cnpj }) => ({ nome, documento: cnpj, clienteId: id }))),
    // An invoice holds only clienteId, so the payer's name and document come from the client
    // behind it; an expense has just its supplier's name. An unknown id gives undefined fields
    // instead of an error.
    sobreOTitulo({ lado, id }) {
      const cliente = clienteDe.get(faturaDe.get(id)?.clienteId ?? '')
      return lado === 'fatura'
        ? { nome: cliente?.nome, documento: cliente?.cnpj }
        : { nome: despesaDe.get(id)?.fornecedorNome }
    },
  }).linhas
}

test('o extrato de um mês comum concilia-se sem perguntas, e o dinheiro de cada cliente paga a fatura dele', async () => {
  const dasFaturas = { empresaId: 'e1', status: 'Emitida', valorCentavos: 5_000_00, competencia: '2026-10' }
  for (const { id, nome, cnpj } of CLIENTES) {
    await gravar(`clientes/${id}`, { nome, cnpj })
    await gravar(`faturas/${id}`, { ...dasFaturas, clienteId: id, dataVencimento: '2026-11-10' })
  }
  // Credits enter in the reverse of the invoice order, with equal amounts and dates. Pairing by
  // position would give c0 the money of c7; only the CNPJ in the memo sets it right.
  for (const { cnpj } of CLIENTES.toReversed()) noBanco('2026-11-10', 5_000_00, `PIX RECEBIDO ${cnpj}`)
  // Three equal rents and three equal instalments exist, but only November's reach the bank. The
  // later ones are there to show that an equal amount due in another month does not make the match
  // doubtful.
  for (const mes of ['2026-11', '2026-12', '2027-01']) {
    await lancar(`aluguel-${mes}`, 'Imobiliária Central', 6_000_00, `${mes}-10`)
    await lancar(`parcela-${mes}`, 'Sol Uniformes', 900_00, `${mes}-15`)
  }
  noBanco('2026-11-10', -6_000_00, 'PAGTO BOLETO IMOBILIARIA CENTRAL')
  noBanco('2026-11-16', -900_00, 'PIX ENVIADO SOL UNIFORMES')
  for (const dia of ['03', '06', '09', '12'])
    for (const [valor, memo] of [
      [-100_00, 'COMPRA CARTAO DEB POSTO ESTRELA'],
      [-50_00, 'PIX ENVIADO JOSE MOTOBOY'],
      [-1_50, 'TARIFA PIX'],
    ] as const)
      noBanco(`2026-11-${dia}`, valor, memo)

  em('2026-12-01')
  const linhas = await naTela()
  const quantas = [...agruparPor(linhas, ({ situacao }) => situacao)].map(([qual, delas]) => [qual, delas.length])
  // Exact matches are 8 client credits, 1 rent and 1 instalment, the last paid on the 16th though
  // due on the 15th. The 12 without a title are 4 days times 3 small debits.
  expect(Object.fromEntries(quantas)).toEqual({ exata: 10, sem: 12 })

  const daLinha = (fitid: string) => {
    const { data, valorCentavos, memo, tipo } = extrato.find(uma => uma.fitid === fitid)!
    return { contaId: 'banco', transacao: { fitid, data, valorCentavos, memo, tipo } }
  }
  for (const { fitid, sugestaoUnica } of loteDeAceite(linhas).itens) {
    const colecao = sugestaoUnica!.lado === 'fatura' ? 'faturas' : 'despesas'
    await servico.conciliarPar({ linha: daLinha(fitid), colecao, tituloId: sugestaoUnica!.id })
  }
  for (const { fitid } of loteDeDespesas(linhas).itens)
    await servico.criarTitulo({ linha: daLinha(fitid), dados: { colecao: 'despesas', categoriaId: 'des-outras' } })

  const pagas = (await ler<Fatura>('faturas')).map(um => [um.status, um.conciliacao!.memo])
  expect(pagas).toEqual(CLIENTES.map(({ cnpj }) => ['Paga', `PIX RECEBIDO ${cnpj}`]))
})

test('o que já se deu por recebido à mão confirma-se na fatura de quem pagou, e não impede a de outro', async () => {
  const [naoSeMarcou, ...marcados] = CLIENTES
  const doMes = { empresaId: 'e1', valorCentavos: 7_000_00, competencia: '2026-11', dataVencimento: '2026-12-10' }
  const recebida = { recebimentos: [{ em: '2026-12-10', valorCentavos: 7_000_00 }], dataPagamento: '2026-12-10' }
  for (const { id } of marcados)
    await gravar(`faturas/${id}-11`, { ...doMes, ...recebida, clienteId: id, status: 'Paga' })
  await gravar('faturas/aberta', { ...doMes, clienteId: naoSeMarcou!.id, status: 'Emitida' })
  for (const { cnpj } of CLIENTES.toReversed()) noBanco('2026-12-10', 7_000_00, `PIX RECEBIDO ${cnpj}`)

  // The array also holds the first test's lines, so only the last 8 count. An open invoice shows
  // up as sugestaoUnica, one already marked as received as the first of aConfirmar; either way the
  // id must belong to the payer.
  const achadas = (await naTela()).slice(-CLIENTES.length).map(um => um.sugestaoUnica?.id ?? um.aConfirmar[0]?.id)
  expect(achadas.toReversed()).toEqual(['aberta', ...marcados.map(({ id }) => `${id}-11`)])
})
