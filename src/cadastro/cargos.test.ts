/*
 * Runs acharCargo over a table of names to check matches by full name, acronym or either half of
 * "Name (ACRONYM)", and the cases that must stay unmatched.
 */
import { expect, test } from 'vitest'
import { acharCargo } from './cargos'

const ASG = 'Auxiliar de Serviços Gerais (ASG)'

test.each([
  ['asg', [ASG, 'Vigilante'], ASG],
  ['AUXILIAR DE SERVICOS GERAIS', [ASG], ASG],
  [ASG, ['asg', 'Vigilante'], 'asg'],
  [ASG, ['ASG', 'Auxiliar de serviços gerais'], 'Auxiliar de serviços gerais'],
  // Quem trabalha armado ganha mais.
  ['Vigilante', ['Vigilante (armado)'], undefined],
  ['Vigilante (armado)', ['Vigilante'], undefined],
  ['ASG', [ASG, 'Agente de Segurança Geral (ASG)'], undefined],
  ['ASG', [ASG, 'ASG'], 'ASG'],
])('“%s”, entre %j, é %s', (procurado, nomes, achado) => {
  // In the last row the exact name "ASG" wins, because a key already taken is not overwritten.
  expect(
    acharCargo(
      nomes.map(nome => ({ nome, ativo: true })),
      procurado,
    )?.nome,
  ).toBe(achado)
})
