/*
 * Tests the palette with random colours and with fixed cases. The random ones look for any colour
 * that breaks the round trip through OKLCh, the contrast or the order of the steps; the fixed ones
 * pin down the fallback to the default, the messages and the greys. The stylesheet is read as
 * text, so its copy of the default palette can't drift from the one in code.
 */
import { readFileSync } from 'node:fs'
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { contrasteEntreCores, hexParaOklch, oklchParaHex } from '@/data/ui/cor'
import { corPadraoDoSistema, PASSOS_DA_MARCA, paletaDaMarca } from './paleta'

/**
 * Padding keeps small numbers valid: 255 becomes #0000ff, not #ff.
 */
const umaCor = fc.integer({ min: 0, max: 0xffffff }).map(n => `#${n.toString(16).padStart(6, '0')}`)
const claridade = (cor: string) => hexParaOklch(cor)[0]

test('a ida e a volta pelo OKLCh devolvem a mesma cor', () =>
  fc.assert(fc.property(umaCor, cor => oklchParaHex(...hexParaOklch(cor)) === cor)))

test('a paleta padrão é a da folha de estilo', () => {
  // The path is relative to the working directory, so the tests have to run from the project root.
  const estilo = readFileSync('src/estilo.css', 'utf8')
  for (const [variavel, cor] of Object.entries(paletaDaMarca('').variaveis))
    expect(estilo).toContain(`var(${variavel}, ${cor})`)
})

test.each(['', '#12345', 'red', null, ` ${corPadraoDoSistema.toUpperCase()} `])(
  '%s dá a paleta padrão, sem aviso',
  cor => expect(paletaDaMarca(cor)).toMatchObject({ padrao: true, ajustes: [] }),
)

describe('qualquer cor dá uma escala que se lê', () => {
  test('letra branca na base, 700 sobre 50, os passos abaixo mais claros e os acima cada vez mais escuros', () =>
    fc.assert(
      fc.property(umaCor, cor => {
        const { escala, padrao } = paletaDaMarca(cor)
        if (padrao) return
        expect(contrasteEntreCores(escala[600], '#ffffff')).toBeGreaterThanOrEqual(4.5)
        expect(contrasteEntreCores(escala[700], escala[50])).toBeGreaterThanOrEqual(4.5)
        const claridades = PASSOS_DA_MARCA.map(passo => claridade(escala[passo]))
        // The steps come in ascending order, so index 6 is step 600 and the six before it are 50
        // to 500.
        const base = claridades[6]!
        for (const clara of claridades.slice(0, 6)) expect(clara).toBeGreaterThan(base + 0.025)
        const escuras = claridades.slice(6)
        // Slicing shifts the index by one, so escuras[i] is the step just before escura. The
        // margin is a little under the 0.03 used to build the scale, leaving room for rounding to
        // hex.
        for (const [i, escura] of escuras.slice(1).entries()) expect(escura).toBeLessThan(escuras[i]! - 0.025)
      }),
      { numRuns: 2000 },
    ))

  test('amarelo claro escurece e diz com que cor ficou', () => {
    const { escala, ajustes } = paletaDaMarca('#FFEE88')
    expect(ajustes).toEqual([
      `A sua cor (#ffee88) não dá leitura com letra branca; nos botões e links ela sai um pouco mais escura (${escala[600]}).`,
    ])
  })

  test('preto clareia, e avisa também que é cinza', () => {
    const { escala, ajustes } = paletaDaMarca('#000000')
    expect(claridade(escala[600])).toBeCloseTo(0.3, 2)
    expect(ajustes).toEqual([expect.stringContaining('quase preta'), expect.stringContaining('é um cinza')])
  })

  test('cinza continua cinza em todos os passos', () => {
    for (const cor of Object.values(paletaDaMarca('#777777').escala)) expect(hexParaOklch(cor)[1]).toBeLessThan(0.005)
  })
})
