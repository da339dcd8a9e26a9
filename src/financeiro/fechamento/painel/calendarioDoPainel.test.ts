/*
 * Runs one February, with the 10th as today, through the calendar and the day links, checking
 * which titles count as open and which list each day opens.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { fatura } from '@/faturamento/central/paraTestes'
import { calendarioDoPainel, destinoDoDia } from './calendarioDoPainel'

const conta = (dataVencimento: string, campos: Partial<Despesa> = {}): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 500,
  dataVencimento,
  ...campos,
})

test('um dia leva à lista do que pesa mais nele, e só conta o que está em aberto', () => {
  const dias = calendarioDoPainel(
    (['Emitida', 'Prevista'] as const).map(status =>
      fatura('f', { status, valorCentavos: 500, dataVencimento: '2025-02-03' }),
    ),
    [
      conta('2025-02-03'),
      conta('2025-02-10', { pagamentos: [{ em: '2025-02-01', valorCentavos: 200 }] }),
      conta('2025-02-11', { status: 'Pago' }),
      conta('2025-02-12', { origem: 'folha', categoriaId: 'cus-provisoes' }),
    ],
    '2025-02-10',
  )
  expect(dias).toHaveLength(28)
  // On the 3rd, 500 to receive ties with 500 to pay and the tie goes to invoices; the 'Prevista'
  // one adds nothing. The 10th keeps 500 - 200 = 300 and, being today, is not overdue. The other
  // two bills leave their days at null, which flatMap drops through the empty array.
  expect(dias.flatMap(dia => destinoDoDia(dia) ?? [])).toEqual([
    {
      frase: '03/02/2025: R$ 5,00 a receber em 1 fatura(s) — procure o vencimento 03/02/2025.',
      endereco: '/app/faturas?f=vencidas',
    },
    { frase: expect.stringContaining('R$ 3,00 a pagar em 1 conta(s)'), endereco: '/app/despesas?f=aberto' },
  ])
})
