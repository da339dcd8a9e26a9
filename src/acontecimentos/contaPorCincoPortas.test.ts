/*
 * Enters one R$ 1.000,00 expense by several routes and checks that, whatever each route knew, the
 * stored record ends with the same posto, company, supplier and CNPJ. The records written at the
 * top form one database that all the tests share and add to, so each route finds its own expense
 * by a distinct id or description. PORTAS keeps the routes as functions that return the stored
 * Despesa, and one test.each judges them. Later tests cover statement lines, refunds and recurring
 * bills. Several cases move the shared clock, so their order counts.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { PedidoNaCaixa } from '@/financeiro/aprovar/caixa/caixa'
import { avisosDosPedidos } from '@/financeiro/aprovar/caixa/listaDePedidos'
import { compraAcao } from '@/financeiro/comprar/compraAcao'
import { servicoDeConciliacao } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { CRIADORES } from '@/financeiro/importar/criarTitulos'
import { apontarDestino } from '@/financeiro/importar/importacaoDestino'
import { lerPlanilhaDeAgendamentos } from '@/financeiro/importar/planilhaDeAgendamentos'
import { gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { gravarLancamento } from '@/financeiro/pagar/lancar/gravarLancamento'
import { lancamentoNovo, rascunhoDe, SEM_REPETICAO } from '@/financeiro/pagar/lancar/rascunho'
import { lancarAgora } from '@/financeiro/recorrentes/acoes'
import { gravarContaFixa, rascunhoDaContaFixa } from '@/financeiro/recorrentes/gravarContaFixa'
import type { ContaFixa } from '@/financeiro/recorrentes/tipos'
import { montarDespesaCampo } from '@/financeiro/reembolsar/despesaCampo'
import { abrirCasa } from './paraTestes'

/*
 * A mesma conta de R$ 1.000,00, num posto, chega por cinco caminhos, e cada um sabe dela outra coisa: o CNPJ sem o cadastro, o
 * cadastro sem o CNPJ, e nunca a empresa. Num grupo com duas, a que ninguém disse custaria a ambas, e a entrega do pedido não veria o
 * boleto que já se lançou com o nome escrito de outro modo.
 */
const DIA = '2026-05-04'
const { banco, em, gravar, ler, raiz, rotina, servidor } = await abrirCasa(DIA, 'Financeiro')
for (const id of ['a', 'b']) await gravar(`empresas/${id}`, { nome: `Empresa ${id}` })
// The company is reachable only through the contract: posto p leads to contract k, and k to
// company b. The da-outra chain ends in company a, so following the wrong posto shows up as the
// wrong company.
await gravar('contratos/k', { empresaId: 'b' })
await gravar('postos/p', { nome: 'Portaria', contratoId: 'k', status: 'Ativo' })
const SOL = { nome: 'Sol Uniformes Ltda', cnpj: '11222333000181' }
await gravar('contratos/da-outra', { empresaId: 'a' })
await gravar('postos/da-outra', { nome: 'Recepção', contratoId: 'da-outra', status: 'Ativo' })
await gravar('fornecedores/sol', SOL)
// This bank account carries no empresaId, so a statement line taken from it cannot tell which
// company pays.
await gravar('contas_financeiras/grupo', { apelido: 'Do grupo' })

const [VALOR, CNPJ] = [1_000_00, '11.222.333/0001-81']
/**
 * The supplier's name differs from the registered one and the CNPJ is punctuated, so only its
 * digits link this form to fornecedores/sol. No company is given either.
 */
const form = rascunhoDe({
  ...{ descricao: 'Coletes', fornecedorNome: 'SOL UNIF.', fornecedorDocumento: CNPJ, postoId: 'p' },
  ...{ valorCentavos: VALOR, dataVencimento: '2026-05-20' },
})
const conta = async (id: string) => (await banco.ler<Despesa>(`${raiz}/despesas/${id}`))!
/**
 * Taking two matches and requiring the second to be undefined makes a duplicate fail the test.
 * With no match it returns undefined, and the caller breaks when it reads the fields.
 */
const aUnicaCom = async (campo: keyof Despesa, valor: unknown) => {
  const [uma, outra] = (await ler<Despesa>('despesas')).filter(despesa => despesa[campo] === valor)
  expect(outra).toBeUndefined()
  return uma!
}

/**
 * The id is fixed by the caller, so the test can read the expense back, or work out the id of a
 * later month from it.
 */
async function noFormulario(modo: 'unica' | 'fixo', id: string) {
  const lancamento = lancamentoNovo(id, form, { ...SEM_REPETICAO, modo })
  await gravarLancamento({ ...lancamento, id, anexo: null, notificar: () => {} })
}

