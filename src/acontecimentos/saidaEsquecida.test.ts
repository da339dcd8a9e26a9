/*
 * Follows a departure that becomes known only after two payrolls were paid, and checks how the
 * money paid for later days is measured, deducted and kept on record. The setup closes October and
 * November with both people in them, moving the clock forward between closings. The first test
 * then enters a deduction, confirms the departure and reopens both months for that person alone.
 * The second reopens November for everybody, so it relies on what the first left behind.
 */
import { expect, test } from 'vitest'
import { apurarDeTeste, congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Dia } from '@/data/calendario/dias'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { abrirCasa, mesPago } from './paraTestes'

/* Bia saiu a 13 de outubro, e o RH só o soube em dezembro, com as folhas de outubro e de novembro pagas com ela. */

const casa = await abrirCasa('2026-11-03', 'RH')
const { em, gravar, banco, fecharFolha } = casa
const [outubro, novembro] = [mesPago(casa, '2026-10'), mesPago(casa, '2026-11')]
const SAIDA = '2026-10-13'

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const id of ['ana', 'bia']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
}
await fecharFolha('2026-10', 'e1', '2026-11-05')
em('2026-12-03')
await fecharFolha('2026-11', 'e1', '2026-12-04')
em('2026-12-08')

/**
 * Reduces the computed settlement to pairs of month and cents. The date is a parameter, so
 * different departure dates can be tried without saving any of them.
 */
const pagoAMais = async (desligamento: Dia) =>
  (await apurarDeTeste(banco, 'bia', desligamento)).pagoDepoisDaSaida.map(um => [um.competencia, um.centavos])
/** O de um mês inteiro, e o dos treze dias. */
const [INTEIRO, TREZE_DIAS] = [2751_40, 1202_50]

test('o acerto diz quanto se pagou por dias depois da saída, e leva o que dele se lança', async () => {
  // With a departure on 31 October the whole of October was worked, so only November counts as
  // overpaid.
  expect(await pagoAMais('2026-10-31')).toEqual([['2026-11', INTEIRO]])
  const devolve = [
    ['2026-10', INTEIRO - TREZE_DIAS],
    ['2026-11', INTEIRO],
  ]
  // October gives back only what goes beyond the thirteen days, 2751_40 - 1202_50 = 1548_90, and
  // November gives back the full 2751_40.
  expect(await pagoAMais(SAIDA)).toEqual(devolve)

  const antes = await congelarAcerto(banco, 'bia', { desligamento: SAIDA })
  const desconto = {
    natureza: 'descontoAvulso',
    descricao: 'Dias depois da saída',
    valorCentavos: INTEIRO - TREZE_DIAS,
  } as const
  // The entry goes to December because October and November are closed. It covers the October
  // excess alone, so the net must drop by 1548_90 and not by the sum of both months.
  await gravarLancamentos([{ id: 'l', funcionarioId: 'bia', empresaId: 'e1', competencia: '2026-12', ...desconto }])
  const origem = await congelarAcerto(banco, 'bia', { desligamento: SAIDA })
  expect(antes.liquidoCentavos - origem.liquidoCentavos).toBe(INTEIRO - TREZE_DIAS)
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'bia', origem, conferiuMesFechado: true } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)

  // One month after the other, and only after the confirmation, so that the new closing finds the
  // departure already recorded.
  for (const mes of [outubro, novembro]) await mes.reabrirEFecharSo('bia')
  const totais = async () =>
    (await Promise.all([outubro, novembro].map(mes => mes.lerPaga()))).map(um => um.totalLiquidoCentavos)
  // October keeps Ana's whole month plus Bia's thirteen days, 2751_40 + 1202_50 = 3953_90.
  // November keeps Ana's alone.
  expect(await totais()).toEqual([INTEIRO + TREZE_DIAS, INTEIRO])
  // Corrigida a folha, o dinheiro continua com ela.
  expect(await pagoAMais(SAIDA)).toEqual(devolve)
})

test('fechada de novo para todos, a folha também não tem nada de quem já tinha saído', async () => {
  await mudarFechamento({ id: '2026-11__e1', acao: 'reabrir', motivo: 'a Ana também saiu em outubro' })
  // Has to be saved between the reopening and the new closing, because the closing works from the
  // records as they stand at that moment.
  await gravar('funcionarios/ana', { desligamentoEm: SAIDA })
  await fecharFolha('2026-11', 'e1', '2026-12-04')
  const { linhas, totalCustoCentavos } = await novembro.lerPaga()
  // Nobody worked in November any more, so the cost is 0, yet both people keep a line. Each line
  // remembers the single earlier payment, 2751_40 on 2026-12-04, so the money already handed over
  // is not lost from view.
  expect([totalCustoCentavos, ...linhas.map(({ r }) => r.pagoAntes)]).toEqual([
    0,
    ...Array(2).fill([{ em: '2026-12-04', centavos: INTEIRO }]),
  ])
})
