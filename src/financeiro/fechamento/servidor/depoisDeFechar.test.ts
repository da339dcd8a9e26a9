/*
 * Checks that costs learned after December is closed land in January and leave December's result
 * as it was. One test goes through four late arrivals: a purchase delivery, a bank fee, a higher
 * payroll and a newly registered vehicle. After each stage the spending of both months is read
 * back from the database through the same income statement the application builds. The steps build
 * on one another, so their order is part of the test.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { expect, test } from 'vitest'
import type { Ativo } from '@/almoxarifado/tipos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { lancarNoContasAPagar } from '@/folha/contas/lancarNoContasAPagar'
import { FOLHA_COM_LINHAS, type FolhaFechada, idDaFolhaFechada } from '@/folha/folhaFechada'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { compraAcao } from '../../comprar/compraAcao'
import { servicoDeConciliacao } from '../../conciliacao/casar/servicoDeConciliacao'
import { montarDre } from '../../demonstrativos/resumos/montarDre'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import type { FechamentoFinanceiro } from '../fechamentoDoMes'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
const AMBIENTE = lerOrgIdAtual()
const RAIZ = `orgs/${AMBIENTE}`
const DEZEMBRO = '2026-12'
const JANEIRO = '2027-01'

const fechar = noServidor<typeof import('./fecharMesFinanceiro.funcao')>('fecharMesFinanceiro')

/**
 * Stores the closed payroll and then posts it to accounts payable. The id depends on month and
 * company, so a second call replaces the same payroll instead of adding another. All charges are
 * zeroed so that custoTotal alone decides the amount.
 */
async function lancarFolha(custoTotal: number, fechadoAte?: string) {
  const r = resultadoDeTeste({ fgts: 0, inssPatronal: 0, provisoes: 0, custoTotal })
  const fechada = {
    id: idDaFolhaFechada(DEZEMBRO, null),
    competencia: DEZEMBRO,
    empresaId: null,
    pagamentoEm: '2027-01-05',
    linhas: [{ funcionarioId: 'ana', postoId: 'p', r }],
  } as unknown as FolhaFechada
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE, FOLHA_COM_LINHAS, fechada.id, fechada))
  // The confirmation is answered with yes at once, since there is no screen to ask. fechadoAte is
  // passed along only when given, which is how the second posting learns that December is closed.
  const feito = await lancarNoContasAPagar({
    fechada,
    fechadas: [],
    lote: null,
    nomeDoPosto: new Map(),
    quem: 'Marta',
    nomeDaEmpresa: () => '',
    confirmar: async () => true,
    ...(fechadoAte && { fechadoAte }),
  })
  expect(feito).toMatchObject({ deuCerto: true })
}

/**
 * Spending is the month's result with the sign turned, which works because no invoices are passed
 * in. Depreciation is not among the stored expenses, so it is computed and appended here.
 */
async function gastoDe(mes: string): Promise<number> {
  const [lancadas, ativos, fechamentos] = await Promise.all([
    banco.buscar<Despesa>(`${RAIZ}/despesas`),
    banco.buscar<Ativo>(`${RAIZ}/ativos`),
    banco.buscar<FechamentoFinanceiro>(`${RAIZ}/financeiro_fechamentos`),
  ])
  const depreciacao = depreciacaoPorMes({ ativos, fechamentos, despesas: lancadas, meses: [mes] })
  const despesas = lancadas.concat(despesasDaDepreciacao(depreciacao))
  // Subtracting from 0 instead of negating avoids -0, which toEqual does not accept as equal to 0
  // in a month without spending.
  return 0 - montarDre({ faturas: [], despesas, de: mes, ate: mes }).resultadoCentavos
}

test('com dezembro fechado, o que dele se soube depois entra sem o reabrir, e conta em janeiro', async () => {
  await lancarFolha(6_000_00)
  await fechar({ mes: DEZEMBRO })
  // The starting point: the whole payroll belongs to December and January is empty.
  expect([await gastoDe(DEZEMBRO), await gastoDe(JANEIRO)]).toEqual([6_000_00, 0])

  // Dated in December, like the bank fee below, so that both belong by date to the closed month.
  const chegada = { em: '2026-12-29', linhas: [], valorCentavos: 700_00, despesaPendente: true }
  await banco.gravar(`${RAIZ}/compras/p`, {
    estado: 'recebido-parcial',
    itens: [{ id: 'i', descricao: 'Copo', quantidade: 10_000 }],
    cotacoes: [{ id: 'c', fornecedorNome: 'Sol', valorTotalCentavos: 700_00 }],
    cotacaoVencedoraId: 'c',
    recebimentos: [chegada],
  })
  await compraAcao({ acao: 'lancar', compraId: 'p', entrega: 0 })
  await banco.gravar(`${RAIZ}/contas_financeiras/banco`, { apelido: 'Movimento' })
  const tarifa = { fitid: 't', data: '2026-12-28', valorCentavos: -45_00, memo: 'TARIFA', tipo: '' }
  await servicoDeConciliacao.criarTitulo({
    linha: { contaId: 'banco', transacao: tarifa },
    dados: { colecao: 'despesas' },
  })
  // The payroll rises from 6_000_00 to 6_500_00 and just the 500_00 difference goes to January.
  // With the delivery of 700_00 and the fee of 45_00, January reaches 1_245_00.
  await lancarFolha(6_500_00, DEZEMBRO)
  expect([await gastoDe(DEZEMBRO), await gastoDe(JANEIRO)]).toEqual([6_000_00, 700_00 + 45_00 + 500_00])

  // Bought in October but registered after the closing: 1_000_00 a month starts in January, with
  // nothing for December and no catching up of the months before.
  const carro = { categoria: 'Veículo', valorAquisicaoCentavos: 60_000_00, dataAquisicao: '2026-10-10' }
  await banco.gravar(`${RAIZ}/ativos/carro`, carro)
  expect([await gastoDe(DEZEMBRO), await gastoDe(JANEIRO)]).toEqual([6_000_00, 1_245_00 + 1_000_00])
})
