/*
 * Checks how points get their number and state, how the path is put together and what the icons
 * show for unknown values.
 */
import { expect, test } from 'vitest'
import { caminhoPercorrido, pontosComEstado } from './execucao'
import { iconeDoMovel, iconeDoPonto } from './icones'

const ponto = (id: string, ordem: number) => ({ id, nome: id, ordem, lat: -22.9, lng: -43.2 + ordem / 1000 })
/**
 * Listed out of order on purpose. The point at 0, 0 counts as having no position, so the expected
 * lists stop at four.
 */
const PONTOS = [ponto('c', 3), ponto('a', 1), ponto('b', 2), ponto('d', 4), { ...ponto('semGps', 5), lat: 0, lng: 0 }]

/**
 * Point a has a passage in every case; the result reads like "1a feito".
 */
const estados = (status: string, resto: { cobertos?: string[]; incompletos?: string[] } = {}) =>
  pontosComEstado({ checkpoints: PONTOS, execucao: { status, passagens: [{ checkpointId: 'a' }] }, ...resto }).map(
    ({ id, numero, estado }) => `${numero}${id} ${estado}`,
  )

test('enquanto a ronda acontece, o primeiro ponto que falta é o próximo', () => {
  expect(estados('em_andamento')).toEqual(['1a feito', '2b proximo', '3c pendente', '4d pendente'])
  // An incomplete point does not use up the next mark: b is covered and c incomplete, so the mark
  // falls to d.
  expect(estados('em_andamento', { cobertos: ['b'], incompletos: ['c'] })).toEqual([
    '1a feito',
    '2b feito',
    '3c incompleto',
    '4d proximo',
  ])
  expect(estados('incompleta')).toEqual(['1a feito', '2b pendente', '3c pendente', '4d pendente'])
})

test('o caminho segue as ruas quando há encaixe, e termina onde a pessoa está', () => {
  // Newest first, with an invalid reading in the middle: sorting by time and dropping 0, 0 leaves
  // 1, 2, and the current position adds 3.
  const trilha = [
    { lat: 2, lng: 2, em: '2024-03-01T10:02:00Z' },
    { lat: 0, lng: 0, em: '2024-03-01T10:01:30Z' },
    { lat: 1, lng: 1, em: '2024-03-01T10:01:00Z' },
  ]
  const agora = { lat: 3, lng: 3 }
  expect(caminhoPercorrido({ trilha }, null, agora).map(p => p.lat)).toEqual([1, 2, 3])
  expect(caminhoPercorrido({ trilha }, [{ lat: 9, lng: 9 }], null).map(p => p.lat)).toEqual([9])
})

test('o que não se conhece aparece como número cinza e como pessoa a pé', () => {
  expect(iconeDoPonto(7, 'feito').html).toContain('✓')
  // Every object inherits toString, so a plain lookup would find a function instead of falling
  // back to the grey number.
  expect(iconeDoPonto(7, 'toString').html).toEqual(iconeDoPonto(7, 'pendente').html)
  expect(iconeDoPonto(7, 'proximo').iconSize).toEqual([36, 36])
  expect(iconeDoMovel('patinete').html).toBe(iconeDoMovel('pe').html)
})
