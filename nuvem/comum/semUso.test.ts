/*
 * Tries semUso on a house, with an in-memory list of visits standing behind the search and
 * filtered by passaNosFiltros.
 */
import { expect, test } from 'vitest'
import type { Procura } from './acesso'
import { passaNosFiltros } from './consulta'
import { semUso } from './semUso'
import type { DadosCrus } from './valores'

const VISITAS: (DadosCrus & { id: string })[] = [
  { id: 'v1', casaId: 'com-duas', estado: 'marcada' },
  { id: 'v2', casaId: 'com-duas', estado: 'marcada' },
  { id: 'v3', casaId: 'so-passado', estado: 'feita' },
]
const procurar = ((_, filtros) =>
  VISITAS.filter(({ id, ...dados }) => passaNosFiltros(filtros, { id, dados }))) as Procura

const apagar = (id: string, depois: DadosCrus | null = null) =>
  semUso({ id, antes: { nome: 'Casa' }, depois }, procurar, [
    {
      colecao: 'visitas',
      campo: 'casaId',
      filtros: [['estado', '==', 'marcada']],
      frase: quantas => `${quantas} visitas vão a esta casa.`,
    },
  ])

test('só não se apaga o que outro registro ainda usa, e quem tenta lê porquê', () => {
  expect(() => apagar('com-duas')).toThrow('2 visitas vão a esta casa.')
  // Two visits still point here, but a non-null after state is not a deletion, so nothing is
  // searched.
  expect(apagar('com-duas', { nome: 'Outra' })).toBe(true)
  // Its one visit is 'feita', which the extra filter drops, leaving a count of 0.
  expect(apagar('so-passado')).toBe(true)
})
