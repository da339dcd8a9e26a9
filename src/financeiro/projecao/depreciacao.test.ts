/*
 * Checks the useful life given to a category and the monthly depreciation built from it, reading
 * the result as the expenses that despesasDaDepreciacao makes.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '@/almoxarifado/tipos'
import { vidaUtilDoBem } from '@/almoxarifado/vidaUtilDoBem'
import type { Despesa } from '@/data/lancamentos/despesa'
import { depreciacaoPorMes, despesasDaDepreciacao } from './depreciacao'

// Case, accent and plural must not matter, and a category that matches no group gets ten years.
test.each([
  ['Motobomba', 5, 'veículos'],
  ['Antenas', 5, 'computadores'],
  ['RÁDIO', 5, 'comunicação'],
  ['Carrinho MOP', 10, 'padrão da casa'],
])('a vida útil de %s', (categoria, anos, nota) =>
  expect(vidaUtilDoBem(categoria)).toEqual({ anos, nota: expect.stringContaining(nota) }),
)

/**
 * Five years are 60 months, so 6,000.00 gives 100.00 a month, from February 2024 to January 2029.
 */
const computador: Ativo = {
  id: 'c',
  patrimonio: '1',
  categoria: 'Computador',
  valorAquisicaoCentavos: 6_000_00,
  dataAquisicao: '2024-01-10',
}
/**
 * One centavo is enough: a manual entry replaces the calculated month whatever its value.
 */
const aMao: Despesa = {
  id: 'd',
  status: 'Pago',
  valorCentavos: 1,
  categoriaId: 'des-depreciacao',
  dataCompetencia: '2024-02-28',
}

test.each<[string, Partial<Ativo>, object, string[]]>([
  ['do mês seguinte ao da compra até acabar o valor', {}, {}, ['2024-02', '2024-05', '2024-06', '2029-01']],
  ['ainda no mês da baixa', { baixadoEm: '2024-05-02' }, {}, ['2024-02', '2024-05']],
  ['menos no mês lançado à mão', {}, { despesas: [aMao] }, ['2024-05', '2024-06', '2029-01']],
  ['nada do que é alugado', { propriedade: 'locado' }, {}, []],
  ['nada sem a data', { dataAquisicao: undefined }, {}, []],
  ['nada com uma empresa escolhida', {}, { empresaId: 'a' }, []],
])('deprecia %s', (_, bem, pedido, esperados) => {
  // Out of order on purpose, as results must come sorted. The purchase month and 2029-02, past the
  // last instalment, must yield nothing.
  const meses = ['2029-02', '2029-01', '2024-01', '2024-02', '2024-05', '2024-06']
  const despesas = despesasDaDepreciacao(
    depreciacaoPorMes({ ativos: [{ ...computador, ...bem }], despesas: [], fechamentos: [], meses, ...pedido }),
  )
  expect(despesas.map(uma => [uma.dataCompetencia, uma.valorCentavos])).toEqual(
    esperados.map(mes => [`${mes}-01`, 100_00]),
  )
})
