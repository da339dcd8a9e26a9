/*
 * Checks where each kind of deadline sends the user and how deadlines are counted by kind,
 * including kinds the page does not know.
 */
import { expect, test } from 'vitest'
import { contarPrazosPorTipo, rotaDoPrazo } from './tiposDePrazo'

// The slash in the id must come out encoded, and an unknown kind falls back to the employee record
// without a tab.
test.each([
  ['ferias-pagamento', 'a/b', '/app/funcionarios?ficha=a%2Fb&aba=ferias'],
  ['rescisao-477', 'p', '/app/funcionarios?ficha=p&aba=rescisao'],
  ['aso', 'p', '/app/funcionarios?ficha=p'],
  ['aso', undefined, '/app/funcionarios'],
  ['laudo', 'p', '/app/postos'],
  ['esocial-rascunho', undefined, '/app/esocial?aba=acao'],
  ['esocial-ferias', 'p', '/app/esocial?aba=pessoas&pessoa=p'],
  ['esocial', undefined, '/app/fechamento-folha'],
  ['um-tipo-novo', 'p', '/app/funcionarios?ficha=p'],
])('o prazo "%s" de %s se resolve em %s', (tipo, pessoaId, rota) =>
  expect(rotaDoPrazo({ tipo, ...(pessoaId && { pessoaId }) })).toBe(rota),
)

// The kind "constructor" would match an inherited property in a plain object lookup; here it must
// keep its own name as label.
test('os tipos mais frequentes primeiro; empatados, pelo nome', () =>
  expect(contarPrazosPorTipo(['cat', 'novo', 'aso', 'aso', 'constructor'].map(tipo => ({ tipo })))).toEqual([
    { tipo: 'aso', rotulo: 'Exame ocupacional (ASO)', n: 2 },
    { tipo: 'cat', rotulo: 'Acidente de trabalho — CAT', n: 1 },
    { tipo: 'constructor', rotulo: 'constructor', n: 1 },
    { tipo: 'novo', rotulo: 'novo', n: 1 },
  ]))
