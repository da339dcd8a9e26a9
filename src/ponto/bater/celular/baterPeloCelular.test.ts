/*
 * Checks which faces a supervisor with a limited view of posts can attend on the phone, and that
 * an unreadable clock lifts the limit.
 */
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { escalado, lotado } from '../relogio/paraTestes'
import { rostosDosPostosVistos } from './baterPeloCelular'

test('o supervisor de alguns postos só bate por si, e por quem tem uma cerca que ele vê, entrou num deles ou foi lá escalado', () => {
  const rostos = ['ana', 'bia', 'caio', 'dora', 'eva', 'fia', 'sup'].map(id => ({ id, funcionarioId: id, ativo: true }))
  const escalas = ['bia', 'dora']
    .map(id => lotado(id, 'de-outro-cliente'))
    .concat(
      lotado('ana', 'portaria'),
      // A principal é a do outro cliente.
      lotado('fia', 'de-outro-cliente'),
      lotado('fia', 'portaria'),
    )
  const entrada = { id: 'e', tipo: 'Entrada' as const, data: new Date().toISOString(), postoId: 'portaria' }
  const batidasDoAparelho = [{ ...entrada, funcionarioId: 'dora' }]
  const postos = [{ id: 'portaria', nome: 'Portaria', clienteId: 'shopping' }]
  const turnos = [
    escalado('eva', hoje(), { horario: '' }),
    escalado('bia', hoje(), { horario: '', estado: 'recusado' }),
  ]
  const celular = { escalas, postos, turnos, batidasDoAparelho }
  const atendidos = rostosDosPostosVistos(rostos, celular, 'sup')
  // With 'portaria' as the one visible post, ana and fia are assigned there, dora has an open
  // entry there, eva has a shift there today and sup is the supervisor. bia drops out because her
  // shift was refused, and caio because nothing links him to the post.
  expect(atendidos.map(({ id }) => id)).toEqual(['ana', 'dora', 'eva', 'fia', 'sup'])
  // Sem hora, não sabe quem cobre hoje: todos chegam a ouvir que é preciso acertá-lo.
  expect(rostosDosPostosVistos(rostos, celular, 'sup', true)).toEqual(rostos)
})
