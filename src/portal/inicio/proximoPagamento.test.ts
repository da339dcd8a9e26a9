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

test('o adiantamento que só começa no mês que vem ainda não se anuncia neste', () => {
  const ficha = {
    admissao: '2024-03-01',
    adiantamentoQuinzenalPct: 40,
    anteriores: [{ campo: 'adiantamentoQuinzenalPct', ate: '2027-01-31', valor: null }],
  }
  const dias = { diasDePagamento: { '': [{ aPartirDe: '2026-01', adiantamento: { dia: 20 } }] } }
  const anunciado = (hoje: string) => proximoPagamento(ficha, dias, hoje).pagamento?.oQue
  expect(['2027-01-10', '2027-02-08'].map(anunciado)).toEqual(['Salário de janeiro', 'Adiantamento de fevereiro'])
})
