/*
 * Checks the pure rules for folders and tags, without a screen or a database: how a path is
 * cleaned, how the tree counts, which folders a filter covers and which names are refused.
 */
import { expect, test } from 'vitest'
import type { EtiquetaDeAssinatura } from '../tipos'
import { conferirEtiqueta } from './etiquetas'
import { arvoreComPastasCriadas, conferirNovaPasta, normalizarPasta, pastaDentroDe } from './pastas'

// An empty string and null mean different things here: "/" has no names left and gives "no
// folder", while five levels, a "<" or a name of 61 letters give an invalid path.
test.each([
  [' Contratos /  Anos   2026 ', 'Contratos/Anos 2026'],
  ['a//b', 'a/b'],
  ['/', ''],
  ['a/b/c/d/e', null],
  ['a/<b', null],
  ['x'.repeat(61), null],
])('a pasta %j guarda-se como %j', (texto, caminho) => expect(normalizarPasta(texto)).toBe(caminho))

test('a árvore conta o que está na pasta e dentro dela, e mostra também as vazias, por ordem de nome', () => {
  // Five documents, but three in the tree: the one with an empty folder and the one with the
  // invalid path "a/<b" are left out.
  const envelopes = ['RH/Admissão', 'RH/Admissão', 'RH', '', 'a/<b'].map(pasta => ({ pasta }))
  // "RH/Á" hangs under the RH that the documents already created and adds 0 to it, so RH stays at
  // 3: two from Admissão and one of its own.
  const arvore = arvoreComPastasCriadas(envelopes, [{ caminho: 'Jurídico/2026' }, { caminho: 'RH/Á' }])
  expect(arvore).toEqual([
    {
      nome: 'Jurídico',
      caminho: 'Jurídico',
      total: 0,
      filhos: [{ nome: '2026', caminho: 'Jurídico/2026', total: 0, filhos: [] }],
    },
    {
      nome: 'RH',
      caminho: 'RH',
      total: 3,
      filhos: [
        { nome: 'Á', caminho: 'RH/Á', total: 0, filhos: [] },
        { nome: 'Admissão', caminho: 'RH/Admissão', total: 2, filhos: [] },
      ],
    },
  ])
})

test('uma pasta escolhida traz a si e às de dentro, e não a vizinha que começa igual', () => {
  expect(['RH', 'RH/Admissão', 'RHX', ''].filter(pasta => pastaDentroDe(pasta, 'RH'))).toEqual(['RH', 'RH/Admissão'])
})

// "//" is not blank, yet no name is left after cleaning, so it gets the same message as plain
// spaces.
test.each([
  ['  ', 'Digite o nome da pasta.'],
  ['//', 'Digite o nome da pasta.'],
  ['a\\b', 'Nome inválido: até 4 níveis separados por "/", até 60 letras cada, sem \\ < >.'],
  ['rh/admissao', 'A pasta "rh/admissao" já existe.'],
])('a pasta nova %j é recusada', (texto, erro) => expect(conferirNovaPasta(texto, ['RH/Admissão'])).toEqual({ erro }))

test('uma etiqueta não repete o nome de outra, mas pode ficar com o seu', () => {
  const todas: EtiquetaDeAssinatura[] = [{ id: '1', nome: 'Admissão', cor: 'azul' }]
  // The clash ignores case and accents, and the message quotes the name as typed, already trimmed.
  expect(conferirEtiqueta(' admissao ', 'roxo', todas, null)).toEqual({ erro: 'Já existe a etiqueta "admissao".' })
  expect(conferirEtiqueta('  Admissão  2 ', 'roxo', todas, '1')).toEqual({ nome: 'Admissão 2', cor: 'roxo' })
})
