/*
 * Runs each ready-made theme, with its accent replaced, through montarTema and variaveisDoTema,
 * and expects finished hex or rgba colours. Offenders are collected as text, so a failure names
 * the theme, variable and value.
 */
import { expect, test } from 'vitest'
import { montarTema } from '../aparencia/montarTema'
import { temasProntos } from '../aparencia/temasProntos'
import { variaveisDoTema } from './variaveisDoTema'

const COR = /^(?:#[0-9a-f]{6}|rgba\([\d.,]+\))$/i

test('as cores de cada tema vão prontas: um telefone antigo não as sabe misturar', () => {
  const porFazer = temasProntos.flatMap(({ id, nome, raio }) =>
    Object.entries(variaveisDoTema(montarTema({ base: id, cores: { acento: '#0F766E' }, nome, raio })))
      .filter(([variavel, valor]) => /^--(?:color|campo)-(?!sombra)/.test(variavel) && !COR.test(valor))
      .map(([variavel, valor]) => `${nome}, ${variavel}: ${valor}`),
  )
  expect(porFazer).toEqual([])
})
