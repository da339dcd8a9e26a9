/*
 * Checks the arithmetic behind the charts without rendering them: percentage changes, positions
 * within a day, value ranges, waterfall segments and label choices. The cases sit at the limits
 * where a result changes, so the numbers in them document those limits.
 */
import { describe, expect, test } from 'vitest'
import { rotulosDaCascata, trechosDaCascata } from './cascata'
import { pedacosDoTrecho } from './lugarNoDia'
import { faixaDosValores, gruposComRotulo, larguraDoTexto } from './medidas'
import { variacaoDoKpi } from './variacaoDoKpi'

// From 200 to 201 is 0.5%, shown rounded as 1% but still neutral; 202 is a full 1% and earns an
// arrow and a tone. Inverting changes the tone, not the arrow. From -100 to -50 counts as a rise
// of 50%, and a base of zero allows no percentage.
test.each([
  [200, 201, false, '— 1% sobre março', 'neutro'],
  [200, 202, false, '↑ 1% sobre março', 'bom'],
  [200, 202, true, '↑ 1% sobre março', 'ruim'],
  [200, 100, true, '↓ 50% sobre março', 'bom'],
  [-100, -50, false, '↑ 50% sobre março', 'bom'],
  [0, 50, false, '— sem base em março', 'neutro'],
])('de %s para %s (invertido: %s): %s', (anterior, atual, invertido, texto, tom) =>
  expect(variacaoDoKpi({ anterior, atual, invertido, rotulo: 'março' })).toEqual({ texto, tom }),
)

test('sem valor anterior não há comparação', () => expect(variacaoDoKpi({ atual: 1, rotulo: 'março' })).toBeNull())

describe('o trecho na barra do dia', () => {
  test('das 22h às 2h fica nas duas pontas', () => {
    // Minutes out of 1440: 1320 starts at 91.67% and runs to the end of the bar, and the part
    // after midnight covers 120 / 1440, or 8.33%.
    const [noite, madrugada] = pedacosDoTrecho({ inicioMin: 1320, fimMin: 120 })
    expect(noite!.left + noite!.width).toBeCloseTo(100)
    expect(madrugada).toEqual({ left: 0, width: expect.closeTo(8.33, 1) })
  })
  test('aberto vai até agora, ou é só um risco', () => {
    expect(pedacosDoTrecho({ inicioMin: 720 }, 1080)).toEqual([{ left: 50, width: 25 }])
    // With neither an end nor a current time, the segment keeps a width of 0.4 so that its start
    // can still be seen.
    expect(pedacosDoTrecho({ inicioMin: 720 })).toEqual([{ left: 50, width: 0.4 }])
  })
})

test('a faixa tem sempre o zero e nunca é vazia', () => {
  // Equal values would leave a range of zero height, so the top becomes 1 plus the 0.14 slack.
  expect(faixaDosValores([0, 0], 0.14)).toEqual({ min: 0, max: expect.closeTo(1.14) })
  expect(faixaDosValores([50, 100], 0.1)).toEqual({ min: 0, max: 110 })
  // The slack is a share of the whole span: 10% of 200 adds 20 at each end that isn't zero.
  expect(faixaDosValores([-100, 100], 0.1)).toEqual({ min: -120, max: 120 })
})

test('na cascata os passos andam e os totais saem do zero', () => {
  const passo = (tipo: string, valorCentavos: number) => ({ rotulo: tipo, tipo, valorCentavos })
  const trechos = trechosDaCascata([
    passo('entrada', 1000),
    passo('saida', -300),
    passo('total', 700),
    passo('saida', -50),
  ])
  expect(trechos.map(({ de, ate }) => [de, ate])).toEqual([
    [0, 1000],
    [1000, 700],
    [0, 700],
    [700, 650],
  ])
})

test('os rótulos da cascata encurtam e só então viram', () => {
  const passos = [
    { rotulo: 'Folha de pagamento', curto: 'Folha', valorCentavos: 1, tipo: 'saida' },
    { rotulo: 'Total', valorCentavos: 1, tipo: 'total' },
  ]
  // One pixel more than the 3 that rotulosDaCascata keeps free, so the given text just fits.
  const vaga = (texto: string) => larguraDoTexto(texto, 10.5) + 4
  expect(rotulosDaCascata(passos, vaga('Folha de pagamento')).textos[0]).toBe('Folha de pagamento')
  expect(rotulosDaCascata(passos, vaga('Folha'))).toMatchObject({
    textos: ['Folha', 'Total'],
    virados: false,
    altura: 24,
  })
  expect(rotulosDaCascata(passos, 20).virados).toBe(true)
})

test.each([
  [4, 50, [0, 1, 2, 3]],
  [12, 20, [0, 3, 6, 11]],
])('%s grupos com vaga de %s px levam rótulo em %j', (quantos, vaga, com) =>
  expect(gruposComRotulo(quantos, vaga)).toEqual(com),
)
