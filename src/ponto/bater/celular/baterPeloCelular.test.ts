import { expect, test } from 'vitest'
import { lotado } from '../relogio/paraTestes'
import { rostosDosPostosVistos } from './baterPeloCelular'

test('o supervisor de alguns postos não bate por quem tem uma cerca que ele não vê', () => {
  const rostos = ['ana', 'bia', 'caio'].map(id => ({ id, funcionarioId: id, ativo: true }))
  const escalas = [lotado('ana', 'portaria'), lotado('bia', 'de-outro-cliente')]
  const postos = [{ id: 'portaria', nome: 'Portaria', clienteId: 'shopping' }]
  expect(rostosDosPostosVistos(rostos, escalas, postos).map(({ id }) => id)).toEqual(['ana'])
})
