/*
 * Checks how filters are read from an address, with the warning for those the list does not know,
 * and how many are kept when a view is saved.
 */
import { expect, test } from 'vitest'
import { filtrosEmUso, lerFiltros } from './filtros'

test.each([
  ['empresa=sul&busca=iss&situacao=', null],
  [
    'busca=iss&vez=contador',
    'O filtro "De quem é a vez: contador" do link não existe nesta lista — mostrando sem ele.',
  ],
  [
    'busca=iss&aba=x&situacao=aberta',
    'O filtro "Aba: x" e O filtro "Situação: aberta" do link não existe nesta lista — mostrando sem eles.',
  ],
])('o histórico aberto com ?%s', (endereco, aviso) => {
  expect(lerFiltros('historico', new URLSearchParams(endereco))).toEqual({ filtros: { busca: 'iss' }, aviso })
})

// empresa and the empty busca are dropped before the cut, so they take no place among the twenty:
// f0 to f19 remain.
test('uma visão leva os vinte primeiros filtros com valor, e nunca a empresa', () => {
  const muitos = Array.from({ length: 25 }, (_, i) => [`f${i}`, 'x'])
  expect(filtrosEmUso({ empresa: 'sul', busca: '', ...Object.fromEntries(muitos) })).toEqual(
    Object.fromEntries(muitos.slice(0, 20)),
  )
})