const PORTAS: Record<string, () => Promise<Despesa>> = {
  async formulário() {
    await noFormulario('unica', 'digitada')
    return conta('digitada')
  },
  async 'formulário, que só depois diz o posto, e antes diz o de outra empresa'() {
    const { postoId, ...semPosto } = form
    await gravarOuFalhar([{ op: 'criar', id: 'corrigida', campos: { ...semPosto, dataCompetencia: DIA } }])
    // The posto goes from none to da-outra (company a) and then to p (company b). The company has
    // to follow each change: one filled in once and kept would end as a.
    for (const qual of ['da-outra', postoId])
      await gravarOuFalhar([{ op: 'mudar', id: 'corrigida', campos: { postoId: qual } }])
    return conta('corrigida')
  },
  async planilha() {
    const cabecalho = ['Vencimento', 'Valor', 'Fornecedor', 'CNPJ', 'Centro de custo', 'Descrição']
    // The sheet gives the amount in reais, so 1000 must be stored as 100000 centavos, and it names
    // the posto only by the text "Portaria" under "Centro de custo".
    const celulas = ['20/05/2026', 1000, 'Sol', CNPJ, 'Portaria', 'Da planilha']
    const [linha] = lerPlanilhaDeAgendamentos([cabecalho, celulas]).linhas
    const postos = [{ id: 'p', nome: 'Portaria' }]
    // The list of companies is empty, so the destination can offer just the posto, and the company
    // must be found when the expense is created.
    const destino = apontarDestino(linha!, { empresas: [], centrosCusto: [], contas: [], postos })
    expect(await CRIADORES.pagar.criar([{ linha: linha!, destino }])).toEqual([null])
    return aUnicaCom('descricao', 'Da planilha')
  },
  async 'conta recorrente'() {
    // Here the supplier is known by id and name, with no CNPJ, which must come from the supplier's
    // record.
    const modelo = {
      descricao: 'Todo mês',
      fornecedorId: 'sol',
      fornecedorNome: SOL.nome,
      postoId: 'p',
      valorCentavos: VALOR,
    }
    const rascunho = rascunhoDaContaFixa(modelo)
    await gravarContaFixa(undefined, rascunho, rascunho)
    await rotina('lancarContasFixas')
    return aUnicaCom('descricao', 'Todo mês')
  },
  async 'segundo mês da que se repete'() {
    await noFormulario('fixo', 'repetida')
    // The routine runs in June to produce the second month, whose id joins the first expense's id
    // and the month. The clock then returns to DIA because the next route shares it.
    em('2026-06-02')
    await rotina('lancarContasFixas')
    em(DIA)
    return conta('fixa_repetida_2026-06')
  },
  async 'pedido de compra'() {
    // An open bill under the name "SOL UNIF." must exist before the delivery, while the quotation
    // says "Sol Uniformes Ltda". The warning expected below has to see past that difference.
    await noFormulario('unica', 'boleto')
    const cotacao = { id: 'c', fornecedorId: 'sol', fornecedorNome: SOL.nome, valorTotalCentavos: VALOR }
    const itens = [{ id: 'i', descricao: 'Colete', quantidade: 10 }]
    await gravar('compras/pedido', {
      ...{ itens, cotacoes: [cotacao], cotacaoVencedoraId: 'c', recebimentos: [], estado: 'pedido', postoId: 'p' },
      aprovadoEm: '2026-05-01',
    })
    // All 10 units ordered arrive at once, so the full value of the winning quotation becomes
    // payable.
    const linhas = [{ itemId: 'i', quantidade: 10 }]
    const recebida = await compraAcao({ acao: 'receber', compraId: 'pedido', linhas, entregasVistas: 0 })
    expect(recebida).toMatchObject({ aviso: expect.stringContaining('já há em aberto, para Sol') })
    return conta('compra_pedido_0')
  },
}

test.each(Object.entries(PORTAS))(
  'por %s, é da mesma empresa, do mesmo fornecedor e do mesmo CNPJ',
  async (_, lancar) => {
    // The default '' lets a missing CNPJ fail in the comparison below instead of throwing on
    // replace. Stripping non-digits makes 11.222.333/0001-81 equal to 11222333000181, since routes
    // may store either form.
    const { valorCentavos, postoId, empresaId, fornecedorId, fornecedorNome, fornecedorDocumento = '' } = await lancar()
    expect([valorCentavos, postoId, empresaId]).toEqual([VALOR, 'p', 'b'])
    expect([fornecedorId, fornecedorNome, fornecedorDocumento.replace(/\D/g, '')]).toEqual(['sol', SOL.nome, SOL.cnpj])
  },
)

test('que só se soube pelo extrato de um banco do grupo, é da empresa do posto', async () => {
  // Money leaving the account is negative in the statement, here R$ 50,00. The fitid comes back as
  // criadoPelaLinha, which is how the new expense is found.
  const transacao = { fitid: 'x', data: DIA, valorCentavos: -50_00, memo: 'COLETES', tipo: '' }
  await servicoDeConciliacao.criarTitulo({
    linha: { contaId: 'grupo', transacao },
    dados: { colecao: 'despesas', postoId: 'p' },
  })
  expect(await aUnicaCom('criadoPelaLinha', 'x')).toMatchObject({ postoId: 'p', empresaId: 'b' })
})

