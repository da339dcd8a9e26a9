/*
 * Checks the order in which the time zone is chosen: the page's own variable, its `.env` entry,
 * the server's `FUSO`, then an empty text.
 */
import { expect, test } from 'vitest'
import { ajustesEmComum } from './ajustesEmComum'

test('o que se diz à página vale mais do que o do servidor, e a variável, mais do que o .env', () => {
  // Both sources are passed in, so the real environment does not affect the cases. An empty value
  // counts as unsaid and yields to the next source.
  const fuso = (variaveis: Record<string, string>, doArquivo = {}) => ajustesEmComum(variaveis, doArquivo).VITE_FUSO
  expect([
    fuso({}),
    fuso({ FUSO: '"America/Manaus"' }),
    fuso({}, { VITE_FUSO: 'America/Manaus' }),
    fuso({ FUSO: 'America/Belem' }, { VITE_FUSO: 'America/Manaus' }),
    fuso({ FUSO: 'America/Belem' }, { VITE_FUSO: '' }),
    fuso({ VITE_FUSO: 'America/Belem' }, { VITE_FUSO: 'America/Manaus' }),
    fuso({ VITE_FUSO: '', FUSO: 'America/Manaus' }),
    fuso({ VITE_FUSO: "'america/manaus'" }),
    fuso({ VITE_FUSO: 'Manaus' }),
  ]).toEqual([
    '',
    'America/Manaus',
    'America/Manaus',
    'America/Manaus',
    'America/Belem',
    'America/Belem',
    'America/Manaus',
    'America/Manaus',
    'Manaus',
  ])
})
