/*
 * Exercises duplicate detection on records in memory: grouping those that share a key, finding
 * another holder of a form's key, and telling whether an edit changes the key.
 */
import { expect, test } from 'vitest'
import { chaveMudou, documentoJaExistente, documentosRepetidos } from './repetidos'

const ANA = { id: 'a', nome: 'Ana', cpf: '529.982.247-25' }
const BIA = { id: 'b', nome: 'Bia', cpf: '52998224725' }
const CAIO = { id: 'c', nome: 'Caio', cpf: '111.444.777-35' }
const SEM = { id: 'd', nome: 'Davi', cpf: '' }
/**
 * Two records with an empty cpf: grouping by blank values would produce an extra group.
 */
const TODOS = [ANA, BIA, CAIO, SEM, { ...SEM, id: 'e' }]

test('o mesmo CPF, com pontos ou sem, junta os cadastros; sem CPF ninguém se repete', () =>
  expect(documentosRepetidos('funcionarios', TODOS)).toEqual([
    { especie: expect.objectContaining({ rotulo: 'CPF' }), registros: [ANA, BIA] },
  ]))

test('quem já tem o documento, fora o próprio registro', () => {
  expect(documentoJaExistente('funcionarios', { cpf: '11144477735' }, TODOS)?.existente).toBe(CAIO)
  // His own id is passed as editId, so his record is skipped.
  expect(documentoJaExistente('funcionarios', CAIO, TODOS, 'c')).toBeNull()
  expect(documentoJaExistente('funcionarios', { nome: 'Sem CPF' }, TODOS)).toBeNull()
})

// A missing cpf keeps the stored one, while an empty one erases it and counts as a change.
test.each([
  [{ cpf: '52998224725' }, false],
  [{ nome: 'Ana Maria' }, false],
  [{ cpf: '111.444.777-35' }, true],
  [{ cpf: '' }, true],
])('de 529.982.247-25 para %j muda a chave: %s', (dados, mudou) =>
  expect(chaveMudou('funcionarios', ANA, dados)).toBe(mudou),
)
