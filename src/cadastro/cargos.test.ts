import { expect, test } from 'vitest'
import { acharCargo } from './cargos'

const ASG = 'Auxiliar de Serviços Gerais (ASG)'

test.each([
  ['asg', [ASG, 'Vigilante'], ASG],
  ['AUXILIAR DE SERVICOS GERAIS', [ASG], ASG],
  // Quem trabalha armado ganha mais.
  ['Vigilante', ['Vigilante (armado)'], undefined],
  ['ASG', [ASG, 'Agente de Segurança Geral (ASG)'], undefined],
  ['ASG', [ASG, 'ASG'], 'ASG'],
])('“%s”, entre %j, é %s', (procurado, nomes, achado) => {
  expect(
    acharCargo(
      nomes.map(nome => ({ nome, ativo: true })),
      procurado,
    )?.nome,
  ).toBe(achado)
})
