import { expect, test } from 'vitest'
import { lotado } from '../relogio/paraTestes'
import { rostosDosPostosVistos } from './baterPeloCelular'

test('o supervisor de alguns postos só bate por quem tem uma cerca que ele vê, ou entrou num deles', () => {
  const rostos = ['ana', 'bia', 'caio', 'dora'].map(id => ({ id, funcionarioId: id, ativo: true }))
  const escalas = ['bia', 'dora'].map(id => lotado(id, 'de-outro-cliente')).concat(lotado('ana', 'portaria'))
  const entrada = { id: 'e', tipo: 'Entrada' as const, data: new Date().toISOString(), postoId: 'portaria' }
  const batidasDoAparelho = [{ ...entrada, funcionarioId: 'dora' }]
  const postos = [{ id: 'portaria', nome: 'Portaria', clienteId: 'shopping' }]
  const atendidos = rostosDosPostosVistos(rostos, { escalas, postos, batidasDoAparelho })
  expect(atendidos.map(({ id }) => id)).toEqual(['ana', 'dora'])
})
