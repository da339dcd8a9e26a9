/*
 * Pins down which pendências a conta gets and how the checkup turns them, with the other records,
 * into ordered items and a nota. The table calls pendenciasDaDespesa directly; the two later tests
 * go through montarCheckupFinanceiro. Both share one fixed day, 2025-06-15, so every date limit
 * below is counted from it.
 */
import { expect, test } from 'vitest'
import { type Despesa, ORIGEM_DO_PEDIDO_DE_BENEFICIO } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { novoPedidoDaFolha } from '@/folha/contas/pedidoDaFolha'
import { planoDeContasPadrao } from '../plano/planoDeContas'
import { montarCheckupFinanceiro } from './montarCheckupFinanceiro'
import { type ContextoDasPendencias, pendenciasDaDespesa } from './pendenciasDaDespesa'

/**
 * Inactive now but active until 2025-03-10, so it counts as a second empresa for a March conta and
 * no longer for an April one.
 */
const fechou = { ativo: false, anteriores: [{ campo: 'ativo', ate: '2025-03-10', valor: true }] }
const contexto = { hoje: '2025-06-15', empresas: [{}], categorias: planoDeContasPadrao }
/**
 * With no categoria and no empresa, in the earliest month still in review: 2025-06-15 less 90 days
 * is 2025-03-17, hence 2025-03.
 */
const conta = (resto: Partial<Despesa>): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 100_00,
  dataCompetencia: '2025-03-01',
  ...resto,
})
/**
 * The 2024 competência is out of review, so just the two pendências tied to the payment date can
 * appear.
 */
const paga = (dataPagamento: string) => ({ status: 'Pago', dataCompetencia: '2024-01-01', dataPagamento }) as const
const saindoDe = (...contas: string[]) => ({
  pagamentos: contas.map(contaBancariaId => ({ em: '2025-04-16', valorCentavos: 1_00, contaBancariaId })),
})

// Each row overrides the conta, then the contexto, and gives the expected codes joined by commas,
// in the order the function lists them. An empty string means no pendência. The payment limit is
// 2025-04-16, 60 days back, so the 15th is out and the 16th is in.
test.each<[Partial<Despesa>, Partial<ContextoDasPendencias>, string]>([
  [{}, {}, 'sem-categoria'],
  [{}, { empresas: [{}, {}] }, 'sem-categoria,sem-empresa'],
  [{}, { empresas: [{}, fechou] }, 'sem-categoria,sem-empresa'],
  [{ dataCompetencia: '2025-04-01' }, { empresas: [{}, fechou] }, 'sem-categoria'],
  [{}, { fechadoAte: '2025-03' }, ''],
  [{}, { hoje: '' }, ''],
  [{ dataCompetencia: '2025-02-28' }, {}, ''],
  [{ status: 'Cancelada' }, {}, ''],
  [{ categoriaLegado: 'Uniforme' }, {}, 'sem-centro-de-custo'],
  [{ categoriaId: 'cus-vt', origem: ORIGEM_DO_PEDIDO_DE_BENEFICIO }, {}, ''],
  [{ categoriaId: 'des-aluguel' }, {}, ''],
  [paga('2025-04-15'), {}, ''],
  [paga('2025-04-16'), {}, 'pago-sem-conciliacao,sem-anexo'],
  [{ ...paga('2025-04-16'), ...saindoDe('gaveta') }, { caixas: new Set(['gaveta']) }, 'sem-anexo'],
  [
    { ...paga('2025-04-16'), ...saindoDe('gaveta', 'banco') },
    { caixas: new Set(['gaveta']) },
    'pago-sem-conciliacao,sem-anexo',
  ],
  [{ ...paga('2025-04-16'), origemCampo: { despesaCampoId: 'c', porNome: '', em: '' } }, {}, 'pago-sem-conciliacao'],
])('pendências de %j com %j', (despesa, resto, codigos) =>
  expect(pendenciasDaDespesa(conta(despesa), { ...contexto, ...resto }).join()).toBe(codigos),
)

test('o checkup põe o mais grave antes, desconta da nota, e olha a conta rateada pelas partes', () => {
  // The posto is on the parts and not on the conta itself, so this conta stays out of the items
  // because its parts are what gets checked.
  const parte = { categoriaId: 'cus-epi', postoId: 'p', centroCustoId: null, centavos: 50_00 }
  const lote = (id: string, em: string) => ({
    id,
    ...novoPedidoDaFolha({ competencia: '2025-05', quantos: 1, totalCentavos: 1, por: 'Ana', em }),
  })
  const fatura = (status: string, competencia: string) =>
    ({ id: status, status, competencia, dataVencimento: '2025-06-02', valorCentavos: 1_00 }) as Fatura
  const { itens, nota } = montarCheckupFinanceiro({
    ...contexto,
    despesas: [conta({}), conta({ id: 'rateada', categoriaId: 'cus-epi', rateio: [parte, parte] })],
    faturas: [fatura('Emitida', '2025-05'), fatura('Prevista', '2025-05')],
    lotesDaFolha: [lote('parado', '2025-06-13T15:00:00Z'), lote('de-ontem', '2025-06-14T15:00:00Z')],
  })
  expect(itens.map(({ destino }) => destino)).toEqual([
    'despesas?pend=sem-categoria',
    'prefolha?mes=2025-05',
    'faturas?f=vencidas',
  ])
  // Two alto items and one medio: 100 - 15 - 15 - 7 = 63.
  expect(nota).toBe(63)
  expect(montarCheckupFinanceiro(contexto)).toEqual({ itens: [], nota: 100 })
})

test('o que soma vários registros diz quais são: cada um se cobra a quem o alcança, e se resolve por si', () => {
  const credito = { faturaId: 'f', estado: 'disponivel', diasParaPrescrever: 30, valorCentavos: 1_00, explicacao: '' }
  const pedido = { id: 'p', beneficio: 'VT', estado: 'enviado', competencia: '2025-05', totais: {}, contaAPagar: null }
  const { itens } = montarCheckupFinanceiro({
    ...contexto,
    creditos: [credito, { ...credito, tipo: 'irrf' }] as never,
    pedidosDeBeneficio: [pedido] as never,
  })
  // A crédito without tipo takes the inss id, so two créditos of the same fatura keep distinct
  // ids.
  expect(itens.map(({ partes }) => partes?.map(({ id }) => id))).toEqual([
    ['creditos/f/inss', 'creditos/f/irrf'],
    ['pedidos-sem-conta/p'],
  ])
})
