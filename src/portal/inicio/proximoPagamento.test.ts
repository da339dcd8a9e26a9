import { expect, test } from 'vitest'
import { proximoPagamento } from './proximoPagamento'

test.each([
  ['quem continua', undefined, '2027-01-25', 'Salário de janeiro'],
  ['quem sai em fevereiro', '2027-02-10', '2027-01-25', 'Salário de janeiro'],
  ['quem sai neste mês, antes de receber o anterior', '2027-01-25', '2027-01-04', 'Salário de dezembro'],
  ['quem sai neste mês, já com o anterior pago', '2027-01-29', '2027-01-25', undefined],
])('%s', (_, desligamentoEm, hoje, oQue) => {
  const ficha = { admissao: '2024-03-01', ...(desligamentoEm && { desligamentoEm }) }
  expect(proximoPagamento(ficha, {}, hoje).pagamento?.oQue).toBe(oQue)
})