test('reembolsada a quem a pagou do seu bolso, é da mesma empresa, e deve-se a ele', async () => {
  const gasto = { valorCentavos: VALOR, tipo: 'material', postoId: 'p', descricao: 'Coletes', data: DIA, qtdFotos: 1 }
  const quem = { porUid: 'beto', porNome: 'Beto', emISO: `${DIA}T12:00:00.000Z` }
  await gravar('despesas_campo/g', montarDespesaCampo({ ...gasto, ...quem }))
  // The type import gives the call its signature without loading the server module here; the
  // string alone picks the function.
  const decidir =
    noServidor<typeof import('@/financeiro/reembolsar/servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')
  await decidir({ id: 'g', decisao: 'aprovar', em: '2026-05-20' })
  expect(await conta('campo_g')).toMatchObject({
    valorCentavos: VALOR,
    postoId: 'p',
    empresaId: 'b',
    fornecedorNome: 'Beto',
  })
})

test('que se repete, e o banco leva antes do mês dela, é a que a rotina lançaria, e não outra', async () => {
  em('2026-05-29')
  const modelo = { descricao: 'Alarme', fornecedorNome: 'Vigia Sul', valorCentavos: 90_00, diaVencimento: 5 }
  // On 29 May the bill that starts in June has not been launched, yet the bank has already debited
  // it. Creating an expense from the line must be refused, or the June routine would add a second
  // one.
  const rascunho = rascunhoDaContaFixa({ ...modelo, vigenciaInicio: '2026-06' })
  await gravarContaFixa(undefined, rascunho, rascunho)
  const [alarme] = (await ler<ContaFixa>('contas_fixas')).filter(({ descricao }) => descricao === 'Alarme')
  const transacao = { fitid: 'alarme', data: '2026-05-29', valorCentavos: -90_00, memo: 'DEB AUT VIGIA SUL', tipo: '' }
  const linha = { contaId: 'grupo', transacao }
  const criar = servicoDeConciliacao.criarTitulo({ linha, dados: { colecao: 'despesas' } })
  await expect(criar).rejects.toThrow('"Alarme" se repete, e a conta de 06/2026 ainda vai ser lançada sozinha')
  await lancarAgora(alarme!, {} as ParametrosDoDp)
  // Launching by hand must give the same id the routine would use, built from the recurring bill
  // and the month. That is what lets the June run recognise the bill as already there.
  const tituloId = `fixa_${alarme!.id}_2026-06`
  await servicoDeConciliacao.conciliarPar({ linha, colecao: 'despesas', tituloId })
  em('2026-06-01')
  await rotina('lancarContasFixas')
  // No other expense in these tests is worth R$ 90,00, so the amount alone isolates this bill from
  // what the same routine launches for the others.
  const doAlarme = (await ler<Despesa>('despesas')).filter(um => um.valorCentavos === 90_00)
  expect(doAlarme.map(({ id, status }) => [id, status])).toEqual([[tituloId, 'Pago']])
})

test('que se repete, e alguém lança também à mão apesar do aviso, são duas, e quem as aprova lê que podem ser a mesma', async () => {
  // The approval band reaches R$ 9.000,00, so the R$ 4.000,00 rent falls inside it and goes to the
  // Financeiro role.
  await gravar('config/dp', { compras: { alcadas: [{ ateCentavos: 9_000_00, papel: 'Financeiro' }] } })
  em('2026-06-25')
  const aluguel = { descricao: 'Aluguel', fornecedorNome: 'Imóveis Sul', valorCentavos: 4_000_00 }
  // O dia 5 é um domingo.
  const modelo = rascunhoDaContaFixa({ ...aluguel, diaVencimento: 5, vigenciaInicio: '2026-07' })
  await gravarContaFixa(undefined, modelo, modelo)
  const vence = { dataVencimento: '2026-07-05', dataCompetencia: '2026-07-05' }
  await gravarOuFalhar([{ op: 'criar', id: 'insistiu', campos: { ...aluguel, ...vence } }])
  em('2026-07-01')
  await rotina('lancarContasFixas')
  // Approval requests are read only after the triggers have finished; reading sooner could find
  // none or just one.
  await servidor.gatilhos.esperar()
  const pedidos = (await ler<PedidoNaCaixa>('aprovacoes')).filter(um => um.contraparte === aluguel.fornecedorNome)
  // The typed bill carries Sunday the 5th, while the routine's falls on Monday the 6th. The dates
  // differ, so the duplicate warning cannot depend on equal due dates.
  expect(pedidos.map(({ vence }) => vence).sort()).toEqual(['2026-07-05', '2026-07-06'])
  const avisos = avisosDosPedidos(pedidos)
  // Both requests must carry the warning, and nothing else, so whichever one is opened first tells
  // the approver about the pair.
  for (const { id } of pedidos) expect(avisos.get(id)).toEqual([expect.stringMatching(/^Possível duplicidade: 2/)])
})
