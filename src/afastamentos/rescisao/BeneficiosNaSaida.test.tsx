// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ContaCorrenteNaSaida } from './BeneficiosNaSaida'

const extrato = (competencia: string, diferencaCentavos: number, empresaId = 'e') => ({
  funcionarioId: 'a',
  apuracaoId: competencia,
  empresaId,
  competencia,
  nome: 'Ana',
  contas: { VR: { diferencaCentavos } },
})

vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ role: 'Admin', isSuperAdmin: true }) }))
vi.mock('@/beneficios/pedidos/usePedidos', () => ({ usePedidos: () => ({ data: [], carregando: false }) }))
vi.mock('@/beneficios/contaCorrente/useApuracoes', () => ({
  useExtratosDaPessoa: () => ({
    data: [extrato('2026-02', 120_00), extrato('2026-08', 30_00, 'antes'), extrato('2026-09', 15_00)],
    carregando: false,
  }),
}))
afterEach(cleanup)

test('a rescisão paga o que se deve deste contrato, também na empresa de que a pessoa se transferiu, e não o do anterior', () => {
  const contratosAnteriores = [{ admissao: '2025-01-10', desligamentoEm: '2026-02-20' }]
  const func = { id: 'a', admissao: '2026-08-03', contratosAnteriores } as Funcionario
  render(<ContaCorrenteNaSaida func={func} mesDaSaida="2026-09" />)
  expect(screen.getByText(/devidos e NÃO creditados/).textContent).toMatch(/R\$\s45,00/)
})
