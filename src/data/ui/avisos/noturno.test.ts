/*
 * Checks that the night theme in the stylesheet redefines the text colours used by notices and
 * labels.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { estiloDoAviso } from './Aviso'
import { corDoTexto } from './Selo'

test('à noite, a letra de cada aviso e de cada selo também clareia', () => {
  const [, noturno = ''] = readFileSync('src/estilo.css', 'utf8').split('.noturno {')
  const classes = [...Object.values(estiloDoAviso.cor), ...Object.values(corDoTexto)].join(' ')
  // 'text-amber-800' becomes '--color-amber-800:', with the colon so that only a definition
  // matches, not a use.
  const cores = [...classes.matchAll(/\btext-([a-z]+-\d+)/g)].map(([, cor]) => `--color-${cor}:`)
  expect(cores.filter(cor => !noturno.includes(cor))).toEqual([])
})
