/*
 * Renders DeOndeVem to static HTML and strips the tags, so the assertions compare just the
 * sentence a reader sees, with no file, one file and six files.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { DeOndeVem } from './ComoReduzir'

const texto = (arquivos?: string[]) => renderToStaticMarkup(<DeOndeVem arquivos={arquivos} />).replace(/<[^>]+>/g, '')

test('de onde vêm as leituras de uma coleção: quatro arquivos à vista, e quantos mais', () => {
  expect(texto()).toBe('nenhuma tela assina esta coleção inteira — as leituras vêm de consultas com filtro.')
  expect(texto(['src/x/A.tsx'])).toBe('assinada inteira (sem filtro) em 1 arquivo(s): A.tsx')
  expect(texto(['A', 'B', 'C', 'D', 'E', 'F'].map(nome => `src/x/${nome}.tsx`))).toBe(
    'assinada inteira (sem filtro) em 6 arquivo(s): A.tsx, B.tsx, C.tsx, D.tsx e mais 2',
  )
})
