// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Fatura } from '../tipos'
import { emitirAsPrevistas } from './emitirAsPrevistas'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Seeds are written straight to the test database under the organisation's root, so callers pass
 * only the path below it.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * Derived from the current day so the scenario doesn't age: with today at 2025-03-10, the month is
 * 2025-02.
 */
const MES = mesAnterior(hoje().slice(0, 7))

test('as previstas só perguntam o que a lista do mês mostraria, e a que nasceria vencida sai com outro vencimento', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('clientes/c', { nome: 'Aurora' })
  await guardar('empresas/e', { nome: 'Atalaia' })
  await guardar('empresas/fechou', { nome: 'Sentinela', ativo: false })
  // 1000_00 is R$ 1.000,00 in centavos, the same amount each prevista below carries, so value
  // gives no reason to hold one back.
  const donos = { clienteId: 'c', status: 'Ativo', vigenciaInicio: '2024-01-01', valorMensalCentavos: 1000_00 }
  const previstas: Fatura[] = []
  // Order matters: the first two are taken together by `splice`, and the other two stay for the
  // dialog. The fourth element is set just for `emTriagem`, whose company then differs from its
  // contract's.
  for (const [id, empresaId, dataVencimento, sairiaPor = ''] of [
    ['emDia', 'e', somarDias(hoje(), 5)],
    ['emTriagem', 'e', somarDias(hoje(), -5), 'fechou'],
    ['vencida', 'e', somarDias(hoje(), -5)],
    ['daFechada', 'fechou', somarDias(hoje(), 5)],
  ] as const) {
    await guardar(`contratos/${id}`, { ...donos, empresaId })
    const fatura = {
      contratoId: id,
      clienteId: 'c',
      competencia: MES,
      dataVencimento,
      valorCentavos: 1000_00,
      empresaId: sairiaPor,
    }
    // The copy handed to the code under test carries the id, while the stored document has it in
    // its path.
    previstas.push({ ...fatura, id, status: 'Prevista' })
    await guardar(`faturas/${id}`, { ...fatura, status: 'Prevista' })
  }
  await entrarNoTeste(servidor, 'Financeiro')
  const emitir = (faturas: readonly Fatura[]) =>
    emitirAsPrevistas(faturas, { cfgFat: null, nomeDoCliente: () => 'Aurora' })
  const lida = (id: string) => servidor.banco.ler<Fatura>(`${RAIZ}/faturas/${id}`)

  // A que o servidor não deixaria sair fica, e dela não se pergunta nada.
  expect(await emitir(previstas.splice(0, 2))).toMatchObject([
    { ok: false, texto: expect.stringMatching(/^EM TRIAGEM \(a prevista sai por outra empresa.* — emita pelo botão/) },
    { ok: true },
  ])

  // Not awaited here: the promise stays pending until the dialog is answered. `previstas` now
  // holds just `vencida` and `daFechada`.
  const desistida = emitir(previstas)
  fireEvent.click(await screen.findByRole('button', { name: 'Cancelar' }))
  // Null is the sign of giving up, and the status read back from the database shows that nothing
  // went out.
  expect([await desistida, (await lida('vencida'))?.status]).toEqual([null, 'Prevista'])
  // A seguinte pergunta o mesmo: com esta ainda na tela, respondia-se à que já não conta.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())

  // The same two invoices again, since cancelling changed neither of them.
  const emitidas = emitir(previstas)
  await screen.findByText(/^Sentinela já estava desativada neste mês/)
  fireEvent.click(screen.getByRole('checkbox', { name: /Dar outro vencimento/ }))
  fireEvent.click(screen.getByRole('button', { name: 'Emitir' }))
  expect(await emitidas).toMatchObject([
    { ok: true },
    { ok: true, texto: expect.stringContaining('já estava desativada') },
  ])
  // Days are year-month-day strings, so `>` compares them in calendar order.
  expect((await lida('vencida'))!.dataVencimento! > hoje()).toBe(true)
  // Index 1 is `daFechada`, due five days from now: the new due date is not applied to it.
  expect((await lida('daFechada'))!.dataVencimento).toBe(previstas[1]!.dataVencimento)
})
