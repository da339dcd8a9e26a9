/*
 * Pins down the pure counting helpers, the divergence report built from them and the HTML printed
 * from that report. Tables of cases cover the plus and minus buttons and the closing sentence. One
 * shared count then goes through the summary, the report and the page in turn, so the same figures
 * can be followed from the raw lines to the printed cells.
 */
import { expect, test } from 'vitest'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { comPasso, fraseDaConclusao, resumoDasDiferencas } from './contagens'
import { comSinal, papelDasDivergencias } from './papelDasDivergencias'
import { htmlDoPapelDeLista, PARA_MARCAR } from './papelDeLista'

test.each([
  [null, 1, 1],
  [0, -1, 0],
  [1.5, 1, 2.5],
  [0.3, -1, 0],
] as const)('de %s, com um passo de %s, conta-se %s', (contado, passo, novo) => {
  // The last case would reach −0.7 and stops at 0, while a line with no number yet starts from 0
  // and goes to 1.
  expect(comPasso(contado, passo)).toBe(novo)
})

const ajustes = (...numeros: string[]) => numeros.map(numero => ({ numero }))
test.each([
  [{ aguardandoAprovacao: true, ajustes: [], diferencas: 0 }, 'Contagem 9 enviada para aprovação.'],
  [
    { aguardandoAprovacao: false, ajustes: ajustes('12', '13'), diferencas: 3 },
    'Contagem concluída — ajustes 12, 13 com 3 diferenças.',
  ],
  [
    { aguardandoAprovacao: false, ajustes: ajustes('12'), diferencas: 1 },
    'Contagem concluída — ajuste 12 com 1 diferença.',
  ],
  [{ aguardandoAprovacao: false, ajustes: [], diferencas: 0 }, 'Contagem concluída — sem diferenças'],
])('a conclusão diz o que aconteceu (%#)', (resposta, frase) => {
  expect(fraseDaConclusao('9', resposta)).toContain(frase)
})

/**
 * An uncounted line carries neither `esperado` nor `delta`, so the helpers also meet lines where
 * both are undefined.
 */
const linha = (itemId: string, contado: number | null, esperado = 0) => ({
  itemId,
  tamanho: null,
  nome: itemId,
  unidade: 'un',
  contado,
  ...(contado !== null && { esperado, delta: contado - esperado }),
})
/**
 * Four situations at once: `pano` is 2 short, `balde` matches, `<b>` is 3 over and `rodo` was left
 * blank. At 150 cents, `pano` is worth −2 × 150 = −300; `<b>` has no cost, so it adds to
 * `semCusto` instead of the total.
 */
const CONTAGEM: ContagemDoAlmoxarifado = {
  id: 'c',
  numero: 'INV-1',
  estado: 'concluida',
  quando: '2026-04-10T08:00:00.000-03:00',
  localId: 'central',
  escopo: 'Limpeza',
  abertaPor: { uid: 'a', nome: 'Ana' },
  linhas: [linha('pano', 0, 2), linha('balde', 5, 5), linha('<b>', 7, 4), linha('rodo', null)],
}
const custoDoItem = (itemId: string) => (itemId === 'pano' ? 150 : null)
const para = { itensPorId: new Map(), locais: [], veValores: true, custoDoItem }

test('o relatório traz só as divergências, com o valor do que tem custo', () => {
  expect(resumoDasDiferencas(CONTAGEM.linhas, custoDoItem)).toMatchObject({
    comDiferenca: 2,
    sobras: 1,
    faltas: 1,
    valorCentavos: -300,
    semCusto: 1,
  })
  const papel = papelDasDivergencias(CONTAGEM, para)
  expect(papel.linhas).toEqual([
    ['<b>', '', '—', '4', '7', '+3', '—'],
    ['pano', '', '—', '2', '0', '−2', '-R$ 3,00'],
  ])
  expect(papel.total?.at(-1)).toBe('-R$ 3,00')
  expect(papel.observacao).toContain('1 linha(s) não foram contadas')
  // With no known cost the footer disappears, rather than showing a zero that would read as no
  // loss.
  expect(papelDasDivergencias(CONTAGEM, { ...para, custoDoItem: () => null }).total).toBeNull()
  expect(comSinal(0)).toBe('0')
  // The extra row has a single cell, enough to show the marker becoming a box while `<b>` comes
  // out escaped.
  const html = htmlDoPapelDeLista({ ...papel, linhas: [...papel.linhas, [PARA_MARCAR]] })
  expect(html).toContain('&lt;b&gt;')
  expect(html).toContain('<td><span class="caixa"></span></td>')
})
