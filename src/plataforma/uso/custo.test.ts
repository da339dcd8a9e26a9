/*
 * Pins the pricing arithmetic with exact amounts in billionths of a dollar: price tiers, one
 * client's cost at full price, and the whole server's bill after free quotas. The expected numbers
 * depend on the price table, so a price change there means working them out again.
 */
import { describe, expect, test } from 'vitest'
import { lerAgregado } from './agregado'
import { contaDoMes, custoDoUso, custoEmNano } from './custo'
import { GIB, tabelaDePrecos } from './precos'

// Columns are name, type, quantity, amount already used, and expected cost. With 1,023 GiB used, 2
// more GiB straddle the 1,024 GiB boundary, one on each side. In the last case the quantity times
// the price passes the largest exact integer of a number, so it checks the BigInt arithmetic.
test.each([
  ['um bloco', 'fs-leitura', 100_000, 0, 45_000_000],
  ['nada', 'fs-leitura', 0, 0, 0],
  ['o que não é uma quantidade', 'fs-leitura', Number.NaN, 0, 0],
  ['o que não tem preço', 'outra-coisa', 100_000, 0, 0],
  ['metade em cada faixa', 'fs-saida', 2 * GIB, 1_023 * GIB, 120_000_000 + 110_000_000],
  ['as três faixas', 'fs-saida', 10_241 * GIB, 0, 1_024 * 120_000_000 + 9_216 * 110_000_000 + 80_000_000],
  ['só a última faixa', 'st-saida', GIB, 150 * 1_024 * GIB, 80_000_000],
  ['mais do que um número guarda sem arredondar', 'fn-cpu', 4e15, 0, 96_000_000_000_000],
])('custo de %s', (_, tipo, quantidade, jaUsado, nano) => expect(custoEmNano(tipo, quantidade, jaUsado)).toBe(nano))

test('as faixas sobem, e só a última não tem fim', () => {
  for (const { faixas = [] } of tabelaDePrecos) {
    const fins = faixas.map(({ ateUnidades }) => ateUnidades ?? Number.POSITIVE_INFINITY)
    // Removing duplicates and sorting must change nothing, which holds only if the tier ends
    // strictly rise. custoEmNano walks the tiers in table order and relies on that.
    expect(fins).toEqual([...new Set(fins)].sort((a, b) => a - b))
    if (fins.length) expect(fins.at(-1)).toBe(Number.POSITIVE_INFINITY)
  }
})

describe('o custo de um cliente', () => {
  // Counters not given here are read as 0, and custoDoUso drops zero quantities, so writes and
  // deletions are absent from the expected list.
  const { totais } = lerAgregado({ totais: { leituras: 200_000, chamadas: 10, chamadasMs: 2_000, arquivos: 1_024 } })
  // 1,024 downloads of GIB / 1,024 bytes each make exactly 1 GiB of estimated download.
  const guardados = { mediaArquivoBytes: GIB / 1_024, armazenamentoBytes: 3 * GIB }

  test('é a preço cheio, só com o que ele usou', () => {
    const { itens, nano } = custoDoUso(totais, guardados)
    expect(itens.map(({ id, nano }) => [id, nano])).toEqual([
      ['fs-leitura', 90_000_000],
      ['fn-chamada', 4_000],
      ['fn-cpu', 48_000],
      ['fn-memoria', 1_250],
      ['st-saida', 120_000_000],
      ['st-op-b', 409_600],
      ['st-armazenamento', 60_000_000],
    ])
    expect(nano).toBe(270_462_850)
  })

  test('os bytes que os aparelhos mediram valem mais do que a média', () => {
    const { itens } = custoDoUso({ ...totais, arquivosBytes: 2 * GIB }, guardados)
    expect(itens.find(({ id }) => id === 'st-saida')).toMatchObject({ quantidade: 2 * GIB, nano: 240_000_000 })
  })
})

describe('a conta do mês', () => {
  test('o que é grátis num dia não passa para o outro', () => {
    const dias = (...leituras: number[]) =>
      Object.fromEntries(leituras.map((n, i) => [`2026-11-0${i + 1}`, { 'fs-leitura': n }]))
    // Of 60,000 reads, 50,000 are free and 10,000 are paid at 450 each, which gives 4,500,000.
    expect(contaDoMes(dias(60_000, 0)).linhas).toEqual([
      { id: 'fs-leitura', quantidade: 60_000, gratis: 50_000, brutoNano: 27_000_000, liquidoNano: 4_500_000 },
    ])
    expect(contaDoMes(dias(30_000, 30_000))).toMatchObject({ brutoNano: 27_000_000, liquidoNano: 0 })
    // The extra 100,000 reads belong to no day, so they are charged in full; only the day's 30,000
    // are free.
    expect(contaDoMes(dias(30_000), { 'fs-leitura': 100_000 }).linhas).toEqual([
      { id: 'fs-leitura', quantidade: 130_000, gratis: 30_000, brutoNano: 58_500_000, liquidoNano: 45_000_000 },
    ])
  })

  test('o que é grátis no mês vale para a soma, e o que se paga começa depois dele', () => {
    const porDia = { '2026-11-01': { 'fs-saida': 600 * GIB }, '2026-11-02': { 'fs-saida': 425 * GIB } }
    const conta = contaDoMes(porDia, { 'st-armazenamento': 4 * GIB })
    // The free 10 GiB use up the start of the first tier. That leaves 1,014 GiB at its price, and
    // the last of the 1,025 GiB falls in the second tier.
    expect(conta.linhas).toEqual([
      {
        id: 'fs-saida',
        quantidade: 1_025 * GIB,
        gratis: 10 * GIB,
        brutoNano: 1_024 * 120_000_000 + 110_000_000,
        liquidoNano: 1_014 * 120_000_000 + 110_000_000,
      },
      { id: 'st-armazenamento', quantidade: 4 * GIB, gratis: 4 * GIB, brutoNano: 80_000_000, liquidoNano: 0 },
    ])
    expect(conta.liquidoNano).toBe(1_014 * 120_000_000 + 110_000_000)
  })
})
