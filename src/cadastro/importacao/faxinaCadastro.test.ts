/*
 * Exercises the name classifier and the two lists built on it, suspicious records and repeated
 * ones, on small records made in memory, so no database or signed-in session is needed.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { classificarNome, fichasRepetidas, fichasSuspeitas } from './faxinaCadastro'

test.each([
  ['', 'curto'],
  ['12.345-6', 'numero'],
  ['Total geral', 'totalizador'],
  ['TOTAL: 45', 'totalizador'],
  ['Nome do Funcionário', 'cabecalho'],
  ['Lu', 'curto'],
  ['Maria de', 'truncado'],
  ['Ana', undefined],
  ['Somara Total Lima', undefined],
])('"%s" é %s', (nome, motivo) => expect(classificarNome(nome)).toBe(motivo))

const ficha = (id: string, nome: string, outros: Partial<Funcionario> = {}): Funcionario => ({ id, nome, ...outros })

test('quem só tem o nome é suspeito; um telefone já basta para ser gente', () =>
  expect(
    fichasSuspeitas([ficha('a', 'Ana Lima'), ficha('b', 'Bia Reis', { tel: '21 9999-0000' }), ficha('c', 'Total')]),
  ).toMatchObject([
    { id: 'a', motivo: 'sem_dados' },
    { id: 'c', motivo: 'totalizador' },
  ]))

// Trace: a and b share the 11 digits, and b wins with CPF and cargo against CPF alone. c continues
// only a's name, which is already taken, so it stands alone. e precedes d because shorter names
// come first, and f has one word, which identifies nobody.
test('repetidas pelo CPF e pelo nome que continua o outro; quem já foi achado pelo CPF não conta de novo', () => {
  const cpf = { cpf: '529.982.247-25' }
  const repetidas = fichasRepetidas([
    ficha('a', 'Ana Maria Lima', cpf),
    ficha('b', 'A. Lima', { cpf: '52998224725', cargo: 'ASG' }),
    ficha('c', 'Ana Maria Lima Souza'),
    ficha('d', 'José Carlos Reis Filho'),
    ficha('e', 'jose  carlos reis', { cargo: 'Vigilante' }),
    ficha('f', 'José'),
  ])
  expect(
    repetidas.map(({ tipo, chave, membros, sugeridoManterId }) => [
      tipo,
      chave,
      membros.map(m => m.id).join(),
      sugeridoManterId,
    ]),
  ).toEqual([
    ['cpf', '52998224725', 'a,b', 'b'],
    ['nome', 'jose carlos reis', 'e,d', 'e'],
  ])
})
