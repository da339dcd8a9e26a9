/*
 * Pins down the arithmetic of page cutting with plain numbers, without a browser layout. It covers
 * how far a box must move to clear a break, where marked places fall on their page, the heights of
 * the cuts, the reading of stored marks and the grouping of PDF text into lines.
 */
import { expect, test } from 'vitest'
import { linhasDosItens } from './leitor'
import { cortarEmPaginas, EM_PE, lerMarcasDoPapel, lugaresNaPagina, sobraNaQuebra } from './paginas'

const P = EM_PE.px.altura
const lugar = (topo: number, altura: number) => ({ marca: ' assinatura_1 ', topo, esquerda: 100, largura: 200, altura })

// The expected value is the space left before the break: a box of 60 starting at P - 20 moves down
// 20. Passing the break by 0.4 is tolerated, and a box taller than the page stays put.
test.each([
  ['termina na quebra', P - 60, 60.4, 0],
  ['passa da quebra', P - 20, 60, 20],
  ['é maior que a página', 10, P + 1, 0],
  ['não tem altura', P - 1, 0, 0],
  ['não se mede', Number.NaN, 60, 0],
])('a caixa que %s desce o que falta', (_, topo, altura, sobra) => expect(sobraNaQuebra(topo, altura, P)).toBe(sobra))

test('cada lugar sai em frações da página em que está o meio dele', () => {
  expect(lugaresNaPagina([lugar(P + 10, 50)], 794)).toEqual([
    { marca: 'assinatura_1', pagina: 2, x: 0.1259, y: 0.0089, w: 0.2519, h: 0.0445 },
  ])
  // The middle is at P + 40, so it belongs to page 2. The 10 above the break are cut off, leaving
  // a height of 90 and not 100.
  expect(lugaresNaPagina([lugar(P - 10, 100)], 794)[0]).toMatchObject({ pagina: 2, y: 0, h: 0.0801 })
  // A negative top, a zero height and a blank mark each discard the place.
  expect(lugaresNaPagina([lugar(-1, 50), lugar(5, 0), { ...lugar(5, 50), marca: ' ' }], 794)).toEqual([])
})

// In the first case the page ends at 60 and the next resumes at 70, so 70 to 170 gives 100 and 170
// to 190 gives 20. In the second, the cut at 100 retreats to 80 because of the first block, then
// to 70 because 80 would split the other one.
test.each([
  ['segue a quebra que o papel manda, sem o vão', { fim: 190, quebras: [[60, 70]] }, [60, 100, 20]],
  [
    'não parte o que é inteiro, nem o que ficou antes dele',
    {
      fim: 150,
      inteiros: [
        [80, 120],
        [70, 85],
      ],
    },
    [70, 80],
  ],
  ['parte o que não cabe numa página', { fim: 210, inteiros: [[10, 200]] }, [100, 100, 10]],
  ['não abre página para um arredondamento', { fim: 101 }, [100]],
  ['tem uma página mesmo vazio', { fim: 0 }, [0]],
] as [string, { fim: number; quebras?: [number, number][]; inteiros?: [number, number][] }, number[]][])(
  'o corte %s',
  (_, { fim, quebras = [], inteiros = [] }, alturas) =>
    expect(
      cortarEmPaginas({
        pagina: 100,
        fim,
        quebras: quebras.map(([acaba, recomeca]) => ({ acaba, recomeca })),
        inteiros: inteiros.map(([topo, baixo]) => ({ topo, baixo })),
      }).map(corte => corte.altura),
    ).toEqual(alturas),
)

/**
 * Opacity, angle and size are all outside what is accepted, and are expected back as 8, 90 and 20.
 */
const agua = { texto: 'RASCUNHO', cor: '#0F172A', opacidade: 0, angulo: 120, tamanho: 5 }
// The two marks are judged separately: an unknown format drops only the numbering, and a colour
// like red drops only the watermark.
test.each([
  ['', null, null],
  ['null', null, null],
  [{ agua, numeracao: { posicao: 'centro', formato: 'outro' } }, { opacidade: 8, angulo: 90, tamanho: 20 }, null],
  [{ agua: { ...agua, cor: 'red' }, numeracao: { posicao: 'centro', formato: 'x-de-y' } }, null, { posicao: 'centro' }],
])('as marcas de %j', (escritas, marca, numeracao) => {
  const lidas = lerMarcasDoPapel(typeof escritas === 'string' ? escritas : JSON.stringify(escritas))
  expect(lidas.agua).toEqual(marca && expect.objectContaining(marca))
  expect(lidas.numeracao).toEqual(numeracao && expect.objectContaining(numeracao))
})

// 700 is 2.5 away from 702.5 and joins its line, while 706 is 3.5 away and starts another. The
// line keeps the height of its first item, and the blank item disappears.
test('itens a até três unidades de altura formam uma linha, da esquerda para a direita', () => {
  const itens = [
    { str: 'piso', x: 90, y: 702.5 },
    { str: ' ', x: 0, y: 900 },
    { str: 'Cláusula  3ª', x: 10, y: 700 },
    { str: 'acima', x: 10, y: 706 },
  ]
  expect(linhasDosItens(itens, 4)).toEqual([
    { pagina: 4, y: 706, texto: 'acima' },
    { pagina: 4, y: 702.5, texto: 'Cláusula 3ª piso' },
  ])
})
