/*
 * These tests pin how colours are read and how the television theme is chosen, then check the
 * palette built from it by measured contrast rather than by fixed shades. The last two go on to
 * what is derived from a palette: the CSS variables of the wall and the style handed to the
 * charts.
 */
import { expect, test } from 'vitest'
import { contrasteEntreCores, corComContraste, normalizarCor } from '@/data/ui/cor'
import type { CoresDoPainel } from '../tipos'
import { escolherTemaDaTv, estiloDosGraficos, fundoPadraoDaTv, paletaDaTv, variaveisDaTv } from './temaDaTv'

test.each([
  [' #ABC ', '#aabbcc'],
  ['#1A2b3C', '#1a2b3c'],
  ['vermelho', null],
  ['#12345', null],
  [undefined, null],
])('a cor %j se lê como %s', (escrita, lida) => expect(normalizarCor(escrita)).toBe(lida))

// An unreadable background cannot hold up 'livre', and an unknown theme counts as none. A readable
// background implies 'livre' only when it is not one of the defaults.
test.each<[CoresDoPainel | undefined, string]>([
  [undefined, 'escuro'],
  [{ temaTv: 'livre', fundoTv: 'azul' }, 'escuro'],
  [{ fundoTv: '#336699' }, 'livre'],
  [{ fundoTv: fundoPadraoDaTv }, 'escuro'],
  [{ temaTv: 'roxo' as never }, 'escuro'],
  [{ temaTv: 'claro', fundoTv: '#336699' }, 'claro'],
])('com %o a televisão fica no tema %s', (cores, tema) => expect(escolherTemaDaTv({ cores })).toBe(tema))

test('o tema da marca precisa de uma marca', () => {
  const config = { cores: { temaTv: 'marca' } } as const
  expect(paletaDaTv(config, null)).toMatchObject({ modo: 'escuro', fundo: fundoPadraoDaTv })
  // A fifth of the way from #0b0c0f to #ff0000: red goes from 11 to 59.8, which rounds to 3c.
  expect(paletaDaTv(config, '#ff0000')).toMatchObject({ modo: 'marca', claro: false, fundo: '#3c0a0c' })
})

test.each(['#000000', '#444444', '#777777', '#808080', '#9a9a9a', '#ffffff', '#ffee00', '#0033ff'])(
  'sobre o fundo %s até o texto apagado se lê de longe',
  fundoTv => {
    // No destaqueTv is given, so the accent comes from the pale brand colour and has to be
    // corrected on the light cards.
    const { cartao, texto, texto3, destaque } = paletaDaTv({ cores: { temaTv: 'livre', fundoTv } }, '#fff3a0')
    expect(contrasteEntreCores(texto3, cartao)).toBeGreaterThanOrEqual(4.5)
    expect(contrasteEntreCores(texto, cartao)).toBeGreaterThan(7)
    expect(contrasteEntreCores(destaque, cartao)).toBeGreaterThanOrEqual(3)
  },
)

test('uma marca clara escurece até se ver no cartão branco, e a que já se vê fica como é', () => {
  // The last case shows that a colour that cannot be read comes back untouched instead of
  // throwing.
  expect(contrasteEntreCores(corComContraste('#fff3a0', '#ffffff'), '#ffffff')).toBeGreaterThanOrEqual(3)
  expect(corComContraste('#1e42a3', '#ffffff')).toBe('#1e42a3')
  expect(corComContraste('nenhuma', '#ffffff')).toBe('nenhuma')
})

test.each([
  ['compacta', '1rem', '0.75rem'],
  ['confortavel', '1.25rem', '1rem'],
] as const)('na densidade %s os cartões têm %s por %s', (densidadeTv, px, py) =>
  expect(variaveisDaTv(paletaDaTv({ cores: { densidadeTv, temaTv: 'claro' } }, null))).toMatchObject({
    '--tv-px': px,
    '--tv-py': py,
    '--tv-cartao': '#ffffff',
    colorScheme: 'light',
  }),
)

test('na tela só valem as cores que o cliente escolheu; na televisão, o que vai bem tem a cor de destaque', () => {
  const config = { cores: { ruim: '#aa0000' } }
  expect(estiloDosGraficos({ config, corDaMarca: '#123456', tv: false })).toEqual({
    escuro: false,
    corDaMarca: '#123456',
    cores: { ruim: '#aa0000' },
  })
  // No colour was chosen for 'bom', so on television it takes the accent, while the chosen 'ruim'
  // is kept.
  const naTv = estiloDosGraficos({ config, corDaMarca: '#123456', tv: true })
  expect(naTv.cores).toMatchObject({ ruim: '#aa0000', bom: naTv.tema!.destaque })
})
