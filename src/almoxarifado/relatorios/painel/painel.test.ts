/*
 * Checks the panel's calculations and the chart's measures with small hand-made data, without
 * rendering anything. The cases sit on the boundaries: the last day of a granularity, the eleventh
 * destination, a chosen post, the shortest bar.
 */
import { expect, test } from 'vitest'
import type { LinhaDoRelatorioDoAlmox } from '../../dados/linhasDoRelatorio'
import type { PosseComPosto } from '../../dados/quemTemOQue'
import {
  estoquePorCategoria,
  faixasAbc,
  granularidadeDoPeriodo,
  maioresDestinos,
  ondeEstaOMaterial,
  saidasPorCategoria,
  serieDeMovimentos,
} from './contasDoPainel'
import { medidasDoGrafico, passoDosRotulos } from './medidasDoGrafico'

/**
 * Fills in an outgoing line so each test writes only what matters to it; the cast covers the
 * fields left out.
 */
const linha = (outros: Partial<LinhaDoRelatorioDoAlmox>) =>
  ({
    documentoId: 'd',
    tipo: 'saida',
    dia: '2026-04-15',
    quando: '2026-04-15',
    itemId: 'pano',
    categoria: 'limpeza',
    quantidade: 2,
    custoCentavos: 100,
    valorCentavos: 200,
    postoId: 'p',
    postoNome: 'Portaria',
    clienteId: '',
    ...outros,
  }) as LinhaDoRelatorioDoAlmox

// The dates stand on both sides of each limit: 14 and 15 days, then 120 and 121. The empty date
// gives no interval and falls to the day.
test.each([
  ['2026-04-14', 'dia'],
  ['2026-04-15', 'semana'],
  ['2026-07-29', 'semana'],
  ['2026-07-30', 'mes'],
  ['', 'dia'],
])('de 1º de abril a %s, desenha-se por %s', (ate, granularidade) => {
  expect(granularidadeDoPeriodo({ de: '2026-04-01', ate })).toBe(granularidade)
})

test('a semana começa na segunda, e só compras e consumo se desenham', () => {
  const linhas = [
    linha({}),
    linha({ tipo: 'perda', valorCentavos: null }),
    linha({ tipo: 'entrada', dia: '2026-04-01', quantidade: 9 }),
    linha({ tipo: 'devolucao' }),
    linha({ dia: '2026-05-15' }),
  ]
  // Uma quarta-feira.
  const periodo = { de: '2026-04-01', ate: '2026-04-19' }
  // 1 April belongs to the week of 30 March, whose Monday precedes the period. The outgoing line
  // and the loss make 2 + 2 = 4 in the week of 13 April; the return and the May line stay out.
  const { grupos, totais } = serieDeMovimentos(linhas, periodo, 'quantidade')
  expect(grupos).toEqual([
    { rotulo: '30/03', titulo: 'Semana de 30/03/2026', valores: [9, 0] },
    { rotulo: '06/04', titulo: 'Semana de 06/04/2026', valores: [0, 0] },
    { rotulo: '13/04', titulo: 'Semana de 13/04/2026', valores: [0, 4] },
  ])
  expect(totais).toEqual([9, 4])
  // The loss has a null value, so the outgoing side stays at 200.
  expect(serieDeMovimentos(linhas, periodo, 'valor').totais).toEqual([200, 200])
  // No period is applied here, so the May line counts too: 2 + 2 + 2.
  expect(saidasPorCategoria(linhas, 'quantidade')).toEqual([{ categoria: 'limpeza', rotulo: 'Limpeza', valor: 6 }])
})

test('só os dez que mais consomem', () => {
  const onze = Array.from({ length: 11 }, (_, i) => linha({ postoId: `p${i}`, quantidade: i + 1 }))
  // p9 has 10 and receives 2 from another document, passing p10 with its 11; p0, with 1, is the
  // one cut.
  const maiores = maioresDestinos([...onze, linha({ postoId: 'p9', documentoId: 'e' })], 'posto', 'quantidade')
  expect([maiores.length, maiores[0]]).toEqual([10, { id: 'p9', rotulo: 'Portaria', valor: 12, apoio: '2 doc.' }])
  expect(maioresDestinos(onze, 'cliente', 'quantidade')).toEqual([])
})

test('com um posto escolhido, a prateleira sai da conta', () => {
  const itens = [{ id: 'pano', nome: 'Pano', categoria: 'limpeza' as const }]
  const saldos = new Map([
    ['pano', { id: 'pano', custoMedioCentavos: 1.5, porLocal: { central: { unico: { saldo: 3, reservado: 0 } } } }],
  ])
  // The consumption holding of 5 must appear in neither result; only the loan of 2 counts as being
  // with someone.
  const posse = [
    { comEle: 2, natureza: 'emprestimo', categoria: 'limpeza', destinoTipo: 'posto', postoId: 'p' },
    { comEle: 5, natureza: 'consumo', categoria: 'limpeza', destinoTipo: 'posto', postoId: 'p' },
  ] as PosseComPosto[]
  const onde = (postoId: string) =>
    ondeEstaOMaterial(itens, saldos, posse, { localId: '', categoria: '', clienteId: '', postoId })[0]?.partes
  expect([onde(''), onde('p')]).toEqual([
    [3, 0, 2],
    [0, 0, 2],
  ])
  // A cost of 1.5 is not a whole number of centavos, so the 3 units are worth 0 and yet the item
  // is counted.
  expect(estoquePorCategoria(itens, saldos, '', true)).toEqual([{ rotulo: 'Limpeza', valor: 0, apoio: '1 item' }])
  expect(faixasAbc([]).faixas.map(({ parte }) => parte)).toEqual([0, 0, 0])
})

test('os rótulos não se encostam, e a menor barra ainda se vê', () => {
  // 46 / 9 rounds up to 6 and 46 / 45 to 2; from 46 pixels on, each group has its label.
  expect([9, 45, 46, 200].map(passoDosRotulos)).toEqual([6, 2, 1, 1])
  const { eixo, barraDe } = medidasDoGrafico({
    largura: 240,
    altura: 190,
    grupos: 4,
    series: 2,
    topo: 1_000,
    marcas: ['0', '500', '1.000'],
  })
  expect(eixo).toBe(41)
  // Of the 190 pixels, 160 are left for bars: 1 in 1,000 is raised to 3, zero draws nothing and
  // the top value fills them.
  expect([barraDe(0, 0, 1).height, barraDe(0, 0, 0).height, barraDe(0, 0, 1_000).height]).toEqual([3, 0, 160])
})
