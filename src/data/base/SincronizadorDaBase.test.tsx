// @vitest-environment happy-dom

import { cleanup, render, waitFor } from '@testing-library/react'
import { afterAll, expect, test } from 'vitest'
import { avisoDaTabelaDoInss, inssDoEmpregado } from '@/folha/tabelas/inss'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { valorVigenteDaChave } from './consulta'
import { chaveDoDegrau } from './degraus'
import { fonteDaBase } from './fonte'
import { SincronizadorDaBase } from './SincronizadorDaBase'

/**
 * Awaited at the top of the module, so the test environment is ready before the component is
 * rendered.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
afterAll(cleanup)

/**
 * Writes an open-ended, confirmed value that starts in 2031; the fields passed in come last and
 * can override these defaults.
 */
const publicar = (id: string, campos: object) =>
  servidor.banco.gravar(`fiscal_global_valores/${id}`, {
    escopo: { tipo: 'global', id: null },
    vigencia: { inicio: '2031-01-01', fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
    situacao: 'confirmado',
    entraNoCalculo: true,
    base_legal: [],
    fontes: [],
    ...campos,
  })

test('a tabela que a plataforma publica entra nas contas de quem já pode usá-la, e o aviso de tabela velha some', async () => {
  const valor = { teto_centavos: 1_000_000, faixas: [{ ate_centavos: 1_000_000, aliquota: 100_000 }] }
  const tabela = { chave: 'folha.inss_empregado.tabela', unidade: 'tabela', valor }
  const tela = render(<SincronizadorDaBase />)
  // Before anything is published, 2031 falls back on an older table, and the warning says so.
  expect(avisoDaTabelaDoInss('2031-01', fonteDaBase())).toContain('a conta usou a de')

  await publicar('inss-2031', tabela)
  // Released only to a pilot whose key names another environment, so this one must not see the
  // value.
  await publicar('minimo-do-piloto', {
    chave: 'folha.salario_minimo',
    unidade: 'centavos',
    valor: 999_900,
    liberadaPara: 'piloto',
    degrauChaves: [chaveDoDegrau('outro-ambiente', 'minimo-do-piloto')],
  })
  // Published values arrive asynchronously, hence the wait. The single bracket takes 10% here:
  // 300,000 gives 30,000.
  await waitFor(() => expect(inssDoEmpregado(300_000, '2031-01', fonteDaBase())).toBe(30_000))
  expect(avisoDaTabelaDoInss('2031-01', fonteDaBase())).toBeNull()
  // The new table starts in 2031, so a 2024 month keeps its own result.
  expect(inssDoEmpregado(300_000, '2024-03', fonteDaBase())).toBe(25_882)
  expect(valorVigenteDaChave('folha.salario_minimo')?.valor).not.toBe(999_900)

  // Unmounting withdraws the published table from the source, and the warning returns.
  tela.unmount()
  expect(avisoDaTabelaDoInss('2031-01', fonteDaBase())).not.toBeNull()
})
