// @vitest-environment happy-dom

import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { sugerirCategoria } from '../extratos/categorizacaoAuto'
import { useCategoriasDeDespesa } from './useCategoriasDeDespesa'

/**
 * The test environment is entered once, before the test is defined, and its server's banco
 * receives the expenses created below.
 */
const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
afterEach(cleanup)

test('a folha de muitos postos, que se lança sozinha, não faz esquecer como se classificou a luz', async () => {
  // The payroll expense is also the more recent of the two, so neither number nor date favours the
  // electricity bill. Only payroll carries an origem.
  const [daFolha, daLuz] = [
    { descricao: 'Salários', categoriaId: 'cus-salario', origem: 'folha', dataPagamento: '2026-05-05' },
    { descricao: 'Energia do Vale', categoriaId: 'des-utilidades', dataPagamento: '2026-04-17' },
  ]
  // Yields 302 expenses: payroll takes d0 to d299 and electricity d300 and d301.
  const todas = [...Array(300).fill(daFolha), daLuz, daLuz]
  await banco.transacao(async t => {
    for (const [i, despesa] of todas.entries())
      t.criar(`orgs/${lerOrgIdAtual()}/despesas/d${i}`, { ...despesa, status: 'Pago', valorCentavos: 100_00 })
  })
  const { result } = renderHook(useCategoriasDeDespesa, { wrapper: AuthProvider })
  // Reads result.current on each call, so every retry of waitFor sees the latest render instead of
  // the first, still without the loaded expenses.
  const sugerida = () => sugerirCategoria('DEB AUT ENERGIA DO VALE', [], result.current.aprendizado)
  await waitFor(() => expect(sugerida()?.categoriaId).toBe('des-utilidades'))
})
