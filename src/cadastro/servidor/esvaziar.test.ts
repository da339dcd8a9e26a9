/*
 * Checks, case by case, which fields `esvaziar` takes out of a record and which it leaves, for the
 * one person whose id is passed last.
 */
import { expect, test } from 'vitest'
import { esvaziar } from './esvaziar'

const ana = { funcionarioId: 'ana', nome: 'Ana', cpf: '1' }
const bia = { funcionarioId: 'bia', nome: 'Bia', cpf: '2' }

// In the mixed list the person's item loses funcionarioId along with the other fields and ends as
// {}: whose item it is gets settled before any field goes. The other person's item comes out
// whole.
test.each([
  ['o registro dela', { ...ana, numero: 7 }, ['nome', 'cpf'], { funcionarioId: 'ana', numero: 7 }],
  ['o que não diz de quem é', { para: ana, numero: 7 }, ['para'], { numero: 7 }],
  ['o de outra pessoa, que a cita', { ...bia, substitui: 'ana' }, ['cpf'], { ...bia, substitui: 'ana' }],
  [
    'uma lista com outras pessoas',
    { dia: 1, pessoas: [ana, bia] },
    ['pessoas.funcionarioId', 'pessoas.nome', 'pessoas.cpf'],
    { dia: 1, pessoas: [{}, bia] },
  ],
  [
    'o que não diz de quem é, com outra pessoa por dentro',
    { pessoas: [ana], comeca: bia },
    ['pessoas.nome', 'comeca.nome'],
    { pessoas: [{ funcionarioId: 'ana', cpf: '1' }], comeca: bia },
  ],
  [
    'o que ela escreveu no registro dela',
    { ...ana, ditos: [{ em: 1, por: 'Ana' }] },
    ['ditos.por'],
    { ...ana, ditos: [{ em: 1 }] },
  ],
])('esvazia %s', (_, registro, campos, fica) => expect(esvaziar(registro, campos, 'ana')).toEqual(fica))
