/*
 * Checks the warnings about who can still enter after an access ends, and who returns when the
 * Central is switched on again. Both functions are given 1 as the present moment, which makes new
 * Date(0) an end already past.
 */
import { expect, test } from 'vitest'
import type { AcessoDoContador } from '../tipos'
import { quemContinuaAEntrar, quemVoltaAEntrar } from './quemEntra'

/**
 * The cast allows a partial record: only the fields these functions need are filled in.
 */
const contador = (nome: string, perfil: AcessoDoContador['perfil'], resto: object = {}) =>
  ({ id: nome, nome, perfil, empresas: ['sul'], situacao: 'ATIVO', validoAte: null, ...resto }) as AcessoDoContador
const rita = contador('Rita', 'responsavel')
const alan = contador('Alan', 'assistente')
const lia = contador('Lia', 'assistente', { empresas: ['sul', 'norte'] })
/**
 * Three who must stay out of the first warning: Nei shares no company with Rita, Eva has not
 * accepted, and Ivo's access has ended.
 */
const outros = [
  contador('Nei', 'responsavel', { empresas: ['norte'] }),
  contador('Eva', 'assistente', { situacao: 'PENDENTE' }),
  contador('Ivo', 'assistente', { validoAte: new Date(0) }),
]

test.each([
  [[], ''],
  [[alan], 'Continua a entrar: Alan (assistente). Se é do mesmo escritório, encerre também o acesso dele.'],
  [
    [alan, lia],
    'Continuam a entrar: Alan (assistente), Lia (assistente). Se são do mesmo escritório, encerre também o acesso deles.',
  ],
])('encerrado o acesso da responsável (%#)', (colegas, frase) =>
  expect(quemContinuaAEntrar([rita, ...colegas, ...outros], rita, 1)).toBe(frase),
)

test('o assistente que sai do escritório não leva consigo o responsável', () =>
  expect(quemContinuaAEntrar([rita, alan], alan, 1)).toBe(''))

test('antes de ligar a Central outra vez, diz quem volta', () => {
  // Nei is sliced off because this function does not compare companies, so his valid access would
  // be listed too.
  expect(quemVoltaAEntrar([rita, alan, ...outros.slice(1)], 1)).toBe(
    'Voltam a entrar: Rita (responsável), Alan (assistente). Encerre antes o acesso de quem já não atende a empresa.',
  )
  expect(quemVoltaAEntrar(outros.slice(1), 1)).toBe('')
})
