/*
 * Checks that two calls in one file list it once, and that filtered or conditional calls do not
 * count as following a whole collection.
 */
import { expect, test } from 'vitest'
import { acharColecoesInteiras } from './colecoesInteiras'

test('só conta quem acompanha a coleção sem filtro, uma vez por arquivo', () => {
  const fontes = [
    ['a.tsx', "useCollection('postos')\nuseCollection<Posto>('postos')\nuseCollection('turnos', ...doMes)"],
    ['b.ts', "useCollection(\n  'postos',\n)\nuseCollection(aberta ? 'clientes' : null)"],
  ] as const
  expect(acharColecoesInteiras(fontes)).toEqual({ postos: ['a.tsx', 'b.ts'] })
})
